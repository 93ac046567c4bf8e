/*
 * Runs a state machine on top of a skeleton's animations. A state begins in Play, which starts its
 * animation on a track of its own, tells listeners what was left and what was entered, and then
 * looks for a waiting trigger that leads on. The other way forward is the end of the animation,
 * which the skeleton reports to the subscription made at creation.
 */
#include "engine/animation/Animator.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/data/RecordResource.h"

static constexpr int TRACK = -1;  // below those that code plays on the same skeleton

void Animator::OnCreate() {
    skeleton = object.GetOrAddComponent<Skeleton>();
    if (!data || data->states.empty()) return;
    if (data->skeleton) skeleton->SetData(data->skeleton);
    skeleton->Completed().Subscribe(this, [this](auto& track) {
        if (track.number != TRACK) return;
        // The animation is compared too, as a listener may have changed the state before this
        // completion is delivered.
        for (auto& one : data->states)
            if (one.name == state && one.animation == track.animation && !one.next.empty()) {
                Play(one.next);
                return;
            }
    });
    Play(data->start.empty() ? data->states.front().name : data->start);
}

void Animator::OnEnable() { skeleton->SetEnabled(true); }
void Animator::OnDisable() {
    if (skeleton) skeleton->SetEnabled(false);
}

bool Animator::Play(const std::string& name) {
    if (!data || !skeleton) return false;
    auto next = std::ranges::find(data->states, name, &AnimatorData::State::name);
    if (next == data->states.end()) return false;
    std::string before = std::exchange(state, name);
    // Without this animation the track is emptied, so that the last state's does not go on;
    // Progress then gives 1.
    if (!skeleton->Play(TRACK, next->animation, next->loop)) skeleton->Clear(TRACK);
    if (!before.empty()) left.Publish(before);
    if (state != name) return true;  // a listener has gone on already
    entered.Publish(name);
    FollowTriggers();
    return true;
}

void Animator::SetTrigger(const std::string& trigger) {
    waiting.insert(trigger);
    FollowTriggers();
}

void Animator::FollowTriggers() {
    if (!data) return;
    for (auto& trigger : data->triggers) {
        if (!waiting.contains(trigger.name) || (!trigger.from.empty() && trigger.from != state)) continue;
        // Erased before Play, which comes back here: a trigger without "from" would otherwise fire
        // endlessly. That inner call also takes on the other waiting triggers.
        waiting.erase(trigger.name);
        Play(trigger.to);
        return;
    }
}

float Animator::Progress() const {
    auto* track = skeleton ? skeleton->FindTrack(TRACK) : nullptr;
    if (!track) return 1;
    float duration = skeleton->Data()->animations.at(track->animation).duration;
    // A loop stays complete after its first round, so only a track that does not loop counts as
    // over. Time 0.5 of duration 2 gives 0.25.
    return duration > 0 && (track->loop || !track->complete) ? track->time / duration : 1;
}

REFLECT(AnimatorData::State) {
    FIELD(name);
    FIELD(animation);
    FIELD(next);
    FIELD(loop);
}
REFLECT(AnimatorData::Trigger) {
    FIELD(name);
    FIELD(from);
    FIELD(to);
}
REFLECT(AnimatorData) {
    FIELD(skeleton);
    FIELD(start);
    FIELD(states);
    FIELD(triggers);
}
REFLECT(Animator) {
    FIELD(data);
    OPERATION(Play);
    OPERATION(SetTrigger);
}

static const ResourceLoader<AnimatorData> LOADER(".json", &ReadResource<AnimatorData>);
