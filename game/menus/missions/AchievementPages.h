#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/sketchbook/spreads/SketchbookSpread.h"

class AchievementGridEntry;
class Template;
class Text;

// One page of badges.
class AchievementSketchbookGridPage : public Component {
public:
    Ref<Text> title;
    Ref<SceneObject> grid, picture;  // the picture stands where a page has no badges
    std::shared_ptr<Template> gridElementPrefab;

    void SetData(int pageNumber, Facing direction);  // counted from 1
    const std::vector<Ref<AchievementGridEntry>>& GetGridEntries() const { return gridEntries; }

private:
    void SetFacing(Facing direction);
    void AddNewGridEntry(int index, const std::string& questID);

    std::vector<Ref<AchievementGridEntry>> gridEntries;
};

// The sketchbook's collection of achievements, of which two pages lie open at a time.
class SketchbookSpreadAchievement : public SketchbookSpread {
public:
    static constexpr int GridPerPage = 12;

    std::shared_ptr<Template> achievementPagePrefab;
    Ref<SceneObject> pageButtonsContainer, leftButton, rightButton;

    void SetupPages() override;
    void Refresh() override;
    void OnPageClick(bool isLeft);

private:
    void AchievementDataLoaded();
    void AddPage(int index);
    void DisableAllPages();
    void ActivatePages(int leftPage);  // one that does not exist leaves the open pair

    std::vector<Ref<AchievementSketchbookGridPage>> sketchbookPages;
    int currentPage = 0;  // the left one
};
