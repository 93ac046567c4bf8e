/*
 * Runs the page on which a hero is painted and named, and the place outside where it stands
 * afterwards. OpenPage puts a new SketchbookDrawing on the sheet and makes it the manager's
 * current drawing, which painting, undoing and clearing then work on. AskName and Keep name and
 * complete it, and ShowHero builds the visible hero from the stored data. heroData is the hero
 * shown last; it is null until there is one, and then there is no way back from the page.
 */
#include "game/sketchbook/DrawHeroPage.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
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
    OPERATION(GoOnDrawing);
    OPERATION(Keep);
    OPERATION(Cheer);
}

void DrawHeroPage::OnStart() {
    if (auto sounds = FMODController::Instance()) sounds->TurnOnSounds();
    auto& player = PlayerData::Instance();
    if (!PlayerTitleData::Instance().dataLoaded) PlayerTitleData::Instance().OfflineLogin();
    picture->sprite = Sprite::Create(DrawingManager::instance->mRenderTexture);
    // The picker may become ready later than this page. First lets a single true through, so the
    // eraser is added once.
    ColorPicker::instance->ready.AsStream().First([](bool ready) { return ready; }).Subscribe(this, [](bool) {
        ColorPicker::instance->AddEraser();
    });

    std::shared_ptr<DrawingData> stored;
    if (!player.GetSelectedData(SketchbookDrawingType::Rararadi, stored)) {
        outside->Hide(true);
        return DrawNewHero();
    }
    page->Hide(true);
    ShowHero(stored);
}

// All tools stay on the screen, whatever its shape, and the picture stays as large as the sheet behind it.
void DrawHeroPage::FitScreen() {
    constexpr float MEADOW_WIDTH = 20, MEADOW_HEIGHT = 10.8f, SHEET_SIZE = 10;
    Vector2 screen = Graphics::ScreenSize();
    auto canvas = GetComponent<Canvas>();
    // The side that is short of room decides the scale. With a reference of 1600 x 900, a screen
    // of 1200 x 900 is narrower (1.33 against 1.78), so the width is matched.
    canvas->matchHeight = screen.x / screen.y < canvas->referenceSize.x / canvas->referenceSize.y ? 0 : 1;
    // The camera's size is half the height that it sees. If the picture takes 800 of the canvas's
    // 1000 units, the size is 5 * 1000 / 800 = 6.25: the view is 12.5 high and the picture covers
    // 10 of it, just like the sheet.
    canvas->camera->size = SHEET_SIZE / 2 * GetComponent<Rectangle>()->Height() / picture->Area().Height();
    // A wide screen gives up height so that it never sees beyond the meadow's width: at 2:1 the
    // height is min(10.8, 10) and the size 5. At 16:9 it is min(10.8, 11.25), so the size is 5.4.
    Camera::Main()->size = std::min(MEADOW_HEIGHT, MEADOW_WIDTH * screen.y / screen.x) / 2;
}

void DrawHeroPage::OnFrame() {
    FitScreen();
    if (!page->IsVisible()) return;
    sheet->transform.SetPosition(picture->transform.Position());
    auto manager = DrawingManager::instance;
    // There may be no current drawing, or one of another class; the cast then gives null, which
    // the hint below allows for.
    auto* drawing = dynamic_cast<SketchbookDrawing*>(manager->currentDrawing.Get());
    // Only actions of this visit count, so a stored hero that was opened and not touched cannot be
    // kept again.
    bool painted = !manager->actionHistory.empty();
    undo->interactable = painted;
    keep->interactable = painted;
    hint->SetActive(!painted && !(drawing && (drawing->HasDrawing() || drawing->CanvasDrawActive())));
}

Ref<Rectangle> DrawHeroPage::DrawCanvasRT() const { return &picture->Area(); }

// Drawing.

void DrawHeroPage::OpenPage(std::shared_ptr<DrawingData> stored) {
    auto manager = DrawingManager::instance;
    sheet->SetActive(true);
    auto drawing = SceneObject::Create(PlayerData::GetPlayerName(), sheet)->AddComponent<SketchbookDrawing>();
    drawing->object.layer = sheet->layer;
    drawing->drawingType = DrawingType::Rararadi;
    manager->currentDrawing = drawing;
    if (stored) drawing->LoadDrawing(stored, true, true, false);
    SetThickness(PlayerTitleData::LoadLastLineThicknessPicked());
    back->object.SetActive(heroData != nullptr);
    outside->Hide();
    page->Show();
    // This comes after Show because it ends in LetPaint, which allows painting only on a visible
    // page.
    EnableGlitterDrawing(false);
}

void DrawHeroPage::NewSketchbookDrawing(SketchbookDrawingType) { OpenPage(nullptr); }

void DrawHeroPage::ChangeHero() { OpenPage(heroData); }

void DrawHeroPage::StartOver() { DrawingManager::instance->ClearCurrentDrawing(); }

void DrawHeroPage::Undo() { DrawingManager::instance->UndoCurrentDrawing(false); }

// Needs a heroData, because ShowHero reads the name from it; OpenPage shows the button only when
// there is one.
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

// Ordinary paint rests while the name card is open or glitter is on. Nothing watches these states,
// so whoever changes one of them has to call this afterwards.
void DrawHeroPage::LetPaint() {
    if (auto painter = DrawingManager::instance->texturePainter)
        painter->ToggleTextureDrawing(IsAllowedToDraw() && !GlitterDrawingEnabled);
}

// Keeping it.

