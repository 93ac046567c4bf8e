#pragma once

#include <memory>
#include <string>

#include "engine/core/Component.h"
#include "game/playerdata/CurrencyType.h"

class Button;
class Choice;
class Image;
class Loadout;
class Sprite;
class Text;

ENUM(LoadoutSlotLockedType, None, Premium, Story)

// What kind of slot a bar has at one place, and what it costs to open.
struct LoadoutElement {
    LoadoutSlotLockedType lockedType = LoadoutSlotLockedType::None;
    int cost = 0;
    CurrencyType currencyType = CurrencyType::None;  // none: it cannot be bought
};

// The price tag of a locked slot.
class CurrencyGroup : public Component {
public:
    std::shared_ptr<Sprite> inkSprite, gemSprite, lockedSprite;
    Ref<Text> text;
    Ref<Image> icon;

    void SetCurrencyElement(const LoadoutElement* element);  // none: no tag

private:
    void Show(std::shared_ptr<Sprite> sprite, const std::string& words);
};

// A place for one pencil or tool.
class LoadoutSlot : public Component {
public:
    Ref<Button> button;
    Ref<Image> icon, selectedBackground, recommendedIcon;
    Ref<Image> outline, outlineIcon;  // in place of the icon, with usesOutline
    Ref<SceneObject> enhancementSlot;
    Ref<Image> enhancementIcon;
    Ref<Text> text;
    Ref<CurrencyGroup> currencyGroup;
    std::shared_ptr<Sprite> defaultSprite, premiumSprite, storySprite;
    float noItemScale = 0.5f, itemScale = 1;
    bool usesOutline = false;
    Property<bool> selected;

    void SetParent(Ref<Loadout> bar);
    void SetLoadoutElement(const LoadoutElement& element);
    void SetItem(Ref<Choice> choice);  // the one before is taken out
    void Refresh();
    void Select(bool wanted);
    bool CanSelect() const { return loadoutElement.lockedType == LoadoutSlotLockedType::None; }

    void OnCreate() override { Select(false); }

private:
    std::shared_ptr<Sprite> OwnSprite() const;
    void SetName(const std::string& name);
    void ShowEnhancement();

    LoadoutElement loadoutElement;
    Ref<Choice> item;
};
