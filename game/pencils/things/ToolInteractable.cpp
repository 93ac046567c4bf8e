/*
 * Decides what a tool or a bare hand does to a thing that is run by a state machine. Interact
 * filters the call and CanInteract compares the tool with what the machine accepts; then either
 * Use deals the damage and sends the events, or Refuse falls back to a touch. WaitsForTool asks
 * something else, whether a tool that the hero owns would do, and with that steers AnswersTouch
 * and the hint in Refuse.
 */
#include "game/pencils/things/ToolInteractable.h"

#include <algorithm>
#include <map>

#include "engine/input/Input.h"
#include "engine/machines/StateMachine.h"
#include "game/creatures/Creature.h"
#include "game/drawing/Distortion.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/hero/Player.h"
#include "game/pencils/PencilFeedback.h"
#include "game/pencils/things/Health.h"
#include "game/pencils/things/InteractableData.h"
#include "game/pencils/things/StatInteractables.h"
#include "game/playerdata/PlayerData.h"

REFLECT(ToolInteractable) { BASE(Interactable); }

using ToolAttribute = DrawingAttributes::AttributeType;

// An enhanced tool does what the pencil of its element does.
static const std::map<ToolAttribute, const char*> ELEMENT_EVENTS = {
    {ToolAttribute::Fire, Constants::FireInteractionEvent},
    {ToolAttribute::Ice, Constants::IceInteractionEvent},
    {ToolAttribute::Rain, Constants::RainInteractionEvent},
    {ToolAttribute::Storm, Constants::StormInteractionEvent},
    {ToolAttribute::Life, Constants::LeafInteractionEvent},
    {ToolAttribute::Wind, Constants::WindInteractionEvent}};

// With several fingers down only the first one decides; the pointer is asked only when there are
// no touches.
static bool IsFreshPress() {
    auto& touches = Input::Touches();
    return touches.empty() ? Input::PointerWentDown() : touches.front().phase == TouchPhase::Began;
}

bool ToolInteractable::CanInteract(Ref<ITool> tool) const {
    if (!tool || !allowInteract || !IsEnabled() || !fsmData || !fsmData->mainFSM) return false;
    const StateMachine& machine = *fsmData->mainFSM;
    auto attributes = tool->GetToolAttributes();
    if (!machine.HasEvent(Constants::ToolInteractionEvent) || attributes.empty()) return false;
    // Without a list, any tool that has an attribute will do. With one, a single match is enough:
    // Fire and Ice pass where only Ice is accepted. An empty list lets nothing pass.
    if (!machine.HasVariable(Constants::AcceptedToolAttributes)) return true;
    auto accepted = machine.Get<std::vector<ToolAttribute>>(Constants::AcceptedToolAttributes);
    return std::ranges::find_first_of(attributes, accepted) != attributes.end();
}

void ToolInteractable::Interact(Ref<ITool> tool) {
    // A thing that toggles reacts only to the start of a press, so holding on does not switch it
    // back again.
    if (toggleInteract && !IsFreshPress()) return;
    // Use and Refuse rely on these checks and follow fsmData and mainFSM without asking again.
    if (!fsmData || !fsmData->CheckInteractRequirements() || !fsmData->mainFSM) return;
    if (CanInteract(tool))
        Use(*tool);
    else
        Refuse();
}

void ToolInteractable::Use(const ITool& tool) {
    auto machine = fsmData->mainFSM;
    auto attributes = tool.GetToolAttributes();
    if (fsmData->health) fsmData->health->Hurt(tool.ToolPower(), attributes);
    for (ToolAttribute attribute : attributes) {
        // A tool with several elements sends one event for each, in the order of its attributes;
        // Storm also reaches the creature.
        if (ELEMENT_EVENTS.contains(attribute)) machine->SendEvent(ELEMENT_EVENTS.at(attribute));
        if (attribute == ToolAttribute::Storm && creatureData) creatureData->StormInteraction();
    }
    // Set before ToolInteractionEvent goes out, so that the machine finds this tool's attributes
    // when it reacts.
    machine->Set(Constants::ToolAttributes, attributes);
    if (statItem) statItem->OnToolInteraction(attributes);
    // CanInteract asks only whether the machine has the event, so a tool can get here while it
    // does not answer. That is asked before sending, as the event itself may change the answer.
    if (!machine->Answers(Constants::ToolInteractionEvent)) fsmData->Tease();
    machine->SendEvent(Constants::ToolInteractionEvent);
}

// Whatever blows wear down takes any tool, unless a bare hand does it too.
bool ToolInteractable::WaitsForTool() const {
    const StateMachine& machine = *fsmData->mainFSM;
    if (!machine.Answers(Constants::ToolInteractionEvent)) return false;
    bool isChoosy = machine.HasVariable(Constants::AcceptedToolAttributes);
    // A machine with a list goes on to the search. One without needs health and no touch event of
    // its own, else it waits for nothing.
    if (!isChoosy && (!fsmData->health || machine.HasEvent(TouchEvent()))) return false;
    auto accepted = machine.Get<std::vector<ToolAttribute>>(Constants::AcceptedToolAttributes);
    return std::ranges::any_of(EnumValues<ToolType>(), [&](ToolType tool) {
        auto attribute = ParseEnum<ToolAttribute>(ToText(tool));
        // A tool counts if its name is also an attribute and, where there is a list, stands in it.
        // Without a list, accepted is not looked at. The hero must own the tool as well.
        bool fits = attribute && (!isChoosy || std::ranges::count(accepted, *attribute) > 0);
        return fits && PlayerData::Instance().HasTool(tool) > LoadoutState::None;
    });
}

bool ToolInteractable::AnswersTouch() const { return Interactable::AnswersTouch() || WaitsForTool(); }

void ToolInteractable::Refuse() {
    auto machine = fsmData->mainFSM;
    // A puzzle object whose machine has an event for the missing tool is spared the highlight and
    // the hero's gesture.
    if (fsmData->isPuzzleObject && !machine->HasEvent(Constants::NoToolInteractionEvent)) {
        fsmData->ApplyWrongPuzzleObjectHighlighting();
        if (Player::instance && Player::instance->Rig()) Player::instance->Rig()->SetWrongAnimation();
    }
    Touch(TouchEvent());
    // Asked after Touch, so that it judges the state which the touch has left behind.
    if (!IsEnabled() || !WaitsForTool()) return;  // one that is not ready yet has nothing against this tool
    // No player at all counts as a bare hand.
    bool isBareHand = !Player::instance || !Player::instance->activeTool;
    PencilFeedback::HeroSays(isBareHand ? "Tools/PutAway" : "Tools/Another");
    if (auto game = GamePlayController::Instance(); game && game->toolBar) game->toolBar->ShowUI(false);
}
