#pragma once

#include <memory>

#include "engine/core/Component.h"

class Template;

// The quests in hand, in a dialog of their own: unlike the missions menu it needs no place in the scene.
class MissionDialog : public Component {
public:
    Ref<SceneObject> content;  // lays the tiles out
    Ref<SceneObject> emptyContent;
    std::shared_ptr<Template> tilePrefab;

    void OnStart() override;
};
