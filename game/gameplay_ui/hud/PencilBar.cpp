/*
 * Builds a button for each owned pencil and decides when the case and its opening button are on
 * screen. Three states meet here: open is the player's choice, showUI the game's wish, and
 * pencilPanelActive tells whether control is free. Show() and Hide() leave open alone, so a case
 * that was put away can come back as the player left it; Toggle() is what changes it. Loss of
 * control runs from PlayerInControl through ControlStack to PanelActive.
 */
#include "game/gameplay_ui/hud/PencilBar.h"

#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/core/Template.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/ControlStack.h"
#include "game/gameplay_ui/hud/PencilButton.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/FirstFind.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookMenu.h"

REFLECT(PencilBar) {
    BASE(HideableUI);
    FIELD(pencilBarButton);
    FIELD(pencilBarButtonUI);
    FIELD(pencilButtonImage);
    FIELD(pencilButtonOpen);
    FIELD(pencilButtonClosed);
    FIELD(drawControlsPanel);
    FIELD(buttonTemplate);
    FIELD(layout);
    FIELD(controlStack);
}

static bool IsAtBookshelf() { return Constants::GetActiveSceneName() == Constants::Scene_Bookshelf_Menu; }

static bool IsDisplayForbidden() {
    auto game = GamePlayController::Instance();
    return game && !game->ShouldShowGameUI();
}

void PencilBar::OnCreate() {
    BindUIElement();
    if (pencilBarButton) {
        Hide();
        pencilBarButton->clicked.Subscribe(this, [this] {
            Toggle();
            // Read after Toggle() has flipped open: a case just opened withdraws the hint, one
            // just closed asks for it.
            auto speak = open ? FirstFind::Withdraw : FirstFind::Explain;
            speak("PencilCase");
        });
        Watch(SketchbookController::Visible).Subscribe(this, [this](bool drawing) {
            RefreshControlButton(!drawing);
        });
    }
    if (controlStack) {
        controlStack->onEnableControl.Subscribe(this, [this] { pencilPanelActive = true; });
        controlStack->onDisableControl.Subscribe(this, [this] { pencilPanelActive = false; });
    }
    pencilPanelActive.Subscribe(this, [this](bool active) { PanelActive(active); });
}

void PencilBar::OnStart() {
    // The resting height, from which MoveInOrOut measures; it must be read before the bar has been
    // moved.
    originalPosY = transform.Position().y;
    auto& player = PlayerData::Instance();
    player.playerDataLoaded.OnceTrue(this, [this] {
        // Buttons first: Toggle() leads to RefreshControlButton, which hides the opener while
        // there is no pencil.
        SetupButtons();
        Toggle();
    });
    player.pencilUpdated.Subscribe(this, [this](PencilType type) {
        // Earlier updates can be dropped, since SetupButtons asks for each pencil once the data is
        // there.
        if (PlayerData::Instance().playerDataLoaded.Get()) SetupButton(type);
    });
    if (auto hero = Player::instance)
        hero->playerInControl.Subscribe(this, [this](bool inControl) { PlayerInControl(inControl); });
    MarkInitialized();
}

void PencilBar::SetupButtons() {
    for (PencilType type : EnumValues<PencilType>()) SetupButton(type);
}

void PencilBar::SetupButton(PencilType type) {
    if (!buttonTemplate || !layout || type == PencilType::None) return;
    // A further update for a known pencil refreshes its button, so no pencil gets two.
    if (auto known = ButtonOf(type)) return known->Refresh();
    if (PlayerData::Instance().HasPencil(type) == LoadoutState::None) return;
    auto made = buttonTemplate->Instantiate(&layout->object);
    auto button = made->GetComponent<PencilButton>();
    if (!button) return made->Destroy();
    made->name = ToText(Constants::GetDrawingType(type)) + " " + made->name;
    made->SetActive(true);
    // One that is found just now takes the place that it will have in every later stage.
    auto next = std::ranges::find_if(buttons, [type](auto& other) { return other && other->type > type; });
    // With types 1 and 4 in the row, type 3 goes before 4, here and in the vector; without a
    // higher one it stays last. The iterator is used before insert, which may invalidate it.
    if (next != buttons.end()) made->SetSiblingIndex((*next)->object.SiblingIndex());
    buttons.insert(next, button);
    button->SetType(type);
    button->SetParent(this);
    button->Refresh();
}

Ref<PencilButton> PencilBar::ButtonOf(PencilType type) const {
    auto found =
        std::ranges::find_if(buttons, [type](auto& button) { return button && button->type == type; });
    return found == buttons.end() ? nullptr : *found;
}

void PencilBar::ShowUI() {
    showUI = true;
    // Hide() matters even for a closed case: showUI is true by now, so it can bring up the opening
    // button.
    if (!open) return Hide();
    if (pencilPanelActive) return Show();
    openBeforePlayerControl = true;  // it comes with the hero's control
}

