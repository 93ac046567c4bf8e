#pragma once

#include "engine/core/Component.h"

// A developer's keys in a test scene: R restarts, H heals, T hurts, and 1 to 5 lead to its corners.
class PlaygroundManager : public Component {
public:
    Ref<SceneObject> primarySpawn, puzzleSpawn, monsterSpawn, objectSpawn, artSpawn;
    Ref<SceneObject> DebugMenu, DebugDropdown;

    void OnStart() override;
    void OnFrame() override { DebugKeyCheck(); }

    void DebugKeyCheck();
    void ToggleDebugPanel();
    void SetupDebugDropdown();  // lists the tools and the pencils
};
