#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/core/Stream.h"

class Animator;
class Text;

// Small helpers over scene objects and texts.
namespace Extensions {

// The nearest match below the first child that has one; direct children come before what lies deeper.
Ref<SceneObject> FindChildRecursive(const SceneObject& parent, std::string_view name);

// All components of a kind on the direct children, in their order.
template <class T>
std::vector<Ref<T>> FindComponentsInImmediateChildren(const SceneObject& parent, bool includeInactive) {
    std::vector<Ref<T>> found;
    for (auto& child : parent.Children())
        if (includeInactive || child->IsActiveSelf())
            for (auto& component : child->template GetComponents<T>()) found.push_back(component);
    return found;
}

// In the next frame, unless the component ends before. For other moments start an AfterWait.
RoutineHandle Later(Component& component, std::function<void()> action);

// It is there, and its state's animation is not over.
bool AnimatorIsPlaying(const Ref<Animator>& animator);
bool AnimatorIsPlaying(const Ref<Animator>& animator, std::string_view state);
// It plays that state, from which it goes on to another by itself.
bool AnimatorIsFinishing(const Ref<Animator>& animator, std::string_view state);

uint32_t ToUInt(Color color);  // 0xRRGGBBAA
Color ToColor(uint32_t packed);

// The label shows every text that arrives, for as long as it lives.
Subscription SubscribeToText(const Stream<std::string>& texts, const Ref<Text>& label);

// Decimal texts read digit by digit, with a point or a comma. What has more digits than allowed, or is
// written otherwise, is read in the ordinary way; 0 for what is no number.
double ParseToDouble(std::string_view text, size_t maxIntDigits, size_t maxDecimalDigits);
inline float ParseToFloat(std::string_view text, size_t maxIntDigits, size_t maxDecimalDigits) {
    return float(ParseToDouble(text, maxIntDigits, maxDecimalDigits));
}

}  // namespace Extensions
