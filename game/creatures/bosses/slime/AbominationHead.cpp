/*
 * Takes the head through its battle as a cycle of states. The phase's tendrils lift it, it hangs
 * and attacks, it falls when enough of them are off, and in the water a storm races against the
 * tendrils taking hold again. Assigning abominationState drives this: Enter starts what the new
 * state needs, and streams begun with While belong to that state. A storm raises phase, on which
 * the number of tendrils, the health bar and the music depend; without one the same phase goes on.
 * Once phase passes PHASES, EndBattle leads through Dying to Dead.
 */
#include "game/creatures/bosses/slime/AbominationHead.h"

#include <limits>

#include "engine/animation/Animator.h"
#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "game/audio/FMODController.h"
#include "game/audio/MusicController.h"
#include "game/creatures/Creature.h"
#include "game/creatures/bosses/slime/AbominationTendrils.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/hud/HealthBar.h"
#include "game/pencils/PencilEffect.h"
#include "game/pencils/WorldDrawing.h"
#include "game/progress/StatManager.h"

REFLECT(AbominationHead) {
    BASE(Boss);
    FIELD(suspendingTendrils);
    FIELD(attackingTendrils);
    FIELD(anchorpoint);
    FIELD(idleSFX);
    FIELD(healthBar);
    FIELD(splashParticle);
    FIELD(stormStunEffectPrefab);
    FIELD(stunYOffset);
    FIELD(dropPencils);
    FIELD(areaCollider);
    FIELD(slimeAttackTrigger);
    FIELD(slimeSprayCone);
    FIELD(sprayParticle);
    FIELD(slimeSprayRange);
    FIELD(slimeSprayWidth);
    FIELD(corruptionAttackPrefab);
    FIELD(slimeBallPrefab);
    FIELD(babyOozePrefab);
    FIELD(doofyOozePrefab);
    FIELD(rockOozePrefab);
    FIELD(poisonOozePrefab);
    FIELD(oozeParent);
    FIELD(oozeSpawnPoint);
    FIELD(oozeLaunchPoints);
    FIELD(phase);
    OPERATION(CurrentState);
    OPERATION(BeginBattle);
    OPERATION(ResumeBoss);
    OPERATION(WashOozesAway);
    OPERATION(GetLastTendrilGrabTransform);
    OPERATION(GetLastTendrilGrabVector3);
    OPERATION(ResetLastTendrilGrab);
}

void AbominationHead::OnCreate() {
    constexpr int SWAPS = 10;
    if (idleSFX) idleSFX->Play();
    // Empty entries go first, because the loop below uses each one unchecked.
    std::erase(dropPencils, nullptr);
    for (auto& drop : dropPencils) drop->SetActive(false);
    // Swaps only reorder the indices, so no tendril comes up twice. The order is drawn once and
    // then holds for the whole battle.
    for (int swap = 0; swap < SWAPS; swap++) {
        int one = Random::Range(0, PHASES), other = Random::Range(0, PHASES);
        std::swap(tendrilsOnIndex[one], tendrilsOnIndex[other]);
    }
}

void AbominationHead::OnStart() {
    // Two objects report contacts: the head's own is where ReAttach looks for the storm, and the
    // figure's, which the animator moves, is where HeadFalling looks for water.
    object.GetOrAddComponent<ContactStreams>();
    SceneObject& figure = skeletonAnimation->object;
    figure.GetOrAddComponent<ContactStreams>();
    figure.GetOrAddComponent<Body>()->SetKinematic(true);  // only the animator moves it
    animator = figure.GetComponent<Animator>();
    skeletonAnimation->Events().Subscribe(this, [this](const Skeleton::TrackEvent& happened) {
        // This is how the "Spit" animation reaches Spit, which does the attack that Perform noted
        // in curAction.
        if (happened.event == "Event") Spit();
    });
    for (auto& arm : attackingTendrils) arm->head = this;
    RestArms();
    abominationState.OnEnter([this](AbominationState state) { Enter(state); });
    SetAnimation(1, "Droopies", true);
}

// A drawing that is no longer active counts as None, the same as a collider without any effect.
DrawingType AbominationHead::ActiveEffect(const Collider& other) {
    auto effect = other.GetComponent<PencilEffect>();
    bool isAlive = effect && effect->worldDrawing && effect->worldDrawing->drawingActive;
    return isAlive ? effect->effectType : DrawingType::None;
}

Vector3 AbominationHead::GetLastTendrilGrabVector3() const {
    if (lastTendrilGrabTransform) return lastTendrilGrabTransform->transform.Position();
    // Minus infinity in each coordinate stands for "no grab", so a caller must test for it before
    // using the position.
    return Vector3::One * -std::numeric_limits<float>::infinity();
}

