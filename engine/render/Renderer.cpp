#include "engine/render/Renderer.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Frustum.h"
#include "engine/render/RenderPass.h"
#include "engine/render/Stage.h"

REFLECT(Renderer) {
    FIELD(order);
    FIELD(alwaysDrawn);
}
REFLECT(SortingGroup) {
    FIELD(order);
    FIELD(setBack);
}
REFLECT(MeshRenderer) {
    BASE(Renderer);
    FIELD(mesh);
    FIELD(material);
}
REFLECT(SpriteRenderer) {
    BASE(Renderer);
    FIELD(sprite);
    FIELD(material);
    FIELD(color);
    FIELD(flipX);
    FIELD(flipY);
    FIELD(masking);
}
REFLECT(SpriteMask) { FIELD(sprite); }

Stream<bool> Renderer::VisibilityChanged() {
    if (!visibility) {
        visibility = std::make_unique<Subject<bool>>();
        Stage::Get().WatchVisibility(*this);
    }
    return *visibility;
}

void Renderer::SetVisible(bool now) {
    if (visible == now) return;
    visible = now;
    visibility->Publish(now);
}

bool Renderer::IsBelow(const Renderer& other) const {
    for (const SceneObject* above = &object; above; above = above->Parent().Get())
        if (above == &other.object) return true;
    return false;
}

std::shared_ptr<Material> MeshRenderer::OwnMaterial() {
    if (material && material != own) material = own = material->Copy();
    return material;
}

void MeshRenderer::Draw(const Camera&) {
    if (mesh && material) Graphics::DrawNow(*mesh, transform.ToWorld(), *material);
}

Bounds MeshRenderer::GetBounds() const {
    return Moved(mesh ? mesh->KnownBounds() : Bounds(), transform.ToWorld());
}

int MeshRenderer::Queue() const { return material ? material->queue : Renderer::Queue(); }

Matrix SpriteRenderer::Place() const {
    if (!flipX && !flipY) return transform.ToWorld();
    return transform.ToWorld() * Matrix::Placement({}, {}, {flipX ? -1.0f : 1.0f, flipY ? -1.0f : 1.0f, 1});
}

void SpriteRenderer::Draw(const Camera&) {
    Stage& stage = Stage::Get();
    if (sprite) stage.Pass().Add(*sprite, Place(), material ? *material : stage.plain, color, masking);
}

Bounds SpriteRenderer::GetBounds() const {
    if (!sprite) return {transform.Position(), {}};
    return Moved({sprite->PlaceAt({0.5f, 0.5f}), sprite->Size() / 2}, Place());
}

int SpriteRenderer::Queue() const { return material ? material->queue : Renderer::Queue(); }
