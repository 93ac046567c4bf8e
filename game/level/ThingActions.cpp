/*
 * Carries out what state machines ask of things: spawning, talking, tweening and answering a
 * magnet. The machine calls OnEnter, then OnFrame until the action calls Finish; spawning and the
 * magnet actions finish on entering. The tweens share one OnEnter and OnFrame, and each kind
 * supplies its motion through Start. The magnet actions read the magnet and its strength from the
 * machine's variables.
 */
#include "game/level/ThingActions.h"

#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "game/foundation/Constants.h"
#include "game/level/Speaker.h"
#include "game/level/collectibles/Pickup.h"

REFLECT(Spawn) {
    FIELD(what);
    FIELD(object);
    FIELD(seconds);
}

REFLECT(Say) {
    FIELD(term);
    FIELD(object);
    FIELD(seconds);
}

REFLECT(Talk) {
    FIELD(terms);
    FIELD(object);
}

REFLECT(TweenAction) {
    FIELD(object);
    FIELD(seconds);
    FIELD(delay);
    FIELD(ease);
    FIELD(wait);
}

REFLECT(TweenMove) {
    BASE(TweenAction);
    FIELD(to);
    FIELD(target);
}

REFLECT(TweenScale) {
    BASE(TweenAction);
    FIELD(to);
    FIELD(from);
}

REFLECT(TweenTurn) {
    BASE(TweenAction);
    FIELD(by);
    FIELD(loops);
}

REFLECT(TweenShake) {
    BASE(TweenAction);
    FIELD(strength);
}

REFLECT(FeelMagnet) {
    FIELD(way);
    FIELD(pullsBack);
}

REFLECT(FollowMagnet) { FIELD(speed); }

static Ref<SceneObject> ThingOf(const Ref<SceneObject>& named, const StateMachine& machine) {
    return named ? named : Ref<SceneObject>(&machine.object);
}

void Spawn::OnEnter() {
    if (what) {
        auto made = what->Instantiate();
        // Added to the position that the copy already has, not put in its place.
        made->transform.Translate(ThingOf(object, Machine())->transform.Position());
        if (seconds > 0) made->DestroyAfter(seconds);
        if (auto pickup = made->GetComponent<Pickup>()) pickup->PayOut();
    }
    Finish();
}

void Say::OnEnter() {
    ThingOf(object, Machine())->GetOrAddComponent<Speaker>()->Say(term, seconds);
    // The state waits just these seconds, though the speaker keeps longer words open until they
    // can be read.
    end = Time::Now() + seconds;
}

void Say::OnFrame() {
    if (Time::Now() >= end) Finish();
}

void Talk::OnEnter() {
    said = 0;
    // Already due, so the first words come in the entering frame, and an empty list finishes there
    // too.
    end = Time::Now();
    OnFrame();
}

void Talk::OnFrame() {
    constexpr float OVERLAP = 0.2f;  // the bubble stays open for the next words
    if (Time::Now() < end) return;
    if (said == terms.size()) return Finish();
    const std::string& term = terms[said++];
    float seconds = Speaker::SecondsToRead(term);
    // Words that take 4.2 seconds stay open for 4.4, while the next are due after 4.2, before the
    // speaker would hush.
    ThingOf(object, Machine())->GetOrAddComponent<Speaker>()->Say(term, seconds + OVERLAP);
    end = Time::Now() + seconds;
}

void TweenAction::OnEnter() {
    tween = Start(ThingOf(object, Machine()));
    // Without wait the action ends here and the tween runs on.
    if (!wait) Finish();
}

void TweenAction::OnFrame() {
    if (!tween.Running()) Finish();
}

Tween TweenMove::Start(const Ref<SceneObject>& moved) {
    // Entered again, the action may still hold its last tween, which would pull at the same
    // object.
    tween.Cancel();
    Tween move = target ? Tween::MoveTo(moved, target, seconds) : Tween::MoveLocal(moved, to, seconds);
    return move.Ease(ease).Delay(delay);
}

Tween TweenScale::Start(const Ref<SceneObject>& moved) {
    // Cancelled before the starting scale is set, so that the old tween cannot overwrite it.
    tween.Cancel();
    if (from) moved->transform.SetLocalScale(*from);
    return Tween::Scale(moved, to, seconds).Ease(ease).Delay(delay);
}

// The way to the magnet, or to the other side of a reversed one.
static Vector3 PullOn(const StateMachine& machine) {
    auto magnet = machine.Get<Ref<SceneObject>>(Constants::DrawingEffectObject);
    if (!magnet) return {};
    Vector3 way = magnet->transform.Position() - machine.transform.Position();
    return machine.Get<float>(Constants::LodestoneAttractionStrength) < 0 ? -way : way;
}

void FeelMagnet::OnEnter() {
    constexpr float RIGHT_ON_IT = 3;
    // The pull is turned into the thing's own directions, as way is given in them. With way (1, 0,
    // 0), a pull of (-5, 0, 0) gives -5 and sets true, while (-2, 0, 0) gives false, as does
    // having no magnet.
    Vector3 pull = Machine().transform.Rotation().Inverse() * PullOn(Machine());
    Machine().Set(pullsBack, Dot(pull, way.Normalized()) < -RIGHT_ON_IT);
    Finish();
}

void FollowMagnet::OnEnter() {
    constexpr float NOT_BEYOND_IT = 2.2f;  // times the distance
    float strength = Machine().Get<float>(Constants::LodestoneAttractionStrength);
    Vector3 pull = PullOn(Machine()) * Vector3(1, 0, 1);
    // Strength 2 times speed 3 would be 6, but a magnet 2 away limits it to 4.4. A reversed one
    // has no limit, as there is nothing to overshoot.
    float fastest = strength > 0 ? pull.Length() * NOT_BEYOND_IT : INFINITY;
    if (auto body = Machine().GetComponent<Body>())
        body->AddVelocity(pull.Normalized() * std::min(std::abs(strength) * speed, fastest));
    Finish();
}

Tween TweenTurn::Start(const Ref<SceneObject>& moved) {
    Tween turn = Tween::TurnBy(moved, Vector3::Forward, by, seconds).Delay(delay);
    // A looping turn leaves the chosen ease unused.
    return loops ? turn.Loop() : turn.Ease(ease);
}

Tween TweenShake::Start(const Ref<SceneObject>& moved) {
    // A shake that still runs is kept, rather than a second laid over it.
    return tween.Running() ? tween : Tween::Shake(moved, strength, seconds).Delay(delay);
}
