#pragma once

#include <concepts>

#include "engine/core/SceneObject.h"

// For parts that a scene or a template may lack.
inline void SetShown(const Ref<SceneObject>& part, bool shown) {
    if (part) part->SetActive(shown);
}
template <std::derived_from<Component> T>
void SetShown(const Ref<T>& part, bool shown) {
    if (part) part->object.SetActive(shown);
}

// The component of an object that was just made; an object without it goes again.
template <class T>
Ref<T> ComponentOrDestroy(const Ref<SceneObject>& made) {
    auto component = made->GetComponent<T>();
    if (!component) made->DestroyNow();
    return component;
}
