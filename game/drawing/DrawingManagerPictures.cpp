// The manager makes the pictures of stored drawings, off screen and one after another.
#include "engine/core/Loop.h"
#include "game/drawing/DrawingManager.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/ToolDrawing.h"
#include "game/playerdata/DrawingData.h"
#include "game/sketchbook/BlueprintGridEntry.h"

static constexpr float SECONDS_TO_DRAW = 0.3f;

void DrawingManager::GeneratePNGFromLineData(std::shared_ptr<DrawingData> data,
                                             Ref<BlueprintGridEntry> entry) {
    if (data) waitingPictures.push_back({data, entry});
}

void DrawingManager::HandlePNGQueue() {
    if (capture || waitingPictures.empty()) return;
    WaitingPicture next = waitingPictures.front();
    waitingPictures.pop_front();
    capture = GeneratePNGFile(next);
}

// Gives the copy of the capture rig that is at work; none when it cannot be done.
Ref<SceneObject> DrawingManager::GeneratePNGFile(const WaitingPicture& picture) {
    if (!DrawingCapture) return {};
    auto rig = DrawingCapture->Instantiate(&object);
    Ref<SceneObject> holder;
    for (auto& child : rig->Children())
        if (child->tag == "Drawing") holder = child;
    if (!holder) {
        rig->Destroy();
        return {};
    }
    bool isHero = picture.data->GetSketchbookDrawingType() == SketchbookDrawingType::Rararadi;
    if (isHero)
        exportDrawing = holder->AddComponent<RararadiDrawing>();
    else
        exportDrawing = holder->AddComponent<ToolDrawing>();
    exportDrawing->LoadDrawing(picture.data, true, false, false);
    ShowDrawUI(false);
    exportDrawing->linesLoaded.AsStream()
        .First([](bool loaded) { return loaded; })
        .Subscribe(rig, [=, this](bool) {
            After(SECONDS_TO_DRAW, ClockKind::Real).Subscribe(rig, [=, this](int) {
                SaveDrawingToPng(picture, rig);
            });
        });
    return rig;
}

void DrawingManager::SaveDrawingToPng(const WaitingPicture& picture, Ref<SceneObject> rig) {
    if (exportDrawing) {
        exportDrawing->SaveDrawingToPng(exportRenderTexture);
        exportDrawing->SaveAndDestroy(false, true);
        if (picture.entry) picture.entry->SetDrawing(picture.data);
    }
    exportDrawing = nullptr;
    capture = nullptr;
    rig->Destroy();
}
