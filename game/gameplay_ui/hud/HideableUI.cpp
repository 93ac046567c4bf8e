/*
 * Shows and hides a panel through its AnimatedElement; without one, the calls move nothing. The
 * instant variants borrow instantTransition for a single call, and Toggle goes by Hiding(). Show
 * and Hide are virtual, so Toggle and the instant variants reach a subclass's version too.
 * TabbedHideableUI adds an arrow that flips when the animation ends.
 */
#include "game/gameplay_ui/hud/HideableUI.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/AnimatedElement.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(HideableUI) {
    FIELD(uiElement);
    FIELD(instantTransition);
    OPERATION(Show);
    OPERATION(Hide);
    OPERATION(Toggle);
    OPERATION(ShowInstant);
    OPERATION(HideInstant);
    OPERATION(Hiding);
}

REFLECT(TabbedHideableUI) {
    BASE(HideableUI);
    FIELD(tabIconRT);
    OPERATION(Open);
    OPERATION(Close);
}

void HideableUI::BindUIElement() {
    if (!uiElement) uiElement = object.GetComponentInChildren<AnimatedElement>();
    if (!uiElement)
        ChannelLogger::LogChannel("info", LogSeverity::Message, "{0} has no element", object.name);
}

void HideableUI::Show() {
    hideDisposable.Dispose();
    if (uiElement) uiElement->Show(instantTransition);
}

void HideableUI::Hide() {
    showDisposable.Dispose();
    // An element that is off or inactive is left alone, yet a planned show has been cancelled by
    // then.
    if (uiElement && uiElement->IsEnabled() && uiElement->object.IsActive())
        uiElement->Hide(instantTransition);
}

void HideableUI::Toggle() {
    if (Hiding())
        Show();
    else
        Hide();
}

void HideableUI::ShowInstant() {
    bool before = std::exchange(instantTransition, true);
    Show();
    instantTransition = before;
}

void HideableUI::HideInstant() {
    bool before = std::exchange(instantTransition, true);
    Hide();
    instantTransition = before;
}

// False without an element, so Toggle then takes the Hide branch.
bool HideableUI::Hiding() const { return uiElement && !uiElement->IsVisible(); }

Stream<Nothing> HideableUI::onShow() const {
    return uiElement ? uiElement->showFinished.AsStream() : Stream<Nothing>();
}
Stream<Nothing> HideableUI::onHide() const {
    return uiElement ? uiElement->hideFinished.AsStream() : Stream<Nothing>();
}

void TabbedHideableUI::Show() {
    // Planned before the base call, so that an end reported during that call is not missed.
    if (Hiding()) FlipTabIconAfter(onShow());
    HideableUI::Show();
}

void TabbedHideableUI::Hide() {
    if (!Hiding()) FlipTabIconAfter(onHide());
    HideableUI::Hide();
}

// A drawer that turns back on its way ends as it began, and so does its arrow.
void TabbedHideableUI::FlipTabIconAfter(const Stream<Nothing>& animationEnd) {
    if (flip) return flip.Dispose();
    flip = animationEnd.Once(this, [this] { FlipTabIcon(); });
}

void TabbedHideableUI::FlipTabIcon() {
    if (!tabIconRT) return;
    Vector3 scale = tabIconRT->transform.LocalScale();
    // Both signs change, which is half a turn: (1, 1) becomes (-1, -1), and the next flip restores
    // it.
    tabIconRT->transform.SetLocalScale({-scale.x, -scale.y, 1});
}
