// Drawing mode's pencil and guides.

#include <algorithm>

#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "game/backend/PlayerTitleData.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/Drawing.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/TexturePainter.h"
#include "game/drawing/ThicknessSlider.h"
#include "game/playerdata/DrawingData.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/guides/SketchbookGuidePanel.h"

// Keeps line width, glitter mark and tracing guide in step between the widgets, the drawing
// manager and the player's settings. Setting up the guide loads the stored choices first, then
// listens to the two toggles. The guide toggle opens and closes the panel, the layer toggle moves
// the guide picture among its siblings and saves itself, and a picture handed in closes the panel
// again. A ready-made hero goes the same way, by a click on its guide button.
bool SketchbookController::InitializeThickness() {
    auto manager = DrawingManager::instance;
    if (!manager || !manager->currentDrawing) return false;
    float own =
        std::clamp(manager->currentDrawing->thickness, TexturePainter::THINNEST, TexturePainter::THICKEST);
    // The larger value wins: a drawing of 3 with the slider at 5 gives 5, and 6 with 5 gives 6, as
    // far as the clamp allows it.
    float thickness = std::max(own, thicknessSlider->thickness.Get());
    thicknessSlider->thickness = thickness;
    UpdateLineThickness(thickness);
    return true;
}

void SketchbookController::UpdateLineThickness(float thickness) {
    if (auto manager = DrawingManager::instance) manager->SetThickness(thickness);
    texturePainter->UpdateBrushSize(thickness);
}

void SketchbookController::InitializeColorPicker() { colorPicker->SetPlayerDefaults(); }

void SketchbookController::EnableGlitterDrawing(bool enabled) {
    GlitterDrawingEnabled = enabled;
    SetShown(glitterMark, enabled);
}

// Settings are applied before the toggles are listened to, so the load calls the layer handler
// itself.
void SketchbookController::InitToggleGuide() {
    LoadGuideSettings();
    LoadGuideLayerSettings();
    guideToggle->changed.Subscribe(this, [this](bool on) { OnToggleGuide(on); });
    guideLayerToggle->changed.Subscribe(this, [this](bool on) { OnToggleGuidLayer(on); });
}

bool SketchbookController::LoadGuideSettings() {
    auto stored =
        PlayerTitleData::TryLoadSetting<std::string>(PlayerTitleData::PlayerTitleData_Key_GuideState);
    activeGuideId = stored.value_or("");
    return stored.has_value();
}

bool SketchbookController::LoadGuideLayerSettings() {
    auto above = PlayerTitleData::LoadSettingBool(PlayerTitleData::PlayerTitleData_Key_GuideLayerState);
    // The toggle has to be set before the handler runs, because the handler saves the toggle's
    // state and not its own argument.
    guideLayerToggle->SetOnSilently(above.value_or(false));
    OnToggleGuidLayer(above.value_or(false));
    return above.has_value();
}

void SketchbookController::SaveGuideSettings() {
    PlayerTitleData::SaveSetting(PlayerTitleData::PlayerTitleData_Key_GuideState, activeGuideId);
}

void SketchbookController::SaveGuideLayerSettings() {
    PlayerTitleData::SaveSetting(PlayerTitleData::PlayerTitleData_Key_GuideLayerState,
                                 guideLayerToggle->IsOn() ? "True" : "False");
}

void SketchbookController::OnToggleGuidLayer(bool above) {
    constexpr size_t UNDER_STROKES = 0, OVER_STROKES = 2;
    // Without a picture nothing is moved, and nothing is saved either.
    if (!guideImage) return;
    guideImage->object.SetSiblingIndex(above ? OVER_STROKES : UNDER_STROKES);
    SaveGuideLayerSettings();
}

void SketchbookController::OnToggleGuide(bool active) {
    guideActive = active;
    // Silent, or the toggle's own event would call this method again.
    guideToggle->SetOnSilently(active);
    OpenGuidePanel(active);
}

void SketchbookController::OpenGuidePanel(bool active) {
    if (!guidePanel) return;
    if (!active) return guidePanel->Hide();
    guidePanel->RefreshButtons();
    guidePanel->Show();
}

void SketchbookController::OnActiveGuide(const std::string& guideId) {
    activeGuideId = guideId;
    SaveGuideSettings();
}

void SketchbookController::setupGuideImage(std::shared_ptr<Sprite> picture) {
    // No picture hides the guide but leaves its last sprite in place.
    if (picture && guideImage) guideImage->sprite = picture;
    EnableGuideImage(picture != nullptr);
}

void SketchbookController::EnableGuideImage(bool active) {
    SetShown(guideImage, active);
    // Closes the panel whether a guide was set or removed, so guideActive follows the panel and
    // not the picture.
    OnToggleGuide(false);
    if (guidePanel) guidePanel->RefreshButtons();
}

// Last among its siblings, or last but one when it is last already.
void SketchbookController::ToggleGuidePosition() {
    if (!guideImage) return;
    SceneObject& guide = guideImage->object;
    // With three children last is 2: a guide at 2 goes to 1, one at 0 or 1 goes to 2. An only
    // child stays at 0.
    size_t last = guide.Parent()->ChildCount() - 1;
    guide.SetSiblingIndex(guide.SiblingIndex() == last && last > 0 ? last - 1 : last);
}

bool SketchbookController::IsReadyMadeHeroPaintedOn() const {
    auto record = currentSketchbookGridEntry ? currentSketchbookGridEntry->drawing : nullptr;
    if (!record || record->type != DrawingType::RararadiPro) return false;
    auto manager = DrawingManager::instance;
    // Strokes of this session count through the undo stack, even before the record says that it
    // has changes.
    return (record->hasChanges && !reverted) || (manager && manager->HasUndoStack());
}

// A ready-made hero that the player has never changed opens as an empty page to trace it on.
void SketchbookController::ChangeRararadiToGuide(const DrawingData& drawing) {
    if (drawing.type != DrawingType::RararadiPro || drawing.hasChanges || !guidePanel) return;
    // The first matching button ends the search; without one the drawing stays as it is.
    for (auto& button : guidePanel->Buttons())
        if (button->guideType == SketchbookGuideEntry::sketchbookGuideType::proGuide)
            return button->OnButtonClick();
}
