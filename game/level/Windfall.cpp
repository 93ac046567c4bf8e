/*
 * Turns a single tap on a tree into a short-lived fall of whatever that tree sheds. The tap comes
 * from the Inputs component on the same object, and Shake drops it when the hero may not move or a
 * pencil is in use.
 */
#include "game/level/Windfall.h"

#include "engine/core/Template.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/terrain/Decoration.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/hero/Inputs.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"

REFLECT(Windfall) {}

void Windfall::OnStart() {
    GetComponent<Inputs>()->observableGesture.Subscribe(this, [this](auto& gesture) {
        if (gesture.type == Inputs::GestureType::SingleTap) Shake(gesture.point.XY());
    });
}

void Windfall::Shake(Vector2 screenPoint) {
    auto hero = Player::instance;
    auto terrain = Terrain::Active();
    if (!terrain || !MainCamera::instance || !hero || !hero->AllowMovement()) return;
    if (!GetComponent<Inputs>()->AllowedToMoveHere() || DrawingManager::IsPencilInUse()) return;
    Ray ray = MainCamera::instance->camera->ScreenToRay(screenPoint);
    auto ground = Physics::Raycast(ray, Physics::FAR, LayerMaskConstants::Terrain);
    // The ground's distance ends the search, so a tree hidden behind a hill is not hit; where the
    // ray meets no ground, the search goes on to FAR.
    const Prop* tree = terrain->PropAlong(ray, ground ? ground->distance : Physics::FAR);
    if (!tree || tree->traits->sheds.empty()) return;

    constexpr float SECONDS = 3;
    // Placed at the tree's own foot, not where the ray struck it.
    auto fall = Resources::Load<Template>(tree->traits->sheds)
                    ->Instantiate(TerrainMap::ToWorld(tree->place, tree->floor));
    fall->DestroyAfter(SECONDS);
    PlaySoundAt(AudioReference::RustleBush, fall);
}
