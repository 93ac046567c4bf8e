#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/gameplay_ui/FilterPanel.h"
#include "game/gameplay_ui/loadout/Choice.h"
#include "game/menus/widgets/LayoutSizeController.h"
#include "game/progress/LevelDetails.h"

class Loadout;
class LoadoutController;
class Template;

// A grid of what the player owns, from which one bar of slots is filled.
class ChoicePanel : public LayoutSizeController {
public:
    std::shared_ptr<Template> choiceTemplate;
    Ref<Loadout> loadout;
    Ref<LoadoutController> loadoutController;
    Ref<Choice> currentSelection;
    Property<bool> equipped;  // any of its choices

    virtual LoadoutSlotType Kind() const = 0;
    void Refresh();  // adds what is missing, once the player's data is there
    int Count();

    void Select(Ref<Choice> tapped);
    void UnSelect();
    void EquipCurrent();
    void EquipChanged();
    void Recommend(const std::string& name);
    void SaveToPlayer();

    void OnCreate() override;

protected:
    virtual void SetupChoices() = 0;
    template <class T>
    Ref<T> SetupChoice();  // none when the template holds another kind

    std::vector<Ref<Choice>> choices;

private:
    bool reportedComplete = false;
};

class PencilChoicePanel : public ChoicePanel {
public:
    LoadoutSlotType Kind() const override { return LoadoutSlotType::Pencil; }

protected:
    void SetupChoices() override;
};

class ToolChoicePanel : public ChoicePanel, public IFilterPanel {
public:
    Ref<FilterPanel> filterPanel;

    LoadoutSlotType Kind() const override { return LoadoutSlotType::Tool; }
    void FilterChanged(bool on, SketchbookDrawingType type) override;
    void FilterSetupComplete() override;

    void OnCreate() override;
    void OnStart() override;

protected:
    void SetupChoices() override;

private:
    void Updated(const ToolChoice& choice);

    std::vector<Ref<ToolChoice>> tools;
};
