#pragma once

#include <memory>
#include <vector>

#include "engine/ui/Pointer.h"
#include "game/gameplay_ui/hud/HideableUI.h"

class Animator;
class Image;
class LayoutGroup;
class Template;

// Ten points of the hero's health. Tapped, it has him say what it is.
class Heart : public Component, public PointerClick {
public:
    static constexpr const char* regenClip = "HealthBarRegen";
    static constexpr const char* damagedClip = "HealthBarDamaged";

    Ref<Image> heartFill;

    void Fill(float amount);  // 0 to 1

    void OnCreate() override;
    void OnStart() override;
    void OnPointerClick(const PointerEvent&) override;

private:
    Ref<Animator> animator;
};

// The hero's health as a row of hearts.
class HeartBar : public HideableUI {
public:
    std::shared_ptr<Template> heartTemplate;
    Ref<LayoutGroup> layout;

    void SetMaxHealth(int health);  // hearts are only ever added
    void SetHealth(int health);

    void OnStart() override;

private:
    std::vector<Ref<Heart>> hearts;
};
