/*
 * Shows the player's drawings as cards and puts the chosen one at a place in the village. The
 * place arrives as a DecorationButton through SetDecorationButton, which rebuilds the drawing
 * cards and marks the one that already stands there. A card's click goes back to the selection,
 * which marks the card and hands its drawing to the button. Two fixed cards, for clearing and for
 * drawing something new, stay in the list through a rebuild. Pictures that are not at hand are
 * fetched later, from OnFrame.
 */
#include "game/menus/hub/DecorationSelection.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/menus/MakePart.h"
#include "game/menus/hub/HubEditController.h"
#include "game/menus/widgets/TextController.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookMenu.h"

REFLECT(DecorationEntry) {
    BASE(LongPressEventTrigger);
    FIELD(title);
    FIELD(image);
    FIELD(selectedImage);
    FIELD(enhancementImage);
    OPERATION(Selected);
}

REFLECT(DecorationSelection) {
    FIELD(titleController);
    FIELD(scrollView);
    FIELD(decorationLayout);
    FIELD(decorationPrefab);
}

void DecorationEntry::SetType(DecorationType type) {
    object.name = "DecorationEntry_" + ToText(type);
    image->sprite = IconOf(type);
    title->term = "HubEdit/Decoration_" + ToText(type);
    drawing = nullptr;
    wantsPicture = false;
    SetEnhancement();
    onClick.RemoveListeners();
    // Clear marks its card by the result of ClearDecoration; the empty reference then matches no
    // card, so in the end none is marked.
    onClick.AddListener(this, [this, type](auto&) {
        if (type == DecorationType::None) return selection->CreateNewDrawing();
        selection->ClearDecoration(*this);
        selection->SelectDecoration({});
    });
}

void DecorationEntry::SetDrawing(std::shared_ptr<DrawingData> newDrawing) {
    drawing = std::move(newDrawing);
    object.name = "DecorationEntry_" + drawing->name;
    title->SetWords([this] { return drawing->ShownName(); });
    image->sprite = drawing->sprite.Get();
    wantsPicture = !image->sprite.Get();
    SetEnhancement();
    onClick.RemoveListeners();
    onClick.AddListener(this, [this](auto&) { selection->SelectDrawingForDecoration(*this); });
}

bool DecorationEntry::LoadPicture() {
    if (!wantsPicture) return false;
    // The flag falls before the request, so a card asks once for each SetDrawing, whatever comes
    // of it.
    wantsPicture = false;
    drawing->SetSprite(image);
    return true;
}

void DecorationEntry::SetEnhancement() {
    auto enhancement = drawing ? drawing->GetEnhancement(BlueprintType::Decoration) : nullptr;
    enhancementImage->sprite = enhancement ? enhancement->GetSpriteFromResources() : nullptr;
    enhancementImage->object.SetActive(enhancementImage->Shown() != nullptr);
}

// Select(true) calls SelectDecoration, which calls Select(false) on the other cards; that branch
// does not call back, so the exchange ends there.
void DecorationEntry::Select(bool select) {
    selected = select;
    selectedImage->object.SetActive(selected);
    if (selected) selection->SelectDecoration(this);
}

void DecorationSelection::OnStart() {
    for (auto action : {DecorationType::Clear, DecorationType::None})
        if (auto entry = AddDecorationEntry()) entry->SetType(action);
    PlayerData::Instance().playerDataLoaded.Is(true).Subscribe(this, [this] { ListDrawings(); });
}

// Compares x alone, and strictly. With a window from 0 to 300, a card from 310 to 400 is beside
// it, while one from 290 to 380, or one that just touches the edge, still counts as in view.
static bool IsBeside(const Rectangle& card, const Rectangle& window) {
    auto corners = card.Corners(), edges = window.Corners();
    return corners[3].x < edges[0].x || corners[0].x > edges[3].x;
}

void DecorationSelection::OnFrame() {
    for (auto& entry : decorationEntries) {
        // Without a scroll view every card counts as in view. A card that is out of view keeps its
        // wish and is looked at again in a later frame.
        bool hidden = scrollView && IsBeside(*entry->GetComponent<Rectangle>(), *scrollView->viewport);
        if (!hidden && entry->LoadPicture()) return;
    }
}

void DecorationSelection::Show() {
    object.SetActive(true);
    ShowCancelButton();
}

void DecorationSelection::Hide() {
    // EndEditing calls this even when the list is closed; going on would hide a cancel button that
    // is shared with others.
    if (!object.IsActiveSelf()) return;
    HideCancelButton();
    ReleaseButton();
    object.SetActive(false);
}

void DecorationSelection::OnCancel() { HubEditController::Instance()->CloseDecorationSelection(); }

