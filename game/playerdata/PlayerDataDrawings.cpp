// The player's drawings and which of them are selected.

#include <algorithm>

#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/data/Settings.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/foundation/SketchbookTypes.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/InventoryItem.h"
#include "game/playerdata/LoadPlayerFromDisk.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/PurchaseManager.h"
#include "game/playerdata/UnfinishedHero.h"
#include "game/progress/NPCRewardItem.h"

static constexpr const char* KEY_PREFIX_SELECTED = "selected";
static constexpr const char* SELECTED_HERO_TYPE = "SelectedRararadiType";

// The same from one start to the next: what is selected is remembered by its place.
static bool ComesBefore(const std::shared_ptr<DrawingData>& a, const std::shared_ptr<DrawingData>& b) {
    // Stands in for the item of a drawing that has none yet, so that it can be compared too.
    // Drawings of the same name are ordered by instance id: Ann with a2 comes before Ann with b1,
    // and both before Bob.
    static const ItemInstance NONE;
    auto& item = a->instanceReference ? *a->instanceReference : NONE;
    auto& other = b->instanceReference ? *b->instanceReference : NONE;
    return std::tie(a->name, item.ItemInstanceId) < std::tie(b->name, other.ItemInstanceId);
}

// Compares with Equals and not by pointer, so a copy of a listed drawing finds the place of the
// original. Gives the first match, or -1.
static int Position(const DrawingList& list, const DrawingData* drawing) {
    auto found = std::ranges::find_if(list, [&](auto& other) { return other->Equals(drawing); });
    return found == list.end() ? -1 : int(found - list.begin());
}

// Lists.

const DrawingList& PlayerData::GetSketchbookDrawings(SketchbookDrawingType type) const {
    // Static, because a reference to it is returned. The lookup uses find, since indexing would
    // insert and is not possible in a const method.
    static const DrawingList EMPTY;
    auto list = sketchbookDrawings.find(type);
    return list == sketchbookDrawings.end() ? EMPTY : list->second;
}

BlueprintType PlayerData::GetBlueprintFromDrawingType(SketchbookDrawingType type) {
    // Friends and both kinds of hero share one blueprint, and the four tools another. All other
    // types fall to None, so asking for the drawings of blueprint None collects those.
    switch (type) {
        case SketchbookDrawingType::Rararadi:
        case SketchbookDrawingType::Friend:
        case SketchbookDrawingType::RararadiPro: return BlueprintType::Rararadi;
        case SketchbookDrawingType::Pickaxe:
        case SketchbookDrawingType::Sword:
        case SketchbookDrawingType::Wrench:
        case SketchbookDrawingType::Axe: return BlueprintType::Tool;
        default: return BlueprintType::None;
    }
}

DrawingList PlayerData::GetSketchbookDrawings(BlueprintType blueprint) const {
    // The lists are joined in the order of their types: each part is sorted, the whole is not.
    DrawingList drawings;
    for (auto& [type, list] : sketchbookDrawings)
        if (GetBlueprintFromDrawingType(type) == blueprint)
            drawings.insert(drawings.end(), list.begin(), list.end());
    return drawings;
}

int PlayerData::HowManySketchbookDrawings(SketchbookDrawingType type) const {
    return int(GetSketchbookDrawings(type).size());
}
bool PlayerData::HasADrawingOfType(SketchbookDrawingType type) const {
    return !GetSketchbookDrawings(type).empty();
}

bool PlayerData::HasDrawing(const DrawingData& drawing) const {
    return std::ranges::any_of(GetSketchbookDrawings(drawing.GetSketchbookDrawingType()),
                               [key = drawing.GetKey()](auto& other) { return other->GetKey() == key; });
}

// Looks among drawings of the same type, so a sword and an axe may share a name.
bool PlayerData::HasDrawingByName(const DrawingData& drawing) const {
    return std::ranges::any_of(GetSketchbookDrawings(drawing.GetSketchbookDrawingType()),
                               [&](auto& other) { return other->name == drawing.name; });
}

