/*
 * Listens, from creation on, to the states its animator leaves, and destroys the object at the
 * first that fits. Without an animator it does nothing.
 */
#include "game/foundation/DestroyWhenCompleted.h"

#include "engine/animation/Animator.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(DestroyWhenCompleted) { FIELD(state); }

void DestroyWhenCompleted::OnCreate() {
    auto animator = GetComponent<Animator>();
    if (!animator) return;
    animator->Left().Subscribe(this, [this](const std::string& left) {
        if (state.empty() || left == state) object.Destroy();
    });
}
