/*
 * Shows a drawing as one textured mesh, and turns what was painted into stored data. LoadDrawing
 * and LoadDrawingOriginal differ in where the picture comes from; both pass it to Show, which
 * makes a material and hands it to LoadSketchbookImage for a flat page or to LoadImage for a
 * cropped picture on the rig. Either way ShowMesh sets imageMesh, which UpdateLines draws. Saving
 * needs drawingData, which Show or SetDrawingData must have set before.
 */
#include "game/drawing/SketchbookDrawing.h"

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/ui/Rectangle.h"
#include "game/backend/PlayerTitleData.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/RecentPictures.h"
#include "game/drawing/TexturePainter.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/hero/Inputs.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(SketchbookDrawing) {
    BASE(Drawing);
    FIELD(useDistortion);
}

static constexpr float PICTURE_SIZE = 1024;  // what a page's width in pixels is measured by
static constexpr float RIG_SIZE = 20;        // of a rig at rest

// Drawing.

void SketchbookDrawing::FindCameraAndShader() {
    Drawing::FindCameraAndShader();
    useCombinedMesh = false;
    auto holder = Find::ByTag("SketchbookCamera");
    // When no object with the tag has a camera, mainCamera stays as the base class left it.
    if (auto camera = holder ? holder->GetComponent<Camera>() : nullptr) mainCamera = camera;
}

void SketchbookDrawing::ConnectToInput() {
    Drawing::ConnectToInput();
    if (useDistortion) LoadDistortion();
    auto manager = DrawingManager::instance;  // the player goes on with the colour that was picked last
    // Only the manager's current drawing may do this, since SetColor changes the brush of the one
    // painter that the manager holds.
    if (manager && manager->currentDrawing == Ref<Drawing>(this)) SetColor(manager->selectedColor);
}

void SketchbookDrawing::SetupScreenToPoint() {
    // Ends the former subscription, so that a second call does not make each position count twice.
    drawingInput.Dispose();
    drawingInput += Inputs::Instance()->InputPosition.Subscribe(this, [this](Vector3 position) {
        // A position of exactly zero counts as none, and the last input point stays.
        if (position == Vector3::Zero) return;
        SetInputPointByScreenPoint(position.XY());
        DrawNewLine();
    });
}

void SketchbookDrawing::SetInputPointByScreenPoint(Vector2 screenPoint) {
    if (!mainCamera) return;
    // The distance from the camera to this drawing's layer: with the camera at z = -10, a spacing
    // of 0.01 and a zIndex of 3 it is 10 - 0.03 = 9.97.
    float depth = -mainCamera->transform.Position().z - zSpacing * float(zIndex);
    inputPoint = transform.PointToLocal(mainCamera->ScreenToWorld({screenPoint.x, screenPoint.y, depth}));
}

bool SketchbookDrawing::AllowedToDrawHere() const {
    auto sketchbook = SketchbookController::Instance();
    return sketchbook && sketchbook->IsAllowedToDraw();
}

bool SketchbookDrawing::GlitterDrawingEnable() const {
    auto sketchbook = SketchbookController::Instance();
    return sketchbook && sketchbook->GlitterDrawingEnabled;
}

void SketchbookDrawing::DrawNewLine() {
    // Only goes on with a line that has started. The first step is left to SetCanvasDrawActive,
    // which calls the base class directly.
    if (lineStarted && !GlitterDrawingEnable()) Drawing::DrawNewLine();
}

void SketchbookDrawing::SetCanvasDrawActive(bool active, std::optional<Vector2> lastScreenPos) {
    // The finger's state may be reported again and again; only a change begins or ends a line.
    if (active == canvasDrawActive) return;
    canvasDrawActive = active;
    OnCanvasDrawActive(active);
    constexpr auto STEP = Constants::Analytics_FTUE_Step::draw_hero_draw;
    // Sent for this one type of drawing, and no more once the step counts as passed.
    if (drawingType == DrawingType::Rararadi && !AnalyticsManager::StaticHasPassedMainFtueEvent(STEP))
        AnalyticsManager::StaticMainFtueEvent(STEP);
    // Must come before the line begins or ends below, so that it does so where the finger is and
    // not at the last input position.
    if (lastScreenPos) SetInputPointByScreenPoint(*lastScreenPos);
    if (active) {
        // The override would refuse here, because no line has started yet.
        if (!lineStarted && !GlitterDrawingEnable()) Drawing::DrawNewLine();
        return;
    }
    // Adds the last place before the line is closed.
    DrawNewLine();
    CompleteCurrentLine();
}