std::shared_ptr<DrawingData> PlayerData::GetDrawingData(SketchbookDrawingType type, int index) const {
    auto& list = GetSketchbookDrawings(type);
    // The empty drawing for a bad index belongs to no list, so changes to it are not kept with the
    // player's drawings.
    return index >= 0 && index < int(list.size()) ? list[index] : std::make_shared<DrawingData>();
}

bool PlayerData::GetDrawingDataByCatalog(SketchbookDrawingType type, const CatalogItem* item,
                                         std::shared_ptr<DrawingData>& drawing) const {
    // Set before the checks, so that no early return leaves the caller with the drawing he passed
    // in.
    drawing = std::make_shared<DrawingData>();
    if (type == SketchbookDrawingType::None || !item) return false;
    for (auto& owned : GetSketchbookDrawings(type)) {
        if (!owned->catalogReference || owned->catalogReference->ItemId != item->ItemId) continue;
        drawing = owned;
        return true;
    }
    ChannelLogger::LogChannel("player", LogSeverity::Warning,
                              "Player Data: GetSelectedData failed: no values in drawingDataList");
    return false;
}

std::shared_ptr<DrawingData> PlayerData::FindDrawing(std::string_view instanceId) const {
    // SetupSelected passes an empty id when none is stored. It must not match a drawing that has
    // no item yet.
    if (instanceId.empty()) return nullptr;
    for (auto& [type, list] : sketchbookDrawings)
        for (auto& drawing : list)
            if (drawing->InstanceId() == instanceId) return drawing;
    return nullptr;
}

std::vector<std::string> PlayerData::GetDrawingNames(DrawingType type) const {
    std::vector<std::string> names;
    if (type == DrawingType::None) return names;
    for (auto& drawing : GetSketchbookDrawings(Constants::GetSketchbookDrawingType(type)))
        if (std::ranges::find(names, drawing->name) == names.end()) names.push_back(drawing->name);
    return names;
}

std::string PlayerData::GetUniqueSketchbookDrawingName(const DrawingData& drawing) const {
    // The spaces go before the comparison. The names include that of the drawing itself if it is
    // already listed, so it may be given a further number.
    return GetUniqueSketchbookDrawingName(Replace(drawing.ShownName(), " ", ""),
                                          GetDrawingNames(drawing.type));
}

// Never longer than a name may be.
static std::string WithNumber(std::u32string head, int number) {
    // The head gives way to the number, not the other way round: if eight characters were allowed,
    // "ABCDEFGH" with 12 would become "ABCDEF12". Counted in characters rather than bytes, so that
    // none is cut in two.
    std::string digits = ToText(number);
    head.resize(std::min(head.size(), Constants::DrawingName_Max_Length - digits.size()));
    return FromCharacters(head) + digits;
}

// Raises the last digit alone and not the whole number: "Ann" becomes "Ann1", "Ann1" becomes
// "Ann2" and "Ann9" becomes "Ann10". "Ann19" becomes "Ann110" while there is room, since the 9
// turns into 10 behind "Ann1"; at full length the 1 is cut off and "Ann10" comes out.
static std::string CountLastDigitUp(const std::string& name) {
    std::u32string characters = ToCharacters(name);
    size_t digit = characters.find_last_of(U"0123456789");
    if (digit == characters.npos) return WithNumber(characters, 1);
    return WithNumber(characters.substr(0, digit), int(characters[digit] - U'0') + 1);
}

std::string PlayerData::GetUniqueSketchbookDrawingName(std::string name,
                                                       const std::vector<std::string>& names) {
    if (name.empty()) return "1";
    auto taken = [&] { return std::ranges::find(names, name) != names.end(); };
    // The number of tries is limited because names of full length repeat, and the loop might
    // otherwise not end.
    for (size_t tries = 0; tries < names.size() && taken(); tries++) name = CountLastDigitUp(name);

    // A name of full length goes round from 19 to 10: then the whole number counts.
    std::u32string head = ToCharacters(name.substr(0, name.find_last_not_of("0123456789") + 1));
    // Tries 10, 11, 12 and so on behind the name without its trailing digits, so "Ann19" leads to
    // "Ann10", then "Ann11". For a name of digits alone the search above gives npos, which plus
    // one is 0, and the head is empty.
    for (int number = 10; taken(); number++) name = WithNumber(head, number);
    return name;
}

