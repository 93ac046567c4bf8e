#pragma once

#include <vector>

#include "engine/render/Camera.h"
#include "engine/render/Painter.h"

// Decides what is drawn in a frame, and in which order. Needs the graphics side only when something is really
// drawn.
class Stage {
public:
    Stage();
    ~Stage();
    static Stage& Get();

    struct Submission {
        std::shared_ptr<Mesh> mesh;
        Matrix place;
        std::shared_ptr<Material> material;
        int layer;
    };
    void Submit(Submission submission);
    void DrawFrame();
    void DrawCamera(const Camera& camera, RenderTexture& target);

    RenderTexture& Screen();
    void DrawScreen();  // all cameras that look onto it, and the overlays

    Vector2 screenSize{1280, 720};
    bool windowIsOpen = false;
    Material plain{"Shaders/Sprite"};
    Painter painter;

private:
    struct Item {
        int queue, order;
        float depth;
        uint64_t number;  // the older one first
        Renderer* renderer;
        const Submission* submission;
    };
    std::vector<Item> ItemsFor(const Camera& camera) const;
    void DrawMasks(const Camera& camera);
    void DrawOverlays();

    std::vector<Submission> submissions;
    bool submissionsAreDrawn = false;
    bool screenIsDrawn = false;  // with the last frame
    std::shared_ptr<RenderTexture> screen;
    std::unique_ptr<SceneObject> pixels;  // holds the camera of the overlays
};
