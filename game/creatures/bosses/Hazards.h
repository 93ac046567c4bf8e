#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "engine/core/Stream.h"
#include "game/hero/HeroTypes.h"

class Collider;
class Player;
class SceneObject;
class Template;

// What bosses send at the hero. A boss gives the numbers, and a template of Creatures/Hazards/ the look:
//
//   Hazards::Throw({.prefab = flameGrenadePrefab, .blow = {15, DamageSource::Fire, deathSource}}, mouth);
//   Hazards::Strike(bolt, {10, DamageSource::Storm, deathSource}, 3, Hazards::Hurts::WhileInside);
//
// Each lives on by itself, whatever becomes of the boss. One without ContactStreams hurts nobody, and one
// that is aimed at the hero is left out while there is no target.
namespace Hazards {

// The hero, unless he is far away: who was beaten gets up at the last flag, while his foe goes on.
Ref<Player> Target(Vector3 from);

struct Blow {
    int damage = 0;
    DamageSource source = DamageSource::Generic;
    std::string deathSource;
    bool sparesTheWarm = false;  // not a hero in a heat zone

    bool Hit(const Collider& other) const;  // true when that is the hero, spared or not
};

// The contacts of a trigger that hurt.
enum class Hurts { OnEntering, WhileInside };
Stream<Ref<Collider>> Contacts(SceneObject& hazard, Hurts when);
Stream<Ref<Collider>> FirstColdHero(SceneObject& frost);  // the first time one enters who is in no heat zone

// Is lobbed at the hero's feet. Its child "Ring" lies where it will come down.
struct Grenade {
    std::shared_ptr<Template> prefab;
    Blow blow;
    std::shared_ptr<Template> explosion = nullptr;
    bool lingers = false;  // a second after a hit or at the end of its way, and a flame pot stops it too
};
void Throw(const Grenade& grenade, Vector3 from);

// Flies straight at the hero from a muzzle that turns to aim, and bursts there or on a flame pot.
struct IceShot {
    std::shared_ptr<Template> prefab;
    Blow blow;
    std::shared_ptr<Template> explosion = nullptr;
    float speed = 25, lifetime = 4;
};
void Shoot(const IceShot& shot, SceneObject& muzzle, Quaternion look);
Stream<int> ShotsOfARay(float seconds);  // three a second

// Makes a summoned object a lightning strike: its child "Ring" warns for half its life, then its child "Bolt"
// appears and it hurts.
void Strike(const Ref<SceneObject>& strike, const Blow& blow, float lifetime, Hurts when);

// Makes a summoned object one that falls, and bursts on the ground or on the hero. Its child "Ring" lies on
// the ground below it.
void Drop(const Ref<SceneObject>& piece, const Blow& blow,
          const std::shared_ptr<Template>& explosion = nullptr);

// A beam is two units long, from its origin forwards. It ends at water, ground or the hero.
float BeamReach(const SceneObject& muzzle, float farthest, float otherwise);
void StretchBeam(SceneObject& beam, float length);

std::shared_ptr<Template> AnyOf(const std::vector<std::shared_ptr<Template>>& kinds);  // none of none

}  // namespace Hazards