std::shared_ptr<EnhancementData> PlayerData::GetEnhancement(BlueprintType type, std::string_view instanceId) {
    if (instanceId.empty()) return nullptr;
    // The instance id leads to the catalog's id by way of the player's own items, so an
    // enhancement that is no longer owned gives none.
    for (auto& item : GetInventoryByItemClass(CatalogInfo::Catalog_Item_Enhancement))
        if (item->ItemInstanceId == instanceId)
            return CatalogData::Instance().GetEnhancement(type, item->ItemId);
    return nullptr;
}

// Changes of the lists.

// False for a type that has no list.
bool PlayerData::AddNewDrawingList(SketchbookDrawingType type) {
    if (type == SketchbookDrawingType::None) return false;
    // Leaves a list that is already there as it is.
    sketchbookDrawings.try_emplace(type);
    return true;
}

// Adds to a list, or sorts it, in such a way that the same drawing stays selected.
template <class Change>
void PlayerData::KeepSelection(SketchbookDrawingType type, Change change) {
    auto& list = sketchbookDrawings[type];
    // A selection is a place in the list, so the drawing at that place is remembered and looked up
    // again after the change. With Cid selected at place 1 of Ann, Cid, adding Bob moves the
    // selection to 2. The change must not remove the selected drawing, or the search would give
    // the place behind the end. Without a valid place nothing is moved.
    int before = selected && selected->contains(type) ? selected->at(type) : -1;
    std::shared_ptr<DrawingData> drawing = before >= 0 && before < int(list.size()) ? list[before] : nullptr;
    change(list);
    if (drawing) MoveSelection(type, int(std::ranges::find(list, drawing) - list.begin()));
}

// Callers must have checked that there is a selection for the type. An unchanged place is not
// stored again.
void PlayerData::MoveSelection(SketchbookDrawingType type, int index) {
    if (selected->at(type) == index) return;
    selected->at(type) = index;
    SetDrawingSelections();
    PlayerTitleData::Instance().SaveInBackground();  // at once, like the list that the place counts in
}

// The same one stays selected; when that is the one that leaves, its neighbour follows.
bool PlayerData::UpdateDrawingSelection(const std::shared_ptr<DrawingData>& drawing) {
    auto type = drawing->GetSketchbookDrawingType();
    if (!selected || !selected->contains(type)) return false;
    // Of four drawings with place 2 selected, the leaving of 1 moves the selection to 1. If 2
    // itself leaves, the place stays and the next drawing slides into it; if 3 leaves, nothing
    // changes. When the selected one is the last, place 3, it moves to 2. The only drawing of a
    // list keeps place 0.
    int index = selected->at(type), leaving = GetDrawingIndex(drawing);
    bool isLast = index >= HowManySketchbookDrawings(type) - 1;
    if (leaving >= 0 && (index > leaving || (index == leaving && isLast)))
        MoveSelection(type, std::max(0, index - 1));
    return true;
}

void PlayerData::SortDrawings(SketchbookDrawingType type) {
    KeepSelection(type, [](DrawingList& list) { std::ranges::stable_sort(list, ComesBefore); });
}

bool PlayerData::AddSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing, bool addToLoadout) {
    auto type = drawing->GetSketchbookDrawingType();
    // False means that an equal drawing is listed already; neither the list nor the tool is
    // touched then.
    if (Position(sketchbookDrawings[type], drawing.get()) >= 0) return false;
    KeepSelection(type, [&](DrawingList& list) {
        // The search needs the list in the order of ComesBefore, which is why a change of name has
        // to be followed by SortDrawings.
        list.insert(std::upper_bound(list.begin(), list.end(), drawing, ComesBefore), drawing);
    });
    // Without addToLoadout the tool's state is asked for all the same, because asking brings it in
    // line with the list that has just grown.
    ToolType tool = Constants::GetToolType(drawing->type);
    if (addToLoadout)
        HasTool(tool, LoadoutState::InLoadout);
    else
        HasTool(tool);
    return true;
}

