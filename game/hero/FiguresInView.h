#pragma once

#include <vector>

#include "engine/core/Maths.h"

class Camera;
class SceneObject;

// Where figures are seen on the screen, in pixels, for whoever lays something beside them. It is made anew in
// each frame: the camera would work its matrices out for every single point.
class FiguresInView {
public:
    explicit FiguresInView(const Camera& camera);

    Vector3 Pixel(Vector3 point) const;                         // z: distance from the camera
    Rect Upright(Vector3 feet, float height) const;             // nothing behind the camera
    Rect Whole(const SceneObject& figure, float height) const;  // with all that is drawn of it

    // On the screen now.
    std::vector<Rect> Finds() const;                   // and ways on
    std::vector<Rect> Things(bool onlyTouched) const;  // that answer a hand or a pencil, or did

private:
    bool Shows(const SceneObject& figure) const;

    Matrix view, projection;
    Vector2 screen;
    Vector3 right, up;
};
