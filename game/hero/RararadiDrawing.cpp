/*
 * Turns a sketchbook picture or its lines into the hero's visible figure and fits the body to it.
 * LoadImage builds a bending mesh; once a body is known, CutOut swaps in the trimmed picture and
 * StandOnBody puts its feet at the bottom of the capsule. SetDrawingScale links the two sides,
 * passing each new shape on to the collider. UpdateLines then draws the picture, moves the tool to
 * the drawn hand and sets destroy once the death has played out.
 */
#include "game/hero/RararadiDrawing.h"

#include "engine/core/Reflection.h"
#include "engine/physics/Collider.h"
#include "engine/terrain/Scenery.h"
#include "engine/ui/FrameMeshes.h"
#include "game/drawing/CombinedMesh.h"
#include "game/drawing/RecentPictures.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Rararadi.h"
#include "game/services/AnalyticsManager.h"

REFLECT(RararadiDrawing) {
    BASE(SketchbookDrawing);
    FIELD(rararadiScale);
    FIELD(intro);
    FIELD(forceDraw);
}

static constexpr float TILT = 35;  // degrees back, to face the camera

// The paint farthest to the right, as near to the middle height as there is any.
static Vector2 FindDrawnHand(const Texture& picture) {
    int width = picture.Width(), height = picture.Height();
    // Searches a band around the middle and widens it until there is paint. At a height of 100 it
    // covers rows 60 to 41, then 70 to 31, and at last 99 to 1. The result is a share of width and
    // height; with no paint found it is zero.
    for (int tenths = 4; tenths >= 0; tenths--) {
        int margin = height * tenths / 10;
        for (int x = width - 1; x > 0; x--)
            for (int y = std::min(height - margin, height - 1); y > margin; y--)
                if (picture.Pixels()[size_t(y * width + x)].a) return {float(x) / width, float(y) / height};
    }
    return {};
}

void RararadiDrawing::ConnectToInput() {
    SketchbookDrawing::ConnectToInput();
    lineColor = PalloColors::Blue;
    // Noted when input is connected and cleared at the first call of OnCanvasDrawActive, so the
    // event is sent at most once per connection.
    ftueSendHeroDrawEvent =
        !AnalyticsManager::StaticHasPassedMainFtueEvent(Constants::Analytics_FTUE_Step::draw_hero_draw);
}

void RararadiDrawing::StepFrame() {
    if (completed && parentRararadi && !forceDraw && MainCamera::instance) return;
    SketchbookDrawing::StepFrame();
}

void RararadiDrawing::OnCanvasDrawActive(bool active) {
    if (ftueSendHeroDrawEvent)
        AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::draw_hero_draw);
    ftueSendHeroDrawEvent = false;
    SketchbookDrawing::OnCanvasDrawActive(active);
}

void RararadiDrawing::LoadImage(std::shared_ptr<Material> material, bool createNewMesh) {
    if (!createNewMesh && imageMesh) return SketchbookDrawing::LoadImage(material, false);
    auto shape = CropToPaint(*material, DrawnPicture::Paint::Visible);
    // With no visible paint nothing is changed, and an earlier picture stays as it was.
    if (!shape || material->texture->Width() < 2) return;

    useImage = true;
    // A new picture has to be cut again, and CutOut does nothing while this is set.
    isCutOut = false;
    imageShape = *shape;
    // Must be found in the uncut picture, since CutOut converts this place to the trimmed one.
    drawnHand = FindDrawnHand(*material->texture);
    centerOffset = {-0.6f, -1.4f, -0.4f};
    ShowMesh(DrawnPicture::BendingGrid({1, 1}), material, distortion);  // drawingScale gives it its shape
    imageMesh->SetLineColor(Color::White);                              // what its death fades from
    transform.SetRotation({});
    SetDrawingScale(shape->Normalized());
    completed = true;
    TakeExtentsFromRig(*shape);
    LowerToGround(*shape);
    if (distortion) distortion->SetIdleAnimation();
    if (!parentRararadi) return;
    CutOut();
    StandOnBody();
}