bool PlayerData::SaveNewDrawing(const std::shared_ptr<DrawingData>& drawing) {
    // The list comes first: for type None the drawing is refused before anything is granted.
    return AddNewDrawingList(drawing->GetSketchbookDrawingType()) &&
           purchaseManager->GiveItemToPlayer(drawing);
}

bool PlayerData::SaveCopyDrawing(const std::shared_ptr<DrawingData>& drawing) {
    if (!AddNewDrawingList(drawing->GetSketchbookDrawingType())) return false;
    // In its list before it is granted: the grant would take a tool along.
    bool listed = AddSketchbookDrawing(drawing, false);
    if (SaveNewDrawing(drawing)) return true;
    // Taken out again only if this call put it in; a drawing that was listed before stays.
    if (listed) RemoveDrawing(drawing);
    return false;
}

bool PlayerData::SaveSelectedDrawing(SketchbookDrawingType type,
                                     const std::shared_ptr<DrawingData>& drawing) {
    if (type == SketchbookDrawingType::None) return false;
    // A drawing with an item that is still listed is saved in its own place. Any other replaces
    // the selected one, or the one at place 0 while nothing is selected; in an empty list it
    // becomes a new drawing.
    int own = drawing->instanceReference ? GetDrawingIndex(drawing) : -1;
    if (own >= 0) return SaveDrawing(drawing, own);  // another may have been selected meanwhile
    return SaveDrawing(drawing, selected && selected->contains(type) ? selected->at(type) : 0);
}

bool PlayerData::SaveDrawing(const std::shared_ptr<DrawingData>& drawing, int index) {
    auto type = drawing->GetSketchbookDrawingType();
    if (type == SketchbookDrawingType::None || index < 0) return false;
    auto& list = sketchbookDrawings[type];
    // A place behind the end means a new drawing, which is granted and sorted in instead of
    // replacing one.
    if (index >= int(list.size())) return SaveNewDrawing(drawing);

    // The former drawing is kept until the outcome is known, so that it can return to its place if
    // the write fails.
    auto before = std::exchange(list[index], drawing);
    if (before->instanceReference) {
        // The new drawing takes over the item of the one it replaces, so the player's item stays
        // the same with another picture. The enhancement comes along unless the new drawing has
        // its own.
        drawing->instanceReference = before->instanceReference;
        if (drawing->enhancementInstanceId.empty())
            drawing->enhancementInstanceId = before->enhancementInstanceId;
    }
    bool saved = drawing->instanceReference ? UpdateExistingItemInstance(drawing)
                                            : purchaseManager->GiveItemToPlayer(drawing);
    if (!saved) list[index] = before;
    // The old picture goes only after the new state is saved, and only if its file has another
    // name. With the same name this would delete the picture that the new drawing uses.
    if (saved && before->instanceReference && before->pngFileName != drawing->pngFileName)
        before->DeletePicture(before->pngFileName);
    return saved;
}

bool PlayerData::SaveDrawing(const std::shared_ptr<DrawingData>& drawing) {
    // A drawing of type None also gives -1 here, and SaveNewDrawing then refuses it.
    int index = GetDrawingIndex(drawing);
    return index < 0 ? SaveNewDrawing(drawing) : SaveDrawing(drawing, index);
}

bool PlayerData::UpdateExistingItemInstance(const std::shared_ptr<DrawingData>& drawing) {
    auto type = drawing->GetSketchbookDrawingType();
    if (type == SketchbookDrawingType::None) {
        ChannelLogger::LogChannel("player", LogSeverity::Error,
                                  "UpdateExistingItemInstance skethbook type is None: {0}", drawing->name);
        return false;
    }
    DrawingItemInstance item(drawing);
    item.sketchbookDrawingType = type;
    // If the item's data cannot be updated, the player's data is not saved either, and callers
    // such as SaveDrawing put the old drawing back.
    if (!item.UpdateCustomData()) return false;
    SavePlayerData();
    return true;
}

