#pragma once

#include <string>

#include "engine/animation/Tween.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Listed.h"

class SpeechBubble;

// Gives a thing a speech bubble, in which it says what it wants when the hero lingers near it. Of several
// that are near, only the nearest speaks, and it lets others finish their talk first.
class Speaker : public Component, public Listed<Speaker> {
public:
    std::string hint;  // a term; empty: it wants nothing
    float height = 12;
    float hovers = 0;  // so high above its place, and below that nothing is seen of it
    float range = 22;
    float patience = 1.5f;  // seconds that the hero stands there first

    static Ref<Speaker> Of(SceneObject& figure);  // the hero's or a creature's, above its head
    static bool SomebodyTalks();                  // is heard, and not only gives a hint
    // The hero is as near to that place as any way leads: what may bar the way says so, or else he does.
    static void TellWhatBars(Vector3 place);

    // At least until it is read. The same words once more are seen to be meant.
    void Say(const std::string& term, float seconds);
    static float SecondsToRead(const std::string& term);
    void Remind();  // the hint, at once
    void Hush();
    void Withdraw(const std::string& term);  // which is no longer true
    bool HasToWait() const;  // it is unseen, or somebody else talks and the hero has not come up to this one
    bool IsSeen() const;     // and so heard
    Vector3 Chest() const { return transform.Position() + Vector3::Up * (height / 2); }
    void JoinHero();  // turns up beside him, and not in a wall

    void OnFrame() override;
    void OnDisable() override { Hush(); }

private:
    void Speak(const std::string& term, float seconds);
    void Nod();
    float DistanceToHero() const;
    bool HeroLingers();
    bool IsAnotherAdvising() const;

    static inline Ref<Speaker> nearest, talker;
    static inline Ref<Speaker> adviser;  // the last to give a hint: one at a time is enough
    Ref<SpeechBubble> bubble;            // made with the first words
    std::string saying;
    bool isHint = false;  // what it says
    float end = 0;        // game time
    float lingered = 0;
    Tween nod;
};
