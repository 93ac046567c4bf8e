#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "engine/ui/Pointer.h"
#include "game/playerdata/CurrencyType.h"

class AnimatedElement;
class Image;
class Text;

// The counter of one currency. It comes up for a while when the balance changes; in the village it stays.
// Tapped, it has the hero say what it counts.
class CurrencyPanel : public Component, public PointerClick {
public:
    CurrencyType type = CurrencyType::None;
    Ref<Text> currencyTotal, currencyTitle;
    std::string titleLocalizationID;  // empty: no title
    Ref<AnimatedElement> uiElement;

    void UpdateCurrencyTitle();

    void OnStart() override;
    void OnPointerClick(const PointerEvent&) override;

private:
    void OnValueChanged(int balance);

    Subscription waitToHide;
};

// The group of counters. It makes way for every further row of hearts.
class CurrencyWrapper : public Component {
public:
    Ref<SceneObject> parentTransform;

    void SetMaxHealth(int health);

    void OnStart() override;

private:
    Vector3 localPosition;
};

// Colours the glow behind a counter by how much the player has.
class CurrencyGlowColourization : public Component {
public:
    struct ColourPair {
        int MinAmount = 0;
        ::Color Color;
    };

    CurrencyType Type = CurrencyType::None;
    Ref<Image> TargetGlow;
    float SaturationMult = 1;
    std::vector<ColourPair> Colors;

    void SetColor(int amount);

    void OnStart() override;
};