void SketchbookDrawing::SetColor(Color color) {
    // The colour goes to the painter's brush; without a manager or painter only the glitter is
    // switched off.
    auto manager = DrawingManager::instance;
    if (manager && manager->texturePainter) manager->texturePainter->ChangeBrush(color);
    if (auto sketchbook = SketchbookController::Instance())
        sketchbook->EnableGlitterDrawing(false);  // who picks a colour wants to paint with it
}

void SketchbookDrawing::Clear() {
    Drawing::Clear();
    // With the mesh gone, HasDrawing depends on the base class alone, and the next LoadImage
    // builds a mesh instead of just changing the material.
    imageMesh = nullptr;
    useImage = useSketchbookImage = false;
}

// Keeping it.

SketchbookDrawingType SketchbookDrawing::GetSketchbookDrawingType() const {
    return Constants::GetSketchbookDrawingType(drawingType);
}

// Describes the drawing as it is now, without a picture: the name comes from the object, colour
// and thickness from the painter's present choice. The values set first stay when there is no
// painter.
std::shared_ptr<DrawingData> SketchbookDrawing::GetDrawingDataFromDrawing() {
    DateTime now = DateTime::Now();
    SetLastModified(now);
    PalloColor color = PalloColor::RararadiGray;
    float lineThickness = 0.2f;
    if (auto manager = DrawingManager::instance; manager && manager->texturePainter) {
        color = PalloColors::GetEnumFromColor(manager->texturePainter->CurrentColor(), color);
        lineThickness = manager->selectedThickness;
    }
    auto data = std::make_shared<DrawingData>("", drawingType, now, object.name, color, nullptr, nullptr,
                                              lineThickness, "", "", nullptr, false, false);
    // Without player data there is no creator to enter and no list of names to compare with.
    if (!PlayerData::Exists()) return data;
    auto& player = PlayerData::Instance();
    data->creator = player.id;
    // Else it would replace its namesake.
    data->name = player.GetUniqueSketchbookDrawingName(data->name, player.GetDrawingNames(drawingType));
    return data;
}

bool SketchbookDrawing::SaveDrawingToPng(std::shared_ptr<RenderTexture> renderTexture,
                                         std::optional<Color> transparentColor) {
    if (!renderTexture) return false;
    if (!drawingData) {
        ChannelLogger::LogChannel("info", LogSeverity::Error, "SaveDrawingToPng for null DrawingData");
        return false;
    }
    auto picture = renderTexture->Read();
    // Only pixels that equal the paper's colour exactly become clear. On white paper a pixel of
    // 254, 255, 255 stays, while white paint vanishes, which is how erasing works.
    std::ranges::replace(picture->EditPixels(), Color32(transparentColor.value_or(Color::White)),
                         Color32(0, 0, 0, 0));
    return drawingData->SavePNGFile(picture->EncodePng());
}

std::shared_ptr<DrawingData> SketchbookDrawing::SaveAndDestroy(bool selected, bool destroy) {
    if (!drawingData) return nullptr;
    // Back to the origin before the extents are measured.
    transform.SetLocalPosition({});
    FindExtents();
    // All changes go into a copy, so that a refused save leaves drawingData as it was.
    auto copy = DrawingData::Copy(*drawingData);
    copy->instanceReference = drawingData->instanceReference;  // the same item as before, when it has one
    copy->enhancementInstanceId = drawingData->enhancementInstanceId;
    copy->lastModified = DateTime::Now();
    auto& player = PlayerData::Instance();
    // Both ways store the same copy; the first also needs the sketchbook type for which it is
    // selected.
    bool saved =
        selected ? player.SaveSelectedDrawing(GetSketchbookDrawingType(), copy) : player.SaveDrawing(copy);
    if (!saved) return nullptr;
    drawingData = copy;
    // Only after a successful save, so that a drawing that could not be kept is not lost.
    if (destroy) DestroyDrawingObject();
    return copy;
}

void SketchbookDrawing::Complete() {
    Drawing::Complete();
    if (auto picker = ColorPicker::instance) picker->SaveLastColorPicked();
    PlayerTitleData::SaveLastLineThicknessPicked(thickness);
    // Takes back the offset that LowerToGround may have given the rig.
    if (distortion) distortion->transform.SetLocalPosition({});
}

// Showing it again.