std::vector<Ref<AbominationTendrilSuspending>> AbominationHead::TendrilsOfPhase() const {
    std::vector<Ref<AbominationTendrilSuspending>> tendrils;
    // Phase 2 takes the first two of the shuffled order, so each phase keeps the tendrils of the
    // one before and adds one. The cap matters after the last storm, when phase is PHASES + 1.
    for (int count = 0; count < std::min(phase, PHASES); count++)
        tendrils.push_back(suspendingTendrils[tendrilsOnIndex[count]]);
    return tendrils;
}

// Counts over all tendrils, also those that the phase does not use. The head falls when this
// reaches phase and rises when it is 0, so a detached tendril from outside the phase would weigh
// in both.
int AbominationHead::DetachedTendrils() const {
    return int(std::ranges::count_if(suspendingTendrils, [](auto& one) { return !one->IsAttached(); }));
}

void AbominationHead::BeginBattle() {
    // Once the battle has begun, a second call changes nothing.
    if (phase > 0) return;
    if (idleSFX) idleSFX->Stop();
    PlaySoundAt(AudioReference::SlimeBossL2x3_InitialLaugh_TrapsPlayer, &object);
    for (auto& tendril : suspendingTendrils) tendril->isAttached = true;  // the wind may have been at them
    phase = 1;
    StartPhase();
    UpdateHealthBar();
}

// Needs phase to be set already. All tendrils are put down first and then the phase's own are
// attached, so none is left over from before.
void AbominationHead::StartPhase() {
    anchorpoint->SetActive(true);
    for (auto& tendril : suspendingTendrils) tendril->TendrilDie();
    for (auto& tendril : TendrilsOfPhase()) {
        tendril->ReattachImmediately();
        // The time to take hold again grows with the phase: 4 in the first, 5 in the second.
        tendril->reattachTime = phase + 3;
        lastTendrilGrabTransform = tendril->anchorObj;
    }
    // Set before the state changes, because hanging reads it in BeginAttacking.
    initialAttack = true;
    abominationState = AbominationState::Suspending;
    UpdateMusicPhase();
}

void AbominationHead::Enter(AbominationState state) {
    ChannelLogger::LogChannel("info", LogSeverity::Message, "State: {0} entered", state);
    switch (state) {
        case AbominationState::Suspending: return Suspend();
        case AbominationState::Suspended: return Hang();
        case AbominationState::Falling: return HeadFalling();
        case AbominationState::Fallen: return Land();
        case AbominationState::Dead: return Dead();
        case AbominationState::Idle:
        case AbominationState::Dying: return;
    }
}

void AbominationHead::Suspend() {
    animator->Play("SlimeRise");
    // The head hangs, and so can attack, only after this half second of rising.
    abominationState.After(0.5f, [this] {
        SetAnimation(0, "Droopies", true);
        abominationState = AbominationState::Suspended;
    });
}

// The tendrils come last: one that is off already may drop it at once, which has to end the attacks.
void AbominationHead::Hang() {
    BeginAttacking();
    for (auto& tendril : suspendingTendrils)
        abominationState.While(tendril->isAttached.Is(false), [this] { TendrilKnockedDown(); });
}

void AbominationHead::TendrilKnockedDown() {
    // In phase 2 the first tendril gives 1, which is less than 2, and only the sound plays; the
    // second gives 2 and the head falls.
    if (DetachedTendrils() >= phase) {
        ResetLastTendrilGrab();
        abominationState = AbominationState::Falling;
    }
    PlaySoundAt(AudioReference::SlimeBossL2x3_TendrilKnockedDown, &object);
}

void AbominationHead::HeadFalling() {
    // Actions still waiting would otherwise be carried over to the next time it hangs.
    attacks.Clear();
    animator->Play("SlimeFall");
    SetAnimation(0, "Fall", false);
    auto isWater = [](const Ref<Collider>& other) { return other->object.layer == LayerConstants::Water; };
    abominationState.While(skeletonAnimation->GetComponent<ContactStreams>()->TriggerEntered().First(isWater),
                           [this] { abominationState = AbominationState::Fallen; });
    PlaySoundAt(AudioReference::SlimeBossL2x3_HeadFalling, &object);
}

void AbominationHead::Land() {
    constexpr int DROPS = 30;
    SetAnimation(0, "InWater", false);
    for (auto& arm : attackingTendrils) arm->CancelSwipe();
    if (splashParticle) splashParticle->Emit(DROPS);
    // For now the tendrils are hit without reattaching; ReAttach starts the race with TendrilHit
    // once the cutscene has played.
    for (auto& tendril : TendrilsOfPhase()) tendril->TendrilHitWitoutReattach();
    StartRoutine(ReAttach());
}

