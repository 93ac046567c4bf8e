#include "engine/render/Renderer.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Stage.h"

REFLECT(Renderer) { FIELD(order); }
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

static Bounds Moved(const Bounds& bounds, const Matrix& place) {
    Vector3 center = place.Point(bounds.center), e = bounds.extents;
    const float* m = place.m;
    return {center,
            {std::abs(m[0]) * e.x + std::abs(m[4]) * e.y + std::abs(m[8]) * e.z,
             std::abs(m[1]) * e.x + std::abs(m[5]) * e.y + std::abs(m[9]) * e.z,
             std::abs(m[2]) * e.x + std::abs(m[6]) * e.y + std::abs(m[10]) * e.z}};
}

std::shared_ptr<Material> MeshRenderer::OwnMaterial() {
    if (!ownsMaterial && material) {
        material = material->Copy();
        ownsMaterial = true;
    }
    return material;
}

void MeshRenderer::Draw(const Camera&) {
    if (mesh && material) Graphics::DrawNow(*mesh, transform.ToWorld(), *material);
}

Bounds MeshRenderer::GetBounds() const {
    return Moved(mesh ? mesh->GetBounds() : Bounds(), transform.ToWorld());
}

int MeshRenderer::Queue() const { return material ? material->queue : Renderer::Queue(); }

void SpriteRenderer::Draw(const Camera&) {
    if (!sprite || !sprite->texture) return;
    Material look = material ? *material : Stage::Get().plain;
    look.texture = sprite->texture;
    look.color = look.color * color;
    look.masking = masking;
    Graphics::DrawNow(*sprite->ToMesh(flipX, flipY), transform.ToWorld(), look);
}

Bounds SpriteRenderer::GetBounds() const {
    return Moved(sprite && sprite->texture ? sprite->ToMesh(flipX, flipY)->GetBounds() : Bounds(),
                 transform.ToWorld());
}

std::shared_ptr<Mesh> Sprite::ToMesh(bool flipX, bool flipY) const {
    auto mesh = Mesh::Quad(Size());
    Vector2 shift = (Vector2{0.5f, 0.5f} - pivot) * Size();
    Vector2 whole{float(texture->Width()), float(texture->Height())};
    for (size_t i = 0; i < 4; i++) {
        Vector2 place = mesh->vertices[i].XY() + shift, uv = part.Min() + mesh->uvs[i] * part.Size();
        mesh->vertices[i] = {flipX ? -place.x : place.x, flipY ? -place.y : place.y};
        mesh->uvs[i] = {uv.x / whole.x, uv.y / whole.y};
    }
    return mesh;
}
