/*
 * Shifts the queue once, at the start, on the mesh's material if there is one, else on the
 * sprite's.
 */
#include "game/drawing/RenderQueueOffset.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"

REFLECT(RenderQueueOffset) { FIELD(offset); }

void RenderQueueOffset::OnStart() {
    if (auto mesh = GetComponent<MeshRenderer>(); mesh && mesh->material) {
        mesh->OwnMaterial()->queue += offset;
    } else if (auto sprite = GetComponent<SpriteRenderer>()) {
        // The sprite gets a copy first, so that others with the same material keep their place in
        // the queue.
        sprite->material =
            sprite->material ? sprite->material->Copy() : std::make_shared<Material>("Shaders/Sprite");
        sprite->material->queue += offset;
    }
}
