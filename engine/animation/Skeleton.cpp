/*
 * Poses a figure of bones and sprites from keyed animations. Loading merges a file with its base
 * and sorts the keys; Build then finds or makes the bones and sprites. In every frame the loop
 * advances the tracks of active skeletons, poses what they move and only then publishes the events
 * that were passed. Bind caches pointers to keys and indexes of tracks, so code that changes the
 * tracks, the skin or the built parts has to clear "bound", which makes the next Pose look them up
 * again.
 */
#include "engine/animation/Skeleton.h"

#include <algorithm>
#include <optional>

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
//     "pictures": { "Blink": "Pictures/Blink" },
//     "skins": { "Corrupted": { "Face": "Pictures/DarkFace", "Blink": "Pictures/DarkBlink" } },
//     "animations": {
//       "Nod": {
//         "duration": 1,
//         "bones": {
//           "Head": [ {}, { "time": 0.5, "turn": [0, 0, 20], "ease": "InOutSine" }, { "time": 1 } ]
//         },
//         "slots": { "Face": [ { "color": "#ffffff" }, { "time": 1, "color": "#ff8080" } ] },
//         "pictures": {
//           "Face": [ { "time": 0.4, "picture": "Blink" }, { "time": 0.6, "picture": "Face" } ]
//         },
//         "events": [ { "time": 0.5, "name": "Deepest" } ]
//       }
//     }
//   }
//
// With "base": "Creatures/Skeleton" it has all that that file has, and says only what differs: a bone or a
// slot replaces the one of its name, and an animation the keys of those bones and slots that it names.

// What a track's animation holds for one bone or slot.
template <class Key>
struct Skeleton::Channel {
    // Points into the skeleton's data; null when the track has no keys for this bone or slot.
    const std::vector<Key>* keys = nullptr;
    // An index, not the track's number: it shifts when a track is inserted or erased before it,
    // which is why both clear "bound".
    size_t track = 0;  // its place in the list

    explicit operator bool() const { return keys; }
};

// A bone with its place at rest. Each pose is worked out from that place and not from the last
// pose, so nothing adds up over time.
struct Skeleton::Joint {
    std::string name;
    Ref<SceneObject> object;
    Vector3 position, scale;  // at rest
    Quaternion turn;
    bool moved = false;  // away from rest, by an animation or a mirror
    bool flips = false;  // by the mirror, with all below it
    Channel<SkeletonData::Key> movement;

    void Place(const SkeletonData::Key* key, bool mirrored) {
        moved = key || mirrored;
        // Mirrors across the parent's x = 0: a position of (2, 1, 0) becomes (-2, 1, 0). The
        // rotation's y and z change sign along with the scale's x, as only both together give a
        // true mirror image.
        Vector3 side{mirrored ? -1.0f : 1.0f, 1, 1};
        Quaternion turned = key ? turn * Quaternion::Euler(key->turn) : turn;
        Transform& place = object->transform;
        place.SetLocalPosition((key ? position + key->move : position) * side);
        place.SetLocalRotation({turned.x, turned.y * side.x, turned.z * side.x, turned.w});
        place.SetLocalScale((key ? scale * key->scale : scale) * side);
    }
};

struct Skeleton::Painted {
    const SkeletonData::Slot* slot;
    Ref<SpriteRenderer> renderer;
    Color tint = Color::White;
    Channel<SkeletonData::SlotKey> coloring;
    std::vector<Channel<SkeletonData::PictureKey>> pictures;  // a higher one wins only from its first key on
    const std::string* picture = nullptr;                     // the latest that was looked up, and its sprite
    std::shared_ptr<Sprite> sprite;
};

struct RunningSkeletons {
    std::vector<Ref<Skeleton>> all;

