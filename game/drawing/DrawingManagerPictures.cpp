// The manager makes the pictures of stored drawings, off screen and one after another, and the one to share.
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/services/Sharing.h"
#include "game/drawing/DrawingManager.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/ToolDrawing.h"
#include "game/playerdata/DrawingData.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"

static constexpr float SECONDS_TO_DRAW = 0.3f;
static constexpr const char* SHARED_FILE = "shared_img.png";

void DrawingManager::GeneratePNGFromLineData(std::shared_ptr<DrawingData> data,
                                             Ref<BlueprintGridEntry> entry) {
    if (data) waitingPictures.push_back({data, entry});
}

// The next one's turn comes when the capture rig of the last one is gone, whatever became of it.
void DrawingManager::HandlePNGQueue() {
    if (capture || waitingPictures.empty()) return;
    WaitingPicture next = waitingPictures.front();
    waitingPictures.pop_front();
    GeneratePNGFile(next);
}

void DrawingManager::GeneratePNGFile(const WaitingPicture& picture) {
    // Few scenes ever need them.
    if (!DrawingCapture) DrawingCapture = Resources::Load<Template>("Prefabs/DrawingCapture");
    if (!exportRenderTexture) exportRenderTexture = Resources::Load<RenderTexture>("Pictures/Capture");
    if (!DrawingCapture) return;
    capture = DrawingCapture->Instantiate(&object);
    Ref<SceneObject> holder;
    for (auto& child : capture->Children())
        if (child->tag == "Drawing") holder = child;
    if (!holder) return capture->Destroy();

    if (picture.data->GetSketchbookDrawingType() == SketchbookDrawingType::Rararadi)
        exportDrawing = holder->AddComponent<RararadiDrawing>();
    else
        exportDrawing = holder->AddComponent<ToolDrawing>();
    // As a flat page: cropped and bent by its rig, it would not be the same picture again.
    exportDrawing->LoadDrawing(picture.data, true, true, false);
    ShowDrawUI(false);
    exportDrawing->linesLoaded.AsStream()
        .First([](bool loaded) { return loaded; })
        .Subscribe(capture, [=, this](bool) {
            After(SECONDS_TO_DRAW, ClockKind::Real).Subscribe(capture, [=, this](int) {
                SaveDrawingToPng(picture);
            });
        });
}

void DrawingManager::SaveDrawingToPng(const WaitingPicture& picture) {
    capture->Destroy();                                          // at the end of the frame
    if (!exportDrawing || !exportDrawing->HasDrawing()) return;  // an empty picture replaces none
    if (!exportDrawing->SaveDrawingToPng(exportRenderTexture)) return;
    auto stored = exportDrawing->SaveAndDestroy(false, true);
    if (stored && picture.entry) picture.entry->SetDrawing(stored);
}

void DrawingManager::ShareDrawing() {
    StartRoutine(AfterWait(FrameEnd(), [this] { TakeAndShare(); }));
}

static std::shared_ptr<Texture> LoadPart(const char* file) {
    auto bytes = Resources::LoadFile(file);
    LOG_INFO("Is file exist ?{0}:{1}", file, bytes != nullptr);
    return bytes ? Texture::DecodePng(*bytes) : nullptr;
}

void DrawingManager::TakeAndShare() {
    auto picture = LoadPart("sharedrawing_bg.png"), frame = LoadPart("sharedrawing_frame.png");
    if (!picture || !frame) {
        LOG_ERROR("Failed to create share drawing: a part of it is missing");
        return;
    }
    if (frame->Width() > picture->Width() || frame->Height() > picture->Height()) {
        LOG_ERROR("Share drawing frame is bigger than background");
        return;
    }
    for (int y = 0; y < frame->Height(); y++)
        for (int x = 0; x < frame->Width(); x++)
            if (Color32 pixel = frame->GetPixel(x, y); pixel.a) picture->SetPixel(x, y, pixel);
    if (!Files::Write(SHARED_FILE, picture->EncodePng())) {
        LOG_ERROR("Failed to create share drawing: it cannot be written");
        return;
    }
    LOG_INFO("Trying to share drawing from {0}", SHARED_FILE);
    Sharing::Get().Offer(SHARED_FILE, "Subject goes here", "Hello world!");
}
