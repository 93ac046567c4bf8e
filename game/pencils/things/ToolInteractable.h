#pragma once

#include "game/pencils/things/Interactable.h"

// A thing that tools act on. Its machine knows "ToolInteractionEvent", and may name the tools that fit in
// the variable "acceptedToolAttributes".
class ToolInteractable : public Interactable {
public:
    bool CanInteract(Ref<ITool> tool) const override;
    bool AnswersTouch() const override;  // or the hero does, whose tool is put away
    void Interact(Ref<ITool> tool) override;

private:
    void Use(const ITool& tool);
    void Refuse();
    bool WaitsForTool() const;  // that the hero owns
};
