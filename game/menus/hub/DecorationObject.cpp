/*
 * Lets a drawing of the player take the place of a cutout in the hub, with a button over it for
 * choosing one. The place keeps only the drawing's id; a watch on Decoration turns a change of the
 * id, or of the record behind it, into a call of Show, which swaps the sprite. Decorate and Clear
 * therefore just store an id and leave the picture to the watch. The button asks its place for a
 * screen box every late frame and moves when it gets one.
 */
#include "game/menus/hub/DecorationObject.h"

#include "engine/core/Loop.h"
#include "engine/data/Localization.h"
#include "engine/terrain/Cutout.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "game/backend/PlayerTitleData.h"
#include "game/drawing/DrawnPicture.h"
#include "game/foundation/Constants.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/menus/hub/HubEditController.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(DecorationButton) { FIELD(button); }
REFLECT(DecorationObject) {
    FIELD(type);
    OPERATION(IsDecorated);
}

std::string NameOf(DecorationType type) { return Localization::Get("HubEdit/Decoration_" + ToText(type)); }

// The kinds that can be drawn look as they do in the sketchbook.
std::shared_ptr<Sprite> IconOf(DecorationType type) {
    // Relies on the order of the enumeration: Clear and None stand before Tree and have sprites of
    // their own. A new kind that can be drawn has to come after Tree.
    if (type < DecorationType::Tree) return Constants::GetSprite(type);
    return Constants::GetSprite(Constants::GetSketchbookDrawingType(type));
}

void DecorationButton::Setup(DecorationType newType, Ref<IDecoration> place) {
    type = newType;
    decorationObject = place;
    object.name = Format("DecorationButton_{0}_{1}", type, place ? place->DecorationName() : "null");
}

void DecorationButton::Decorate(std::shared_ptr<DrawingData> drawing) {
    if (decorationObject) decorationObject->Decorate(std::move(drawing));
}

std::shared_ptr<DrawingData> DecorationButton::Decoration() const {
    return decorationObject ? decorationObject->Decoration() : nullptr;
}

void DecorationButton::Show() { object.SetActive(true); }
void DecorationButton::Hide() { object.SetActive(false); }

void DecorationButton::OnStart() {
    if (!button) button = GetComponent<Button>();
    if (!button) return Hide();
    button->clicked.Subscribe(this, [this] { OnClick(); });
}

void DecorationButton::OnClick() {
    HubEditController::Instance()->OpenDecorationSelection(this);
    if (decorationObject) decorationObject->CenterCamera();
}

// It moves along with the finger that drags the village, but that is no tap.
void DecorationButton::OnBeginDrag(const PointerEvent& event) { Pointer::PassDragOn(event, object); }

void DecorationButton::OnLateFrame() {
    constexpr float SMALLEST = 120, MARGIN = 16;  // a finger has to hit it
    auto box = decorationObject ? decorationObject->GetBoundingBox() : std::nullopt;
    // No box means that there is no place or that the view is unchanged, and the button stays as
    // it is.
    if (!box) return;
    auto area = GetComponent<Rectangle>();
    // The box is in pixels and the size in canvas units. At a scale factor of 2, a box of 300 by
    // 100 becomes 166 by 66, and the height is then raised to 120.
    Vector2 size = box->Size() / area->GetCanvas()->ScaleFactor() + Vector2::One * MARGIN;
    area->SetSize({std::max(size.x, SMALLEST), std::max(size.y, SMALLEST)});
    // Unlike the size, the position stays in pixels and is not divided.
    transform.SetPosition(box->Min() + box->Size() / 2);
}

void DecorationObject::OnCreate() {
    auto cutout = GetComponent<Cutout>();
    ownLook = cutout ? cutout->sprite : nullptr;
    if (!ownLook) object.SetActive(false);  // what is drawn takes its size from it
}

void DecorationObject::OnStart() {
    HubEditController::WhenPresent(this, [this](HubEditController& editor) {
        button = editor.CreateDecorationButton(type, {this, this});
    });
    GetComponent<Renderer>()->VisibilityChanged().Subscribe(this, [this](bool visible) {
        // The button is made only once an edit controller is present, so there may be none yet.
        if (button) button->object.SetActive(visible);
    });
    Player::playerNotification.Subscribe(this, [this](const Ref<Player>& hero) {
        if (hero) transform.SetRotation(hero->transform.Rotation());
    });
    // Told again when the account has brought what was chosen on another device.
    PlayerTitleData::Instance().dataLoaded.Is(true).Subscribe(
        this, [this] { decorationId = PlayerData::Instance().GetDecoration(DecorationName()); });
    // The sketchbook keeps a changed drawing as a new record, and none of a deleted one.
    Watch([this] { return Decoration(); }).Subscribe(this, [this](auto& drawing) { Show(drawing); });
}

