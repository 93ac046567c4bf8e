#pragma once

#include <memory>

#include "engine/core/SceneObject.h"
#include "engine/data/Resource.h"

class Json;

// An object with everything below it, of which copies can be made:
// Resources::Load<Template>("Prefabs/Chest").
class Template : public Resource {
public:
    explicit Template(std::unique_ptr<SceneObject> original) : original(std::move(original)) {}
    static std::shared_ptr<Template> Of(const Ref<SceneObject>& object);  // of how it is now

    const SceneObject& Original() const;  // never runs

    Ref<SceneObject> Instantiate(Ref<SceneObject> parent = {}) const {
        return SceneObject::Instantiate(Original(), parent);
    }
    Ref<SceneObject> Instantiate(Vector3 position, Quaternion rotation = {},
                                 Ref<SceneObject> parent = {}) const {
        return SceneObject::Instantiate(Original(), position, rotation, parent);
    }

private:
    friend struct TemplateFiles;
    mutable std::unique_ptr<SceneObject> original;
    mutable std::shared_ptr<const Json> unread;  // its file, until that is read
};
