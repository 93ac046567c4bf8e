/*
 * Builds the sketchbook's achievement pages and turns them two at a time. SetupPages waits for the
 * achievement data; whenever that reports loaded, the old pages are destroyed and new ones are
 * created, filled through SetData and shown or hidden by ActivatePages. The page turn and the
 * rebuild share sketchbookPages and currentPage, the index of the left page of the open pair.
 */
#include "game/menus/missions/AchievementPages.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/ui/Text.h"
#include "game/foundation/SceneParts.h"
#include "game/menus/missions/AchievementGridEntry.h"
#include "game/progress/Achievement.h"
#include "game/progress/AchievementManager.h"
#include "game/sketchbook/SketchbookMenu.h"

REFLECT(AchievementSketchbookGridPage) {
    FIELD(title);
    FIELD(grid);
    FIELD(picture);
    FIELD(gridElementPrefab);
}

REFLECT(SketchbookSpreadAchievement) {
    BASE(SketchbookSpread);
    FIELD(achievementPagePrefab);
    FIELD(pageButtonsContainer);
    FIELD(leftButton);
    FIELD(rightButton);
    OPERATION(OnPageClick);
}

void AchievementSketchbookGridPage::SetData(int pageNumber, Facing direction) {
    title->SetWords([pageNumber] { return Format(Localization::Get("Achievement/PageNumber"), pageNumber); });
    SetFacing(direction);

    constexpr int PER_PAGE = SketchbookSpreadAchievement::GridPerPage;
    auto& all = AchievementManager::Instance().activeAchievements;
    // Keeps the last page from reading past the list. With 20 achievements page 2 starts at index
    // 12 and ends at min(24, 20) = 20, which makes eight badges.
    int end = std::min(pageNumber * PER_PAGE, int(all.size()));
    for (int index = (pageNumber - 1) * PER_PAGE; index < end; index++)
        AddNewGridEntry(index, all[index]->ID);
    // 12 * 2 / 3 is 8, so the picture shows beside up to eight badges and gives way from the ninth
    // on.
    SetShown(picture, int(gridEntries.size()) <= PER_PAGE * 2 / 3);
}

void AchievementSketchbookGridPage::SetFacing(Facing direction) {
    constexpr float WIDTH = 0.49f;
    // The left page spans 0 to 0.49 of the width and the right one 0.51 to 1, which leaves a gap
    // of 2% in the middle.
    float left = direction == Facing::Left ? 0 : 1 - WIDTH;
    auto area = object.GetOrAddComponent<Rectangle>();
    area->SetAnchors({left, 0}, {left + WIDTH, 1});
    area->SetOffsets({}, {});
}

void AchievementSketchbookGridPage::AddNewGridEntry(int index, const std::string& questID) {
    if (!grid || !gridElementPrefab) return;
    auto entry = ComponentOrDestroy<AchievementGridEntry>(gridElementPrefab->Instantiate(grid));
    if (!entry) return;
    gridEntries.push_back(entry);
    entry->object.name = Format("AchievementGridEntry_{0}", index);
    entry->SetQuest(questID, this);
}

void SketchbookSpreadAchievement::SetupPages() {
    if (!achievementPagePrefab) return;
    AchievementManager::Instance().dataLoaded.Is(true).Subscribe(this, [this] { AchievementDataLoaded(); });
}

void SketchbookSpreadAchievement::Refresh() { AchievementManager::Instance().RefreshAchievements(false); }

// After a change of account the pages that are there are another player's.
void SketchbookSpreadAchievement::AchievementDataLoaded() {
    // The list is emptied before the first page is destroyed, so it never holds a page that is
    // already gone.
    for (auto& page : std::exchange(sketchbookPages, {})) page->object.DestroyNow();
    auto& achievements = AchievementManager::Instance();
    achievements.RefreshAchievements(false);
    // Rounds up to whole pages: 24 achievements give two, 25 give a third because 2 * 12 < 25, and
    // none give no page.
    for (int index = 0; index * GridPerPage < std::ssize(achievements.activeAchievements); index++)
        AddPage(index);
    // The new pages were added under this same object, so the buttons move to the last place to
    // stay in front of them.
    pageButtonsContainer->SetSiblingIndex(object.ChildCount() - 1);
    currentPage = 0;
    ActivatePages(0);
}

void SketchbookSpreadAchievement::AddPage(int index) {
    auto page =
        ComponentOrDestroy<AchievementSketchbookGridPage>(achievementPagePrefab->Instantiate(&object));
    if (!page) return;
    // The index counts from 0 and the page number from 1: index 3 becomes page 4, on the right.
    page->SetData(index + 1, index % 2 == 0 ? Facing::Left : Facing::Right);
    sketchbookPages.push_back(page);
}

void SketchbookSpreadAchievement::OnPageClick(bool isLeft) {
    // The target is not checked here, as ActivatePages ignores an index outside the list.
    SketchbookMenu::Instance()->TurnLeaf(
        !isLeft, this, [this] { DisableAllPages(); },
        [this, isLeft] { ActivatePages(currentPage + (isLeft ? -2 : 2)); });
}

void SketchbookSpreadAchievement::DisableAllPages() {
    for (auto& page : sketchbookPages) SetShown(page, false);
}

void SketchbookSpreadAchievement::ActivatePages(int leftPage) {
    int count = int(sketchbookPages.size());
    // Going back from page 0 gives -2, which fails this test; the loop below then shows the old
    // pair again after DisableAllPages has hidden it.
    if (leftPage >= 0 && leftPage < count) currentPage = leftPage;
    for (int index = 0; index < count; index++)
        SetShown(sketchbookPages[index], index / 2 == currentPage / 2);
    SetShown(leftButton, currentPage > 0);
    // With five pages, left page 2 still has a successor (4 < 5), while left page 4 has none (6 >
    // 5).
    SetShown(rightButton, currentPage + 2 < count);
}
