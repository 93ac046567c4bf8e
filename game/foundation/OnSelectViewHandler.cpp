/*
 * Gives a control its selected colour at start and then turns pointer and selection events into a
 * punch. Pointing only selects the control; the punch follows from OnSelect, so pointer and game
 * pad share one path.
 */
#include "game/foundation/OnSelectViewHandler.h"

#include "engine/core/Reflection.h"
#include "engine/input/Input.h"
#include "engine/ui/Toggle.h"
#include "game/foundation/Constants.h"

REFLECT(OnSelectViewHandler) {
    FIELD(changeColor);
    FIELD(punchIntensity);
    FIELD(animationTime);
    OPERATION(PlayPunchAnimation);
}

void OnSelectViewHandler::OnStart() {
    control = GetComponent<Control>();
    if (control && changeColor) {
        ControlColors colors = control->colors;
        colors.selected = TovanConsts::HighlightedColor;
        control->colors = colors;
    }
    auto toggle = GetComponent<Toggle>();
    // A toggle that already has a punch keeps it.
    if (toggle && !toggle->enterPunch)
        toggle->enterPunch = std::make_shared<Punch>(Punch{TovanConsts::SharedPunchScale});
}

void OnSelectViewHandler::PlayPunchAnimation() {
    if (control) control->PlayPunch({Vector3::One * punchIntensity, animationTime});
}

void OnSelectViewHandler::OnPointerEnter(const PointerEvent&) {
    // Selecting would take the selection away from a text field, so pointing does nothing while
    // text is wanted.
    if (control && control->CanInteract() && !Input::TextWanted()) control->Select();
}

void OnSelectViewHandler::OnSelect(bool byMove) {
    auto toggle = GetComponent<Toggle>();
    // A toggle that was moved to answers by itself, in place of the punch below.
    if (toggle && byMove) return toggle->AnswerEntry();
    PlayPunchAnimation();
}

void OnSelectViewHandler::OnDisable() {
    if (control) control->StopPunch();
}
