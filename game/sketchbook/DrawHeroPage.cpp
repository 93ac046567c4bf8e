#include "game/sketchbook/DrawHeroPage.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayerTitleData.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/TexturePainter.h"
#include "game/drawing/ThicknessSlider.h"
#include "game/hero/RararadiDrawing.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(DrawHeroPage) {
    FIELD(page);
    FIELD(nameCard);
    FIELD(outside);
    FIELD(picture);
    FIELD(sheet);
    FIELD(heroPlace);
    FIELD(nameField);
    FIELD(sign);
    FIELD(hint);
    FIELD(glitterMark);
    FIELD(back);
    FIELD(keep);
    FIELD(undo);
    FIELD(thickness);
    OPERATION(DrawNewHero);
    OPERATION(ChangeHero);
    OPERATION(StartOver);
    OPERATION(GoBack);
    OPERATION(Undo);
    OPERATION(ToggleGlitter);
    OPERATION(SetThickness);
    OPERATION(AskName);
    OPERATION(Keep);
    OPERATION(Cheer);
}

void DrawHeroPage::OnStart() {
    auto& player = PlayerData::Instance();
    if (!PlayerTitleData::Instance().dataLoaded) PlayerTitleData::Instance().OfflineLogin();
    picture->sprite = Sprite::Create(DrawingManager::instance->mRenderTexture);
    ColorPicker::instance->ready.AsStream().First([](bool ready) { return ready; }).Subscribe(this, [](bool) {
        ColorPicker::instance->AddEraser();
    });

    std::shared_ptr<DrawingData> stored;
    if (!player.GetSelectedData(SketchbookDrawingType::Rararadi, stored)) {
        outside->Hide(true);
        return DrawNewHero();
    }
    page->Hide(true);
    sheet->SetActive(false);
    ShowHero(stored);
}

void DrawHeroPage::OnFrame() {
    if (!page->IsVisible()) return;
    sheet->transform.SetPosition(picture->transform.Position());
    auto manager = DrawingManager::instance;
    auto* drawing = dynamic_cast<SketchbookDrawing*>(manager->currentDrawing.Get());
    bool painted = !manager->actionHistory.empty();
    undo->interactable = painted;
    keep->interactable = painted;
    if (painted || (drawing && (drawing->HasDrawing() || drawing->CanvasDrawActive())))
        hint->SetActive(false);
}

Ref<Rectangle> DrawHeroPage::DrawCanvasRT() const { return &picture->Area(); }

// ---- drawing ----

void DrawHeroPage::OpenPage(std::shared_ptr<DrawingData> stored) {
    auto manager = DrawingManager::instance;
    sheet->SetActive(true);
    auto drawing = SceneObject::Create(PlayerData::GetPlayerName(), sheet)->AddComponent<SketchbookDrawing>();
    drawing->object.layer = sheet->layer;
    drawing->drawingType = DrawingType::Rararadi;
    manager->currentDrawing = drawing;
    if (stored) drawing->LoadDrawing(stored, true, true, false);
    SetThickness(PlayerTitleData::LoadLastLineThicknessPicked());
    hint->SetActive(!stored);
    back->object.SetActive(heroData != nullptr);
    outside->Hide();
    page->Show();
    EnableGlitterDrawing(false);
}

void DrawHeroPage::NewSketchbookDrawing(SketchbookDrawingType) { OpenPage(nullptr); }

void DrawHeroPage::ChangeHero() { OpenPage(heroData); }

void DrawHeroPage::StartOver() { DrawingManager::instance->ClearCurrentDrawing(); }

void DrawHeroPage::Undo() { DrawingManager::instance->UndoCurrentDrawing(false); }

void DrawHeroPage::GoBack() {
    DrawingManager::instance->CancelCurrentDrawing();
    ShowHero(heroData);
}

void DrawHeroPage::SetThickness(float value) {
    auto manager = DrawingManager::instance;
    thickness->UpdateSliderValue(value);
    manager->SetThickness(value);
    if (manager->texturePainter) manager->texturePainter->UpdateBrushSize(value);
}

void DrawHeroPage::EnableGlitterDrawing(bool enabled) {
    SketchbookController::EnableGlitterDrawing(enabled);
    glitterMark->SetActive(enabled);
    LetPaint();
}

void DrawHeroPage::LetPaint() {
    if (auto painter = DrawingManager::instance->texturePainter)
        painter->ToggleTextureDrawing(IsAllowedToDraw() && !GlitterDrawingEnabled);
}

// ---- keeping it ----

void DrawHeroPage::AskName() {
    EnableGlitterDrawing(false);
    nameField->SetValue(DrawingManager::instance->currentDrawing->object.name);
    nameCard->Show();
    nameField->Activate();
    LetPaint();
}

void DrawHeroPage::Keep() {
    auto manager = DrawingManager::instance;
    auto* drawing = dynamic_cast<SketchbookDrawing*>(manager->currentDrawing.Get());
    if (!drawing) return;
    std::string name(Trim(nameField->Value()));
    if (!name.empty()) drawing->object.name = name;
    if (auto stored = drawing->GetDrawingData()) stored->ChangeName(drawing->object.name);
    manager->CompleteCurrentDrawing();
    auto stored = drawing->GetDrawingData();
    PlayerData::Instance().SelectDrawing(stored);
    nameCard->Hide();
    ShowHero(stored);
    if (hero->distortion) hero->distortion->SetPeelAnimation();
}

void DrawHeroPage::ShowHero(std::shared_ptr<DrawingData> stored) {
    heroData = stored;
    if (hero) hero->object.Destroy();
    auto object = SceneObject::Create("Hero", heroPlace);
    object->layer = heroPlace->layer;
    hero = object->AddComponent<RararadiDrawing>();
    hero->LoadDrawing(stored, true, false, false);
    if (auto image = hero->ImageMesh()) {  // on its feet, however tall it is
        Vector3 place = hero->transform.LocalPosition();
        place.y = -image->meshBounds2d.y * hero->transform.LocalScale().y;
        hero->transform.SetLocalPosition(place);
    }
    sign->text = stored->name;
    page->Hide();
    outside->Show();
}

void DrawHeroPage::Cheer() {
    if (hero && hero->distortion) hero->distortion->SetCheerAnimation();
}
