#include "game/drawing/RenderQueueOffset.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"

REFLECT(RenderQueueOffset) { FIELD(offset); }

void RenderQueueOffset::OnStart() {
    auto renderer = GetComponent<MeshRenderer>();
    if (renderer && renderer->material) renderer->OwnMaterial()->queue += offset;
}
