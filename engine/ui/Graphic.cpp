/*
 * Counts up Interface::structure when graphics come or go and when groups change, and finds out by
 * walking up the parents what the groups above an object allow.
 */
#include "engine/ui/Graphic.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Control.h"
#include "engine/ui/Interface.h"

Rectangle& Graphic::Area() const {
    if (!area) area = object.GetOrAddComponent<Rectangle>();
    return *area;
}

void Graphic::SetTint(Color newTint) {
    // An equal tint keeps the finished sketch.
    if (tint == newTint) return;
    tint = newTint;
    changed = true;
}

void Graphic::OnEnable() { Interface::structure++; }
void Graphic::OnDisable() { Interface::structure++; }

void GraphicGroup::FieldChanged() {
    Interface::structure++;
    bool lets = interactable && IsEnabled();
    if (lets == letInteract) return;
    letInteract = lets;
    for (auto& control : object.GetComponentsInChildren<Control>()) control->ShowState();
}

// The nearest enabled group with a say ends the walk. One that is not interactable wins over its
// own ignoresParents, since it is asked first.
bool GraphicGroup::IsInteractable(const SceneObject& object) {
    for (auto* above = &object; above; above = above->Parent().Get()) {
        auto group = above->GetComponent<GraphicGroup>();
        if (!group || !group->IsEnabled()) continue;
        if (!group->interactable) return false;
        if (group->ignoresParents) return true;
    }
    return true;
}

// Unlike IsInteractable, this counts disabled groups too and does not stop at ignoresParents.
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
