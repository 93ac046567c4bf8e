/*
 * Turns a camera's placement and lens into matrices, and carries points between pixels, the 0 to 1
 * viewport and the world. ScreenToWorld works straight from size or fieldOfView, while
 * WorldToViewport goes through View and Projection, so a change to one way must be matched in the
 * other. Both take the picture's shape from PixelSize, that is from the target if there is one.
 * Render leaves the drawing to the Stage.
 */
#include "engine/render/Camera.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Stage.h"

REFLECT(Camera) {
    FIELD(orthographic);
    FIELD(size);
    FIELD(fieldOfView);
    FIELD(nearest);
    FIELD(farthest);
    FIELD(order);
    FIELD(layers);
    FIELD(clears);
    FIELD(background);
    FIELD(target);
}

Camera::Camera() {
    if (Loop::Exists()) Stage::Get();  // which draws every frame from now on
}

Ref<Camera> Camera::Main() {
    Camera* main = nullptr;
    // The lowest Id wins, so that the result does not hang on the order of All.
    for (Camera* camera : All())
        if (camera->IsActiveAndEnabled() && camera->object.tag == "MainCamera" &&
            (!main || camera->Id() < main->Id()))
            main = camera;
    return main;
}

Vector2 Camera::PixelSize() const {
    return target ? Vector2{float(target->Width()), float(target->Height())} : Graphics::ScreenSize();
}

Matrix Camera::View() const {
    return Matrix::Placement(transform.Position(), transform.Rotation(), Vector3::One).Inverse();
}

Matrix Camera::Projection() const {
    Vector2 pixels = PixelSize();
    float aspect = pixels.x / pixels.y;
    if (!orthographic) return Matrix::Perspective(fieldOfView, aspect, nearest, farthest);
    return Matrix::Orthographic(-size * aspect, size * aspect, -size, size, nearest, farthest);
}

Vector3 Camera::ScreenToWorld(Vector3 point) const {
    Vector2 pixels = PixelSize();
    // Half the height that is seen at distance point.z. With a fieldOfView of 60 and a z of 10 it
    // is tan(30 degrees) * 10, about 5.8; an orthographic camera sees the same height at each
    // distance.
    float height = orthographic ? size : std::tan(fieldOfView / 2 * DEGREES_TO_RADIANS) * point.z;
    float x = (point.x / pixels.x * 2 - 1) * height * pixels.x / pixels.y,
          y = (point.y / pixels.y * 2 - 1) * height;
    return transform.Position() + transform.Rotation() * Vector3{x, y, point.z};
}

Ray Camera::ScreenToRay(Vector2 point) const {
    Vector3 start = ScreenToWorld({point, nearest});
    return {start, (ScreenToWorld({point, nearest + 1}) - start).Normalized()};
}

Vector3 Camera::WorldToViewport(Vector3 point) const {
    Vector3 seen = View().Point(point), place = Projection().Project(seen);
    return {(place.x + 1) / 2, (place.y + 1) / 2, seen.z};
}

Vector3 Camera::WorldToScreen(Vector3 point) const {
    Vector3 place = WorldToViewport(point);
    return {place.XY() * PixelSize(), place.z};
}

void Camera::Render() {
    Stage& stage = Stage::Get();
    RenderTexture& picture = target ? *target : stage.Screen();
    stage.DrawCamera(*this, picture);
    picture.Paint();
}
