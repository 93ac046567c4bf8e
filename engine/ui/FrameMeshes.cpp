/*
 * Outside a canvas, meshes go straight to Graphics; below one, they are gathered on the object and
 * drawn when its turn comes.
 */
#include "engine/ui/FrameMeshes.h"

#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"

void FrameMeshes::Show(SceneObject& object, std::shared_ptr<Mesh> mesh, const Matrix& place,
                       std::shared_ptr<Material> material) {
    if (!object.GetComponentInParent<Canvas>())
        return Graphics::Draw(std::move(mesh), place, std::move(material), object.layer);
    auto& own = *object.GetOrAddComponent<FrameMeshes>();
    // The first mesh of a new frame throws out those of an earlier one.
    if (own.frame != Time::Frame()) own.shown.clear();
    own.frame = Time::Frame();
    own.shown.push_back({std::move(mesh), place, std::move(material)});
}

void FrameMeshes::Draw(const Camera&) {
    if (frame != Time::Frame()) return;
    for (auto& one : shown) Graphics::DrawNow(*one.mesh, one.place, *one.material);
}
