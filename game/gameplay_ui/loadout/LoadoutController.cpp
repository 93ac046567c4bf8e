/*
 * Ties the choice panels and slot bars together, from their setup to saving and closing. The
 * confirm button is shown or hidden as the pencil panel's equipped state changes. Confirming and
 * cancelling both save and close, but only completion goes on to pack everything the player owns.
 * Recommendations are passed to the panels by slot type, and setupCompleted turns true when the
 * panels have reported in.
 */
#include "game/gameplay_ui/loadout/LoadoutController.h"

#include <algorithm>

#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/loadout/ChoicePanel.h"
#include "game/gameplay_ui/loadout/Loadout.h"
#include "game/menus/widgets/BackButton.h"
#include "game/menus/widgets/TextController.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"

REFLECT(LoadoutController) {
    FIELD(title);
    FIELD(cancelButton);
    FIELD(confirmButton);
    FIELD(choices);
    FIELD(loadouts);
    OPERATION(Refresh);
}

void LoadoutController::OnCreate() {
    instance = this;
    if (title) title->SetTitleFromLocalization("Dialogs/Loadout_Title");
    if (confirmButton) confirmButton->clicked.Subscribe(this, [this] { OnComplete(); });
    if (cancelButton) cancelButton->clicked.Subscribe(this, [this] { OnCancel(); });
    // Panels need this link to report their setup; until it is set their report is held back.
    for (auto& panel : choices) panel->loadoutController = this;
}

void LoadoutController::OnStart() {
    // Confirming stays out of reach until a pencil is equipped; tools have no say in it.
    EquipChanged(false);
    for (auto& panel : choices)
        if (panel->Kind() == LoadoutSlotType::Pencil)
            panel->equipped.Subscribe(this, [this](bool equipped) { EquipChanged(equipped); });
}

void LoadoutController::Show() {
    ChannelLogger::LogChannel("loadout", LogSeverity::Message, "Loadout Showing");
    if (!onCompleteAction)
        onCompleteAction = [] {
            if (auto game = GamePlayController::Instance()) game->RefreshGameUI(false);
        };
    // The screen does not wait for the player here: it saves, closes and completes at once,
    // running the default action if none was set.
    OnComplete();
}

void LoadoutController::OnComplete() {
    Close();
    DoComplete(Action(onCompleteAction));  // a copy: it may set the next one
}

void LoadoutController::OnCancel() {
    // Cancelling saves too, so the slots as they stand are stored. Tools and pencils left out stay
    // at Has, since DoComplete is not run.
    Close();
    if (Action action = onCancelAction) action();
}

void LoadoutController::Close() {
    SaveLoadout();
    object.SetActive(false);
}

void LoadoutController::SaveLoadout() {
    for (auto& bar : loadouts) bar->SaveToPlayer();
}

void LoadoutController::Refresh() {
    for (auto& panel : choices) panel->Refresh();
}

void LoadoutController::DoComplete(const Action& action) {
    if (action) action();
    // SaveLoadout has just stored unequipped items as Has, and this raises them to InLoadout
    // again. ToolButton::Refresh counts a tool as found only above Has. It follows the action, so
    // the action still sees the states as saved.
    SetAllToolsInLoadout();
    SetAllPencilsInLoadout();
}

void LoadoutController::SetAllToolsInLoadout() {
    auto& player = PlayerData::Instance();
    for (ToolType tool : EnumValues<ToolType>())
        if (std::ranges::count(Constants::ExcludedTools, tool) == 0 &&
            player.HasTool(tool) == LoadoutState::Has)
            player.HasTool(tool, LoadoutState::InLoadout);
}

void LoadoutController::SetAllPencilsInLoadout() {
    auto& player = PlayerData::Instance();
    for (PencilType pencil : EnumValues<PencilType>())
        if (player.HasPencil(pencil) == LoadoutState::Has) player.HasPencil(pencil, LoadoutState::InLoadout);
}

void LoadoutController::SetRecommended(int level, int stage) {
    if (LevelDetails::instance) SetRecommended(LevelDetails::instance->GetStage(level, stage));
}

void LoadoutController::SetRecommended(const StageDetail* stage) {
    // A null stage is logged and leaves the earlier recommendations standing.
    if (!stage)
        return ChannelLogger::LogChannel("info", LogSeverity::Error, "Recommended values could not be found");
    for (auto& recommended : stage->recommended) SetRecommended(recommended);
}

void LoadoutController::SetRecommended(const LevelRecommendedDetail& recommended) {
    for (auto& panel : choices)
        if (panel->Kind() == recommended.type) panel->Recommend(recommended.name);
}

void LoadoutController::EquipChanged(bool equipped) {
    if (confirmButton) confirmButton->object.SetActive(equipped);
}

void LoadoutController::SetupComplete() {
    // With two panels the first report gives 1 and the second 2, which sets the flag. The test for
    // equality relies on each panel reporting once.
    if (++choicePanelsCompleted == choices.size()) setupCompleted = true;
}
