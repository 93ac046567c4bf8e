/*
 * Turns pencil effects and hazards into states, pushes, visuals and damage on a creature. Most
 * handlers first test a customize flag and IsStone(). Stun, dizziness, ice and flight then hand
 * React a duration and a callback that holds the creature in a state; where its result is tested,
 * a refusal means that no visual appears. Burning and corruption run on timers of their own: a
 * burn ends after a fixed number of ticks or when it is put out, while corruption hurts for as
 * long as its combined flag is true.
 */
#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/core/Template.h"
#include "engine/physics/Body.h"
#include "engine/render/Camera.h"
#include "game/creatures/Creature.h"
#include "game/foundation/ChannelLogger.h"
#include "game/pencils/PencilEffect.h"
#include "game/pencils/WorldDrawing.h"
#include "game/pencils/things/InteractableData.h"
#include "game/progress/StatManager.h"

// What pencils and hazards do to a creature.

static constexpr float STUN_TIME = 4, FROZEN_TIME = 5, FLEES_FROM_DRAWING = 4, FLEES_BURNING = 10;

// An effect adds a stat only if no entry in stats has the same drawing type, ID and creature type
// together. An effect that arrives before the StatManager is ready is dropped, not queued.
void Creature::OnPencilEffect(Ref<PencilEffect> effect) {
    if (!effect || !effect->worldDrawing || !StatManager::Exists() || !StatManager::Instance().Ready) return;
    DrawingType type = effect->worldDrawing->drawingType;
    bool counted = std::ranges::any_of(stats, [&](const PlayerCreatureStat& stat) {
        return stat.drawingType == type && stat.creatureID == creatureID && stat.creatureType == creatureType;
    });
    if (!counted)
        stats.push_back(StatManager::Instance().PencilEffectOnCreature(creatureID, creatureType, type));
}

void Creature::WindInteraction(Ref<PencilEffect> effect) {
    if (!effect || customizeWindInteraction || frozen || IsStone()) return;
    ChangeBehaviorState(BehaviorState::Stopped);
    // Normalizing first makes the push depend on windInteractionForce alone, not on the length of
    // effectDirection.
    rigidbody->AddVelocity(effect->effectDirection.Normalized() * windInteractionForce);
    StartAudioPushedByWind();
}

void Creature::StormInteraction() {
    if (!customizeStormInteraction && !IsStone()) StunEffect();
}

void Creature::LifeInteraction() {
    if (!customizeLifeInteraction) DizzyEffect();
}

void Creature::StunEffect() { Daze(stormStunEffectPrefab, STUN_TIME); }

void Creature::DizzyEffect() {
    // This writes the field itself, so the storm effect stays the dizzy effect for later calls
    // too.
    if (!dizzyEffectPrefab) dizzyEffectPrefab = stormStunEffectPrefab;
    Daze(dizzyEffectPrefab, dizzyDuration);
}

// The visual is made only after React has accepted, so a refused reaction leaves nothing floating
// above the head.
void Creature::Daze(const std::shared_ptr<Template>& effect, float seconds) {
    bool reacts = React(seconds, [this] {
        HoldIn(BehaviorState::Stunned);
        SetAnimation(animTrack_Regular, hitAnimation, true);
    });
    if (reacts) reaction->shown = ShowAboveHead(effect);
}

Ref<SceneObject> Creature::ShowAboveHead(const std::shared_ptr<Template>& effect) {
    // Callers may pass an unset template; they then get an empty reference and the reaction runs
    // without a visual.
    if (!effect) return {};
    auto shown = effect->Instantiate(transform.Position() + Vector3::Up * stunYOffset, {}, &object);
    shown->transform.SetLocalScale(Vector3::One);
    return shown;
}

void Creature::IceInteraction() {
    if (customizeIceInteraction || IsStone()) return;
    // A refusal ends here, before the block is made and before the creature is marked frozen.
    if (!React(FROZEN_TIME, [this] { HoldIn(BehaviorState::Stopped); })) return;
    reaction->shown = ShowIceBlock();
    if (reaction->shown)
        reaction->shown->DestroyAfter(FROZEN_TIME);  // also when the creature is gone by then
    // Comes after ShowIceBlock, which copies scale, skin and mirroring from the skeleton that this
    // call hides.
    SetFrozen(true);
}

// A block that has a skeleton without data shows this creature in it.
Ref<SceneObject> Creature::ShowIceBlock() {
    if (!iceBlockPrefab) return {};
    auto block = iceBlockPrefab->Instantiate(transform.Position(), transform.Rotation());
    block->transform.SetLocalScale(Vector3::One);
    // The shift towards the camera has length one, however far away the camera is.
    if (auto camera = Camera::Main())
        block->transform.Translate((camera->transform.Position() - transform.Position()).Normalized());

    auto likeness = block->GetComponentInChildren<Skeleton>();
    // A block whose skeleton brings its own data keeps its own look.
    if (!likeness || likeness->Data() || !skeletonAnimation) return block;
    likeness->transform.SetLocalScale(skeletonAnimation->transform.Scale());
    likeness->SetData(skeletonAnimation->Data());
    likeness->SetSkin(skeletonAnimation->Skin());
    likeness->SetMirrored(skeletonAnimation->IsMirrored());
    likeness->Play(0, "Frozen");
    return block;
}