std::shared_ptr<DrawingData> PlayerData::UpdateDrawingWithInstanceRef(
    const std::shared_ptr<DrawingData>& drawing, const std::shared_ptr<ItemInstance>& item) {
    int index = drawing ? GetDrawingIndex(drawing) : -1;
    // A null or unlisted drawing is handed back without taking the item.
    if (index < 0) return drawing;
    auto type = drawing->GetSketchbookDrawingType();
    drawing->instanceReference = item;
    // The place was found with Equals and may hold another object that is equal. From here on the
    // list shares the caller's object.
    sketchbookDrawings[type][index] = drawing;
    SortDrawings(type);  // it may have got another name
    return drawing;
}

void PlayerData::RemoveDrawing(const std::shared_ptr<DrawingData>& drawing) {
    int index = drawing ? GetDrawingIndex(drawing) : -1;
    if (index < 0) return;
    // Must come before the erase, since it needs the drawing's place and the length of the list
    // with it. It changes no list, so the index stays valid.
    UpdateDrawingSelection(drawing);
    auto& list = sketchbookDrawings[drawing->GetSketchbookDrawingType()];
    list.erase(list.begin() + index);
}

void PlayerData::RemoveSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing) {
    RemoveDrawing(drawing);
    SavePlayerData();
}

bool PlayerData::DeleteDrawing(SketchbookDrawingType type, int index) {
    if (type == SketchbookDrawingType::None || index < 0 || index >= HowManySketchbookDrawings(type))
        return false;
    auto& list = sketchbookDrawings[type];
    UpdateDrawingSelection(list[index]);
    list.erase(list.begin() + index);
    // The selection has already followed the removal. This sets it to 0 if it is still outside the
    // shortened list, as when the list is now empty.
    CorrectSelected(type, list);
    SavePlayerData();
    return true;
}

void PlayerData::AddDefaultCatalogToSketchbookDrawings(SketchbookDrawingType type,
                                                       const std::shared_ptr<CatalogItem>& item) {
    if (!item) return;
    // Fills gaps only: a drawing that already has a catalog item keeps it.
    for (auto& drawing : sketchbookDrawings[type])
        if (!drawing->catalogReference) drawing->catalogReference = item;
}

void PlayerData::ResetPlayerInventory() {
    // Empties the lists in memory without saving, except that of the hero. Selected places stay as
    // they are, even if they now lie behind the end.
    for (auto& [type, list] : sketchbookDrawings)
        if (type != SketchbookDrawingType::Rararadi) list.clear();
    drawingsReset.Raise();
}

void PlayerData::ResetAllDrawings() {
    // Gathered before the lists are cleared, because the items of these drawings are taken from
    // the player afterwards.
    DrawingList all;
    for (auto& [type, list] : sketchbookDrawings) {
        all.insert(all.end(), list.begin(), list.end());
        list.clear();
    }
    Settings::Remove(LoadPlayerFromDisk::HAS_PRO_DRAWS);  // the next start brings those heroes again
    Settings::Save();
    purchaseManager->TakeItemsFromPlayer(all);
    UnfinishedHero::Forget();
    drawingsReset.Raise();
}

void PlayerData::UpdateCollectDrawings() {
    Files::Together([this] {
        // The list is emptied before the first reward is given, so a pick-up that is added
        // meanwhile waits for the next call, and none is granted twice. Rewards and save form one
        // group of files.
        for (auto& collected : std::exchange(CollectDrawings, {})) {
            NPCRewardItem reward;
            reward.item.SetItemFromNamedDrawing(collected.sketchbookDrawingType, collected.catalogDrawing);
            reward.GiveItemToPlayer(CurrencyType::None);
        }
        SavePlayerData();
    });
}

// Selections.

static std::string SelectionKey(SketchbookDrawingType type) { return KEY_PREFIX_SELECTED + ToText(type); }
// Two values are kept for a type: its place under the plain key, and the instance id of the
// selected drawing under the same key with "Id" behind it.
static std::string InstanceKey(SketchbookDrawingType type) { return SelectionKey(type) + "Id"; }