std::shared_ptr<Texture> SketchbookDrawing::LoadPicture(DrawingData& data, bool wholePage) const {
    // These show one fixed texture, whatever else their data holds.
    if (data.GetSketchbookDrawingType() == SketchbookDrawingType::Portal_Key || data.fromResource)
        return Resources::Load<Texture>(Constants::FileLocation_PortalKey_Texture);
    std::shared_ptr<Texture> stored;
    // A page needs the uncropped picture, so that the paint keeps its place on it; elsewhere the
    // cropped one from RecentPictures will do. Data with a resources path skips both, and gets a
    // picture below only if it uses the catalog.
    if (data.textureResourcesPath.empty())
        stored = wholePage ? data.LoadTextureFromFile() : RecentPictures::PaintOf(data);
    return stored || !data.useCatalogData ? stored : data.LoadTexture();  // the catalog's come with the game
}

std::shared_ptr<Material> SketchbookDrawing::MakeMaterial(std::shared_ptr<Texture> picture,
                                                          bool generateTint) {
    // Works on copies, because the loaded material may be in use by other drawings, which would
    // all change their picture with it.
    auto copyOf = [&](const char* path) -> std::shared_ptr<Material> {
        auto original = Resources::Load<Material>(path);
        if (!original) return nullptr;
        auto copy = original->Copy();
        copy->texture = picture;
        return copy;
    };
    imageMat = copyOf(Constants::FileLocation_SketchbookDrawings_Material);
    // Without a tint the former one is dropped, so that it cannot go on showing an old picture.
    imageMatTint = generateTint ? copyOf(Constants::FileLocation_SketchbookDrawings_MaterialTint) : nullptr;
    return imageMat;
}

bool SketchbookDrawing::Show(std::shared_ptr<DrawingData> data, std::shared_ptr<Texture> picture,
                             bool skipComplete, bool inSketchbook, bool generateTint) {
    // Without a picture or material no image is loaded, but data, attributes and the base class's
    // part are still set, and the result is the base class's.
    drawingData = data;
    editsStoredDrawing = data != nullptr;
    // The rig has to exist before LoadImage, which ties the mesh to it and takes the extents from
    // it.
    if (!distortion && useDistortion) LoadDistortion();
    if (auto material = picture ? MakeMaterial(picture, generateTint) : nullptr) {
        if (inSketchbook)
            LoadSketchbookImage(material);
        else
            LoadImage(material, false);
    }
    SetAttributes();
    return Drawing::LoadDrawing(data, skipComplete, false, false);
}

bool SketchbookDrawing::LoadDrawing(std::shared_ptr<DrawingData> data, bool skipComplete, bool inSketchbook,
                                    bool generateTint) {
    return Show(data, data ? LoadPicture(*data, inSketchbook) : nullptr, skipComplete, inSketchbook,
                generateTint);
}

bool SketchbookDrawing::LoadDrawingOriginal(std::shared_ptr<DrawingData> data, bool skipComplete,
                                            bool inSketchbook, bool) {
    // Finds the hero by the id of its item instead of reading its file. If any link is missing the
    // picture is null, and Show sets only the data. A tint is never made here.
    auto sketchbook = SketchbookController::Instance();
    auto* original =
        sketchbook && sketchbook->rararadiProDraws && data && data->instanceReference
            ? sketchbook->rararadiProDraws->GetRararadiByIInstanceId(data->instanceReference->ItemInstanceId)
            : nullptr;
    auto picture = original ? original->image : nullptr;
    return Show(data, picture, skipComplete, inSketchbook, false);
}

void SketchbookDrawing::GoOnWithPage(std::shared_ptr<Texture> page) {
    // Leaves drawingData and editsStoredDrawing alone, so the drawing does not begin to count as a
    // stored one.
    if (auto material = MakeMaterial(std::move(page), false)) LoadSketchbookImage(material);
}

void SketchbookDrawing::ShowMesh(std::shared_ptr<Mesh> mesh, std::shared_ptr<Material> material,
                                 Ref<Distortion> rig) {
    // The picture takes the place of the strokes; with both, they would be drawn twice.
    lines.clear();
    imageMesh = std::make_shared<DrawingMesh>();
    imageMesh->SetMesh(std::move(mesh), transform);
    imageMesh->material = std::move(material);
    imageMesh->distortion = rig;
}

void SketchbookDrawing::LoadSketchbookImage(std::shared_ptr<Material> material) {
    // The width is always that of a page, and only the height follows the picture: 512 pixels give
    // half of PAGE_SIZE.
    float pixels = float(material->texture->Height()),
          height = pixels / PICTURE_SIZE * DrawnPicture::PAGE_SIZE;
    useSketchbookImage = true;
    // Softened edges would become part of the next picture, and softer with each.
    material->shader = Resources::Load<Shader>("Shaders/Sprite");
    ShowMesh(Mesh::Quad({DrawnPicture::PAGE_SIZE, height}), material, nullptr);  // a page lies still
    transform.SetRotation({});
    auto sketchbook = SketchbookController::Instance();
    auto canvas = sketchbook ? sketchbook->DrawCanvasRT() : nullptr;
    // Moves a picture that is lower than a full page up by half of what it lacks. With a canvas
    // 2048 high and a picture of 768 pixels that is 2 * 256 / 2 = 256; at 1024 pixels it is 0.
    transform.SetLocalPosition(
        {0, canvas ? canvas->Height() / PICTURE_SIZE * (PICTURE_SIZE - pixels) / 2 : 0, 0});
}