void DecorationSelection::ReleaseButton() {
    if (decorationButton && decorationButton->button) decorationButton->button->SetEnabled(true);
    decorationButton = nullptr;
}

void DecorationSelection::SetDecorationButton(Ref<DecorationButton> button) {
    ReleaseButton();
    decorationButton = button;
    if (button->button) button->button->SetEnabled(false);
    // The type must be set before the listing, which sorts by it.
    SetType(button->Type());
    if (!decorationEntries.empty()) ListDrawings();  // the sketchbook may have changed them
}

void DecorationSelection::SetType(DecorationType newType) {
    type = newType;
    object.name = "DecorationSelection_" + ToText(type);
    titleController->SetTitleFromLocalization("Decorations/TextTitle");
    titleController->SetIcon(IconOf(type));
}

Ref<DecorationEntry> DecorationSelection::AddDecorationEntry() {
    auto entry = MakePart<DecorationEntry>(decorationPrefab, decorationLayout->object);
    if (!entry) return {};
    entry->SetDecorationSelection(this);
    entry->onClick.Subscribe(entry, [] { PlaySound(AudioReference::UI_TurnPage); });
    decorationEntries.push_back(entry);
    return entry;
}

// Those of the place's own kind come first.
void DecorationSelection::ListDrawings() {
    // Cards without a drawing are the fixed ones and stay. The destroyed ones then compare equal
    // to nullptr and are erased.
    for (auto& entry : decorationEntries)
        if (entry->Drawing()) entry->object.DestroyNow();
    std::erase(decorationEntries, nullptr);
    auto kinds = Constants::GetSketchbookDrawingTypes(BlueprintType::Decoration);
    // The other kinds keep their order: A, B, C with C as the place's own becomes C, A, B.
    std::ranges::stable_partition(
        kinds, [own = Constants::GetSketchbookDrawingType(type)](auto kind) { return kind == own; });
    for (auto kind : kinds)
        for (auto& drawing : PlayerData::Instance().GetSketchbookDrawings(kind))
            if (auto entry = AddDecorationEntry()) entry->SetDrawing(drawing);
    Refresh();
    MarkDecoration();
}

// And moves the list so that it is seen.
void DecorationSelection::MarkDecoration() {
    auto standing = decorationButton ? decorationButton->Decoration() : nullptr;
    size_t place = 0;
    for (size_t i = 0; i < decorationEntries.size(); i++) {
        // Drawings are compared by pointer, not by content. If none matches, place stays 0 and the
        // list moves to its start.
        if (!standing || decorationEntries[i]->Drawing() != standing) continue;
        decorationEntries[i]->Select(true);
        place = i;
    }
    // With 11 cards and the marked one at index 5 the position is 5 / 10, the middle.
    if (CheckIfScrollIsFull())
        scrollView->SetPosition({float(place) / float(decorationEntries.size() - 1), 1});
}

void DecorationSelection::SelectDecoration(Ref<DecorationEntry> entry) {
    for (auto& other : decorationEntries)
        if (other != entry) other->Select(false);
}

void DecorationSelection::SelectDrawingForDecoration(DecorationEntry& entry) {
    entry.Select(true);
    if (decorationButton) decorationButton->Decorate(entry.Drawing());
}

void DecorationSelection::ClearDecoration(DecorationEntry& entry) {
    entry.Select(decorationButton && decorationButton->ClearDecoration());
}

void DecorationSelection::CreateNewDrawing() {
    if (!decorationButton) return;
    // The list may be gone when the drawing is finished, hence the check of self; an open
    // sketchbook is closed either way.
    auto completed = [self = Ref<DecorationSelection>(this)](const std::shared_ptr<DrawingData>& drawing) {
        if (self) self->NewDrawingAdded(drawing);
        if (auto book = SketchbookMenu::Instance(); book && book->isSketchbookActive()) book->ToggleMenu();
    };
    SketchbookMenu::AddNewDrawing(Constants::GetSketchbookDrawingType(type), true, false, completed);
}

void DecorationSelection::NewDrawingAdded(const std::shared_ptr<DrawingData>& drawing) {
    // Must come before ListDrawings, whose marking asks the button what stands there.
    if (decorationButton) decorationButton->Decorate(drawing);
    ListDrawings();
}

void DecorationSelection::Refresh() {
    if (scrollView) scrollView->SetEnabled(CheckIfScrollIsFull());
}

bool DecorationSelection::CheckIfScrollIsFull() const {
    if (!scrollView || !scrollView->content || !scrollView->viewport) return false;
    return scrollView->content->Width() > scrollView->viewport->Width();
}