void PlayerData::SetupSelected() {
    auto& values = PlayerTitleData::Instance();
    // Starts from an empty selection, so that nothing of an earlier load remains.
    selected.emplace();
    for (auto type : EnumValues<SketchbookDrawingType>()) {
        if (type == SketchbookDrawingType::None) continue;
        auto text = values.TryGetPlayerTitleData(SelectionKey(type));
        // A place that is missing, unreadable or beyond 16 bits becomes 0: "3" gives 3, "70000"
        // gives 0. It is a first guess; if the drawing with the stored id is still owned, its
        // present place replaces it.
        auto index = text ? ParseInteger(*text) : std::nullopt;
        (*selected)[type] = index && std::in_range<int16_t>(*index) ? int(*index) : 0;
        // The game may have been killed when its list was saved, and its new place was not.
        if (auto drawing = FindDrawing(values.TryGetPlayerTitleData(InstanceKey(type)).value_or("")))
            (*selected)[type] = GetDrawingIndex(drawing);
    }
    // The setting may still be that of another player.
    if (auto hero = values.TryGetPlayerTitleData(SELECTED_HERO_TYPE))
        Settings::SetText(SELECTED_HERO_TYPE, *hero);
}

void PlayerData::SetDrawingSelections() {
    if (!selected) return;
    TextMap values;
    // A negative place is stored as 0. The ids are left as SelectDrawing stored them: the id of a
    // drawing that has left its list finds nothing in SetupSelected, and the place counts.
    for (auto& [type, index] : *selected) values[SelectionKey(type)] = ToText(std::max(index, 0));
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(values);
}

bool PlayerData::SelectDrawing(const std::shared_ptr<DrawingData>& drawing) {
    auto type = drawing->GetSketchbookDrawingType();
    int index = GetDrawingIndex(drawing);
    // Fails until SetupSelected has run, and for a drawing that is in no list.
    if (!selected || index < 0) return false;
    // The hero can come from either of two lists, so it is also stored which of them was used
    // last.
    bool isHero = type == SketchbookDrawingType::Rararadi || type == SketchbookDrawingType::RararadiPro;
    auto& values = PlayerTitleData::Instance();
    (*selected)[type] = index;
    SetDrawingSelections();
    // The id is read from the listed drawing, since the one passed in may be an equal copy.
    values.AddOrUpdatePlayerTitleData(InstanceKey(type), GetSketchbookDrawings(type)[index]->InstanceId());
    if (isHero) values.AddOrUpdatePlayerTitleData(SELECTED_HERO_TYPE, ToText(type));
    values.SaveInBackground();  // at once: a new drawing is on the disk already
    if (!isHero) return true;
    Settings::SetText(SELECTED_HERO_TYPE, ToText(type));
    Settings::SaveInBackground();
    // Set last, so that whoever reacts to it finds the new selection and the hero's type in place.
    playerDataNewRararadiSelected = true;
    return true;
}

bool PlayerData::CheckDrawingSelected(const std::shared_ptr<DrawingData>& drawing) const {
    int index = GetDrawingIndex(drawing);
    if (!selected || index < 0) return false;
    auto chosen = selected->find(drawing->GetSketchbookDrawingType());
    return chosen != selected->end() && chosen->second == index;
}

// Needs a drawing, as its type is read at once. RemoveDrawing and UpdateDrawingWithInstanceRef
// check for null before they call this.
int PlayerData::GetDrawingIndex(const std::shared_ptr<DrawingData>& drawing) const {
    auto type = drawing->GetSketchbookDrawingType();
    return type == SketchbookDrawingType::None ? -1 : Position(GetSketchbookDrawings(type), drawing.get());
}

void PlayerData::CorrectSelected(SketchbookDrawingType type) {
    CorrectSelected(type, GetSketchbookDrawings(type));
}

