#include "engine/animation/Skeleton.h"

#include <algorithm>

#include "engine/animation/Ease.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/data/RecordResource.h"
#include "engine/render/Camera.h"

// A skeleton's file. Bones that the object already has below it keep their own place at rest, so "bones" may
// be left out; keys are relative to that place. Times are seconds, turns degrees.
//
//   {
//     "bones": [ { "name": "Body" }, { "name": "Head", "parent": "Body", "position": [0, 2, 0] } ],
//     "slots": [ { "name": "Face", "bone": "Head", "sprite": "Pictures/Face", "order": 2 } ],
//     "animations": {
//       "Nod": {
//         "duration": 1,
//         "bones": {
//           "Head": [ {}, { "time": 0.5, "turn": [0, 0, 20], "ease": "InOutSine" }, { "time": 1 } ]
//         },
//         "slots": { "Face": [ { "color": "#ffffff" }, { "time": 1, "color": "#ff8080" } ] },
//         "events": [ { "time": 0.5, "name": "Deepest" } ]
//       }
//     }
//   }

struct Skeleton::Joint {
    std::string name;
    Ref<SceneObject> object;
    Vector3 position, scale;  // at rest
    Quaternion turn;
    bool moved = false;  // away from rest, by an animation

    void Place(const SkeletonData::Key* key) {
        if (!object) return;
        Transform& place = object->transform;
        moved = key;
        place.SetLocalPosition(key ? position + key->move : position);
        place.SetLocalRotation(key ? turn * Quaternion::Euler(key->turn) : turn);
        place.SetLocalScale(key ? scale * key->scale : scale);
    }
};

struct Skeleton::Painted {
    const SkeletonData::Slot* slot;
    Ref<SpriteRenderer> renderer;
    Color tint = Color::White;
};

struct RunningSkeletons {
    std::vector<Ref<Skeleton>> all;

    RunningSkeletons() {
        Loop::Get().At(Phase::Skeletons, [this] { Advance(); });
    }
    void Advance() {
        for (size_t i = 0; i < all.size(); i++)
            if (auto skeleton = all[i]; skeleton && skeleton->IsActiveAndEnabled())
                skeleton->Advance((skeleton->realTime ? Time::RealDelta() : Time::Delta()) *
                                  skeleton->timeScale);
        std::erase_if(all, [](auto& skeleton) { return !skeleton; });
    }
};

namespace {
SkeletonData::Key Between(const SkeletonData::Key& a, const SkeletonData::Key& b, float share) {
    share = Eased(ParseEnum<Ease>(a.ease).value_or(Ease::Linear), share);
    auto mix = [share](Vector3 from, Vector3 to) { return from + (to - from) * share; };
    return {0, {}, mix(a.move, b.move), mix(a.turn, b.turn), mix(a.scale, b.scale)};
}
SkeletonData::SlotKey Between(const SkeletonData::SlotKey& a, const SkeletonData::SlotKey& b, float share) {
    return {0, Lerp(a.color, b.color, share)};
}

template <class Key>
Key At(const std::vector<Key>& keys, float time) {
    size_t next = 0;
    while (next < keys.size() && keys[next].time <= time) next++;
    if (next == 0) return keys.front();
    if (next == keys.size()) return keys.back();
    const Key &a = keys[next - 1], &b = keys[next];
    return Between(a, b, (time - a.time) / (b.time - a.time));
}
}  // namespace

bool Skeleton::Has(const std::string& animation) const {
    return data && data->animations.contains(animation);
}

const Skeleton::Track* Skeleton::FindTrack(int number) const {
    for (auto& track : tracks)
        if (track.number == number) return &track;
    return nullptr;
}

std::string Skeleton::CurrentAnimation() const { return tracks.empty() ? "" : tracks.front().animation; }

