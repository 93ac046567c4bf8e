/*
 * Builds one button per usable tool in the drawer and keeps drawer, buttons and opening button in
 * agreement with the player's data. The hero's control passes through controlStack into
 * toolPanelActive, whose change hides the drawer on loss and refreshes it either way. Tool updates
 * also end in Refresh, which gathers the buttons' states for toolPanelButton and adopts the tool
 * in the hero's hand. Buttons exist only once the player's data has loaded.
 */
#include "game/gameplay_ui/hud/ToolPanel.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/ui/LayoutGroup.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/ControlStack.h"
#include "game/gameplay_ui/hud/ToolButton.h"
#include "game/gameplay_ui/hud/ToolPanelButton.h"
#include "game/hero/Player.h"
#include "game/playerdata/PlayerData.h"

REFLECT(ToolPanel) {
    BASE(HideableUI);
    FIELD(toolPanelButton);
    FIELD(layout);
    FIELD(toolButtonTemplate);
    FIELD(controlStack);
    OPERATION(ToolPanelButtonOnClick);
}

void ToolPanel::OnCreate() {
    BindUIElement();
    // The drawer starts closed only if there is a toolPanelButton to open it with.
    if (toolPanelButton) Hide();
}

void ToolPanel::OnStart() {
    if (controlStack) {
        controlStack->onEnableControl.Subscribe(this, [this] { toolPanelActive = true; });
        controlStack->onDisableControl.Subscribe(this, [this] { toolPanelActive = false; });
    }
    auto& player = PlayerData::Instance();
    player.playerDataLoaded.OnceTrue(this, [this] { SetupButtons(); });
    player.toolUpdated.Subscribe(this, [this](ToolType type) {
        // Updates that arrive before the data has loaded are dropped; SetupButton refreshes each
        // button as it makes it.
        if (type != ToolType::None && PlayerData::Instance().playerDataLoaded.Get()) Refresh();
    });
    toolPanelActive.Subscribe(this, [this](bool active) { ToolPanelActive(active); });
    Show();
    if (auto hero = Player::instance)
        hero->playerInControl.Subscribe(this, [this](bool inControl) { PlayerInControl(inControl); });
    MarkInitialized();
}

void ToolPanel::SetupButtons() {
    for (ToolType type : EnumValues<ToolType>())
        if (type != ToolType::Portal_Key && std::ranges::count(Constants::ExcludedTools, type) == 0)
            SetupButton(type);
}

void ToolPanel::SetupButton(ToolType type) {
    // The ButtonOf test keeps one button per type, so running the setup again adds no duplicates.
    if (!toolButtonTemplate || !layout || ButtonOf(type)) return;
    auto made = toolButtonTemplate->Instantiate(&layout->object);
    auto button = made->GetComponent<ToolButton>();
    if (!button) return made->Destroy();
    made->name = ToText(type) + " " + made->name;
    made->SetActive(false);  // until its blueprint is found
    buttons.push_back(button);
    button->toolPanel = this;
    button->type = type;
    // This comes after the type is set, because ToolButton::Refresh returns at once for
    // ToolType::None and the button would stay inactive.
    button->Refresh();
}

Ref<ToolButton> ToolPanel::ButtonOf(ToolType type) const {
    auto found =
        std::ranges::find_if(buttons, [type](auto& button) { return button && button->type == type; });
    return found == buttons.end() ? nullptr : *found;
}

void ToolPanel::ShowUI(bool playSound) {
    if (!toolPanelActive) return;  // it comes with the hero's control
    // PlaySound picks its sound from Hiding(), so it has to run before Show can change that state.
    if (playSound) PlaySound();
    Show();
}

void ToolPanel::Show() {
    if (auto game = GamePlayController::Instance(); game && game->ShouldShowGameUI()) HideableUI::Show();
}

void ToolPanel::PlaySound() const {
    ::PlaySound(Hiding() ? AudioReference::OpenToolDrawer : AudioReference::CloseToolDrawer);
}

// Changes the tool silently and leaves the drawer as it is, which lets Refresh call it at any
// time.
void ToolPanel::SetTool(ToolType type) { SetCurrentTool(ButtonOf(type)); }

void ToolPanel::SetTool(Ref<ToolButton> button) {
    if (button == currentTool) return;
    SetCurrentTool(button);
    ShowUI(true);
}

void ToolPanel::SetCurrentTool(Ref<ToolButton> button) {
    currentTool = button;
    if (toolPanelButton) toolPanelButton->SetIcon(button ? button->type : ToolType::None);
}

void ToolPanel::Refresh() {
    bool anyAlert = false, anyUsable = false;
    for (auto& button : buttons) {
        if (!button) continue;
        button->Refresh();
        anyAlert |= button->isAlert.Get();
        anyUsable |= button->IsUsable();
    }
    if (toolPanelButton) {
        if (PlayerData::Instance().playerDataLoaded.Get()) toolPanelButton->SetAlert(anyAlert);
        // Nothing in this class shows the opening button again; it is only hidden here when no
        // tool can be used.
        if (!anyUsable) toolPanelButton->Hide();
    }
    if (auto hero = Player::instance) SetTool(hero->toolInHand);
}

void ToolPanel::ToolPanelActive(bool active) {
    // Regaining control does not open the drawer, it only brings its contents up to date.
    if (!active) Hide();
    Refresh();
}

// The hero's object is the key under which control is given and withdrawn, so both calls must pass
// the same one. The panel itself reacts only through the stack's two events.
void ToolPanel::PlayerInControl(bool inControl) {
    if (!controlStack || !Player::instance) return;
    Ref<SceneObject> hero = &Player::instance->object;
    if (inControl)
        controlStack->EnableControl(hero);
    else
        controlStack->DisableControl(hero);
}
