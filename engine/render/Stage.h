#pragma once

#include <optional>
#include <vector>

#include "engine/render/Camera.h"
#include "engine/render/MeshSource.h"

// Decides what is drawn in a frame, and in which order. It only writes that down: see RenderPass.
class Stage {
public:
    Stage();
    ~Stage();
    static Stage& Get();

    struct Submission : PlacedMesh {
        int layer;
    };
    void Submit(Submission submission);
    RenderPass& Pass();  // of the camera whose turn it is
    void WatchVisibility(Renderer& renderer);

    void DrawCamera(const Camera& camera, RenderTexture& target);
    RenderTexture& Screen();
    void DrawScreen();  // all cameras that look onto it, and the overlays

    Vector2 screenSize{1280, 720};
    bool windowIsOpen = false, windowIsPaced = false;
    Material plain{"Shaders/Sprite"};
    ShaderValues shared;

private:
    struct Item;
    struct MeshItem;
    void DrawFrame();
    template <class Draw>
    void Record(const Camera& camera, RenderTexture& target, std::optional<Color> background, Draw draw);
    std::vector<Item> ItemsFor(const Camera& camera) const;
    std::vector<MeshItem> MeshesFor(const Camera& camera) const;
    void DrawInOrder(const Camera& camera);
    void DrawMasks(const Camera& camera);
    void DrawOverlays();
    void TellVisibility();

    RenderPass* pass = nullptr;
    std::vector<Submission> submissions;
    bool submissionsAreDrawn = false;
    bool screenIsDrawn = false;  // with the last frame
    std::shared_ptr<RenderTexture> screen;
    std::unique_ptr<SceneObject> pixels;  // holds the camera of the overlays
    std::vector<Ref<Renderer>> watched;
};