std::optional<Vector2> SketchbookDrawing::CropToPaint(Material& material, DrawnPicture::Paint paint) {
    auto painted = DrawnPicture::PaintedArea(*material.texture, paint);
    if (painted.IsEmpty()) return {};
    // A picture that is cropped already keeps its texture, and with it the address by which
    // RecentPictures::CutOut knows it.
    if (painted.width < material.texture->Width() || painted.height < material.texture->Height())
        material.texture = DrawnPicture::Cropped(*material.texture, painted);
    // The tint is drawn with the same shape, so it needs the same crop.
    if (imageMatTint) imageMatTint->texture = material.texture;
    return painted.Shape();
}

void SketchbookDrawing::TakeExtentsFromRig(Vector2 shape) {
    // A shape of (0.5, 1) without a rig becomes 10 wide and 20 high.
    width = shape.x * (distortion ? distortion->topWidth : RIG_SIZE);
    height = shape.y * (distortion ? distortion->leftHeight : RIG_SIZE);
    depth = 1;
    // Without a rig the four bounds keep their earlier values, and the centre is reckoned from
    // those.
    if (distortion) {
        xMin = distortion->TLold.x;
        yMax = distortion->TLold.y;
        xMax = distortion->BRold.x;
        yMin = distortion->BRold.y;
    }
    center = {xMin + width / 2, yMin + height / 2, zMin + depth / 2};
}

void SketchbookDrawing::LowerToGround(Vector2 shape) {
    Vector3 place = transform.LocalPosition();
    // Uses the height that TakeExtentsFromRig has set, so it must run after it. A shape 0.5 high
    // on a rig of 20 has a height of 10 and sinks by 0.5 * 10 / 8 = 0.625; one of full height
    // stays at 0.
    place.y = (shape.y - 1) * height / 8;
    transform.SetLocalPosition(place);
    // The rig gets the same local place as the drawing.
    if (distortion) distortion->transform.SetLocalPosition(place);
}

void SketchbookDrawing::LoadImage(std::shared_ptr<Material> material, bool createNewMesh) {
    // With a mesh in place only the material changes, and crop, scale and extents stay as they
    // are. A caller that needs them worked out anew passes createNewMesh.
    if (!createNewMesh && imageMesh) {
        imageMesh->material = material;
        return;
    }
    auto shape = CropToPaint(*material, DrawnPicture::Paint::NotClear);
    // A picture without paint leaves everything as it was: no mesh is made and useImage is not
    // set.
    if (!shape) return;

    useImage = true;
    ShowMesh(DrawnPicture::BendingGrid({1, shape->y}), material, distortion);
    transform.SetRotation({});
    // The shape is scaled to length 1: (1, 0.5) becomes about (0.89, 0.45).
    transform.SetLocalScale(Vector3(shape->Normalized(), 1));
    completed = true;
    TakeExtentsFromRig(*shape);
    LowerToGround(*shape);
    if (distortion) distortion->SetIdleAnimation();
}

void SketchbookDrawing::UpdateLines() {
    // The picture comes first, then whatever the base class draws.
    if (imageMesh) DrawMesh(*imageMesh, transform.ToWorld());
    Drawing::UpdateLines();
}

void SketchbookDrawing::LoadDistortion() {
    // One rig per drawing: later calls keep the first.
    if (distortion) return;
    auto rig = Resources::Load<Template>("Prefabs/Distortion");
    if (!rig) return;
    auto made = rig->Instantiate(&object);
    made->transform.SetLocalPosition({});
    distortion = made->GetComponentInChildren<Distortion>();
}

void SketchbookDrawing::TurnOffDistortion() {
    // The rig is only switched off. The reference stays, so LoadDistortion does not make a second
    // one.
    if (distortion) distortion->SetEnabled(false);
}

DrawingAttributes::Map SketchbookDrawing::GetAttributes() const {
    // Without data or enhancement the map is empty. SetAttributes keeps the result, so it has to
    // run again when drawingData changes, as it does in Show.
    auto enhancement = drawingData ? drawingData->GetEnhancement() : nullptr;
    return enhancement ? enhancement->attributes : DrawingAttributes::Map();
}