std::string DecorationObject::DecorationName() const { return object.name; }

// Needs a drawing, as it reads the id from it without a test; the way back to the own look is
// Clear.
void DecorationObject::Decorate(std::shared_ptr<DrawingData> drawing) { Choose(drawing->InstanceId()); }

bool DecorationObject::Clear() {
    Choose("");
    return true;
}

void DecorationObject::Choose(const std::string& drawingId) {
    decorationId = drawingId;
    // Saved under the object's name, so two places of the same name would share one decoration,
    // and a renamed one no longer finds its own.
    PlayerData::Instance().SetDecoration(DecorationName(), drawingId);
}

std::shared_ptr<DrawingData> DecorationObject::Decoration() const {
    return PlayerData::Instance().FindDrawing(decorationId);
}

void DecorationObject::Show(const std::shared_ptr<DrawingData>& drawing) {
    // Ends the subscription to the previous drawing, whose sprite could otherwise still arrive and
    // cover the new one.
    picture.Dispose();
    if (!drawing) return Show(ownLook);
    drawing->GetSprite();  // reads it, unless it was shown before
    // While the drawing has no sprite the own look stands in, and the callback swaps it as soon as
    // one arrives.
    picture = drawing->sprite.Subscribe(
        this, [this](auto& sprite) { sprite ? Show(CutOut(*sprite)) : Show(ownLook); });
}

// Cut out like the hero, on the spot and as large as what stood there.
std::shared_ptr<Sprite> DecorationObject::CutOut(const Sprite& drawing) const {
    auto cut = DrawnPicture::CutOutOfPage(*drawing.texture);
    // If nothing could be cut out of the page, the place keeps its own look.
    if (!cut) return ownLook;
    Rect whole{0, 0, float(cut->Width()), float(cut->Height())};
    Vector2 room = ownLook->Size();
    // Makes the areas equal and not the widths or heights, so the drawing keeps its proportions. A
    // cut of 400 by 100 pixels in a room of 2 by 2 units gives sqrt(40000 / 4) = 100 pixels per
    // unit, hence 4 by 1 units.
    float pixelsPerUnit = std::sqrt(whole.width * whole.height / (room.x * room.y));
    // Centred across, but with the own look's pivot height, which keeps the drawing at the same
    // level as what it replaces.
    return Sprite::Create(cut, whole, {0.5f, ownLook->pivot.y}, pixelsPerUnit);
}

void DecorationObject::Show(std::shared_ptr<Sprite> sprite) {
    // The width is read before the sprite is moved away below, after which the pointer would be
    // empty.
    if (auto shadow = GetComponent<GroundShadow>()) shadow->width = sprite->Size().x;
    GetComponent<Cutout>()->sprite = std::move(sprite);
    // No real camera has this size, so the next GetBoundingBox returns a box even if the view has
    // not moved.
    screenSize = {};  // its frame has another size
}

// A cutout faces the camera: a box around its bounds would be much larger than what is seen of it.
static Rect ScreenRectangleOf(const Cutout& cutout, const Camera& camera) {
    Vector3 center = cutout.GetBounds().center, scale = cutout.transform.Scale();
    Vector2 half = cutout.sprite->Size() / 2;
    // The width is taken without its sign, because a mirrored cutout has a negative x scale and
    // would swap left and right. A sprite of 2 by 4 at scale -1, 1 still reaches 1 to the right
    // and 2 up.
    Vector3 toCorner =
        camera.transform.Right() * (half.x * std::abs(scale.x)) + camera.transform.Up() * (half.y * scale.y);
    return Rect::FromCorners(camera.WorldToScreen(center - toCorner).XY(),
                             camera.WorldToScreen(center + toCorner).XY());
}

std::optional<Rect> DecorationObject::GetBoundingBox() {
    auto camera = MainCamera::instance ? MainCamera::instance->camera : nullptr;
    if (!camera) {
        // Without a camera there is no screen position to give, so the place and its button
        // disappear.
        Hide();
        return {};
    }
    // Asking changes what is remembered: a second call in the same view returns nothing, so the
    // box is meant for one caller, the button.
    if (camera->transform.Position() == cameraPosition && camera->PixelSize() == screenSize) return {};
    cameraPosition = camera->transform.Position();
    screenSize = camera->PixelSize();
    return ScreenRectangleOf(*GetComponent<Cutout>(), *camera);
}

void DecorationObject::CenterCamera() {
    if (auto editor = HubEditController::Instance()) editor->CenterCamera(&object);
}

void DecorationObject::Hide() {
    object.SetActive(false);
    // The button is a separate object that does not go off with this one, so it is hidden too.
    if (button) button->Hide();
}
