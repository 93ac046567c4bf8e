#pragma once

#include <memory>
#include <vector>

#include "engine/animation/Tween.h"
#include "game/foundation/DrawingTypes.h"
#include "game/gameplay_ui/hud/HideableUI.h"

class Button;
class ControlStack;
class Image;
class LayoutGroup;
class PencilButton;
class Sprite;
class Template;
struct Pencil;

// The pencil case: a button for every pencil that the player owns.
class PencilBar : public HideableUI {
public:
    // The button that opens and closes the case.
    Ref<Button> pencilBarButton;
    Ref<HideableUI> pencilBarButtonUI;
    Ref<Image> pencilButtonImage;
    std::shared_ptr<Sprite> pencilButtonOpen, pencilButtonClosed;

    Ref<SceneObject> drawControlsPanel;  // when it lies in the bar's place, the bar moves up for it
    std::shared_ptr<Template> buttonTemplate;
    Ref<LayoutGroup> layout;
    Ref<ControlStack> controlStack;  // held while the hero is out of control
    Property<bool> pencilPanelActive{true};

    // What the display as a whole wants. A case that the player has closed stays closed.
    void ShowUI();
    void HideUI();
    bool IsHideableOnUnwantedScene() const;

    void Show() override;
    void Hide() override;
    void Toggle() override;
    void MoveInOrOut(bool up);
    using HideableUI::Refresh;
    void Refresh() override;

    bool HasAnyPencil() const { return !buttons.empty(); }
    void SelectButton(Ref<PencilButton> selected);
    void ReselectButton(DrawingType type);
    void UnselectButton(DrawingType type);
    void UnSelectButtons();

    // How a pencil looks. None while the bar has no pencil.
    Ref<SceneObject> GetTrailParticles(DrawingType type) const;
    std::shared_ptr<Template> GetEffectParticles(DrawingType type) const;
    std::shared_ptr<Template> GetInteractionParticles(DrawingType type) const;

    void OnCreate() override;
    void OnStart() override;

private:
    void SetupButtons();
    void SetupButton(PencilType type);
    Ref<PencilButton> ButtonOf(PencilType type) const;
    Pencil LookOf(DrawingType type) const;
    void RefreshControlButton(bool wanted);
    void UpdateControlButtonIcon();
    void PanelActive(bool active);
    void PlayerInControl(bool inControl);

    std::vector<Ref<PencilButton>> buttons;
    bool showUI = false;  // the game's wish
    bool open = false;    // the player's
    bool openBeforePlayerControl = false;
    float originalPosY = 0;
    Tween sinking;
};
