/*
 * Keeps one approach from being answered twice: the pointer's entry sets a flag and selects the
 * control, and OnSelect answers only while that flag is down.
 */
#include "game/foundation/CursorPointerHandler.h"

#include "engine/input/Input.h"

void CursorPointerHandler::Init(const Ref<Control>& newControl) {
    control = newControl;
    isPointerOver = false;
}

void CursorPointerHandler::ReturnScale() {
    if (control) control->StopPunch();
}

void CursorPointerHandler::OnPointerEnter(const PointerEvent&) {
    if (!control) return;
    // Raised before Select, so an OnSelect during that call already sees it.
    isPointerOver = true;
    if (!Input::TextWanted()) control->Select();  // the mouse may rest anywhere while a name is typed
}

void CursorPointerHandler::OnSelect(bool) {
    if (!isPointerOver && control) control->AnswerEntry();
}

void CursorPointerHandler::OnDisable() {
    isPointerOver = false;
    ReturnScale();
}
