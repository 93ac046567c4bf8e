#include "engine/ui/Graphic.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Control.h"
#include "engine/ui/Interface.h"

Rectangle& Graphic::Area() const {
    if (!area) area = object.GetOrAddComponent<Rectangle>();
    return *area;
}

void Graphic::SetTint(Color newTint) {
    if (tint == newTint) return;
    tint = newTint;
    changed = true;
}

void Graphic::OnEnable() { Interface::structure++; }
void Graphic::OnDisable() { Interface::structure++; }

void GraphicGroup::FieldChanged() {
    Interface::structure++;
    bool lets = interactable && IsEnabled();
    if (std::exchange(letInteract, lets) == lets) return;
    for (auto& control : object.GetComponentsInChildren<Control>()) control->ShowState();
}

// From the object upwards, as far as groups count; stops when the function gives false.
template <class F>
static bool EveryGroup(const SceneObject& object, const F& holds) {
    for (auto* above = &object; above; above = above->Parent().Get()) {
        auto group = above->GetComponent<GraphicGroup>();
        if (!group || !group->IsEnabled()) continue;
        if (!holds(*group)) return false;
        if (group->ignoresParents) return true;
    }
    return true;
}

float GraphicGroup::AlphaOf(const SceneObject& object) {
    float alpha = 1;
    EveryGroup(object, [&](auto& group) { return alpha *= group.alpha, true; });
    return alpha;
}

bool GraphicGroup::IsInteractable(const SceneObject& object) {
    return EveryGroup(object, [](auto& group) { return group.interactable.Get(); });
}

bool GraphicGroup::IsLeaving(const SceneObject& object) {
    for (auto* above = &object; above; above = above->Parent().Get())
        if (auto group = above->GetComponent<GraphicGroup>(); group && (group->leaving || group->hidden))
            return true;
    return false;
}

REFLECT(Graphic) {
    FIELD(color);
    FIELD(catchesPointer);
}

REFLECT(GraphicGroup) {
    FIELD(alpha);
    FIELD(interactable);
    FIELD(catchesPointer);
    FIELD(ignoresParents);
}