bool Skeleton::Play(int number, const std::string& animation, bool loop) {
    if (!Has(animation)) return false;
    auto place = std::ranges::lower_bound(tracks, number, {}, &Track::number);
    if (place == tracks.end() || place->number != number) place = tracks.insert(place, Track());
    *place = {};
    place->number = number;
    place->animation = animation;
    place->loop = loop;
    place->playedInFrame = Time::Frame();
    return true;
}

void Skeleton::Clear(int number) {
    std::erase_if(tracks, [number](auto& track) { return track.number == number; });
    Pose();
}

void Skeleton::ClearAll() {
    tracks.clear();
    Pose();
}

void Skeleton::OnCreate() {
    Build();  // before anybody asks for a bone
    if (!startAnimation.empty()) Play(0, startAnimation, true);
}

void Skeleton::SetData(std::shared_ptr<SkeletonData> newData) {
    TakeApart();
    data = std::move(newData);
    if (object.IsActive()) Build();
}

void Skeleton::TakeApart() {
    ClearAll();
    for (auto& one : std::exchange(painted, {}))
        if (one->renderer) one->renderer->object.Destroy();
    joints.clear();
}

void Skeleton::OnEnable() {
    Build();  // with data that came while it was inactive
    auto& running = Loop::Get().Part<RunningSkeletons>().all;
    if (!std::ranges::count(running, Ref<Skeleton>(this))) running.push_back(this);
}

static Ref<SceneObject> FindBelow(const SceneObject& object, std::string_view name) {
    for (auto& child : object.Children()) {
        if (child->name == name) return child;
        if (auto found = FindBelow(*child, name)) return found;
    }
    return {};
}

Ref<SceneObject> Skeleton::FindBone(std::string_view name) const { return FindBelow(object, name); }

void Skeleton::Build() {
    if (!data || !joints.empty() || !painted.empty()) return;
    for (auto& bone : data->bones) {
        if (FindBone(bone.name)) continue;
        auto parent = bone.parent.empty() ? Ref<SceneObject>(&object) : FindBone(bone.parent);
        auto made = SceneObject::Create(bone.name, parent ? parent : &object);
        made->transform.SetLocalPosition(bone.position);
        made->transform.SetLocalRotation(Quaternion::Euler(bone.turn));
        made->transform.SetLocalScale(bone.scale);
    }
    auto addJoint = [&](const std::string& name) {
        auto bone = FindBone(name);
        if (!bone || std::ranges::any_of(joints, [&](auto& joint) { return joint->name == name; })) return;
        Transform& place = bone->transform;
        joints.push_back(std::make_shared<Joint>(
            Joint{name, bone, place.LocalPosition(), place.LocalScale(), place.LocalRotation()}));
    };
    for (auto& [name, animation] : data->animations)
        for (auto& [bone, keys] : animation.bones) addJoint(bone);
    for (auto& slot : data->slots) {
        auto bone = slot.bone.empty() ? Ref<SceneObject>(&object) : FindBone(slot.bone);
        auto picture = SceneObject::Create(slot.name, bone ? bone : &object);
        picture->layer = object.layer;
        auto renderer = picture->AddComponent<SpriteRenderer>();
        renderer->sprite = slot.sprite;
        renderer->color = slot.color;
        renderer->order = slot.order;
        painted.push_back(std::make_shared<Painted>(Painted{&slot, renderer}));
    }
}

void Skeleton::SetSlotColor(std::string_view slot, Color color) {
    for (auto& one : painted)
        if (one->slot->name == slot) one->tint = color;
    Pose();
}

void Skeleton::SetSlotSprite(std::string_view slot, std::shared_ptr<Sprite> sprite) {
    for (auto& one : painted)
        if (one->slot->name == slot && one->renderer) one->renderer->sprite = sprite;
}

