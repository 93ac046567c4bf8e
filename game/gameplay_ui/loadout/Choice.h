#pragma once

#include <memory>
#include <string>

#include "engine/core/Component.h"
#include "game/foundation/DrawingTypes.h"

class Button;
class ChoicePanel;
class DrawingData;
class EnhancementData;
class Image;
class LoadoutSlot;
class Sprite;
class Text;

// Something that the player can put into a slot. A tap selects it, or takes it out of its slot.
class Choice : public Component {
public:
    Ref<Button> button;
    Ref<Image> icon, background, outline;
    Ref<Text> text;
    Ref<SceneObject> equippedCancel;
    Ref<Image> detailsIcon;  // shows one of these two
    std::shared_ptr<Sprite> recommendedSprite, equippedSprite;
    Property<bool> recommended, equipped, selected;
    Ref<LoadoutSlot> loadoutSlot;

    void SetParent(Ref<ChoicePanel> panel);
    void OnClick();
    void Select(bool wanted);
    bool CanSelect() const { return !equipped.Get(); }
    void UnEquip() { equipped = false; }

    // What its slot shows.
    std::shared_ptr<Sprite> GetSprite() const;
    std::shared_ptr<Sprite> GetOutlineSprite() const;
    std::shared_ptr<Sprite> GetRecommended() const { return recommended.Get() ? recommendedSprite : nullptr; }
    virtual std::shared_ptr<EnhancementData> GetEnhancement() const { return nullptr; }
    std::string GetName() const;

    virtual void Recommend(const std::string& name) = 0;  // the name of a kind of pencil or tool
    virtual void SaveToPlayer() = 0;

    void OnStart() override;

protected:
    LoadoutState StateToSave(LoadoutState before) const;

private:
    void ShowMarks();

    Ref<ChoicePanel> parent;
};

class PencilChoice : public Choice {
public:
    PencilType type = PencilType::None;

    void SetType(PencilType pencil);
    void Recommend(const std::string& name) override;
    void SaveToPlayer() override;
};

// One of the player's drawings of a tool.
class ToolChoice : public Choice {
public:
    std::shared_ptr<DrawingData> drawing;

    void SetDrawing(std::shared_ptr<DrawingData> tool);
    void Refresh();
    void Recommend(const std::string& name) override;
    void SaveToPlayer() override;

private:
    std::string recommendedName;  // for a drawing that comes later
};