// The pixels of a picture that can be reached from its edge without crossing paint.
static std::vector<bool> Outside(const Texture& picture) {
    int width = picture.Width(), height = picture.Height();
    std::vector<bool> outside(picture.Pixels().size());
    std::vector<int> next;
    // A pixel is marked when it is pushed, so none gets onto the stack twice and the fill must
    // end. Places beyond the edge are refused here, which lets the callers pass any neighbour.
    auto visit = [&](int x, int y) {
        if (x < 0 || y < 0 || x >= width || y >= height) return;
        int place = y * width + x;
        if (outside[size_t(place)] || picture.Pixels()[size_t(place)].a) return;
        outside[size_t(place)] = true;
        next.push_back(place);
    };
    // The fill starts from all four edges, since paint that touches the border can cut the outside
    // into separate parts.
    for (int x = 0; x < width; x++) visit(x, 0), visit(x, height - 1);
    for (int y = 0; y < height; y++) visit(0, y), visit(width - 1, y);
    while (!next.empty()) {
        // Undoes y * width + x: in a picture 100 wide, place 307 is x 7, y 3.
        int x = next.back() % width, y = next.back() / width;
        next.pop_back();
        // Only straight neighbours are visited, so a thin line whose pixels touch just at their
        // corners still encloses an area.
        visit(x - 1, y), visit(x + 1, y), visit(x, y - 1), visit(x, y + 1);
    }
    return outside;
}

// As if the hero was cut out of the paper: what its lines enclose is not see-through, and the edges are soft.
static std::shared_ptr<Texture> CutOut(const Texture& picture) {
    const Color32 PAPER(255, 250, 240);
    auto filled = picture.Copy(), soft = picture.Copy();
    auto outside = Outside(picture);
    for (size_t i = 0; i < outside.size(); i++)
        if (!outside[i] && !picture.Pixels()[i].a) filled->EditPixels()[i] = PAPER;

    int width = picture.Width();
    // The averages read from filled and are written to soft, so a pixel that is already softened
    // does not affect its neighbours. The loops leave out the outermost pixels, whose neighbours
    // would lie outside the picture.
    const Color32* from = filled->Pixels().data();
    for (int y = 1; y + 1 < picture.Height(); y++)
        for (int x = 1; x + 1 < width; x++) {
            // Colours are weighted by alpha, so see-through pixels do not tint the edge. With two
            // opaque pixels among the five, a is 510: the colour is the mean of those two and the
            // new alpha is 510 / 5 = 102. Five opaque ones give 255, so the inside stays solid.
            // Where a is 0 the pixel is left alone, which also avoids a division by zero.
            int r = 0, g = 0, b = 0, a = 0;
            for (int near : {0, -1, 1, -width, width}) {
                Color32 pixel = from[y * width + x + near];
                r += pixel.r * pixel.a, g += pixel.g * pixel.a, b += pixel.b * pixel.a, a += pixel.a;
            }
            if (a)
                soft->EditPixels()[size_t(y * width + x)] = {uint8_t(r / a), uint8_t(g / a), uint8_t(b / a),
                                                             uint8_t(a / 5)};
        }
    soft->Changed();
    return soft;
}

static bool IsWhite(const Texture& picture) {
    return std::ranges::all_of(picture.Pixels(),
                               [](Color32 pixel) { return pixel == Color32(Color::White); });
}

void DrawHeroPage::AskName() {
    if (IsWhite(*DrawingManager::instance->mRenderTexture->Read())) return StartOver();  // all was erased
    EnableGlitterDrawing(false);
    nameField->SetValue("");  // it keeps the name that it has when the player writes none
    nameField->SetHint(DrawingManager::instance->currentDrawing->object.name);
    nameCard->Show();
    nameField->Activate();
    // Needed again after EnableGlitterDrawing, which ran before the card was open and so allowed
    // painting.
    LetPaint();
}

void DrawHeroPage::GoOnDrawing() {
    nameCard->Hide();
    LetPaint();
}

void DrawHeroPage::Keep() {
    auto manager = DrawingManager::instance;
    auto* drawing = dynamic_cast<SketchbookDrawing*>(manager->currentDrawing.Get());
    if (!drawing) return;
    std::string name(Trim(nameField->Value()));
    if (!name.empty()) drawing->object.name = name;
    // Null for a drawing that has no data yet. Otherwise the old name is remembered, because the
    // data are renamed before it is known whether the drawing can be stored.
    auto before = drawing->GetDrawingData();
    std::string oldName = before ? before->name : "";
    if (before) before->ChangeName(drawing->object.name);
    manager->CompleteCurrentDrawing();
    auto stored = drawing->GetDrawingData();
    // Success shows as a new data object with an instanceReference. If there were no data before
    // and there are none now, the two nulls are equal, and the first test returns before stored is
    // used.
    if (stored == before || !stored->instanceReference) {  // the disk has refused it
        if (before) before->ChangeName(oldName);
        return GoOnDrawing();
    }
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
    if (auto image = hero->ImageMesh()) {
        // CutOut works on copies, so only the hero's material gets the softened picture.
        image->material->texture = CutOut(*image->material->texture);
        // On its feet, however tall it is.
        Vector3 place = hero->transform.LocalPosition();
        // Lifts the lower edge of the mesh to the height of heroPlace: with a lower edge at -1.5
        // and a scale of 2, y becomes 3.
        place.y = -image->meshBounds2d.y * hero->transform.LocalScale().y;
        hero->transform.SetLocalPosition(place);
    }
    sheet->SetActive(false);
    sign->text = stored->name;
    page->Hide();
    outside->Show();
}

void DrawHeroPage::Cheer() {
    if (hero && hero->distortion) hero->distortion->SetCheerAnimation();
}
