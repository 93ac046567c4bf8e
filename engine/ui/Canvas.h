#pragma once

#include <memory>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/render/Camera.h"
#include "engine/ui/Rectangle.h"

constexpr float OVERLAY_DEPTH = 1000;  // what lies on an overlay may be as far before or behind it

ENUM(CanvasPlace, Overlay, Camera, World)

// What controls, texts and images lie on. An overlay covers the screen and has its world positions in
// screen pixels; one before a camera keeps its distance to it; one in the world is a thing like others.
// Meshes and sprites may lie between the images: what comes later among the siblings is in front.
class Canvas : public Renderer {
public:
    Canvas();
    ~Canvas() override;

    CanvasPlace place = CanvasPlace::Overlay;
    Ref<Camera> camera;                 // that sees it; none: the main one
    float distance = 10;                // from the camera
    Vector2 referenceSize{1920, 1080};  // what its units are made for …
    float matchHeight = 0.5f;           // … in width (0) or height (1), or in between
    int queue = 3000;                   // as of a material

    CanvasPlace GetPlace() const { return place; }
    void SetPlace(CanvasPlace newPlace);  // at once; the field alone is noticed in the next frame
    float ScaleFactor() const;            // screen pixels a unit
    Ref<Camera> GetCamera() const;        // none for an overlay
    Ray RayThrough(Vector2 screenPoint) const;

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void Draw(const Camera& camera) override;
    Bounds GetBounds() const override;
    int Queue() const override { return queue; }

    void PlaceRoot(Rectangle& rectangle);  // called by its rectangle

    bool IsOverlay() const override { return place == CanvasPlace::Overlay; }

    // What lies under a ray, topmost first.
    void Collect(const Ray& ray, std::vector<Ref<SceneObject>>& found);

    // The pieces of the screen, in pixels, on which an overlay shows something.
    static std::vector<Rect> SeenBeforeWorld();

    void Prepare();  // once a frame: follows the screen and the camera, takes the meshes below it over

private:
    struct Picture;
    void Impose(Vector3 position, Quaternion rotation, float scale);
    void ReturnToOwnPlace();
    void CollectEntries();
    void Rebuild();
    std::unique_ptr<Picture> picture;
};
