#pragma once

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "game/foundation/ChannelLogger.h"

// A menu's entry, line or drawer, made from its template. Where the template is missing or is no T, that is
// reported and nothing is left behind.
template <class T>
Ref<T> MakePart(const std::shared_ptr<Template>& prefab, SceneObject& parent) {
    auto made = prefab ? prefab->Instantiate(&parent) : nullptr;
    if (auto part = made ? made->template GetComponent<T>() : nullptr) return part;
    if (made) made->Destroy();
    ChannelLogger::LogChannel("info", LogSeverity::Error, "{0} has no template for a {1}", parent.name,
                              ReadableTypeName(typeid(T).name()));
    return {};
}
