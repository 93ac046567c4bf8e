#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"

class Button;
class Sprite;

ENUM(DecorationType, Clear = -1, None, Tree, Object, Building, NPC, SkyObject, MiscObject)

std::string NameOf(DecorationType type);  // for the player
std::shared_ptr<Sprite> IconOf(DecorationType type);

// A place in the village for which decorations can be drawn.
class IDecoration {
public:
    virtual ~IDecoration() = default;

    virtual std::string DecorationName() const = 0;
    virtual bool Clear() = 0;
    virtual std::optional<Rect> GetBoundingBox() = 0;  // in screen pixels; none while the view is as it was
    virtual void CenterCamera() = 0;
};

// Floats over its place while the village is edited, and opens the list of decorations.
class DecorationButton : public Component {
public:
    Ref<Button> button;  // else the one on this object

    DecorationType Type() const { return type; }
    void Setup(DecorationType newType, Ref<IDecoration> place);
    bool ClearDecoration() { return decorationObject && decorationObject->Clear(); }
    void Show();
    void Hide();

    void OnStart() override;
    void OnLateFrame() override;

private:
    void OnClick();

    DecorationType type = DecorationType::None;
    Ref<IDecoration> decorationObject;
};

// Such a place: whatever its object's renderer shows.
class DecorationObject : public Component, public IDecoration {
public:
    DecorationType type = DecorationType::None;

    std::string DecorationName() const override;
    bool Clear() override { return true; }  // no drawing is ever put on it
    std::optional<Rect> GetBoundingBox() override;
    void CenterCamera() override;
    void Hide();

    void OnStart() override;

private:
    Ref<DecorationButton> button;
    Vector3 cameraPosition;  // when it was last asked for its box
    Vector2 screenSize;
};
