/*
 * Turns a drawing into a tool that lies in the hero's hand. For a picture, LoadImage crops it,
 * leans it and finds its handle; the first Equip cuts it out, and SetHand shifts it so that the
 * handle meets the hand. Complete and SetAttributes supply its type, colour and power. Questions
 * about owning and buying go to the InventoryItem that FindCameraAndShader makes.
 */
#include "game/hero/ToolDrawing.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Text.h"
#include "game/drawing/RecentPictures.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/InventoryItem.h"

REFLECT(ToolDrawing) { BASE(SketchbookDrawing); }

using ToolAttribute = DrawingAttributes::AttributeType;

static constexpr int MIN_TOOL_POWER = 1;

// LoadImage works out handlePoint with this same lean, and Equip applies it again; were they to
// differ, the handle would miss the hand.
static Quaternion LeanOfTool() { return Quaternion::AngleAxis(60, Vector3::Back); }

// The lowest paint, from 0 to 1 of the picture. What touches the left edge is taken for a blade.
static Vector2 FindHandle(const Texture& picture) {
    int width = picture.Width(), height = picture.Height();
    Vector2 handle;
    // Goes up at most half the width in rows, and past any row whose first paint is in column 0.
    // In a picture of 200 by 300, paint from column 50 of row 10 gives (0.25, 0.033). If no row
    // will do, x stays 0.
    for (int y = 0; y < std::min(width / 2, height) && handle.x == 0; y++) {
        auto row = picture.Pixels().begin() + y * width;
        auto paint = std::find_if(row, row + width, [](Color32 pixel) { return pixel.a > 0; });
        if (paint != row + width) handle = {float(paint - row) / width, float(y) / height};
    }
    return handle;
}

void ToolDrawing::FindCameraAndShader() {
    SketchbookDrawing::FindCameraAndShader();
    lastModified = DateTime();
    toolType = Constants::GetToolType(drawingType);
    // A new item each time, so whatever an earlier one held is dropped. LoadDrawing can fill it
    // only once it is here.
    item = std::make_shared<InventoryItem>();
}

void ToolDrawing::SetDrawingType(DrawingType type) {
    drawingType = type;
    toolType = Constants::GetToolType(type);
}

bool ToolDrawing::LoadDrawing(std::shared_ptr<DrawingData> data, bool skipComplete, bool inSketchbook, bool) {
    if (item && data) item->SetItemFromDrawingData(data);
    // The caller's last argument is ignored: the base class is always told false.
    return SketchbookDrawing::LoadDrawing(data, skipComplete, inSketchbook, false);
}

void ToolDrawing::LoadImage(std::shared_ptr<Material> material, bool createNewMesh) {
    if (!createNewMesh && imageMesh) return SketchbookDrawing::LoadImage(material, false);
    auto shape = CropToPaint(*material, DrawnPicture::Paint::Visible);
    // Nothing is shown when there is no paint. A picture one pixel wide would leave FindHandle no
    // row to search, as 1 / 2 is 0.
    if (!shape || material->texture->Width() < 2) return;

    useImage = true;
    ShowMesh(DrawnPicture::BendingGrid({1, 1}), material, nullptr);  // the scale gives it its shape
    // Normalized, so the diagonal is 1 whatever the proportions: a shape of 3 by 4 becomes 0.6 by
    // 0.8.
    initialScale = Vector3(shape->Normalized(), 1);
    transform.SetLocalScale(*initialScale);
    transform.SetLocalRotation(LeanOfTool());
    completed = true;
    TakeExtentsFromRig(*shape);
    LowerToGround(*shape);

    // From the middle of the picture, in its scaled shape: a handle at (0.25, 0.1) with a scale of
    // 0.6 by 0.8 gives (-0.15, -0.32). Leaned and negated below, it is the shift that brings the
    // handle to the hand's origin.
    Vector2 handle = (FindHandle(*material->texture) - Vector2{0.5f, 0.5f}) * initialScale->XY();
    handlePoint = -(LeanOfTool() * Vector3(handle * DrawnPicture::PAGE_SIZE)) + Vector3(0, 0, -0.001f);
}

// In a level it is a cut-out like the hero. Its paint stays where it was; the mesh grows by the rim.
void ToolDrawing::CutOut() {
    if (!useImage || !imageMesh) return;
    auto material = imageMesh->material;
    // Measured before the texture is replaced, since the rim is reckoned from the uncut picture.
    Vector2 shape =
        DrawnPicture::PixelArea{.width = material->texture->Width(), .height = material->texture->Height()}
            .Shape();
    // If paint took up 0.8 of the cut-out, the rim would be 0.25. Divided by a shape of 0.6 by 0.8
    // it stretches the mesh to 1.417 by 1.3125, which is 0.25 more in both directions once scaled.
    float rim = 1 / DrawnPicture::CUT_OUT_PAINT - 1;
    constexpr float BOLDER = 3.2f;  // it is shown much smaller than the hero
    material->texture = RecentPictures::CutOut(*material->texture, BOLDER);
    material->shader = Resources::Load<Shader>("Shaders/Hero");
    material->Set("_Wash", Color::Clear);
    material->Set("_Reach", 12.0f);
    ShowMesh(DrawnPicture::BendingGrid({1 + rim / shape.x, 1 + rim / shape.y}), material, nullptr);
}

