/*
 * Prepares buttons, one or a whole hierarchy, with a punch, the highlight colour and a pointer
 * handler. Both public methods end in Setup, which can run again on the same button without adding
 * a second handler.
 */
#include "game/foundation/PointerEnterSettable.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "game/foundation/Constants.h"
#include "game/foundation/CursorPointerHandler.h"
#include "game/foundation/OnSelectViewHandler.h"

static std::shared_ptr<Punch> SharedPunch() {
    auto punch = std::make_shared<Punch>();
    punch->scale = TovanConsts::SharedPunchScale;
    return punch;
}

void PointerEnterSettable::SetupPointerEnterVisual(bool includeInactive) {
    // One punch serves all the buttons of this call, so changing it later through one button would
    // change it for the others.
    auto punch = SharedPunch();
    for (auto& button : object.GetComponentsInChildren<Button>(includeInactive)) Setup(*button, punch);
}

void PointerEnterSettable::SetupPointerEnterVisual(const Ref<Button>& button) {
    if (button) Setup(*button, SharedPunch());
}

void PointerEnterSettable::Setup(Button& button, const std::shared_ptr<Punch>& punch) {
    // A button with a punch of its own keeps it.
    if (!button.enterPunch) button.enterPunch = punch;
    ControlColors colors = button.colors;
    colors.selected = TovanConsts::HighlightedColor;
    button.colors = colors;
    if (auto other = button.GetComponent<OnSelectViewHandler>()) other->SetEnabled(false);  // one answers
    if (!button.GetComponent<CursorPointerHandler>())
        button.object.AddComponent<CursorPointerHandler>()->Init(&button);
}
