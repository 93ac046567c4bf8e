/*
 * Brings the one hero into a scene and lets menus and scenes react to it. The loader makes the
 * hero if there is none, waits until both it and the player data are ready, then wakes and places
 * it, and parks it when the scene goes. The menu picture waits for the same data, and the spawn
 * hook for the hero itself.
 */
#include "game/hero/PlayerLoaders.h"

#include <bit>

#include "engine/core/Template.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Image.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(PlayerDrawingLoader) {
    FIELD(playerPrefab);
    FIELD(playerHasControlInitially);
}
REFLECT(PlayerSpriteLoader) { FIELD(playerImage); }
REFLECT(OnPlayerSpawn) { FIELD(action); }

// Well above the lift that every walking step gives the hero.
static constexpr Vector3 GRAVITY{0, -50, 0};

void PlayerDrawingLoader::OnCreate() {
    Physics::SetGravity(GRAVITY);
    Physics::SetLayersTouch(LayerConstants::Rararadi, LayerConstants::NoRararadiCollision, false);
    int canvas = std::countr_zero(uint32_t(LayerMaskConstants::WorldCanvas));  // is there for rays only
    for (int layer = 0; layer < 32; layer++) Physics::SetLayersTouch(canvas, layer, false);
    if (!playerPrefab)
        return ChannelLogger::LogChannel("drawing", LogSeverity::Error,
                                         "PlayerDrawingLoader: No Player Prefab set");
    // A hero left by an earlier scene is used again.
    if (!Player::instance) playerPrefab->Instantiate();
}

void PlayerDrawingLoader::OnStart() {
    Player::WaitFor(
        [this] {
            Player& hero = *Player::instance;
            // Set before Initialize, because the first spawn asks it whether to give control.
            hero.playerHasControlInitially = playerHasControlInitially;
            hero.Initialize();
            // Either may come first; OnPlayerReady runs once, when both hold.
            AllTrue({PlayerData::Instance().playerDataLoaded, hero.playerReady}).OnceTrue(this, [this] {
                OnPlayerReady();
            });
        },
        this);
}

void PlayerDrawingLoader::OnPlayerReady() {
    Player& hero = *Player::instance;
    hero.object.SetActive(true);
    if (MainCamera::instance) MainCamera::instance->object.SetActive(true);
    if (!hero.playerInControl) {  // else it has spawned already
        hero.transform.SetPosition({});
        hero.Initialize();
    }
    ChannelLogger::LogChannel("drawing", LogSeverity::Message, "OnPlayerReady");
}

void PlayerDrawingLoader::OnDestroy() {
    if (auto hero = Player::instance) {
        // The hero is put to sleep and moved aside, not destroyed, so the next loader finds it
        // through Player::instance.
        hero->object.SetActive(false);
        hero->transform.SetPosition({-90, 30, 10});
    }
    if (MainCamera::instance) MainCamera::instance->object.SetActive(false);
}

void PlayerSpriteLoader::OnCreate() {
    if (!playerImage)
        ChannelLogger::LogChannel("info", LogSeverity::Error, "PlayerSpriteLoader: No Player Image set");
}

void PlayerSpriteLoader::OnStart() {
    // Starts the login itself, as a menu may have no loader for the hero.
    PlayerData::Instance().StartDefaultLogin();
    PlayerData::Instance().playerDataLoaded.OnceTrue(this, [this] { OnPlayerReady(); });
}

void PlayerSpriteLoader::OnPlayerReady() {
    if (!playerImage) return;
    std::shared_ptr<DrawingData> hero;
    // Without a selected drawing the picture is hidden.
    if (PlayerData::Instance().GetSelectedData(SketchbookDrawingType::Rararadi, hero))
        playerImage->sprite = hero->GetSprite();
    else
        playerImage->object.SetActive(false);
}

void OnPlayerSpawn::OnStart() {
    // The hero may not exist yet when the scene starts, so even subscribing has to wait for it.
    Player::WaitFor([this] { Player::instance->onRespawn.Subscribe(this, [this] { action.Raise(); }); },
                    this);
}