void PlayerData::CorrectSelected(SketchbookDrawingType type, const DrawingList& list) {
    if (!selected) return;
    auto index = selected->find(type);
    // A valid place is left alone. In a list of three, places 0 to 2 stay and 3 becomes 0; in an
    // empty list the result is 0 as well.
    if (index != selected->end() && index->second >= 0 && index->second < int(list.size())) return;
    (*selected)[type] = 0;
    SetDrawingSelections();
}

bool PlayerData::GetSelectedData(SketchbookDrawingType type, std::shared_ptr<DrawingData>& drawing) {
    drawing = std::make_shared<DrawingData>();
    // This type needs no list: the player gets a default drawing, made anew for the call.
    if (type == SketchbookDrawingType::Portal_Key) {
        drawing->SetDefaultDrawingData(type);
        return true;
    }
    auto& list = GetSketchbookDrawings(type);
    if (list.empty()) {
        ChannelLogger::LogChannel("player", LogSeverity::Warning,
                                  "Player Data: GetSelectedData failed drawingDataList empty");
        return false;
    }
    int index = selected && selected->contains(type) ? selected->at(type) : 0;
    if (index >= int(list.size()))
        ChannelLogger::LogChannel("player", LogSeverity::Warning,
                                  "  GetSelectedData selected for {0} is out of range", type);
    // A place outside the list still gives a drawing: 5 in a list of three gives the last one, a
    // negative place the first. The stored selection is not corrected here.
    drawing = list[std::clamp(index, 0, int(list.size()) - 1)];
    // The drawing is shared with the list, so an item found here stays with it for later calls.
    if (!drawing->instanceReference) drawing->instanceReference = GetDrawingInstanceReference(drawing.get());
    return true;
}

std::shared_ptr<ItemInstance> PlayerData::GetDrawingInstanceReference(const DrawingData* drawing) const {
    if (!drawing || !drawing->catalogReference) return nullptr;
    std::shared_ptr<ItemInstance> last;
    // Looks for a drawing item of the same catalog entry that was bought locally and has no custom
    // data. Of several matches the last one is taken.
    for (auto& item : GetInventoryItems(drawing->catalogReference->ItemId))
        if (item->ItemClass == CatalogInfo::Catalog_Item_Drawing && !item->CustomData &&
            item->Annotation == Constants::Purchase_LocalPurchase)
            last = item;
    return last;
}

std::string PlayerData::GetPlayerName() {
    std::shared_ptr<DrawingData> hero;
    // Exists is asked first, because Instance would make the player data just for a name, or throw
    // while it is being made. The name is that of the selected drawing in the Rararadi list, even
    // if a RararadiPro was chosen last.
    if (Exists() && Instance().GetSelectedData(SketchbookDrawingType::Rararadi, hero)) return hero->name;
    return Localization::Get("Drawing/DefaultName");
}

std::string PlayerData::GetPluralPlayerName() {
    auto pattern = Localization::Find("Pause/PlayerName_Possessive");
    // A language without a pattern for the possessive gets the plain name.
    return pattern ? Format(*pattern, GetPlayerName()) : GetPlayerName();
}

// Does the player have it?

bool PlayerData::DoesPlayerHave(SketchbookObject) const {
    return std::ranges::any_of(sketchbookDrawings, [](auto& entry) {
        return entry.first != SketchbookDrawingType::Rararadi && !entry.second.empty();
    });
}
bool PlayerData::DoesPlayerHave(PalloColor color) const {
    // The starting colors belong to the player without an item. For the others, one of his color
    // buddies must carry the color in its custom data, where it is compared as text.
    if (std::ranges::count(PalloColors::StartingColors, color) > 0) return true;
    auto buddies = GetInventoryItems("");
    std::erase_if(buddies, [](auto& item) { return !CatalogInfo::IsColorBuddy(item->ItemClass); });
    TextMap wanted = {{Constants::CustomData_Key_PalloColor, ToText(color)}};
    return !InventoryUtils::GetItemsWithCustomData(buddies, wanted).empty();
}
bool PlayerData::DoesPlayerHave(const IInventoryItem* item) const { return item && item->DoesPlayerHave(); }