void ToolDrawing::Equip(Hand newHand, Ref<SceneObject> handSpot) {
    if (newHand != Hand::None) hand = newHand;
    // Just once, since a second cut would put a rim around the rim.
    if (!carried) CutOut();
    carried = true;
    // A tool that did not come through LoadImage keeps the scale it had at its first Equip, so
    // that changing hands does not alter its size.
    if (!initialScale) initialScale = transform.LocalScale();
    object.SetParent(handSpot, false);
    transform.SetLocalScale(*initialScale);
    transform.SetLocalRotation(LeanOfTool());
    SetHand(newHand);
}

void ToolDrawing::SetHand(Hand newHand) {
    if (newHand == Hand::None) return;
    // The left hand mirrors the depth: the -0.001 from LoadImage becomes 0.001.
    transform.SetLocalPosition(handlePoint * Vector3(1, 1, newHand == Hand::Left ? -1 : 1));
}

void ToolDrawing::FindExtents() {
    SketchbookDrawing::FindExtents();
    size = (xMax - xMin) * (yMax - yMin);
}

void ToolDrawing::Complete() {
    SketchbookDrawing::Complete();
    // Overwrites any power and type set before, so setters must be called after this.
    toolPower = MIN_TOOL_POWER;
    toolType = Constants::GetToolType(drawingType);
    FindToolColor();
}

// That of most of its lines' length; of equals, the one that got there first.
void ToolDrawing::FindToolColor() {
    std::map<PalloColor, float> lengths;
    float longest = 0;
    for (auto& line : lines) {
        PalloColor color = PalloColors::GetEnumFromColor(line->OriginalColor(), PalloColor::None);
        float& length = lengths[color];
        // Adds up by colour across lines. Red 3, blue 5, then red 2 leaves blue, as red only draws
        // level at 5. Without any length the colour stays as it was.
        for (size_t i = 1; i < line->abstractPoints.size(); i++)
            length += Distance(line->abstractPoints[i - 1], line->abstractPoints[i]);
        if (length <= longest) continue;
        longest = length;
        toolColor = color;
    }
}

DrawingAttributes::Map ToolDrawing::GetAttributes() const {
    auto all = SketchbookDrawing::GetAttributes();
    // Insert leaves existing keys alone, so the drawing's own attributes win over the item's.
    if (item) all.insert(item->GetAttributes().begin(), item->GetAttributes().end());
    return all;
}

void ToolDrawing::SetAttributes() {
    SketchbookDrawing::SetAttributes();
    if (attributes.contains(ToolAttribute::Weapon)) toolPower = 1;
    if (!attributes.contains(ToolAttribute::Damage)) return;
    // Here the item's damage wins over the drawing's own.
    auto& source = item && item->HasAttributeType(ToolAttribute::Damage) ? item->GetAttributes() : attributes;
    std::string_view damage = source.at(ToolAttribute::Damage);  // "Damage3" as a tag, else "3"
    // The size of the literal counts its closing zero: 7 - 1 = 6 characters go, and "Damage3"
    // gives 3. What is no number gives a power of 0.
    if (damage.starts_with("Damage")) damage.remove_prefix(std::size("Damage") - 1);
    toolPower = int(ParseInteger(damage).value_or(0));
}

std::vector<ToolAttribute> ToolDrawing::GetToolAttributes() const {
    if (!attributes.contains(ToolAttribute::Tool)) return {};
    std::vector<ToolAttribute> keys;
    for (auto& [key, tag] : attributes) keys.push_back(key);
    return DrawingAttributes::GetToolAttributes(keys);
}

std::string ToolDrawing::GetItemId() const { return item ? item->GetItemId() : ""; }

void ToolDrawing::GiveItemToPlayer(CurrencyType currency) {
    if (item) item->GiveItemToPlayer(*this, currency);
}

void ToolDrawing::PurchaseFinished(const PurchaseEvent& event) {
    if (item) item->PurchaseFinished(event);
}

Ref<ToolDrawing> Constants::GetToolDrawingFromType(SketchbookDrawingType type) {
    // Asked before anything is created, so a type that is no tool leaves no empty object behind.
    if (GetToolType(type) == ToolType::None) return {};
    auto tool = SceneObject::Create()->AddComponent<ToolDrawing>();
    tool->SetDrawingType(GetDrawingType(type));
    return tool;
}
