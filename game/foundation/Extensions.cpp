/*
 * Helpers that stand apart from each other: searching children, deferring an action by a frame,
 * asking an animator about its state, packing colours, feeding a label and reading decimals. Only
 * the animator questions build on one another, each adding a condition to the one before.
 */
#include "game/foundation/Extensions.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/Animator.h"
#include "engine/core/Text.h"
#include "engine/ui/Text.h"

namespace Extensions {

Ref<SceneObject> FindChildRecursive(const SceneObject& parent, std::string_view name) {
    auto children = parent.Children();
    for (auto& child : children)
        if (child->name == name) return child;
    // Goes down one child at a time, so a deep match under the first child wins over a shallower
    // one under the second.
    for (auto& child : children)
        if (auto found = FindChildRecursive(*child, name)) return found;
    return {};
}

RoutineHandle Later(Component& component, std::function<void()> action) {
    return component.StartRoutine(AfterWait(NextFrame(), std::move(action)));
}

bool AnimatorIsPlaying(const Ref<Animator>& animator) { return animator && animator->Progress() < 1; }

bool AnimatorIsPlaying(const Ref<Animator>& animator, std::string_view state) {
    return AnimatorIsPlaying(animator) && animator->State() == state;
}

bool AnimatorIsFinishing(const Ref<Animator>& animator, std::string_view state) {
    if (!AnimatorIsPlaying(animator, state)) return false;
    // The state must name a successor in the animator's data; one that ends without a next never
    // counts as finishing.
    auto leadsOn = [state](auto& one) { return one.name == state && !one.next.empty(); };
    return std::ranges::any_of(animator->data->states, leadsOn);
}

uint32_t ToUInt(Color color) {
    Color32 bytes = color;
    // Each byte is widened before its shift, as a plain int could overflow at 24 bits. Opaque red
    // gives 0xFF0000FF.
    return uint32_t(bytes.r) << 24 | uint32_t(bytes.g) << 16 | uint32_t(bytes.b) << 8 | bytes.a;
}

Color ToColor(uint32_t packed) {
    return Color32(uint8_t(packed >> 24), uint8_t(packed >> 16), uint8_t(packed >> 8), uint8_t(packed));
}

Subscription SubscribeToText(const Stream<std::string>& texts, const Ref<Text>& label) {
    return texts.Subscribe(label, [label](const std::string& text) { label->text = text; });
}

double ParseToDouble(std::string_view text, size_t maxIntDigits, size_t maxDecimalDigits) {
    std::string_view digits = Trim(text);
    bool negative = digits.starts_with('-');
    // The sign is set aside and applied at the end, because the whole part of "-0.5" is just 0 and
    // could not carry it.
    if (negative) digits.remove_prefix(1);
    size_t point = std::min(digits.find_first_of(".,"), digits.size());
    // Without a separator, point is the text's length and decimals stay empty; "5." ends up the
    // same way.
    std::string_view whole = digits.substr(0, point),
                     decimals = digits.substr(std::min(point + 1, digits.size()));
    auto fits = [](std::string_view part, size_t most) {
        return !part.empty() && part.size() <= most &&
               std::ranges::all_of(part, [](char c) { return c >= '0' && c <= '9'; });
    };
    // An empty whole part, as in ".5", also takes this way out, with commas turned into points
    // first.
    if (!fits(whole, maxIntDigits) || (!decimals.empty() && !fits(decimals, maxDecimalDigits)))
        return ParseNumber(Replace(std::string(text), ",", ".")).value_or(0);
    double number = double(*ParseInteger(whole));
    // For "3,25" this adds 25 / 10^2 to 3, giving 3.25.
    if (!decimals.empty()) number += double(*ParseInteger(decimals)) / std::pow(10, decimals.size());
    return negative ? -number : number;
}

}  // namespace Extensions
