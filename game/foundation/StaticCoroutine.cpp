/*
 * Hands out one shared component to run routines on: the one already known, else one found by
 * search, else a new one.
 */
#include "game/foundation/StaticCoroutine.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(StaticCoroutine) {}

StaticCoroutine& StaticCoroutine::Build() {
    if (!instance) instance = Find::First<StaticCoroutine>();
    if (!instance) instance = SceneObject::Create("StaticCoroutine")->AddComponent<StaticCoroutine>();
    return *instance;
}

void StaticCoroutine::OnDestroy() {
    if (instance) instance->StopRoutines();
}
