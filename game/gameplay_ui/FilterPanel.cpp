/*
 * Lets the player switch kinds of drawings on and off, and passes each change to the list that
 * owns the row. SetupFilterPanel makes an item per kind from the template, then the owner reports
 * through UpdateFilterItems which kinds have drawings. A switch leads to FilterChanged, which
 * updates includedTypes, tells the owner and has CheckForItems decide whether the row still shows.
 */
#include "game/gameplay_ui/FilterPanel.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "game/foundation/Constants.h"

REFLECT(FilterOptionItem) {
    FIELD(icon);
    FIELD(deselectionImage);
    FIELD(noTypeColor);
    FIELD(toggle);
}

REFLECT(FilterPanel) {
    FIELD(filterPanel);
    FIELD(filterLayout);
    FIELD(filterText);
    FIELD(filterItemTemplate);
}

void FilterOptionItem::Init(FilterPanel& panel, SketchbookDrawingType kind) {
    SetType(kind);
    if (!toggle) toggle = GetComponent<Toggle>();
    if (!toggle) return object.SetActive(false);
    toggle->SetOnSilently(true);
    OnToggle(true);
    toggle->changed.Subscribe(&panel, [this, &panel](bool on) {
        OnToggle(on);
        panel.FilterChanged(on, type);
    });
    // It starts as a kind without drawings, its switch disabled, until UpdateFilterItems reports
    // some.
    HasItems(false);
}

void FilterOptionItem::SetType(SketchbookDrawingType kind) {
    type = kind;
    if (!icon) return;
    if (type == SketchbookDrawingType::None) return object.SetActive(false);
    icon->sprite = Constants::GetSprite(type);
}

void FilterOptionItem::HasItems(bool found) {
    if (!icon) return;
    active = found;
    icon->color = found ? Color::White : noTypeColor;
    if (toggle) toggle->SetEnabled(found);
}

void FilterOptionItem::OnToggle(bool on) {
    if (deselectionImage) deselectionImage->object.SetActive(!on);
}

void FilterPanel::SetText(const std::string& term) {
    if (filterText) filterText->term = term;
}

void FilterPanel::SetupFilterPanel(const std::vector<SketchbookDrawingType>& types) {
    if (!filterPanel || !filterLayout || !filterItemTemplate) return;
    includedTypes = types;
    filterPanel->SetActive(types.size() >= 2);
    if (types.size() < 2) return;
    for (auto type : types) SetupFilterItem(type);
    if (parent) parent->FilterSetupComplete();
    CheckForItems();
}

void FilterPanel::SetupFilterItem(SketchbookDrawingType type) {
    auto made = filterItemTemplate->Instantiate(&filterLayout->object);
    auto item = made->GetComponent<FilterOptionItem>();
    if (!item) return made->Destroy();
    made->name = ToText(type) + " " + made->name;
    item->Init(*this, type);
    filterList.push_back(item);
}

void FilterPanel::UpdateFilterItems(SketchbookDrawingType type, bool hasDrawings) {
    for (auto& item : filterList)
        if (item->type == type) item->HasItems(hasDrawings);
    // Before setup the list is empty, and a check would hide the row for want of kinds.
    if (!filterList.empty()) CheckForItems();
}

void FilterPanel::FilterChanged(bool on, SketchbookDrawingType type) {
    // Erasing first keeps a kind from being listed twice when it is switched on again.
    std::erase(includedTypes, type);
    if (on) includedTypes.push_back(type);
    if (parent) parent->FilterChanged(on, type);
    CheckForItems();
}

// Two kinds must have drawings. With A, B and C all filled, switching off A and B leaves only C,
// so the row goes; if the one left has no drawings, or none is left, it stays, so that the player
// can switch another on.
void FilterPanel::CheckForItems() {
    auto withDrawings = std::ranges::count_if(filterList, [](auto& item) { return item->active; });
    bool showsAny = std::ranges::any_of(filterList, [this](auto& item) {
        return item->active && std::ranges::count(includedTypes, item->type) > 0;
    });
    if (filterPanel) filterPanel->SetActive(withDrawings >= 2 && (includedTypes.size() >= 2 || !showsAny));
}

// With only one kind left the row is gone, and with it the way to the others: they return with the page.
void FilterPanel::OnEnable() {
    // The handlers change includedTypes, not filterList, so the loop's iterators stay valid.
    if (includedTypes.size() >= 2) return;
    for (auto& item : filterList)
        if (item->toggle) item->toggle->SetOn(true);
}
