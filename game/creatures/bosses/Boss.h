#pragma once

#include <string>

#include "engine/core/Component.h"
#include "game/creatures/bosses/Hazards.h"

class Skeleton;

// A boss with a figure on bones. What concerns the figure is left out without one, and what concerns the hero
// while there is none.
class Boss : public Component {
public:
    explicit Boss(std::string nameInLog = "Boss", std::string deathSource = "");

    const std::string deathSource;
    Ref<Skeleton> skeletonAnimation;

    virtual void SetAnimation(int track, std::string name, bool loop);  // one that it lacks empties the track
    void StopAnimationTrack(int track);

    // Who draws cannot dodge: while a pencil is out, no boss and no creature begins an attack on the hero.
    // One under way still ends, and one that hurts again and again holds off.
    static bool LetsHeroDraw();

protected:
    void Face(Vector3 target);  // a figure is drawn facing its boss's right
    void FaceHero();
    Vector3 WayToHero() const;  // of length 1, or zero

    Hazards::Blow Blow(int damage, DamageSource source) const { return {damage, source, deathSource}; }

private:
    const std::string nameInLog;
};
