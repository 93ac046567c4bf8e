/*
 * Turns wind, storm, ice and fire from the pencils into changes of behavior, and gives control
 * back on a timer. A reaction that holds him forces a state through ChangeBehaviorFromPlayMaker
 * and then calls EndReactionIn, which cleans up and lets go. Wind holds nothing: it releases him
 * and pushes. Fleeing has its own ending, since both the short timer of EnterFlee and the check in
 * FleeUpdate finish in FleeEnd.
 */
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "game/creatures/bosses/hamster/GiantHamster.h"
#include "game/pencils/PencilEffect.h"

// What the pencils do to him. The timer of a reaction ends it in whatever state he is by then, unless
// somebody else holds him: he does not wake up in the daze that the wheel leaves him in.

static void BurstOut(const Ref<SceneObject>& effect, int amount) {
    auto particles = effect ? effect->GetComponentInChildren<ParticleSystem>() : nullptr;
    if (particles) particles->Emit(amount);
}

void GiantHamster::EndReactionIn(float seconds, std::function<void()> before) {
    // The count of holds is taken when the timer is set and compared when it fires. If it has
    // changed while he is still overridden, a later hold owns him, and this timer leaves that hold
    // alone. The cleanup in before runs either way.
    After(seconds).Subscribe(this, [this, before, held = timesHeld] {
        if (before) before();
        if (playMakerOverride && timesHeld != held) return;
        if (isInWheel)
            playMakerOverride = false;
        else
            ReleasePlayMakerControl();
    });
}

void GiantHamster::WindInteraction(Ref<PencilEffect> effect) {
    if (!effect || customizeWindInteraction || frozen) return;
    ReleasePlayMakerControl();
    rigidbody->AddVelocity(effect->effectDirection.Normalized() * windInteractionForce);
}

void GiantHamster::StunEffect() { HoldDazed(damageAnimation, stormStunEffectPrefab, 4); }

void GiantHamster::DizzyEffect() {
    // The fallback is stored in the field, so later calls use it too.
    if (!dizzyEffectPrefab) dizzyEffectPrefab = stormStunEffectPrefab;
    HoldDazed(idleAnimation, dizzyEffectPrefab, dizzyDuration);
}

void GiantHamster::HoldDazed(const std::string& animation, const std::shared_ptr<Template>& effect,
                             float seconds) {
    ChangeBehaviorFromPlayMaker(HamsterState::Stopped, true);
    PlayRegular(animation, true);
    auto shown = ShowAboveHead(effect);
    BurstOut(shown, burstAmount);
    // The effect is captured by value, so overlapping dazes each remove the one they showed
    // themselves.
    EndReactionIn(seconds, [shown] {
        if (shown) shown->Destroy();
    });
}

void GiantHamster::IceInteraction() {
    constexpr float UNTIL_THAWED = 5;
    // More ice on a frozen hamster neither adds a block nor prolongs the five seconds.
    if (customizeIceInteraction || frozen) return;
    ChangeBehaviorFromPlayMaker(HamsterState::Stopped, true);
    iceBlock = ShowIceBlock();
    SetFrozen(true);
    EndReactionIn(UNTIL_THAWED, [this] { Thaw(); });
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
    EndReactionIn(4);
}

void GiantHamster::FireObjInteraction(Ref<SceneObject> obj) {
    if (InEnviroFireVolume.Get()) return;
    EnviroFireEnterInteraction();
    currentTarget = obj;
    ChangeBehaviorFromPlayMaker(HamsterState::Flee, true);
    EndReactionIn(10, [this] { EndFleeEffect(); });
}

// He hops on the spot, and then runs his round.
void GiantHamster::EnterFlee() {
    StopAllAudio(false, true);
    StartAudioFlee();
    PlayRegular(damageAnimation, true);
    if (setFleeDelay > 0) return FleeEnd(HamsterState::Patrol);
    setFleeDelay = FleeDelay;
    // A pending timer will end this flight as well, so no second effect or timer is started.
    if (fleeDisposable) return;
    ShowFleeEffect();
    BurstOut(fleeEffectObj, burstAmount);
    fleeDisposable = After(1.5f).Subscribe(this, [this] { FleeEnd(HamsterState::Patrol); });
}

void GiantHamster::FleeUpdate() {
    if (setFleeDelay <= 0) FleeEnd(HamsterState::Patrol);
}

// Without a next state, the timer and the effect are cleared and he stays in the state he is in.
void GiantHamster::FleeEnd(std::optional<HamsterState> nextState) {
    fleeDisposable.Dispose();
    EndFleeEffect();
    if (nextState) hamsterState = *nextState;
}

void GiantHamster::EndFleeEffect() {
    if (fleeEffectObj) fleeEffectObj->Destroy();
}
