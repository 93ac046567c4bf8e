/*
 * Notices nearby objects, chooses one as the target, moves the creature towards or away from it
 * and lands its attacks. Objects enter and leave objsInRadius, from which CheckAttackTarget and
 * CheckFleeTarget choose currentTarget. A pursuit passes through NextCorner, which replaces the
 * goal with the next corner of a route, while a flight goes straight; both end in Step.
 * BeginAttack must come before Attack, since it stores the victim that Attack strikes.
 */
#include <algorithm>
#include <ranges>

#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "game/creatures/Creature.h"
#include "game/creatures/Water.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/pencils/things/Health.h"

// What a creature notices, how it gets there, and what it does then.

float Creature::DistanceTo(Vector3 point) const { return Distance(transform.Position(), point); }
// Measured from where the chase began, not from home. The range loses its fraction: with 12.7, a
// distance of 12.1 is already beyond.
bool Creature::IsBeyondChaseRange() const { return DistanceTo(chaseStart) > std::trunc(chaseRange); }
bool Creature::CloseToHome() const { return DistanceTo(homePosition) < chaseRange / 2; }

void Creature::ReturnHomePosition() {
    rigidbody->MoveTo(homePosition);      // in place of a step that is under way
    transform.SetPosition(homePosition);  // whatever stands between
}

// Measured from the middle of the collider where there is one, so a body whose origin lies at its
// feet is not judged from there.
float Creature::Reach(const SceneObject& target) const {
    Vector3 middle = collision ? transform.PointToWorld(collision->Center()) : transform.Position();
    return Distance(middle, target.transform.Position());
}

void Creature::CheckPlayerDistance() {
    if (!Player::instance) return;
    Ref<SceneObject> hero = &Player::instance->object;
    float radius = awarenessRange > 0 ? awarenessRange : float(awarenessState);
    if (DistanceTo(hero->transform.Position()) <= radius)
        AddObjectInRadius(hero);
    else
        RemoveObjectInRadius(hero);
}

void Creature::AddObjectInRadius(Ref<SceneObject> obj) {
    // Duplicates are refused, so one removal is enough. New objects go to the back, an order that
    // CheckAttackTarget relies on.
    if (!obj || std::ranges::count(objsInRadius, obj)) return;
    if (std::ranges::count(tagsToChase, obj->tag) || std::ranges::count(tagsToRunFrom, obj->tag))
        objsInRadius.push_back(obj);
}

void Creature::RemoveObjectInRadius(Ref<SceneObject> obj) {
    // The target is dropped only if the object really was in the list, and never while a machine
    // is in control, since the machine may have chosen it.
    if (std::erase(objsInRadius, obj) > 0 && obj == currentTarget && !playMakerOverride)
        currentTarget = nullptr;
}

// The first tag that is near counts, and of it the one that came last.
bool Creature::CheckAttackTarget() {
    // Empty references must go first, because the search below reads the tag of each object.
    std::erase(objsInRadius, nullptr);
    // With tags A then B and the list b1, a1, a2, the choice is a2: A comes before B, and a2
    // arrived after a1.
    for (const std::string& tag : tagsToChase) {
        auto newestFirst = objsInRadius | std::views::reverse;
        auto found = std::ranges::find_if(newestFirst, [&](auto& obj) { return obj->tag == tag; });
        if (found == newestFirst.end()) continue;

        BehaviorState state = behaviorState;
        bool atEase = state == BehaviorState::Stopped || state == BehaviorState::Patrol;
        // Finding the target already being pursued is no news, so the chase and its starting point
        // stay as they are. A creature at ease takes the same target up again, with a new
        // chaseStart.
        if (*found == currentTarget && !atEase) return false;
        currentTarget = *found;
        chaseStart = transform.Position();
        return true;
    }
    return false;
}

bool Creature::CheckFleeTarget() {
    // A target on the drawing layer keeps the flight going without being in objsInRadius, where
    // only objects with listed tags are kept.
    if (currentTarget && currentTarget->layer == LayerConstants::WorldDrawing) return true;
    std::erase(objsInRadius, nullptr);
    auto frightens = [this](auto& obj) { return std::ranges::count(tagsToRunFrom, obj->tag) > 0; };
    // Here the oldest frightening object wins, whatever the order of its tag.
    auto found = std::ranges::find_if(objsInRadius, frightens);
    if (found == objsInRadius.end()) return false;
    currentTarget = *found;
    return true;
}

