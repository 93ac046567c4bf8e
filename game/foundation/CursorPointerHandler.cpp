#include "game/foundation/CursorPointerHandler.h"

void CursorPointerHandler::Init(const Ref<Control>& newControl) {
    control = newControl;
    isPointerOver = false;
}

void CursorPointerHandler::ReturnScale() {
    if (control) control->StopPunch();
}

void CursorPointerHandler::OnPointerEnter(const PointerEvent&) {
    if (!control) return;
    isPointerOver = true;
    control->Select();
}

void CursorPointerHandler::OnSelect(bool) {
    if (!isPointerOver && control) control->AnswerEntry();
}

void CursorPointerHandler::OnDisable() {
    isPointerOver = false;
    ReturnScale();
}