void PencilBar::HideUI() {
    showUI = false;
    Hide();
}

bool PencilBar::IsHideableOnUnwantedScene() const {
    return GamePlayController::IsCutscenePlaying() || IsAtBookshelf();
}

void PencilBar::Show() {
    RefreshControlButton(showUI);
    UpdateControlButtonIcon();
    HideableUI::Show();
}

void PencilBar::Hide() {
    RefreshControlButton(showUI);
    UpdateControlButtonIcon();
    HideableUI::Hide();
}

void PencilBar::Toggle() {
    PlaySound(Hiding() ? AudioReference::PencilCaseOpen : AudioReference::PencilCaseClose);
    // Flipped before the base call, which lands in this class's Show() or Hide(), where the icon
    // is chosen by open.
    open = !open;
    HideableUI::Toggle();
}

void PencilBar::MoveInOrOut(bool up) {
    if (!drawControlsPanel) return;
    // A sinking still under way would pull the bar down again.
    sinking.Cancel();
    // Measured from originalPosY, so a repeated call does not climb further: on a screen 1080 high
    // it is 270 above.
    if (up)
        transform.SetPosition({transform.Position().x, originalPosY + Graphics::ScreenSize().y / 4, 0});
    else
        sinking = Tween::Move(&object, Tween::Axis::Y, originalPosY, 0.4f);
}

void PencilBar::Refresh() {
    bool anyUsable = false;
    for (auto& one : buttons) {
        if (!one) continue;
        // This can clear the button's mark too, as PencilButton::Refresh ends with UnSelect().
        one->Refresh();
        anyUsable |= one->button && one->button->IsEnabled();
    }
    if (!anyUsable && pencilBarButtonUI) pencilBarButtonUI->Hide();
}

void PencilBar::RefreshControlButton(bool wanted) {
    if (!pencilBarButtonUI) {
        if (pencilBarButton) pencilBarButton->object.SetActive(wanted);
        return;
    }
    if (!wanted || !HasAnyPencil() || IsAtBookshelf()) return pencilBarButtonUI->Hide();
    // While the display is forbidden the button is left as it is, neither shown nor hidden.
    if (!IsDisplayForbidden()) pencilBarButtonUI->Show();
}

void PencilBar::UpdateControlButtonIcon() {
    if (pencilButtonImage) pencilButtonImage->sprite = open ? pencilButtonOpen : pencilButtonClosed;
}

void PencilBar::PanelActive(bool active) {
    auto game = GamePlayController::Instance();
    if (!active && !(game && game->InDrawingMode())) Hide();
    // Comes after Hide(), which sets the button by showUI; here control decides instead, and
    // Refresh() may still hide the button if no pencil is usable.
    RefreshControlButton(active);
    Refresh();
}

void PencilBar::PlayerInControl(bool inControl) {
    if (!controlStack || !Player::instance) return;
    Ref<SceneObject> hero = &Player::instance->object;
    if (inControl) {
        // Let go first: ShowUI() shows the case only if pencilPanelActive has turned true, which
        // it does when the last holder leaves.
        controlStack->EnableControl(hero);
        if (openBeforePlayerControl && !IsDisplayForbidden()) ShowUI();
    } else {
        openBeforePlayerControl = open;
        controlStack->DisableControl(hero);
    }
}

void PencilBar::SelectButton(Ref<PencilButton> selected) {
    // The one chosen starts its drawing; one that was selected before becomes Used.
    for (auto& button : buttons) button->Select(button == selected);
}

void PencilBar::ReselectButton(DrawingType type) {
    for (auto& button : buttons) {
        if (Constants::GetDrawingType(button->type) == type)
            button->Reselect(true);
        else
            button->Select(false);
    }
}

void PencilBar::UnselectButton(DrawingType type) {
    if (auto button = ButtonOf(Constants::GetPencilType(type))) button->UnSelect();
}

void PencilBar::UnSelectButtons() {
    for (auto& button : buttons) button->UnSelect();
}

Ref<SceneObject> PencilBar::GetTrailParticles(DrawingType type) const {
    auto button = ButtonOf(Constants::GetPencilType(type));
    // This is the button's own object, destroyed with it; the two getters below hand out templates
    // instead.
    return button ? button->particleTrail : nullptr;
}

std::shared_ptr<Template> PencilBar::GetEffectParticles(DrawingType type) const {
    return LookOf(type).effectParticle;
}

std::shared_ptr<Template> PencilBar::GetInteractionParticles(DrawingType type) const {
    return LookOf(type).interactionParticle;
}

Pencil PencilBar::LookOf(DrawingType type) const {
    // Without pencils or manager an empty Pencil comes back, so the getters above need no check.
    auto looks = HasAnyPencil() ? VORK2ResourceManager::Instance() : nullptr;
    return looks ? looks->GetPencil(Constants::GetPencilType(type)) : Pencil();
}
