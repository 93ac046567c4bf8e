#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Ease.h"
#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "engine/core/Stream.h"
#include "engine/data/Resource.h"

class Material;
class Sprite;

// Bones, slots and named animations from a file ".json"; Skeleton.cpp's head shows one.
class SkeletonData : public Resource {
public:
    // What an animation does to one bone, relative to the bone's place at rest.
    struct Key {
        float time = 0;
        Ease ease = Ease::Linear;  // towards the next key
        Vector3 move, turn;
        Vector3 scale{1, 1, 1};
    };
    struct SlotKey {
        float time = 0;
        Color color = Color::White;
    };
    struct PictureKey {
        float time = 0;
        std::string picture;  // one of the pictures, or the name of a slot for that one's own; empty: none
    };
    struct Signal {
        float time = 0;
        std::string name;
    };
    struct Animation {
        float duration = 0;  // at least up to the last key
        std::map<std::string, std::vector<Key>> bones;
        std::map<std::string, std::vector<SlotKey>> slots;
        std::map<std::string, std::vector<PictureKey>> pictures;  // by slot
        std::vector<Signal> events;
    };
    struct Bone {
        std::string name, parent;
        Vector3 position, turn;
        Vector3 scale{1, 1, 1};
    };
    struct Slot {
        std::string name, bone;
        std::shared_ptr<Sprite> sprite;
        Color color = Color::White;
        int order = 0;  // within the figure
    };
    using Pictures = std::map<std::string, std::shared_ptr<Sprite>>;

    std::vector<Bone> bones;  // parents first
    std::vector<Slot> slots;
    Pictures pictures;                      // for animations to put into slots
    std::map<std::string, Pictures> skins;  // what each shows in place of pictures and of slots' own sprites
    std::map<std::string, Animation> animations;
};

// Moves the bones below its object: scene objects, found by name or made from the data. Several animations
// play at once, each on a track of its own; of two that move the same bone, the higher one wins. The sprites
// of its slots and all else below it are sorted among other things as one.
class Skeleton : public Component {
public:
    struct TrackEvent;
    struct Track {
        int number = 0;
        std::string animation;
        bool loop = false;
        bool complete = false;  // played to its end at least once
        float time = 0;         // within the animation

    private:
        friend class Skeleton;
        void Advance(float seconds, std::vector<TrackEvent>& passed);
        const SkeletonData::Animation* keys = nullptr;
        int playedInFrame = 0;
        bool begun = false;
    };
    struct TrackEvent {
        Track track;
        std::string event;
    };

    float timeScale = 1;
    bool realTime = false;       // goes on while the game's time stands still
    std::string startAnimation;  // loops on track 0 from the beginning

    std::shared_ptr<SkeletonData> Data() const { return data; }
    void SetData(std::shared_ptr<SkeletonData> data);

    bool Has(const std::string& animation) const;
    // From its beginning, in place of what the track played; false, and nothing changes, when there is none.
    bool Play(int track, const std::string& animation, bool loop = false);
    void Clear(int track);  // its bones are at rest again at once
    void ClearAll();
    const std::vector<Track>& Tracks() const { return tracks; }  // those that have an animation, by number
    const Track* FindTrack(int number) const;
    std::string CurrentAnimation() const;  // of the lowest track; empty when nothing plays

    Stream<TrackEvent> Events() const { return events; }
    Stream<Track> Completed() const { return completed; }  // at the end, and after every loop

    Ref<SceneObject> FindBone(std::string_view name) const;  // also the place to attach things to

    const std::string& Skin() const { return skin; }  // empty: the plain one
    bool SetSkin(const std::string& skin);            // false, and nothing changes, when there is none
    Color GetColor() const { return color; }
    void SetColor(Color color);  // of the whole figure, times those of its slots
    std::shared_ptr<Material> GetMaterial() const { return material; }
    void SetMaterial(std::shared_ptr<Material> material);  // of all slots; none: the plain one
    bool IsMirrored() const { return mirrored; }
    void SetMirrored(bool mirrored);  // left for right: its bones and slots, not its object
    void SetSlotColor(std::string_view slot, Color color);  // times the animation's own

    void OnCreate() override;
    void OnEnable() override;

private:
    template <class>
    friend class TypeBuilder;
    friend struct RunningSkeletons;
    template <class Key>
    struct Channel;
    struct Joint;
    struct Painted;

    void Build();
    void AddJoint(const std::string& name);
    void AddSlot(const SkeletonData::Slot& slot);
    void TakeApart();
    void Advance(float seconds);
    void Bind();
    void Pose();
    void PoseWhatIsAnimated();
    void PoseJoint(Joint& joint);
    void PoseSlot(Painted& one);
    std::shared_ptr<Sprite> FindPicture(const std::string& name) const;

    std::shared_ptr<SkeletonData> data;
    std::string skin;
    Color color = Color::White;
    std::shared_ptr<Material> material;
    bool mirrored = false;
    std::vector<SkeletonData::Bone> rest;  // kept for copies, whose bones arrive in the midst of a movement
    std::vector<Track> tracks;
    bool bound = false;  // the joints and slots know their keys in these tracks
    std::vector<std::shared_ptr<Joint>> joints;
    std::vector<std::shared_ptr<Painted>> painted;
    std::vector<Joint*> animatedJoints;   // those that the tracks have keys for, or that the mirror flips
    std::vector<Painted*> animatedSlots;  // those that the tracks have keys for
    Subject<TrackEvent> events;
    Subject<Track> completed;
};
