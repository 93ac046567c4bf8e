#pragma once

#include <memory>
#include <string>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

class Image;
class SceneObject;
class Sprite;
class Text;

// How the interface looks when nothing else is said: ink on paper, a little shaky, as if drawn by hand.
namespace Look {
constexpr Color INK{0.23f, 0.19f, 0.26f, 1}, FAINT_INK{0.23f, 0.19f, 0.26f, 0.5f};
constexpr Color PAPER{1, 0.98f, 0.93f, 1}, ACCENT{1, 0.78f, 0.35f, 1}, HONEY{1, 0.91f, 0.66f, 1};
constexpr float TEXT_SIZE = 34;

ENUM(Shape, Plain, Sheet, Button, Field, Knob, Bar, Check, Arrow)
std::shared_ptr<Sprite> Get(Shape shape);  // none for a plain one

// Parts of a control, filling their parent until they are told otherwise.
Ref<Image> AddImage(SceneObject& parent, const char* name, Shape shape, Color color = Color::White);
Ref<Text> AddText(SceneObject& parent, const char* name, const std::string& text, float margin = 0);
}  // namespace Look
