/*
 * Carries out the bite, the spit and the charge, and moves him in and out of the wheel. An attack
 * is a timetable laid down on entry: waits on hamsterState for its steps, and a last one that
 * brings him back to Alert. Collisions can cut a charge short: Bumped finds the handler for the
 * other object's tag, and most handlers finish in EndCharge, whose switch goes through
 * ChangeStateLater. In the wheel, tweens move him instead of physics steps.
 */
#include <map>

#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/ContactStreams.h"
#include "game/audio/FMODController.h"
#include "game/creatures/bosses/hamster/GiantHamster.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/pencils/things/Health.h"

// Spitting.

void GiantHamster::EnterCorruptionAttack() {
    PlayRegular(windAttack1Animation, true);
    PlayOnce(AudioReference::GiantHamster_LaunchSlimeAttack);
    PlayOnce(AudioReference::GiantHamsterCorrupted_WindAttack);
    hamsterState.After(0.5f, [this] { CorruptionProjectileAttack(); });
    hamsterState.After(4.5f, [this] { hamsterState = HamsterState::Alert; });
}

void GiantHamster::CorruptionProjectileAttack() {
    if (!corruptionAttackPrefab) return;
    Transform& mouth = corruptionShootPosition ? corruptionShootPosition->transform : transform;
    corruptionAttackPrefab->Instantiate(mouth.Position());
    PlayRegular(windAttack2Animation, false);
    PlayOnce(AudioReference::GiantHamster_LaunchSlimeAttack);
}

// Charging.

void GiantHamster::EnterChargeAttack() {
    constexpr float WIND_UP = 2, LONGEST_RUN = 3, FAR_BEYOND = 1000;
    StopMoveAudio(true);
    PlayRegular(chargePrepAnimation, false);
    auto warn = [warning = chargeWarning](bool shown) {
        if (warning) warning->SetActive(shown);
    };
    warn(true);
    // The warning is hidden when the wind-up's stream ends, not in the action that follows, so the
    // early return without a hero does not leave it showing.
    hamsterState.While(After(WIND_UP).Finally([warn] { warn(false); }), [this] {
        if (!Player::instance) return;
        PlayRegular(runAnimation, true);
        // The aim is taken once, at the end of the wind-up, 1000 units off in the hero's
        // direction, so he runs on past the hero without steering. At speed 20 he covers at most
        // 60 units in 3 s, so a bump or the time limit ends the charge well before the target
        // does.
        Vector3 target = GetChargeTarget(Player::instance->transform.Position(), FAR_BEYOND);
        hamsterState.EveryStep([this, target] { ChargeTowards(target); });
    });
    hamsterState.After(WIND_UP + LONGEST_RUN, [this] { hamsterState = HamsterState::Alert; });
}

Vector3 GiantHamster::GetChargeTarget(Vector3 target, float dist) const {
    return transform.Position() + (target - transform.Position()).Normalized() * dist;
}

void GiantHamster::ChargeTowards(Vector3 target) {
    StepTowards(target, chargeSpeed);
    PlayChargeAudio();
    if (DistanceTo(target) < 0.5f) EndCharge();
}

// He goes on pushing meanwhile.
void GiantHamster::EndCharge() {
    PlayRegular(chargeEndAnimation, false);
    // The state remains ChargeAttack for this half second, so ChargeTowards keeps running and
    // Bumped still answers to further obstacles.
    ChangeStateLater(0.5f, HamsterState::Alert);
}

void GiantHamster::WatchCollisions() {
    auto contacts = object.GetOrAddComponent<ContactStreams>();
    aliveStreams += contacts->CollisionEntered().Subscribe(this, [this](auto& other) {
        // Kept up outside charges too, since EnterBiteAttack reads it: a bite while he touches a
        // rock does the hero no harm.
        if (other->object.tag == "Rock") touchedRock = true;
        Bumped(other->object);
    });
    aliveStreams += contacts->CollisionLeft().Subscribe(this, [this](auto& other) {
        if (other->object.tag == "Rock") touchedRock = false;
    });
}

