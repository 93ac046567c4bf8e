/*
 * Builds the grid pages of the two kinds of blueprint spread and decides which of them show. Both
 * make their pages through AddPage, once, and call SetupFinished when the last is in place.
 * SketchbookSpreadBlueprint has a fixed pair for one type. SketchbookSpreadBlueprintBeta keeps a
 * list of pages and shows those whose drawing type equals currentSketchDrawingType, which its
 * other methods read to find the open page.
 */
#include "game/sketchbook/spreads/SketchbookSpreadBlueprint.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "game/hero/Player.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/BlueprintSketchbookGridPage.h"

REFLECT(SketchbookSpreadBlueprint) {
    BASE(SketchbookSpread);
    FIELD(enhancementPageTemplate);
    FIELD(blueprintPageTemplate);
}

REFLECT(SketchbookSpreadBlueprintBeta) {
    BASE(SketchbookSpread);
    FIELD(blueprintPageTemplates);
    FIELD(blueprintTypes);
    FIELD(gridPageDrawingTypes);
}

template <class Page>
static Ref<Page> AddPage(SketchbookSpread& spread, const Template& pageTemplate, Facing facing,
                         BlueprintType type,
                         SketchbookDrawingType drawingType = SketchbookDrawingType::None) {
    auto page = ComponentOrDestroy<Page>(pageTemplate.Instantiate(&spread.object));
    if (!page) return {};
    page->SetSketchDrawingType(drawingType);
    page->SetType(type);
    page->SetSpread(&spread);
    page->SetFacing(facing);
    return page;
}

static void TellPagesThatSetupFinished(SketchbookSpread& spread) {
    // Runs after the loop or pair of AddPage calls, so a page that looks for its neighbours in
    // SetupFinished finds them there.
    for (auto& page : spread.object.GetComponentsInChildren<SketchbookGridPage>(true)) page->SetupFinished();
}

void SketchbookSpreadBlueprint::SetType(BlueprintType type) {
    blueprintType = type;
    // An existing blueprint page means the pair was made before. The type is stored in any case,
    // even when a template is missing.
    if (!enhancementPageTemplate || !blueprintPageTemplate || GetBlueprintPage()) return;
    object.name += ToText(type);
    AddPage<SketchbookGridPage>(*this, *enhancementPageTemplate, Facing::Left, type);
    AddPage<SketchbookGridPage>(*this, *blueprintPageTemplate, Facing::Right, type);
    TellPagesThatSetupFinished(*this);
}

Ref<BlueprintSketchbookGridPage> SketchbookSpreadBlueprint::GetBlueprintPage() const {
    return object.GetComponentInChildren<BlueprintSketchbookGridPage>(true);
}

// The drawings are made and changed on the spread of sketches.
void SketchbookSpreadBlueprint::Refresh() {
    auto page = GetBlueprintPage();
    if (!page) return;
    page->Reload();
    page->SetActiveAll();
}

void SketchbookSpreadBlueprintBeta::SetupPages() {
    if (!gridPages.empty()) return;
    // The three lists are read side by side, so the shortest one sets the count: sizes 3, 3 and 2
    // give two pages.
    size_t count =
        std::min({blueprintPageTemplates.size(), blueprintTypes.size(), gridPageDrawingTypes.size()});
    for (size_t i = 0; i < count; i++) {
        // A gap in the templates costs just its own page, as the later entries keep their index
        // and so their types.
        if (!blueprintPageTemplates[i]) continue;
        auto page = AddPage<BlueprintSketchbookGridPage>(*this, *blueprintPageTemplates[i], Facing::Left,
                                                         blueprintTypes[i], gridPageDrawingTypes[i]);
        if (page) gridPages.push_back(page);
    }
    TellPagesThatSetupFinished(*this);
    SetupPageBySketchDrawingType(Player::GetLastSketchbookDrawingType());
}

void SketchbookSpreadBlueprintBeta::SetupPageBySketchDrawingType(SketchbookDrawingType type) {
    currentSketchDrawingType = type;
    // A type without a page hides them all, and is still remembered as the current one.
    for (auto& page : gridPages) page->object.SetActive(page->sketchDrawingType == type);
    auto shown = GetSketchbookPage(type);
    if (!shown) return;
    shown->CheckGridContent();
    shown->SetActiveAll();
}

void SketchbookSpreadBlueprintBeta::SetupPageByBlueprintType(BlueprintType type) {
    // Other types leave the shown page as it is.
    if (type != BlueprintType::Rararadi && type != BlueprintType::Tool) return;
    for (auto& page : gridPages)
        if (page->type == type) return SetupPageBySketchDrawingType(page->sketchDrawingType);
}

Ref<BlueprintSketchbookGridPage> SketchbookSpreadBlueprintBeta::GetSketchbookPage(
    SketchbookDrawingType type) const {
    for (auto& page : gridPages)
        if (page->sketchDrawingType == type) return page;
    return {};
}

Ref<BlueprintSketchbookGridPage> SketchbookSpreadBlueprintBeta::GetBlueprintPage(BlueprintType type) const {
    auto shown = GetSketchbookPage(currentSketchDrawingType);
    // A hidden page of this type does not count: the result is empty unless the page now open has
    // it.
    return shown && shown->type == type ? shown : nullptr;
}