    RunningSkeletons() {
        Loop::Get().At(Phase::Skeletons, [this] { Advance(); });
    }
    void Advance() {
        // By index and with the size read anew, because listeners called during an advance may
        // enable other skeletons and make the list grow. Empty entries are erased only after the
        // loop for the same reason.
        for (size_t i = 0; i < all.size(); i++)
            if (auto skeleton = all[i]; skeleton && skeleton->IsActiveAndEnabled())
                skeleton->Advance((skeleton->realTime ? Time::RealDelta() : Time::Delta()) *
                                  skeleton->timeScale);
        std::erase_if(all, [](auto& skeleton) { return !skeleton; });
    }
};

namespace {
constexpr const char* COMPLETION = "";  // stands for an animation's end among the events that it passes

SkeletonData::Key Between(const SkeletonData::Key& a, const SkeletonData::Key& b, float share) {
    // The earlier key's ease shapes the whole way to the later one. The result's time stays 0, as
    // Place does not read it.
    share = Eased(a.ease, share);
    auto mix = [share](Vector3 from, Vector3 to) { return from + (to - from) * share; };
    return {0, a.ease, mix(a.move, b.move), mix(a.turn, b.turn), mix(a.scale, b.scale)};
}
SkeletonData::SlotKey Between(const SkeletonData::SlotKey& a, const SkeletonData::SlotKey& b, float share) {
    return {0, Lerp(a.color, b.color, share)};
}

template <class Key>
Key At(const std::vector<Key>& keys, float time) {
    // Needs at least one key, sorted by time. Outside the keys the first or the last one holds. In
    // between, a.time <= time < b.time, so the division below is never by zero, even when keys
    // share a time. Keys at 0 and 0.5 give a share of 0.4 at time 0.2.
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
    // The list stays sorted by number, since Bind takes a later place in it for a higher priority.
    auto place = std::ranges::lower_bound(tracks, number, {}, &Track::number);
    if (place == tracks.end() || place->number != number) place = tracks.insert(place, Track());
    *place = {};
    place->number = number;
    place->animation = animation;
    // Stays valid when other tracks come and go, as a map does not move its entries; SetData
    // clears the tracks before it lets go of the data.
    place->keys = &data->animations.at(animation);
    place->loop = loop;
    place->playedInFrame = Time::Frame();
    // Nothing is posed here. The next Advance finds the skeleton unbound and poses all of it, even
    // in the frame where the new track does not move on yet.
    bound = false;
    return true;
}

void Skeleton::Clear(int number) {
    std::erase_if(tracks, [number](auto& track) { return track.number == number; });
    bound = false;
    Pose();
}

void Skeleton::ClearAll() {
    tracks.clear();
    bound = false;
    Pose();
}

void Skeleton::OnCreate() {
    Build();  // before anybody asks for a bone
    if (!startAnimation.empty()) Play(0, startAnimation, true);
}

void Skeleton::SetData(std::shared_ptr<SkeletonData> newData) {
    // Comes first, as tracks and slots hold pointers into the old data.
    TakeApart();
    // Places at rest belong to the data they were taken with; setting the same data again keeps
    // them.
    if (data != newData) rest.clear();
    data = std::move(newData);
    if (object.IsActive()) Build();
}

void Skeleton::TakeApart() {
    tracks.clear();
    // The lists of animated joints and slots still point to what is released below. Being unbound
    // sends the next Advance through Pose, which fills both anew before they are used.
    bound = false;
    for (auto& joint : std::exchange(joints, {}))
        if (joint->object && joint->moved) joint->Place(nullptr, false);
    // Bones stay in the scene and only return to rest, but the sprites' objects go: AddSlot would
    // take over a child that has the slot's name.
    for (auto& one : std::exchange(painted, {}))
        if (one->renderer) one->renderer->object.DestroyNow();
}

void Skeleton::OnEnable() {
    Build();  // with data that came while it was inactive
    auto& running = Loop::Get().Part<RunningSkeletons>().all;
    // A second entry would advance the skeleton twice in a frame. Disabling does not remove it;
    // the loop passes over it until it is enabled again.
    if (!std::ranges::count(running, Ref<Skeleton>(this))) running.push_back(this);
}

static Ref<SceneObject> FindBelow(const SceneObject& object, std::string_view name) {
    // Depth first: all that is below one child is searched before the next child, and the first
    // match wins when names repeat.
    for (auto& child : object.Children()) {
        if (child->name == name) return child;
        if (auto found = FindBelow(*child, name)) return found;
    }
    return {};
}

Ref<SceneObject> Skeleton::FindBone(std::string_view name) const { return FindBelow(object, name); }

void Skeleton::Build() {
    // Does nothing when built already, so that OnCreate, OnEnable and SetData can each call it.
    if (!data || !joints.empty() || !painted.empty()) return;
    for (auto& bone : data->bones) {
        if (FindBone(bone.name)) continue;
        // A parent is found only if it exists by now, so the data has to list parents first. A
        // bone with an unknown parent goes directly below the object.
        auto parent = bone.parent.empty() ? Ref<SceneObject>(&object) : FindBone(bone.parent);
        auto made = SceneObject::Create(bone.name, parent ? parent : &object);
        made->transform.SetLocalPosition(bone.position);
        made->transform.SetLocalRotation(Quaternion::Euler(bone.turn));
        made->transform.SetLocalScale(bone.scale);
    }
    for (auto& bone : data->bones) AddJoint(bone.name);
    // Animations may move bones that "bones" does not list. AddJoint passes over names that the
    // object lacks and those that have a joint already.
    for (auto& [name, animation] : data->animations)
        for (auto& [bone, keys] : animation.bones) AddJoint(bone);
    for (auto& slot : data->slots) AddSlot(slot);
    if (!painted.empty()) object.GetOrAddComponent<SortingGroup>();
    bound = false;
    Pose();
}

void Skeleton::AddJoint(const std::string& name) {
    auto bone = FindBone(name);
    if (!bone || std::ranges::any_of(joints, [&](auto& joint) { return joint->name == name; })) return;
    Transform& place = bone->transform;
    Joint joint{name, bone, place.LocalPosition(), place.LocalScale(), place.LocalRotation()};
    // A place known from before wins over the present one, which may be in the midst of a
    // movement. Such a joint starts as moved, so that Pose brings it back to rest even if no track
    // has keys for it.
    if (auto known = std::ranges::find(rest, name, &SkeletonData::Bone::name); known != rest.end())
        joint = {name, bone, known->position, known->scale, Quaternion::Euler(known->turn), true};
    else
        rest.push_back({name, {}, joint.position, joint.turn.EulerAngles(), joint.scale});
    joints.push_back(std::make_shared<Joint>(joint));
}

// A copy of a skeleton has the sprites already.
void Skeleton::AddSlot(const SkeletonData::Slot& slot) {
    // A slot whose bone is not named or not found hangs on the object itself.
    auto bone = slot.bone.empty() ? nullptr : FindBone(slot.bone);
    if (!bone) bone = &object;
    Ref<SpriteRenderer> renderer;
    for (auto& child : bone->Children())
        if (child->name == slot.name && !renderer) renderer = child->GetComponent<SpriteRenderer>();
    if (!renderer) renderer = SceneObject::Create(slot.name, bone)->AddComponent<SpriteRenderer>();
    renderer->object.layer = object.layer;
    renderer->order = slot.order;
    // Keeps a pointer into the data's slots, which holds because TakeApart drops these before the
    // data changes.
    painted.push_back(std::make_shared<Painted>(Painted{&slot, renderer}));
}

bool Skeleton::SetSkin(const std::string& newSkin) {
    if (!newSkin.empty() && !(data && data->skins.contains(newSkin))) return false;
    skin = newSkin;
    // Binding also forgets the picture each slot looked up last. Without that, a slot whose
    // picture keeps its name would go on showing the old skin's sprite.
    bound = false;
    Pose();
    return true;
}

void Skeleton::SetColor(Color newColor) {
    color = newColor;
    Pose();
}

void Skeleton::SetMaterial(std::shared_ptr<Material> newMaterial) {
    material = std::move(newMaterial);
    Pose();
}

void Skeleton::SetMirrored(bool newMirrored) {
    if (mirrored == newMirrored) return;
    mirrored = newMirrored;
    Pose();
}

void Skeleton::SetSlotColor(std::string_view slot, Color tint) {
    for (auto& one : painted)
        if (one->slot->name == slot) one->tint = tint;
    Pose();
}

void Skeleton::Track::Advance(float seconds, std::vector<TrackEvent>& passed) {
    constexpr float BEFORE_THE_BEGINNING = -1;   // an event at 0 happens, too
    if (playedInFrame == Time::Frame()) return;  // its first picture is its beginning
    if (complete && !loop) return;
    float from = begun ? time : BEFORE_THE_BEGINNING, to = time + seconds;
    begun = true;
    auto pass = [&](float after, float until) {
        for (auto& event : keys->events)
            if (event.time > after && event.time <= until) passed.push_back({*this, event.name});
    };
    // One long step may finish several rounds. With duration 1, time 0.9 and a step of 0.3, a loop
    // passes the events up to 1, completes, and goes on with those up to 0.2. The small tolerance
    // lets sums that fall just short of the end count as over.
    while (to >= keys->duration - 1e-4f) {
        pass(from, keys->duration);
        complete = true;
        // Set before the push, which copies the track: listeners to the completion see it at its
        // end.
        time = keys->duration;
        passed.push_back({*this, COMPLETION});
        if (!loop) return;
        from = BEFORE_THE_BEGINNING;
        to -= keys->duration;
        // Without a duration "to" would never shrink and this loop would not end.
        if (keys->duration <= 0) break;
    }
    // The tolerance above can leave "to" slightly below 0.
    time = std::max(to, 0.0f);
    pass(from, time);
}

void Skeleton::Advance(float seconds) {
    std::vector<TrackEvent> passed;
    for (auto& track : tracks) track.Advance(seconds, passed);
    // Once bound, time alone changes only the joints and slots in the animated lists; the setters
    // pose everything themselves.
    if (bound)
        PoseWhatIsAnimated();
    else
        Pose();
    // Published from copies after all tracks have advanced and the pose is set, as listeners may
    // call Play or Clear and so change the tracks.
    for (auto& one : passed) {
        if (one.event == COMPLETION)
            completed.Publish(one.track);
        else
            events.Publish(one);
    }
}

// Names are looked up when the tracks or the skin have changed, not in every frame.
void Skeleton::Bind() {
    auto channelOf = [this]<class Key>(std::map<std::string, std::vector<Key>> SkeletonData::Animation::*list,
                                       const std::string& name, size_t track) {
        auto& byName = tracks[track].keys->*list;
        auto found = byName.find(name);
        return Channel<Key>{found == byName.end() ? nullptr : &found->second, track};
    };
    for (auto& joint : joints) {
        joint->movement = {};
        // From the highest track down to the first that has keys. That track gives the bone's
        // whole movement; tracks are not blended.
        for (size_t track = tracks.size(); track-- > 0 && !joint->movement;)
            joint->movement = channelOf(&SkeletonData::Animation::bones, joint->name, track);
    }
    animatedSlots.clear();
    for (auto& one : painted) {
        one->coloring = {};
        one->pictures.clear();
        one->picture = nullptr;
        // Upwards, so that the highest track with colors is the one that stays. Picture channels
        // are all kept: if the higher track's first key is at 0.4, the lower one's picture still
        // shows at 0.2.
        for (size_t track = 0; track < tracks.size(); track++) {
            if (auto colors = channelOf(&SkeletonData::Animation::slots, one->slot->name, track))
                one->coloring = colors;
            if (auto pictures = channelOf(&SkeletonData::Animation::pictures, one->slot->name, track))
                one->pictures.push_back(pictures);
        }
        if (one->coloring || !one->pictures.empty()) animatedSlots.push_back(one.get());
    }
    bound = true;
}

void Skeleton::Pose() {
    if (!bound) Bind();
    animatedJoints.clear();
    for (auto& joint : joints) {
        if (!joint->object) continue;
        // Only the topmost bones flip. Those below follow through their parent, and flipping them
        // too would undo it.
        joint->flips = mirrored && joint->object->Parent().Get() == &object;
        // A bone that has just lost its keys or its mirror is still marked as moved and is placed
        // once more, at rest. Place then clears the mark, so it drops out of the list below.
        if (joint->movement || joint->flips || joint->moved) PoseJoint(*joint);
        if (joint->moved) animatedJoints.push_back(joint.get());
    }
    for (auto& one : painted)
        if (one->renderer) PoseSlot(*one);
}

// Most bones and slots have no keys, and in a crowd even a look at them counts.
void Skeleton::PoseWhatIsAnimated() {
    std::erase_if(animatedJoints, [](Joint* joint) { return !joint->object; });
    for (Joint* joint : animatedJoints) PoseJoint(*joint);
    for (Painted* one : animatedSlots)
        if (one->renderer) PoseSlot(*one);
}

void Skeleton::PoseJoint(Joint& joint) {
    std::optional<SkeletonData::Key> key;
    if (auto [keys, track] = joint.movement; keys) key = At(*keys, tracks[track].time);
    joint.Place(key ? &*key : nullptr, joint.flips);
}

void Skeleton::PoseSlot(Painted& one) {
    // Without any key reached so far, the slot's own name is the picture.
    const std::string* picture = &one.slot->name;
    // Later matches replace earlier ones, so the latest key reached on the highest track that has
    // reached one decides.
    for (auto [keys, track] : one.pictures)
        for (auto& key : *keys)
            if (key.time <= tracks[track].time) picture = &key.picture;
    // Compares addresses and not texts: while the same key holds, the sprite is kept and nothing
    // is looked up.
    if (picture != one.picture) one.sprite = FindPicture(*picture);
    one.picture = picture;
    Color animated = one.slot->color;
    if (auto [keys, track] = one.coloring; keys) animated = At(*keys, tracks[track].time).color;

    SpriteRenderer& renderer = *one.renderer;
    renderer.sprite = one.sprite;
    renderer.color = animated * one.tint * color;
    renderer.material = material;
    // Slots on bones are mirrored by their bone's scale; one directly on the object has no flipped
    // bone above it.
    renderer.flipX = mirrored && renderer.object.Parent().Get() == &object;
}

std::shared_ptr<Sprite> Skeleton::FindPicture(const std::string& name) const {
    // The skin comes first, then the pictures, then the sprite of the slot with this name. In the
    // example above, "Blink" gives DarkBlink with the skin "Corrupted" and otherwise Blink. An
    // unknown name gives no sprite.
    if (auto worn = data->skins.find(skin); worn != data->skins.end())
        if (auto found = worn->second.find(name); found != worn->second.end()) return found->second;
    if (auto found = data->pictures.find(name); found != data->pictures.end()) return found->second;
    auto slot = std::ranges::find(data->slots, name, &SkeletonData::Slot::name);
    return slot == data->slots.end() ? nullptr : slot->sprite;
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
REFLECT(SkeletonData::PictureKey) {
    FIELD(time);
    FIELD(picture);
}
REFLECT(SkeletonData::Signal) {
    FIELD(time);
    FIELD(name);
}
REFLECT(SkeletonData::Animation) {
    FIELD(duration);
    FIELD(bones);
    FIELD(slots);
    FIELD(pictures);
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
    FIELD(pictures);
    FIELD(skins);
    FIELD(animations);
}
REFLECT(Skeleton) {
    FIELD(data);
    FIELD(timeScale);
    FIELD(realTime);
    FIELD(startAnimation);
    FIELD(skin);
    FIELD(color);
    FIELD(material);
    FIELD(mirrored);
    FIELD(rest);
    OPERATION(SetSkin);
    OPERATION(SetColor);
    OPERATION(SetMirrored);
    OPERATION(Play);
    OPERATION(Clear);
    OPERATION(ClearAll);
    OPERATION(CurrentAnimation);
}

// Only reading deals with the base: ReadSkeleton copies what is inherited, so the rest of the code
// finds a complete skeleton.
struct SkeletonFile : SkeletonData {
    std::shared_ptr<SkeletonData> base;
};

REFLECT(SkeletonFile) {
    BASE(SkeletonData);
    FIELD(base);
}

// The inherited ones first, each replaced by the own one of its name.
template <class Named>
static void InheritByName(std::vector<Named>& own, std::vector<Named> all) {
    // Body and Head in the base with an own Head and Hat give Body, the own Head, Hat. As
    // inherited bones come first, an own bone can have one of them as its parent.
    for (Named& one : own) {
        auto inherited = std::ranges::find(all, one.name, &Named::name);
        if (inherited == all.end())
            all.push_back(std::move(one));
        else
            *inherited = std::move(one);
    }
    own = std::move(all);
}

static void Inherit(SkeletonData& data, const SkeletonData& base) {
    // Inserting into a map leaves existing names alone, so the own entry wins as a whole: an own
    // skin hides all pictures of the base's skin of that name.
    auto fillUp = [](auto& own, const auto& inherited) { own.insert(inherited.begin(), inherited.end()); };
    InheritByName(data.bones, base.bones);
    InheritByName(data.slots, base.slots);
    fillUp(data.pictures, base.pictures);
    fillUp(data.skins, base.skins);
    for (auto& [name, inherited] : base.animations) {
        // Makes an empty animation when the file has none of this name, which then takes
        // everything from the base.
        SkeletonData::Animation& own = data.animations[name];
        // A duration of 0 counts as not given.
        if (own.duration == 0) own.duration = inherited.duration;
        if (own.events.empty()) own.events = inherited.events;
        fillUp(own.bones, inherited.bones);
        fillUp(own.slots, inherited.slots);
        fillUp(own.pictures, inherited.pictures);
    }
}

static std::shared_ptr<Resource> ReadSkeleton(const std::string& bytes, const std::string& path) {
    auto data = std::static_pointer_cast<SkeletonFile>(ReadResource<SkeletonFile>(bytes, path));
    if (!data) return nullptr;
    if (data->base) Inherit(*data, *data->base);
    for (auto& [name, animation] : data->animations) {
        auto sort = [&](auto& keys) {
            // Stable, so that keys of the same time stay in the file's order and the later one
            // holds from that time on.
            std::ranges::stable_sort(keys, {}, [](auto& key) { return key.time; });
            // A duration of 1 with a last key or event at 1.5 becomes 1.5, so that playing reaches
            // it.
            if (!keys.empty()) animation.duration = std::max(animation.duration, keys.back().time);
        };
        // Done after inheriting: an empty list keeps the base's keys for that bone out and then
        // vanishes, which leaves the bone without movement. At also relies on there being no empty
        // lists.
        std::erase_if(animation.bones, [](auto& bone) { return bone.second.empty(); });
        std::erase_if(animation.slots, [](auto& slot) { return slot.second.empty(); });
        for (auto& [bone, keys] : animation.bones) sort(keys);
        for (auto& [slot, keys] : animation.slots) sort(keys);
        for (auto& [slot, keys] : animation.pictures) sort(keys);
        sort(animation.events);
    }
    return data;
}
static const ResourceLoader<SkeletonData> SKELETON_LOADER(".json", &ReadSkeleton);
