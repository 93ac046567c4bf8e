#include "game/drawing/SheetFinger.h"

#include <utility>

#include "engine/core/SceneObject.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "game/sketchbook/SketchbookController.h"

void SheetFinger::Follow(const SceneObject& sheet, const Camera& camera, LayerMask layers) {
    auto desk = SketchbookController::Instance();
    bool isCovered = desk && desk->IsCanvasCovered();
    bool isFree = !std::exchange(wasCovered, isCovered) && !isCovered;
    finger.Follow([&](Vector2 place) {
        if (!isFree) return false;
        auto hit = Physics::Raycast(camera.ScreenToRay(place), Physics::FAR, layers);
        return hit && hit->object.Get() == &sheet;
    });
    places.clear();
    for (Vector2 place : finger.Places()) {
        Ray ray = camera.ScreenToRay(place);
        Vector3 eye = sheet.transform.PointToLocal(ray.origin),
                ahead = sheet.transform.PointToLocal(ray.At(1)) - eye;
        position = (eye - ahead * (eye.z / ahead.z)).XY() + Vector2{0.5f, 0.5f};
        places.push_back(position);
    }
}
