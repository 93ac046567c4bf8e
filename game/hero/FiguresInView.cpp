/*
 * Projects figures through one camera into rectangles on the screen. The constructor copies the
 * camera's matrices, size and axes, so an object goes stale once the camera moves. Finds and
 * Things first test a plain upright box at the feet, then let Whole widen it by the sprites.
 */
#include "game/hero/FiguresInView.h"

#include <algorithm>

#include "engine/render/Camera.h"
#include "engine/terrain/Cutout.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/hero/StandingPicture.h"
#include "game/level/Speaker.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"

FiguresInView::FiguresInView(const Camera& camera)
    : view(camera.View()),
      projection(camera.Projection()),
      screen(camera.PixelSize()),
      right(camera.transform.Right()),
      up(camera.transform.Up()) {}

Vector3 FiguresInView::Pixel(Vector3 point) const {
    Vector3 seen = view.Point(point), place = projection.Project(seen);
    // Projected x and y run from -1 to 1 across the screen: 0.5 on a width of 1000 gives 1.5 / 2 *
    // 1000 = 750.
    return {(place.x + 1) / 2 * screen.x, (place.y + 1) / 2 * screen.y, seen.z};
}

Rect FiguresInView::Upright(Vector3 feet, float height) const {
    constexpr float NARROWEST = 4, SLIM = 0.3f;
    // Half the width: a height of 8 gives 2.4, so 4 applies; a height of 20 gives 6.
    Vector3 side = right * std::max(NARROWEST, SLIM * height);
    Vector3 low = Pixel(feet - side), high = Pixel(feet + side + Vector3::Up * height);
    if (low.z <= 0 || high.z <= 0) return {};
    return Rect::FromCorners(low.XY(), high.XY());
}

Rect FiguresInView::Whole(const SceneObject& figure, float height) const {
    Rect whole = Upright(figure.transform.Position(), height);
    // A figure off the screen keeps its plain box and skips the walk through its children.
    if (!whole.Overlaps(Rect::FromCorners({}, screen))) return whole;
    for (auto& look : figure.GetComponentsInChildren<Cutout>()) {
        if (look->lies || !look->sprite || !look->IsActiveAndEnabled()) continue;
        // The halved scale makes these half extents, counted from the middle; abs keeps them
        // positive for a mirrored sprite.
        Vector3 middle = look->GetBounds().center, scale = look->transform.Scale() / 2;
        Vector3 aside = right * look->sprite->Size().x * std::abs(scale.x);
        Vector3 above = up * look->sprite->Size().y * std::abs(scale.y);
        Vector2 low = Pixel(middle - aside - above).XY(), high = Pixel(middle + aside + above).XY();
        whole = DrawingUtilities::MergeRectangle(whole, Rect::FromCorners(low, high));
    }
    return whole;
}

static constexpr float USUAL_HEIGHT = 8;

bool FiguresInView::Shows(const SceneObject& figure) const {
    return figure.IsActive() &&
           Upright(figure.transform.Position(), USUAL_HEIGHT).Overlaps(Rect::FromCorners({}, screen));
}

std::vector<Rect> FiguresInView::Finds() const {
    std::vector<Rect> finds;
    for (StandingPicture* find : StandingPicture::All())
        if (Shows(find->object)) finds.push_back(Whole(find->object, USUAL_HEIGHT));
    return finds;
}

std::vector<Rect> FiguresInView::Things(bool onlyTouched) const {
    std::vector<const SceneObject*> shown;  // some have several sides to touch
    std::vector<Rect> things;
    for (Interactable* side : Interactable::All()) {
        if (!side->fsmData || (onlyTouched && !side->allowInteract)) continue;
        const SceneObject& thing = side->fsmData->object;
        // Sides can share one object, so its address tells whether it is already listed. With
        // onlyTouched, one side that allows interaction is enough.
        if (!Shows(thing) || std::ranges::find(shown, &thing) != shown.end()) continue;
        shown.push_back(&thing);
        auto speaker = thing.GetComponent<Speaker>();
        things.push_back(Whole(thing, speaker ? speaker->height : USUAL_HEIGHT));
    }
    return things;
}
