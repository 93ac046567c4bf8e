/*
 * Fills a container with buttons for the blueprints in the player's inventory; a click starts a
 * new sketchbook drawing of the blueprint's type. SetupButtons does the work, both when the panel
 * is enabled and when the player data reports that it has loaded, and replaces all former buttons
 * each time.
 */
#include "game/drawing/SketchbookDrawingPanel.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Enumerations.h"
#include "game/playerdata/BlueprintItemInstance.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(SketchbookDrawingPanel) {
    FIELD(sketchbookButtonPrefab);
    FIELD(buttonContainer);
    FIELD(note);
    OPERATION(Show);
    OPERATION(Hide);
}

// Returns true when the prefab or the container is missing, so callers go on only when it is
// false. Both are checked, so that one run logs all that is missing.
bool SketchbookDrawingPanel::ValidateComponents() const {
    if (!sketchbookButtonPrefab)
        ChannelLogger::LogChannel("info", LogSeverity::Error, "SketchbookDrawingPanel prefab not set");
    if (!buttonContainer)
        ChannelLogger::LogChannel("info", LogSeverity::Error,
                                  "SketchbookDrawingPanel buttonContainer not set");
    return !sketchbookButtonPrefab || !buttonContainer;
}

void SketchbookDrawingPanel::OnCreate() {
    if (ValidateComponents()) return;
    PlayerData::Instance().StartDefaultLogin();
    PlayerData::Instance().playerDataLoaded.Subscribe(this, [this](bool loaded) {
        // A failed load leaves the present buttons as they are.
        if (loaded) SetupButtons();
    });
}

// The player may have found a blueprint meanwhile.
void SketchbookDrawingPanel::OnEnable() {
    if (!ValidateComponents()) SetupButtons();
}

void SketchbookDrawingPanel::SetupButtons() {
    // The list is emptied before it is refilled, so it holds only buttons of this run. The old
    // objects go at once and never stand beside the new ones.
    for (auto& old : std::exchange(buttons, {}))
        if (old) old->object.DestroyNow();
    for (auto& item : PlayerData::Instance().GetInventoryByItemClass(CatalogInfo::Catalog_Item_Blueprint)) {
        if (!item) continue;
        BlueprintItemInstance blueprint(item);
        SketchbookDrawingType type = blueprint.sketchbookDrawingType;
        // A blueprint without a type gets no button.
        if (blueprint.blueprintType == BlueprintType::None) continue;

        auto made = sketchbookButtonPrefab->Instantiate(buttonContainer);
        made->name = ToText(type) + made->name;
        made->SetActive(true);
        auto button = made->GetComponentInChildren<Button>(true);  // the note may be hidden still
        if (!button) {
            // A copy of the prefab without a button would be of no use in the container.
            made->Destroy();
            continue;
        }
        buttons.push_back(button);
        button->SetTerm(Enumerations::TermOf(type));
        if (auto picture = made->FindChild("Picture"))
            picture->GetComponent<Image>()->sprite = Constants::GetSprite(type);
        // The type is captured by value, because the loop's variable is gone by the time of the
        // click.
        button->clicked.AddListener(
            this, [this, type](auto&) { SketchbookController::Instance()->NewSketchbookDrawing(type); });
    }
    // The note shows only while there is at least one button.
    if (note) note->SetActive(!buttons.empty());
}
