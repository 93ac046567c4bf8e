#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "game/creatures/bosses/hamster/GiantHamster.h"
#include "game/pencils/PencilEffect.h"

// What the pencils do to him. The timer of a reaction ends it in whatever state he is by then.

static void BurstOut(const Ref<SceneObject>& effect, int amount) {
    auto particles = effect ? effect->GetComponentInChildren<ParticleSystem>() : nullptr;
    if (particles) particles->Emit(amount);
}

void GiantHamster::EndReaction() {
    if (isInWheel)
        playMakerOverride = false;
    else
        ReleasePlayMakerControl();
}

void GiantHamster::WindInteraction(Ref<PencilEffect> effect) {
    if (!effect || customizeWindInteraction || frozen) return;
    ReleasePlayMakerControl();
    rigidbody->AddVelocity(effect->effectDirection.Normalized() * windInteractionForce);
}

void GiantHamster::StunEffect() { HoldDazed(damageAnimation, stormStunEffectPrefab, 4); }

void GiantHamster::DizzyEffect() {
    if (!dizzyEffectPrefab) dizzyEffectPrefab = stormStunEffectPrefab;
    HoldDazed(idleAnimation, dizzyEffectPrefab, dizzyDuration);
}

void GiantHamster::HoldDazed(const std::string& animation, const std::shared_ptr<Template>& effect,
                             float seconds) {
    ChangeBehaviorFromPlayMaker(HamsterState::Stopped, true);
    PlayRegular(animation, true);
    auto shown = ShowAboveHead(effect);
    BurstOut(shown, burstAmount);
    After(seconds).Subscribe(this, [this, shown] {
        EndReaction();
        if (shown) shown->Destroy();
    });
}

void GiantHamster::IceInteraction() {
    constexpr float UNTIL_THAWED = 5;
    if (customizeIceInteraction || frozen) return;
    ChangeBehaviorFromPlayMaker(HamsterState::Stopped, true);
    iceBlock = ShowIceBlock();
    SetFrozen(true);
    After(UNTIL_THAWED).Subscribe(this, [this] {
        Thaw();
        EndReaction();
    });
}

void GiantHamster::Thaw() {
    if (!frozen) return;
    SetFrozen(false);
    if (iceBlock) iceBlock->Destroy();
}

// It only makes him angry.
void GiantHamster::FireInteraction(Ref<PencilEffect> effect) {
    if (customizeFireInteraction || !effect || !effect->worldDrawing) return;
    ChangeBehaviorFromPlayMaker(HamsterState::Alert, true);
    After(4).Subscribe(this, [this] { EndReaction(); });
}

void GiantHamster::FireObjInteraction(Ref<SceneObject> obj) {
    if (InEnviroFireVolume.Get()) return;
    EnviroFireEnterInteraction();
    currentTarget = obj;
    ChangeBehaviorFromPlayMaker(HamsterState::Flee, true);
    After(10).Subscribe(this, [this] {
        EndFleeEffect();
        EndReaction();
    });
}

// He hops on the spot, and then runs his round.
void GiantHamster::EnterFlee() {
    StopAllAudio(false, true);
    StartAudioFlee();
    PlayRegular(damageAnimation, true);
    if (setFleeDelay > 0) return FleeEnd(HamsterState::Patrol);
    setFleeDelay = FleeDelay;
    if (fleeDisposable) return;
    ShowFleeEffect();
    BurstOut(fleeEffectObj, burstAmount);
    fleeDisposable = After(1.5f).Subscribe(this, [this] { FleeEnd(HamsterState::Patrol); });
}

void GiantHamster::FleeUpdate() {
    if (setFleeDelay <= 0) FleeEnd(HamsterState::Patrol);
}

void GiantHamster::FleeEnd(std::optional<HamsterState> nextState) {
    fleeDisposable.Dispose();
    EndFleeEffect();
    if (nextState) hamsterState = *nextState;
}

void GiantHamster::EndFleeEffect() {
    if (fleeEffectObj) fleeEffectObj->Destroy();
}
