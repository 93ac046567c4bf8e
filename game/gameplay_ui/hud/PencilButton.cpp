/*
 * Gives one pencil its looks, its mark and its click. A click goes to PencilBar::SelectButton,
 * which calls Select on the whole row; the chosen button starts the drawing. The mark lives in
 * state, and ChangeState turns it into outline colour and size. SetType has to come before Refresh
 * and Select, which both go by type.
 */
#include "game/gameplay_ui/hud/PencilButton.h"

#include "engine/core/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/gameplay_ui/hud/PencilBar.h"
#include "game/playerdata/PlayerData.h"

REFLECT(PencilButton) {
    FIELD(type);
    FIELD(button);
    FIELD(icon);
    FIELD(outline);
    FIELD(selectedScale);
    FIELD(baseColor);
    FIELD(selectedColor);
}

void PencilButton::OnStart() {
    state.Subscribe(this, [this](SelectedPencilState now) { ChangeState(now); });
}

void PencilButton::OnDestroy() {
    if (particleTrail) particleTrail->Destroy();
}

void PencilButton::SetType(PencilType pencil) {
    type = pencil;
    auto looks = VORK2ResourceManager::Instance();
    Pencil look = looks ? looks->GetPencil(type) : Pencil();
    // Without an image no trail is made either, and particleTrail stays as it was.
    if (!look.image)
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "VORK2ResourceManager pencil image is not set");
    if (icon) icon->sprite = look.image;
    if (!look.trailParticle) return;
    particleTrail = look.trailParticle->Instantiate();
    particleTrail->SetActive(false);
}

void PencilButton::SetParent(Ref<PencilBar> bar) {
    if (bar && button) button->clicked.Subscribe(bar, [this, bar] { bar->SelectButton(this); });
}

void PencilButton::Refresh() {
    if (!button || !icon) return;
    // Goes by the order of LoadoutState: a pencil that is owned but no higher than Has stays
    // hidden.
    button->object.SetActive(PlayerData::Instance().HasPencil(type) > LoadoutState::Has);
    UnSelect();
}

void PencilButton::Select(bool selected) {
    if (!selected) {
        // A button that was not selected keeps its state, so None does not become Used.
        if (state.Get() == SelectedPencilState::Selected) state = SelectedPencilState::Used;
        return;
    }
    if (DrawingManager::instance)
        DrawingManager::instance->StartWorldDrawing(Constants::GetDrawingType(type));
    // Set last, so the button ends up selected whatever the start of the drawing did to the marks.
    state = SelectedPencilState::Selected;
}

void PencilButton::Reselect(bool selected) {
    if (selected) state = SelectedPencilState::Selected;
}

void PencilButton::ChangeState(SelectedPencilState now) {
    // Used looks the same as None.
    bool selected = now == SelectedPencilState::Selected;
    if (outline) outline->color = selected ? selectedColor : baseColor;
    transform.SetLocalScale(Vector3::One * (selected ? selectedScale : 1));
}