void Skeleton::Advance(float seconds) {
    std::vector<TrackEvent> happened;  // without an event: completed
    for (auto& track : tracks) {
        auto& animation = data->animations.at(track.animation);
        if (track.playedInFrame == Time::Frame()) continue;  // its first picture is its beginning
        if (track.complete && !track.loop) continue;
        float from = track.begun ? track.time : -1, to = track.time + seconds;
        track.begun = true;
        auto tell = [&](float after, float until) {
            for (auto& event : animation.events)
                if (event.time > after && event.time <= until) happened.push_back({track, event.name});
        };
        while (to >= animation.duration - 1e-4f) {
            tell(from, animation.duration);
            track.complete = true;
            track.time = animation.duration;
            happened.push_back({track, ""});
            if (!track.loop) break;
            from = -1, to -= animation.duration;
            if (animation.duration <= 0) break;
        }
        if (track.loop || !track.complete) {
            track.time = std::max(to, 0.0f);
            tell(from, track.time);
        }
    }
    Pose();
    for (auto& one : happened) {
        if (one.event.empty())
            completed.Publish(one.track);
        else
            events.Publish(one);
    }
}

void Skeleton::Pose() {
    if (!data) return;
    for (auto& joint : joints) {
        const Track* strongest = nullptr;
        for (auto& track : tracks)
            if (data->animations.at(track.animation).bones.contains(joint->name)) strongest = &track;
        if (strongest) {
            auto key = At(data->animations.at(strongest->animation).bones.at(joint->name), strongest->time);
            joint->Place(&key);
        } else if (joint->moved) {
            joint->Place(nullptr);
        }
    }
    for (auto& one : painted) {
        Color color = one->slot->color * one->tint;
        for (auto& track : tracks) {
            auto& slots = data->animations.at(track.animation).slots;
            if (auto keys = slots.find(one->slot->name); keys != slots.end())
                color = At(keys->second, track.time).color * one->tint;
        }
        if (one->renderer) one->renderer->color = color;
    }
}

REFLECT(SkeletonData::Key) {
    FIELD(time);
    FIELD(ease);
    FIELD(move);
    FIELD(turn);
    FIELD(scale);
}
REFLECT(SkeletonData::SlotKey) {
    FIELD(time);
    FIELD(color);
}
REFLECT(SkeletonData::Signal) {
    FIELD(time);
    FIELD(name);
}
REFLECT(SkeletonData::Animation) {
    FIELD(duration);
    FIELD(bones);
    FIELD(slots);
    FIELD(events);
}
REFLECT(SkeletonData::Bone) {
    FIELD(name);
    FIELD(parent);
    FIELD(position);
    FIELD(turn);
    FIELD(scale);
}
REFLECT(SkeletonData::Slot) {
    FIELD(name);
    FIELD(bone);
    FIELD(sprite);
    FIELD(color);
    FIELD(order);
}
REFLECT(SkeletonData) {
    FIELD(bones);
    FIELD(slots);
    FIELD(animations);
}
REFLECT(Skeleton) {
    FIELD(data);
    FIELD(timeScale);
    FIELD(realTime);
    FIELD(startAnimation);
    OPERATION(Play);
    OPERATION(Clear);
    OPERATION(ClearAll);
}

static std::shared_ptr<Resource> ReadSkeleton(const std::string& bytes, const std::string& path) {
    auto data = std::static_pointer_cast<SkeletonData>(ReadResource<SkeletonData>(bytes, path));
    if (!data) return nullptr;
    for (auto& [name, animation] : data->animations) {
        auto sort = [&](auto& keys) {
            std::ranges::stable_sort(keys, {}, [](auto& key) { return key.time; });
            if (!keys.empty()) animation.duration = std::max(animation.duration, keys.back().time);
        };
        std::erase_if(animation.bones, [](auto& bone) { return bone.second.empty(); });
        std::erase_if(animation.slots, [](auto& slot) { return slot.second.empty(); });
        for (auto& [bone, keys] : animation.bones) sort(keys);
        for (auto& [slot, keys] : animation.slots) sort(keys);
        sort(animation.events);
    }
    return data;
}
static const ResourceLoader<SkeletonData> SKELETON_LOADER(".json", &ReadSkeleton);
