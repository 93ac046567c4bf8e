#pragma once

#include <memory>

#include "engine/core/Event.h"
#include "engine/core/SceneObject.h"

class Image;
class Template;

// Brings the hero into a scene: makes it the first time, wakes it afterwards.
class PlayerDrawingLoader : public Component {
public:
    std::shared_ptr<Template> playerPrefab;
    bool playerHasControlInitially = true;

    void OnPlayerReady();

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;
};

// Shows the player's hero as a picture in a menu.
class PlayerSpriteLoader : public Component {
public:
    Ref<Image> playerImage;

    void OnPlayerReady();

    void OnCreate() override;
    void OnStart() override;
};

// Lets a scene do something whenever the hero spawns.
class OnPlayerSpawn : public Component {
public:
    Event<> action;

    void OnStart() override;
};