// A charge answers to every tag in the table, a patrol only to the wheel and the log. Other tags
// have no effect here, nor has any contact while a machine overrides him.
void GiantHamster::Bumped(SceneObject& other) {
    struct Obstacle {
        void (GiantHamster::*charged)(SceneObject&);
        AudioReference impact = AudioReference::GiantHamsterCorrupted_ChargeIntoRock;
        bool alsoOnPatrol = false;
    };
    static const std::map<std::string, Obstacle> BY_TAG = {
        {"HamsterWheel", {.charged = &GiantHamster::ChargedWheel, .alsoOnPatrol = true}},
        {"HamsterLog", {.charged = &GiantHamster::ChargedLog, .alsoOnPatrol = true}},
        {"Wall", {&GiantHamster::ChargedWall}},
        {"Rock", {&GiantHamster::ChargedRock}},
        {"BullyGoat",
         {&GiantHamster::ChargedBullyGoat, AudioReference::GiantHamsterCorrupted_ChargeIntoGoat}},
        {"Player", {&GiantHamster::ChargedPlayer, AudioReference::GiantHamsterCorrupted_ChargeIntoPlayer}}};

    auto found = BY_TAG.find(other.tag);
    if (found == BY_TAG.end() || playMakerOverride) return;
    const Obstacle& obstacle = found->second;
    bool patrols = obstacle.alsoOnPatrol && CurrentState() == HamsterState::Patrol;
    if (!patrols && CurrentState() != HamsterState::ChargeAttack) return;
    // Set before the handler runs, because a spinning wheel puts him in InWheel, and entering that
    // clears currentTarget again.
    currentTarget = &other;
    (this->*obstacle.charged)(other);
    PlayOnce(obstacle.impact);
    PlayOnce(AudioReference::GiantHamsterCorrupted_Stunned);
}

static void TellMachineOf(SceneObject& thing, std::string_view event) {
    if (auto machine = thing.GetComponent<StateMachine>()) machine->SendEvent(event);
}

void GiantHamster::ChargedWheel(SceneObject& wheel) {
    TellMachineOf(wheel, Constants::HamsterChargeEvent);
    auto machine = wheel.GetComponent<StateMachine>();
    // EndCharge is left out here. Charging in does not set isInWheel, so the delayed Alert would
    // not be held back and would pull him off the wheel.
    if (machine && machine->Get<bool>("isSpinning")) return hamsterState.Set(HamsterState::InWheel);
    EndCharge();
}

void GiantHamster::ChargedLog(SceneObject& log) {
    TellMachineOf(log, Constants::HamsterChargeEvent);
    EndCharge();
}

void GiantHamster::ChargedWall(SceneObject&) { EndCharge(); }

void GiantHamster::ChargedRock(SceneObject& rock) {
    TellMachineOf(rock, Constants::HitByGoatEvent);
    EndCharge();
}

void GiantHamster::ChargedBullyGoat(SceneObject& goat) {
    TellMachineOf(goat, Constants::GoatDizzyEvent);
    if (auto goatsHealth = goat.GetComponent<Health>()) {
        goatsHealth->Hurt(chargeDamage * 5, {});
        goatsHealth->Knockback(transform.Position(), knockbackForce * 1.5f);
    }
    EndCharge();
}

void GiantHamster::ChargedPlayer(SceneObject&) {
    HurtHero(chargeDamage);
    if (Player::instance) Player::instance->Knockback(transform.Position(), knockbackForce);
    EndCharge();
    ChangeStateLater(1.5f, HamsterState::Alert);
}

void GiantHamster::HurtHero(float damage) {
    auto hero = Player::instance;
    if (!hero) return;
    if (hitEffectObject)
        hitEffectObject->Instantiate(hero->transform.Position())->transform.SetLocalScale(hitEffectScale);
    // The cast cuts off the fraction, so a damage of 1.9 takes 1.
    hero->Hurt(int(damage), DamageSource::Generic, deathSource);
}

