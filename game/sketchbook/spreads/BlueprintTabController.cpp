/*
 * Makes a tab for every included group of drawings but None, and keeps those tabs beside the grid
 * that is open. SetUp builds both containers once, from OnStart or from the first SetTabActive,
 * whichever comes first. SetTabActive finds the open page of the given spread and passes it to
 * ShowBeside, which moves the containers to that page's grid and swaps the page's own tabs for the
 * raised one. sketchbookMenu has to be set before SetUp gets as far as the tabs.
 */
#include "game/sketchbook/spreads/BlueprintTabController.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/BlueprintSketchbookGridPage.h"
#include "game/sketchbook/spreads/SketchbookSpreadBlueprint.h"
#include "game/sketchbook/spreads/SketchbookTab.h"

REFLECT(BlueprintTabController) {
    FIELD(sketchbookMenu);
    FIELD(blueprintTabActiveTemplate);
    FIELD(blueprintTabInactiveTemplate);
    FIELD(blueprintTabTemplate);
}

bool BlueprintTabController::SetUp() {
    // The container doubles as the mark that setup is done. A missing template leaves it empty, so
    // the next call tries again.
    if (activeTabContainer) return true;
    const char* missing = !blueprintTabActiveTemplate     ? "blueprintTabActiveTemplate"
                          : !blueprintTabInactiveTemplate ? "blueprintTabInactiveTemplate"
                          : !blueprintTabTemplate         ? "blueprintTabTemplate"
                                                          : nullptr;
    if (missing) {
        ChannelLogger::LogChannel("info", LogSeverity::Error, "{0} is not set", missing);
        return false;
    }
    inactiveTabContainer = blueprintTabInactiveTemplate->Instantiate(&object);
    activeTabContainer = blueprintTabActiveTemplate->Instantiate(&object);
    // The last image of the raised tab takes the icon. If it has no image, activeIcon stays empty
    // and ShowBeside leaves the icon out.
    if (auto images = activeTabContainer->GetComponentsInChildren<Image>(true); !images.empty())
        activeIcon = images.back();
    // Both stay hidden until MoveTabsOntoGrid has given them a grid.
    inactiveTabContainer->SetActive(false);
    activeTabContainer->SetActive(false);
    for (auto type : EnumValues<BlueprintType>())
        if (std::ranges::count(sketchbookMenu->includedBlueprintTypes, type) > 0) SetupTab(type);
    return true;
}

void BlueprintTabController::SetupTab(BlueprintType type) {
    if (type == BlueprintType::None) return;
    auto tab =
        ComponentOrDestroy<SketchbookTabBlueprint>(blueprintTabTemplate->Instantiate(inactiveTabContainer));
    if (!tab) return;
    tab->SetType(type, int(tab->object.SiblingIndex()));
    tab->SetSprite(Constants::GetSprite(type));
    tab->button->clicked.Subscribe(this, [this, type] {
        // From a spread of enhancements a tab first tries the enhancements of its own group, and
        // falls back on the page of drawings if TabToEnhancements returns false.
        bool enhancing = bool(sketchbookMenu->ActiveSpread()->GetComponent<SketchbookSpreadBlueprint>());
        if (!enhancing || !sketchbookMenu->TabToEnhancements(type)) sketchbookMenu->TabToPage(type);
    });
}

void BlueprintTabController::SetTabActive(SketchbookSpread& activeSpread) {
    if (!SetUp()) return;
    if (auto* sketches = dynamic_cast<SketchbookSpreadBlueprintBeta*>(&activeSpread)) {
        if (auto page = sketches->GetSketchbookPage(sketches->currentSketchDrawingType))
            ShowBeside(*page, sketches->blueprintTypes);
    } else if (auto* group = dynamic_cast<SketchbookSpreadBlueprint*>(&activeSpread)) {
        if (auto page = group->GetBlueprintPage()) ShowBeside(*page, {group->blueprintType});
    }
}

void BlueprintTabController::ShowBeside(BlueprintSketchbookGridPage& page,
                                        const std::vector<BlueprintType>& activeTypes) {
    if (page.scrollView) MoveTabsOntoGrid(page.scrollView->object);
    page.RefreshBlueprint();
    // Tabs hidden by an earlier call must be found too, or they would not come back when another
    // group opens.
    for (auto& tab : inactiveTabContainer->GetComponentsInChildren<SketchbookTabBlueprint>(true)) {
        bool active = std::ranges::count(activeTypes, tab->type) > 0;
        tab->object.SetActive(!active);
        if (active && activeIcon) activeIcon->sprite = tab->GetSprite();
    }
}

// The raised tab lies on the grid, and the others peep out from under it.
void BlueprintTabController::MoveTabsOntoGrid(SceneObject& grid) {
    for (auto& container : {inactiveTabContainer, activeTabContainer}) {
        container->SetParent(grid.Parent(), false);
        container->SetActive(true);
        container->GetComponent<Rectangle>()->FillParent();
    }
    inactiveTabContainer->SetSiblingIndex(0);
    // Both containers count as children by now. With the grid as their one sibling, ChildCount is
    // 3 and the order becomes inactive 0, grid 1, active 2.
    activeTabContainer->SetSiblingIndex(grid.Parent()->ChildCount() - 1);
}
