#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"

// Markers that decide once, when their object is created, whether it stays.
class DisableComponent : public Component {
public:
    bool destroy = true;  // else it is only switched off
    bool disableCondition = false;

    void OnCreate() override;

protected:
    virtual bool Stays() const { return !disableCondition; }
};

// There until the player has come further than this. Level and stage each count by themselves; 0 is no bound.
class DisableByFurthestStage : public DisableComponent {
public:
    int minLevel = 0, minStage = 0;

    static bool MeetsMinStage(int level, int stage);  // false also while the player's progress is not known
    static bool GetFurthestStage(int& level, int& stage);

protected:
    bool Stays() const override { return MeetsMinStage(minLevel, minStage); }
};

// Meant for the game's makers: no player sees it.
class NonFinal : public DisableComponent {
protected:
    bool Stays() const override { return false; }
};

// There only on the platforms that it lists.
class PlatformSpecific : public DisableComponent {
public:
    CLASS_ENUM(AppPlatfom, Linux = 73728, Windows = 132, Android = 2048, IOS = 256, Mac = 3)

    std::vector<AppPlatfom> platforms;

    PlatformSpecific() { destroy = false; }

protected:
    bool Stays() const override;
};