void GiantHamster::PlayChargeAudio() {
    StopMoveAudio(true);
    auto sound = FMODController::Instance();
    // ChargeTowards comes here on each step, so a loop that is already playing is left alone
    // rather than restarted.
    if (!sound || chargeAudioInstance.IsPlaying()) return;
    sound->SetupAndPlayFromAudioReference(chargeAudioInstance, AudioReference::GiantHamster_ChargeLoop);
    sound->Attach(chargeAudioInstance, &object, GetRigidbody());
}

void GiantHamster::StopChargeAudio(bool release) {
    if (auto sound = FMODController::Instance()) sound->Stop(chargeAudioInstance, release);
}

void GiantHamster::PlayMoveAudio() {
    StopChargeAudio(false);
    StartAudioMove();
}

// Biting, and running off.

void GiantHamster::EnterBiteAttack() {
    StopMoveAudio(true);
    PlayRegular(biteAttackAnimation, false);
    PlayOnce(AudioReference::GiantHamsterCorrupted_BiteAttack);
    // Normally he is off after 0.5 s; the wait of 3.5 s below matters only if this switch was held
    // back and he is still biting.
    ChangeStateLater(0.5f, HamsterState::MoveAway);
    hamsterState.After(3.5f, [this] { hamsterState = HamsterState::Alert; });
    if (!touchedRock) HurtHero(biteDamage);  // last: the hero's death stops all creatures
}

void GiantHamster::EnterMoveAway() {
    constexpr float PAUSE = 0.5f, RUN = 3;
    hamsterState.After(PAUSE, [this] {
        if (!Player::instance) return;
        PlayRegular(runAnimation, true);
        StartAudioMove();
        Vector3 target = GetChargeTarget(Player::instance->transform.Position(), 5);
        hamsterState.EveryStep([this, target] { ChargeAwayFrom(target); });
    });
    hamsterState.After(PAUSE + RUN, [this] { hamsterState = HamsterState::Alert; });
}

void GiantHamster::ChargeAwayFrom(Vector3 target) {
    Vector3 centre = arenaCentre ? arenaCentre->transform.Position() : Vector3();
    // The target is mirrored through the centre: with the centre at x = 10 and the target at x = 4
    // he heads for 20 - 4 = 16, and without a centre for -4.
    StepTowards(centre * 2 - target, chargeSpeed);
    PlayMoveAudio();
}

// The wheel.

void GiantHamster::SetHamsterInWheel() {
    // This flag, not the state, keeps ChangeStateLater from pulling him out and lets
    // GetOffFromWheel act.
    isInWheel = true;
    hamsterState = HamsterState::InWheel;
}

void GiantHamster::EnterInWheel() {
    currentTarget = nullptr;
    if (!wheelOffPoint) return;
    setFacingDelay = 0;  // he is asked only this once
    if (wheelFacingDirection) SetFacingDirection(wheelFacingDirection->transform.Position());
    PlayRegular(runAnimation, true);
    wheelMove.Cancel();
    // Of the default 3 s about 2 go to reaching wheelOffPoint and about 1 to wheelRunSpot, and the
    // second leg starts only when the first is done.
    wheelMove = Tween::Move(&object, wheelOffPoint->transform.Position(), wheelMoveToTime * 0.67f);
    wheelMove.OnDone([this] {
        if (!wheelRunSpot) return;
        PlayOnce(AudioReference::Level1_Boss_HamsterSpinning);
        PlayOnce(AudioReference::GiantHamster_DigIntoFlowers);
        wheelMove = Tween::Move(&object, wheelRunSpot->transform.Position(), wheelMoveToTime * 0.33f);
    });
}

void GiantHamster::GetOffFromWheel() {
    if (!isInWheel) return;
    isInWheel = false;
    if (!wheelOffPoint) return;
    PlayRegular(runAnimation, true);
    wheelMove.Cancel();
    wheelMove = Tween::Move(&object, wheelOffPoint->transform.Position(), 1.5f);
    // Half a second longer than the tween, so he has reached wheelOffPoint before Idle sets him
    // going again. The switch gets through only because isInWheel was cleared above.
    ChangeStateLater(2, HamsterState::Idle);
}