void Creature::FollowTarget() {
    // Once the target is gone the last known position stays. The comparison relies on Dying and
    // the states after it having the higher values.
    if (!playMakerOverride && currentTarget && behaviorState.Get() < BehaviorState::Dying)
        currentTargetPosition = currentTarget->transform.Position();
}

void Creature::MoveTowards(Vector3 target, float speed) {
    if (!enableActions) return;
    // Under machine control the creature heads straight for the point, without a route.
    if (!playMakerOverride) target = NextCorner(target, attackRange / 2);
    Step(target - rigidbody->Position(), speed);
}

void Creature::MoveFromTarget() {
    // Leaves the route, so that CanMove tests the water again. A currentTarget is required here.
    pathing = false;
    Step(rigidbody->Position() - currentTarget->transform.Position(), moveSpeed);
}

void Creature::Step(Vector3 way, float speed) {
    // The height is dropped after normalizing, so a steep way gives a shorter step: (3, 4, 0)
    // becomes (0.6, 0, 0), which is 60 percent of the speed.
    Vector3 step = way.Normalized() * Vector3{1, 0, 1} * (speed * Time::PhysicsStep());
    Vector3 next = rigidbody->Position() + step;
    // A blocked creature stops its gait; the empty track is then the sign to start it again at the
    // next free step.
    if (!CanMove(next)) return skeletonAnimation->Clear(animTrack_Regular);
    if (!skeletonAnimation->FindTrack(animTrack_Regular)) PlayGait();
    rigidbody->MoveTo(next);
}

bool Creature::CanMove(Vector3 point) const { return !inWater || pathing || !IsSeenInWater(point, 1.5f); }

Vector3 Creature::NextCorner(Vector3 target, float slack) {
    // Zero means that no route has been found yet. With an attackRange of 4 the slack is 2: a
    // target that moved 1.5 keeps the route, one that moved 2.5 gets a new one.
    if (lastTargetPosition != Vector3::Zero && Distance(target, lastTargetPosition) > slack) pathed = false;
    if (!pathed) {
        pathing = false;
        PathToTarget(target);
    }
    if (!pathing) return target;

    Vector3 corner = pathTarget;
    if (DistanceTo(corner) >= returnThreshold) return corner;
    if (walkPath.empty()) {
        // The last corner is reached, so the next call plans afresh.
        pathed = false;
        return corner;
    }
    pathTarget = walkPath.front();
    walkPath.pop_front();
    return corner;
}

// Off the ways it tries again with every step.
void Creature::PathToTarget(Vector3 point) {
    if (usesNavigation && !Navigation::IsOnMesh(transform.Position())) return;
    // Set before the search, so a search that fails is not repeated with every step; NextCorner
    // then hands back the target itself.
    pathed = true;
    if (!usesNavigation) return;

    NavigationPath path = Navigation::FindPath(transform.Position(), point);
    if (!path.Found()) return;
    // The first corner is skipped, as it is where the creature already stands.
    walkPath.assign(path.corners.begin() + 1, path.corners.end());  // in place of what was left of the last
    if (walkPath.empty()) return;
    pathTarget = walkPath.front();
    walkPath.pop_front();
    lastTargetPosition = point;
    pathing = true;
}

void Creature::BeginAttack() {
    // Stored apart from currentTarget, so a change of target during the swing does not redirect
    // the blow.
    currentAttackTarget = currentTarget;
    SetAnimation(animTrack_Regular, attackAnimation, false);
}

void Creature::Attack() {
    StartAudioAttack();
    Ref<SceneObject> victim = currentAttackTarget;
    // A victim that got out of reach since BeginAttack is missed: the sound plays, but there is no
    // event and no damage.
    if (Reach(*victim) > attackRange) return;
    currentAttackTarget = nullptr;
    if (creatureFSM && creatureFSM->HasGlobalTransition(Constants::CreatureAttackEvent))
        creatureFSM->SendEvent(Constants::CreatureAttackEvent);

    if (auto hero = victim->GetComponent<Player>()) {
        if (!enableActions) return;
        // The cast drops the fraction for the hero, 2.7 becoming 2, whereas Health below receives
        // the full amount.
        hero->Hurt(int(damageAmount), damageType, deathSource);
        hero->Knockback(transform.Position(), knockbackAmount);
    } else if (auto theirs = victim->GetComponent<Health>()) {
        theirs->Hurt(damageAmount, {});
        theirs->Knockback(transform.Position(), knockbackAmount);
        // A dead victim leaves the list at once, so that CheckAttackTarget does not choose it
        // again.
        if (theirs->health.Get() < 1) std::erase(objsInRadius, victim);
    }
}