void RararadiDrawing::SetDrawingScale(Vector2 scale) {
    drawingScale = Vector3(scale * rararadiScale, 1);
    transform.SetLocalScale(Vector3::One);
    if (parentRararadi) parentRararadi->SetColliderSize(drawingScale);
}

void RararadiDrawing::SetRararadi(Ref<Rararadi> body) {
    parentRararadi = body;
    if (body) CutOut();
}

void RararadiDrawing::CutOut() {
    if (!useImage || !imageMesh || isCutOut) return;
    isCutOut = true;
    // Kept because imageShape is about to be replaced, and the hand is moved by the ratio of the
    // two.
    Vector2 before = imageShape;
    auto cut = RecentPictures::CutOut(*imageMesh->material->texture);
    imageShape = DrawnPicture::PixelArea{.width = cut->Width(), .height = cut->Height()}.Shape();
    Vector2 kept = Vector2{before.x / imageShape.x, before.y / imageShape.y} * DrawnPicture::CUT_OUT_PAINT;
    // Scaled about the middle of the picture: a hand at 0.9 with 0.8 kept goes to 0.4 * 0.8 + 0.5
    // = 0.82.
    drawnHand = (drawnHand - Vector2{0.5f, 0.5f}) * kept + Vector2{0.5f, 0.5f};

    for (auto& material : {imageMat, imageMatTint}) {
        if (!material) continue;
        material->shader = Resources::Load<Shader>("Shaders/Hero");
        material->texture = cut;
        material->color = Color::White;
    }
    glimpse = std::make_shared<Material>("Shaders/Glimpse", WithAlpha(Color::White, 0.65f));
    glimpse->texture = cut;
    glimpse->queue = Scenery::Standing + 250;  // after all that stands there, before speech bubbles
    // The normal material carries no wash and the tinted one a red wash, so SwitchMaterialTint can
    // show a hit by changing materials alone.
    SetStatusColor(Color::Clear);
    if (imageMatTint) imageMatTint->Set("_Wash", WithAlpha(PalloColors::DamageRed, 0.8f));
    SetDrawingScale(imageShape.Normalized());
}

// With its feet on the ground before the body, whatever its shape.
void RararadiDrawing::StandOnBody() {
    parentRararadi->AdaptToRararadi();
    Quaternion tilt = Quaternion::Euler(parentRararadi->rotateRararadiDrawing ? TILT : 0, 0, 0);
    transform.SetLocalRotation(tilt);
    if (!useImage || !parentRararadi->myCollider) return;
    Vector3 feet{0, -parentRararadi->myCollider->Height() / 2,
                 parentRararadi->footOffset->transform.LocalPosition().z};
    // From the feet to the middle of the picture, counting only the part that holds paint. It is
    // laid off along the tilted upward direction, so the feet stay put at any tilt: with feet at
    // -2 and a length of 3, the middle is at -2 + 3 * cos 35 = 0.46.
    float toMiddle = drawingScale.y * DrawnPicture::PAGE_SIZE / 2 * DrawnPicture::CUT_OUT_PAINT;
    centerOffset = {};
    transform.SetLocalPosition(feet + tilt * Vector3::Up * toMiddle);
    if (distortion) distortion->transform.SetLocalPosition({});
}

void RararadiDrawing::Complete() {
    // Switched off while the lines are completed and stretched one by one, because the combined
    // mesh has to be built from their final shape. With a picture it stays off.
    bool merges = std::exchange(useCombinedMesh, false);
    SketchbookDrawing::Complete();
    MatchBounds();
    if (merges && !useImage) {
        useCombinedMesh = true;
        combinedMesh = CombinedMesh::Get(*this, lineShader, lines);
    }
    if (parentRararadi) StandOnBody();
    if (distortion) distortion->SetIdleAnimation();
}

