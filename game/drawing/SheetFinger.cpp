/*
 * Turns the finger's places on the screen into shares of a sheet. Follow first updates how long
 * the sheet has been in sight, because HoldTapsBack judges a new stroke by that. Places that may
 * belong to a tap gather in way, and are projected onto the sheet only once they count as a
 * stroke.
 */
#include "game/drawing/SheetFinger.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/input/Gestures.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/sketchbook/SketchbookController.h"

void SheetFinger::Follow(const SceneObject& sheet, const Camera& camera, LayerMask layers) {
    auto desk = SketchbookController::Instance();
    bool isCovered = desk && desk->IsCanvasCovered();
    FollowSight(isCovered);
    finger.Follow([&](Vector2 place) {
        if (isCovered) return false;
        auto hit = Physics::Raycast(camera.ScreenToRay(place), Physics::FAR, layers);
        return hit && hit->object.Get() == &sheet;
    });
    HoldTapsBack();
    places.clear();
    if (mayBeTap) return;
    for (Vector2 place : way) {
        Ray ray = camera.ScreenToRay(place);
        Vector3 eye = sheet.transform.PointToLocal(ray.origin),
                ahead = sheet.transform.PointToLocal(ray.At(1)) - eye;
        // Meets the sheet's plane, z = 0 in its own space, then shifts the middle to 0.5. With
        // eye.z = -4 and ahead.z = 2 the point is eye + 2 * ahead. No hit is needed, so places off
        // the sheet work too.
        position = (eye - ahead * (eye.z / ahead.z)).XY() + Vector2{0.5f, 0.5f};
        places.push_back(position);
    }
}

// A sheet that is put away is not followed.
void SheetFinger::FollowSight(bool isCovered) {
    constexpr float LONGEST_FRAME = 0.1f;  // the one that opens a page is longer, and shows nothing yet
    // A frame without a call means that the sheet was away, and its time starts again at 0.
    bool wasFollowed = lastFrame == Time::Frame() - 1;
    lastFrame = Time::Frame();
    inSight = wasFollowed && !isCovered ? inSight + std::min(Time::RealDelta(), LONGEST_FRAME) : 0;
}

void SheetFinger::HoldTapsBack() {
    constexpr float SECONDS_TO_NOTICE = 0.6f, STILL_INCHES = 0.1f;
    beginsStroke = finger.BeginsStroke();
    if (beginsStroke) mayBeTap = inSight < SECONDS_TO_NOTICE;
    // Not cleared while a tap is possible, else the start of a slow stroke would be lost.
    if (beginsStroke || !mayBeTap) way.clear();
    way.insert(way.end(), finger.Places().begin(), finger.Places().end());
    if (!mayBeTap) return;
    // The stroke begins late, in the frame where some place lies over 0.1 inches from the first,
    // and brings the whole way along.
    beginsStroke = std::ranges::any_of(
        way, [this](Vector2 place) { return Gesture::Inches(place - way.front()) > STILL_INCHES; });
    mayBeTap = !beginsStroke;
}