// A race between its tendrils and the player's storm.
Routine AbominationHead::ReAttach() {
    while (!cutscenePlayed) co_await NextFrame();
    for (auto& tendril : TendrilsOfPhase()) {
        tendril->TendrilHit();
        // Only the last tendril to take hold finds none detached and lifts the head. Phase stays
        // as it was, so the player has to bring it down again.
        abominationState.While(tendril->isAttached.Is(true), [this, tendril] {
            lastTendrilGrabTransform = tendril->anchorObj;
            if (DetachedTendrils() == 0) abominationState = AbominationState::Suspending;
        });
    }
    auto isStorm = [](const Ref<Collider>& other) { return ActiveEffect(*other) == DrawingType::Storm; };
    auto contacts = GetComponent<ContactStreams>();  // also with a storm that has come while the level talked
    abominationState.While(contacts->TriggerEntered().Merge(contacts->TriggerStays()).First(isStorm),
                           [this] { StormHit(); });
}

void AbominationHead::StormHit() {
    abominationState.EndStreams();  // the race is won: tendrils that take hold now lift it no more
    // Raised before the calls below, which read the new value: the first storm makes it 2, and so
    // shows "DMG_01".
    phase++;
    UpdateHealthBar();
    SetAnimation(0, "Shocked", true);
    SetAnimation(2, phase == 2 ? "DMG_01" : "DMG_02", true);
    for (auto& arm : attackingTendrils) arm->Shock();
    if (auto effect = ShowStunEffect()) effect->DestroyAfter(1);
    After(1).Subscribe(this, [this] { RecoverFromShock(); });
}

Ref<SceneObject> AbominationHead::ShowStunEffect() {
    // The prefab is optional, so the caller must expect null.
    if (!stormStunEffectPrefab) return nullptr;
    auto effect = stormStunEffectPrefab->Instantiate(&object);
    effect->transform.SetLocalPosition({0, stunYOffset, 0});
    effect->transform.SetLocalRotation(Quaternion::Euler(-SPAWN_ANGLES));
    effect->transform.SetLocalScale(Vector3::One * 2);
    return effect;
}

void AbominationHead::RecoverFromShock() {
    SetAnimation(0, "Dizzy", true);
    RestArms();
    // The last storm brings phase to PHASES + 1. The head stays dizzy for one more second and then
    // dies, and no new phase is started.
    if (phase > PHASES) {
        After(1).Subscribe(this, [this] { EndBattle(); });
        return;
    }
    StartPhase();
    PlaySoundAt(AudioReference::SlimeBossL2x3_TakeDamage, &object);
}

void AbominationHead::EndBattle() {
    constexpr float UNTIL_LEVEL_MUSIC = 10;
    UpdateMusicPhase();
    if (auto music = MusicController::Instance()) music->PlayLevelMusicAfterDelay(UNTIL_LEVEL_MUSIC);
    // From here on OnPhysicsStep calls for no more oozes. The state is set before the delay below,
    // which is to lead from Dying to Dead.
    abominationState = AbominationState::Dying;
    for (auto& tendril : suspendingTendrils) tendril->TendrilDie();
    RemoveAllOoze();
    SetAnimation(0, "Death", false);
    abominationState.After(1, [this] { abominationState = AbominationState::Dead; });
    for (auto& drop : dropPencils)
        if (drop) drop->SetActive(true);
}

static void Kill(const Ref<Creature>& creature) {
    // Oozes already dying are passed over, so none dies twice, and a null creature is accepted
    // because callers pass whatever GetComponent finds.
    if (!creature || creature->IsDyingOrDead()) return;
    creature->Die();
    creature->ChangeBehaviorFromPlayMaker(Creature::BehaviorState::Dying, true);
}

void AbominationHead::RemoveAllOoze() {
    if (!areaCollider) return;
    // The area is switched on only now, and from then on any Creature that enters it is killed,
    // not only oozes.
    areaCollider->object.SetActive(true);
    areaCollider->TriggerEntered().Subscribe(
        this, [](const Ref<Collider>& other) { Kill(other->GetComponent<Creature>()); });
}

void AbominationHead::WashOozesAway() {
    // Brings the lists up to date first, so that oozes hatched since the last count are washed
    // away too.
    CheckOozes();
    for (auto* oozes : {&babyOozes, &adultOozes})
        for (auto& ooze : *oozes) Kill(ooze->GetComponent<Creature>());
}

void AbominationHead::Dead() {
    PlaySoundAt(AudioReference::SlimeBossL2x3_Defeated, &object);
    SetAnimation(1, "Dead", true);
    StatManager::Instance().OnCreatureKilled(CreatureID::AbominationHead, CreatureType::Boss);
}

void AbominationHead::RestArms() {
    // The first arm gets false and the other true, matching the left and right indices in
    // TendrilSwipe.
    for (auto& arm : attackingTendrils) arm->SetIdleAnimation(arm != attackingTendrils.front());
}

void AbominationHead::UpdateHealthBar() {
    // Phase 1 shows PHASES of PHASES, a full bar; each storm takes one off, and at PHASES + 1 it
    // is empty.
    if (healthBar) healthBar->UpdateScale(PHASES + 1 - phase, PHASES);
}

void AbominationHead::UpdateMusicPhase() const {
    auto music = MusicController::Instance();
    if (music && music->BossEventEmitter) music->BossEventEmitter->SetParameter("Phase", phase);
}