void RararadiDrawing::MatchBounds() {
    for (auto& line : lines) line->Stretch(width, height, xMin, yMin, false);
    Vector2 scale = imageShape;
    if (!lines.empty())
        scale = distortion ? Vector2{width / distortion->topWidth, height / distortion->leftHeight}
                           : drawingScale.XY();
    // The intro keeps the measured size; elsewhere only the proportions count.
    SetDrawingScale(intro ? scale : scale.Normalized());
    if (distortion) TakeExtentsFromRig({1, 1});
}

void RararadiDrawing::UpdateLines() {
    if (!imageMesh) return SketchbookDrawing::UpdateLines();
    if (!imageMat) imageMat = imageMesh->material;
    // A dying mesh fades its own colour, which this would overwrite in every frame.
    if (!imageMesh->dying && !imageMesh->dead)
        imageMat->color = materialOverride ? materialOverrideColor : defaultMaterialColor;
    if (useSketchbookImage || !useImage) return SketchbookDrawing::UpdateLines();

    imageMesh->Update();
    MoveToolToHand();
    float size = parentRararadi ? parentRararadi->transform.Scale().y : 1;
    Matrix place =
        Matrix::Placement(transform.Position() + centerOffset, transform.Rotation(), drawingScale * size);
    DrawMesh(*imageMesh, place);
    bool isCarried = parentRararadi && parentRararadi->object.Parent();  // half hidden by what he sits in
    if (glimpse && !isCarried && !materialOverride && !imageMesh->dying)
        FrameMeshes::Show(object, imageMesh->mesh, place, glimpse);
    if (imageMesh->dead) destroy = true;
}

// The hand moves as the picture bends. The object is mirrored, so the tool needs no sign.
void RararadiDrawing::MoveToolToHand() {
    if (!distortion || !distortion->toolOffset) return;
    constexpr float RIG = 2 * DrawnPicture::PAGE_SIZE;
    // Goes from shares of the picture to the rig's space, where x is 0 in the middle and y is 0 at
    // the bottom. The next lines go back: a hand at (0.5, 0.5) that is not bent lands at (0, 0).
    Vector3 bent = distortion->Distort({(drawnHand.x - 0.5f) * RIG, drawnHand.y * RIG});
    distortion->toolOffset->transform.SetLocalPosition(
        {bent.x / 2 * std::abs(drawingScale.x), (bent.y - RIG / 2) / 2 * drawingScale.y});
}

// What is shown now: the picture before the combined mesh, and that before the single lines. Kill
// and ForceDistort use it to reach just these.
std::vector<DrawingMesh*> RararadiDrawing::Meshes() const {
    if (useImage && imageMesh) return {imageMesh.get()};
    if (useCombinedMesh && combinedMesh) return {combinedMesh.get()};
    std::vector<DrawingMesh*> meshes;
    for (auto& line : lines) meshes.push_back(line.get());
    return meshes;
}

void RararadiDrawing::ForceDistort() {
    for (DrawingMesh* mesh : Meshes()) mesh->ForceDistort();
}

float RararadiDrawing::Kill(DamageSource damageSource) {
    float seconds = 1;
    // All get the same death, and the time of the last one is returned. With no mesh it is 1
    // second.
    for (DrawingMesh* mesh : Meshes()) seconds = mesh->SetDeath(damageSource);
    return seconds;
}

void RararadiDrawing::SwitchMaterialTint(bool original) {
    if (!imageMesh) return;
    // Tints only from the normal material. A second call with false finds the tint in place and
    // goes back, so repeated calls make the figure blink.
    bool tints = !original && imageMatTint && imageMesh->material == imageMat;
    imageMesh->material = tints ? imageMatTint : imageMat;
}

void RararadiDrawing::SetStatusColor(Color color) {
    if (imageMat) imageMat->Set("_Wash", color);
}
