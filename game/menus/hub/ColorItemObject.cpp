/*
 * Dyes the cutouts of one thing in the hub and offers it to the edit controller for colouring. A
 * preview dyes them at once, confirming keeps that colour, and a reset dyes them with the kept one
 * again.
 */
#include "game/menus/hub/ColorItemObject.h"

#include "engine/data/Localization.h"
#include "engine/terrain/Cutout.h"
#include "game/foundation/PalloColors.h"
#include "game/hero/Player.h"
#include "game/menus/hub/HubEditController.h"

REFLECT(ColorItemObject) {
    FIELD(colorType);
    FIELD(defaultPalloColor);
    OPERATION(ShownColor);
}

std::string NameOf(ColorItemType type) { return Localization::Get("HubEdit/ColorItem_" + ToText(type)); }

void ColorItemObject::OnCreate() {
    // With no cutout here or below there is nothing to dye, so the object switches itself off.
    if (!object.GetComponentInChildren<Cutout>(true)) return object.SetActive(false);
    ResetToDefaultColor();
}

void ColorItemObject::OnStart() {
    HubEditController::WhenPresent(this, [this](HubEditController& editor) {
        editor.AddColorItem({this, this});
    });
    Player::playerNotification.Subscribe(this, [this](const Ref<Player>& hero) {
        // Turned like the hero at each notification; when there is no hero it keeps its last
        // rotation.
        if (hero) transform.SetRotation(hero->transform.Rotation());
    });
}

PalloColor ColorItemObject::ShownColor() const { return PalloColors::GetEnumFromColor(previewColor); }

void ColorItemObject::SetPreviewColor(Color color) {
    previewColor = color;
    for (auto& cutout : object.GetComponentsInChildren<Cutout>(true)) cutout->color = color;
}

void ColorItemObject::ResetToDefaultColor() {
    // The default replaces the confirmed colour as well, so a later ResetColor returns to the
    // default and not to the earlier choice.
    currentColor = PalloColors::GetColorFromEnum(defaultPalloColor);
    ResetColor();
}

void ColorItemObject::CenterCamera() {
    if (auto editor = HubEditController::Instance()) editor->CenterCamera(&object);
}