// The flag also shuts out WindInteraction. With a skeleton, freezing turns gravity off, stops the
// animation clock and hides the skeleton, and passing false undoes all three; without one, only
// the flag changes.
void Creature::SetFrozen(bool newFrozen) {
    frozen = newFrozen;
    if (!skeletonAnimation) return;
    rigidbody->SetGravity(!frozen);
    skeletonAnimation->timeScale = frozen ? 0 : 1;
    skeletonAnimation->object.SetActive(!frozen);
}

// A fire drawing frightens the creature but does not set it alight; FireObjInteraction does both,
// and for longer.
void Creature::FireInteraction(Ref<PencilEffect> effect) {
    if (customizeFireInteraction || IsStone() || !effect || !effect->worldDrawing) return;
    FleeFrom(&effect->worldDrawing->object, FLEES_FROM_DRAWING);
}

void Creature::FireObjInteraction(Ref<SceneObject> obj) {
    if (customizeFireInteraction || IsStone()) return;
    // Must come before the push: lighting the fire zeroes the velocity through
    // EnviroFireExitInteraction, so a push given earlier would be lost.
    EnviroFireEnterInteraction();
    if (obj) rigidbody->AddVelocity((transform.Position() - obj->transform.Position()).Normalized());
    FleeFrom(obj, FLEES_BURNING);
}

void Creature::FleeFrom(Ref<SceneObject> danger, float seconds) {
    React(seconds, [this, danger] {
        HoldIn(BehaviorState::Flee);
        // The danger becomes the target because MoveFromTarget runs away from currentTarget.
        currentTarget = danger;
        if (danger) SetFacingDirection(danger->transform.Position());
    });
}

void Creature::ShowFleeEffect() {
    // While one flee effect still exists, further calls add no second one.
    if (!fleeEffectPrefab || fleeEffectObj) return;
    fleeEffectObj = ShowAboveHead(fleeEffectPrefab);
    fleeEffectObj->transform.SetLocalRotation(Quaternion::Euler(0, -180, 0));
}

void Creature::RainInteraction() {
    // The test for a burning creature matters, because putting out a fire also zeroes the
    // velocity; without it rain would halt creatures that are not on fire.
    if (!customizeRainInteraction && !IsStone() && InEnviroFireVolume.Get()) EnviroFireExitInteraction();
}

void Creature::EnviroFireEnterInteraction() {
    constexpr int BURNS_FOR = 10;  // seconds
    // A creature that already burns keeps its running timer, which is neither restarted nor
    // lengthened.
    if (InEnviroFireVolume.Get()) return;
    // Clears what an earlier fire may have left, its timer and flame object, before new ones
    // replace the references.
    EnviroFireExitInteraction();
    InEnviroFireVolume = true;
    StartEnviroFireEffect();
    // Up to ten ticks, one second apart, each hurt by enviroFireDamage: with 2, a full burn costs
    // 20 before any modifiers. Completion puts the fire out by the same path that rain uses.
    enviroFireDisposable = Interval(1)
                               .Take(BURNS_FOR)
                               .WhenCompleted([this] { EnviroFireExitInteraction(); })
                               .Subscribe(this, [this] { Hurt(enviroFireDamage); });
}

void Creature::StartEnviroFireEffect() {
    if (!fireEffectPrefab) return;
    fireEffectObj = fireEffectPrefab->Instantiate(transform.PointToWorld({0, 0.5f, 0}), {}, &object);
    fireEffectObj->transform.SetLocalScale(Vector3::One);
}

void Creature::EnviroFireExitInteraction() {
    rigidbody->SetVelocity({});
    InEnviroFireVolume = false;
    enviroFireDisposable.Dispose();
    if (fireEffectObj) fireEffectObj->Destroy();
}

void Creature::CoruptionEnterInteraction() {
    if (!customizeCorruptionInteraction && !IsStone()) InCorruptionVolume = true;
}

void Creature::CoruptionExitInteraction() {
    if (!customizeCorruptionInteraction && !IsStone()) InCorruptionVolume = false;
}

void Creature::WatchCorruption() {
    // A change of either flag recomputes the result from both, so a negating volume protects
    // whether it was entered before or after the corruption.
    InCorruptionVolume.Merge(InCorruptionNegateVolume).Subscribe(this, [this] {
        TakingCorruptionDamage = InCorruptionVolume.Get() && !InCorruptionNegateVolume.Get();
    });
    // This timer runs all the time and looks at the flag only when it ticks, every ten seconds. A
    // short visit between two ticks therefore costs nothing, and one that spans a tick costs the
    // full amount.
    Interval(10).Subscribe(this, [this] {
        if (TakingCorruptionDamage.Get()) Hurt(corruptionDamage);
    });
}

void Creature::DamagedInteraction() {
    if (!creatureMaterial)
        return ChannelLogger::LogChannel("creature", LogSeverity::Warning,
                                         "No material set for creature damaged interaction.");
    // Ends a flicker still under way, so that two timers never toggle the same material against
    // each other.
    flickerDamaged.Dispose();
    int last = 2 * flickerMaxCount;
    // With flickerMaxCount 3, last is 6 and seven ticks run: from white, ticks 0, 2 and 4 turn
    // red, 1, 3 and 5 turn white, and tick 6 sets white. If a new hit lands while the material is
    // red the order is swapped, and the extra tick still ends on white.
    flickerDamaged = Interval(flickerDelay).Take(last + 1).Subscribe(this, [this, last](int tick) {
        bool turnsRed = tick < last && creatureMaterial->GetColor() == Color::White;
        creatureMaterial->SetColor(turnsRed ? InteractableData::STRUCK_TINT : Color::White);
    });
}
