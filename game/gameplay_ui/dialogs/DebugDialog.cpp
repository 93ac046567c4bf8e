/*
 * Fills a panel of developer cheats with choices and runs the one that is asked for. Init has to
 * run before the buttons are of use: it builds the lists, and the handlers read the chosen option
 * back as text and turn it into an enum member, a stage name or a catalog item. Cheats that write
 * the player's stored progress run inside WithTitleData, which refuses them until that data is
 * loaded and turns an exception into a line of the log. Report starts the log afresh and
 * ReportMore adds to it, so a handler with several lines to show calls Report first.
 */
#include "game/gameplay_ui/dialogs/DebugDialog.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "game/appflow/GameScreen.h"
#include "game/audio/FMODController.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/hero/Player.h"
#include "game/level/DungeonManager.h"
#include "game/menus/settings/SettingsDialog.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/QuestProgress.h"

REFLECT(DebugDialog) {
    FIELD(OnScreenDebugLog);
    FIELD(InvincibleToggle);
    FIELD(DungeonRandomToggle);
    FIELD(LanguageListDropDown);
    FIELD(ItemListDropDown);
    FIELD(LevelListDropDown);
    FIELD(NPCListDropDown);
    FIELD(SoundListDropDown);
    FIELD(ItemAmount);
    FIELD(DungeonTypeNumber);
    FIELD(DungeonDifficultyNumber);
    FIELD(SetRescue);
    FIELD(SetBuilding);
    FIELD(DungeonPresettings);
    FIELD(needLogin);
    OPERATION(Close);
    OPERATION(OnSetLevel);
    OPERATION(OnSetRescue);
    OPERATION(OnSetBuilding);
    OPERATION(OnClearCutscenes);
    OPERATION(OnClearAchievements);
    OPERATION(OnGiveItem);
    OPERATION(OnForceNewQuest);
    OPERATION(OnInvincibleToggle);
    OPERATION(ShowIntroNow);
    OPERATION(PlaySelectedSound);
    OPERATION(OnResetRating);
    OPERATION(OnSetRatingAvailable);
    OPERATION(OnDungeonRandomToggle);
    OPERATION(OnClearPlayerData);
    OPERATION(ClearPlayerLocalData);
}

namespace {
// Upper bounds of the index in a flythrough key: 0 to 5 for each stage, 0 and 1 for the hub. A
// flythrough beyond them would be left out when the keys are cleared.
constexpr int FLYTHROUGHS_A_STAGE = 6, HUB_FLYTHROUGHS = 2;

// Lists the members in the order of the enum, then an empty option. That one names no member, so
// whoever parses the choice has to cope with getting none.
template <class T>
std::vector<std::string> OptionsOf() {
    std::vector<std::string> names;
    for (auto& member : EnumOf<T>().Members()) names.push_back(member.name);
    names.emplace_back();
    return names;
}

// Without a LevelDetails the list is empty. The loops over it then add nothing, and StageOptions
// still offers stage 1 of chapter 1, because 0 + 1 is 1.
std::vector<int> Chapters() {
    return LevelDetails::instance ? LevelDetails::instance->levelsIncluded : std::vector<int>();
}

// The order matters: OnSetLevel saves each option from the first down to the chosen one, so
// whatever stands above a stage counts as reached with it.
std::vector<std::string> StageOptions() {
    std::vector<std::string> names;
    for (int level : Chapters())
        for (int stage = 1; stage <= LevelDetails::MAX_STAGES; stage++)
            names.push_back(Format(Constants::Scene_Level, level, stage));
    // Counted from the number of chapters, not from the last one's own number: five chapters give
    // stage 1 of chapter 6. This follows on only while chapters are numbered from 1 without gaps.
    names.push_back(Format(Constants::Scene_Level, Chapters().size() + 1, 1));  // the book is mended
    names.emplace_back();
    return names;
}

// Makes a key for each possible index, 6 times MAX_STAGES for a chapter, whether or not such a
// flythrough was ever seen. OnClearCutscenes passes over the keys that are not stored as seen.
std::vector<std::string> StageFlythroughKeys() {
    std::vector<std::string> keys;
    for (int level : Chapters())
        for (int stage = 1; stage <= LevelDetails::MAX_STAGES; stage++)
            for (int index = 0; index < FLYTHROUGHS_A_STAGE; index++)
                keys.push_back(Format(Constants::TitleDataKey_SeenCutSceneFlyThrough, level, stage, index));
    return keys;
}

std::vector<std::string> HubFlythroughKeys() {
    std::vector<std::string> keys;
    for (int index = 0; index < HUB_FLYTHROUGHS; index++)
        keys.push_back(Format(Constants::TitleDataKey_SeenCutSceneFlyThrough_NoLevel,
                              Constants::Scene_PlayerHub, index));
    return keys;
}

// The throw ends the cheat before it has written anything and is caught in WithTitleData, which
// puts the term in the log. Call it only from a cheat that runs there.
NPCType NpcChosenIn(const Dropdown& list) {
    auto npc = ParseEnum<NPCType>(list.Chosen());
    if (!npc) throw Error("DebugSettings/ChooseVillager");
    return *npc;
}

void LeavePause() {
    if (auto screen = GameScreen::Instance()) screen->HidePauseMenu();
}
}  // namespace

// These two lists act as soon as their choice changes, without a button. Subscribing in Init
// instead would add another handler each time Init runs.
void DebugDialog::OnCreate() {
    NPCListDropDown->changed.Subscribe(this, [this] { LabelNpcButtons(); });
    LanguageListDropDown->changed.Subscribe(
        this, [this] { Localization::SetLanguage(LanguageListDropDown->Chosen()); });
}

void DebugDialog::Init() {
    // Read once, at this moment. A login that comes later does not wake these controls until Init
    // runs again.
    for (auto& control : needLogin) control->interactable = PlayFabWrapper::Instance().LoggedInToPlayFab();
    ListItems();
    LevelListDropDown->SetOptions(StageOptions());
    NPCListDropDown->SetOptions(OptionsOf<NPCType>());
    SoundListDropDown->SetOptions(OptionsOf<AudioReference>());
    std::vector<std::string> languages;
    for (auto& language : Localization::Languages()) languages.push_back(language.name);
    LanguageListDropDown->SetOptions(languages);
    auto current = std::ranges::find(languages, Localization::Current().name);
    // The value is a position, so the third language is 2. It is set silently because the handler
    // from OnCreate would otherwise set the current language all over again.
    LanguageListDropDown->SetValueSilently(int(current - languages.begin()));
    ItemAmount->SetValue("1");
    // Copied from the hero without raising a change, so filling the panel does not count as
    // switching the cheat. Without a hero the toggle stays as it is.
    if (Player::instance) InvincibleToggle->SetOnSilently(Player::instance->DebugInvincible);
    ShowStoredFlags();
    // Has to follow the filling of the NPC list, since the labels depend on the villager chosen
    // there.
    LabelNpcButtons();
    // Called as if the toggle had been used, so that the preset fields and DungeonName agree with
    // it. Merely filling the panel therefore overwrites a DungeonName set earlier.
    OnDungeonRandomToggle();
}

void DebugDialog::ListItems() {
    // Classes that are kept out of the gift list. They are compared with ItemClass as a whole, so
    // a class that only begins with one of these words is still offered.
    static constexpr std::string_view NO_GIFTS[] = {"AssetBundle", "InkPot",   "DefaultRararadiDrawing",
                                                    "Enhancement", "TreeSeed", "GemPile"};
    auto& catalog = CatalogData::Instance();
    if (!catalog.catalogDataLoaded.Get()) return Report("DebugSettings/NoCatalogData");
    std::vector<std::string> options;
    for (auto& item : catalog.catalog) {
        if (std::ranges::count(NO_GIFTS, item->ItemClass) > 0) continue;
        // The id keeps two items of the same display name apart: "Hat(a)" and "Hat(b)" are
        // different options and so different keys below.
        options.push_back(Format("{0}({1})", item->DisplayName, item->ItemId));
        giftItemReference[options.back()] = item;
    }
    ItemListDropDown->SetOptions(options);
}

// Shows the hub's flythrough flags and the rescue status as they are stored. A key without a value
// still gets its line, with nothing after the colon. When the data is not loaded, the log keeps
// what it had.
void DebugDialog::ShowStoredFlags() {
    auto& values = PlayerTitleData::Instance();
    if (!values.dataLoaded.Get()) return;
    Report("");
    for (auto& key : HubFlythroughKeys())
        ReportMore(key + ":" + values.TryGetPlayerTitleData(key).value_or(""));
    ReportMore(
        values.TryGetPlayerTitleData(PlayerTitleData::PlayerTitleData_Key_NPCRescueStatus).value_or(""));
}

// Each button names what can be done next, so a rescued villager gets "Unrescue". With no villager
// chosen, the test stops before the status is asked for, and the labels are "Rescue" and
// "Rebuild".
void DebugDialog::LabelNpcButtons() {
    auto npc = ParseEnum<NPCType>(NPCListDropDown->Chosen());
    auto& player = PlayerData::Instance();
    SetRescue->SetTerm(npc && player.GetCurrentRescueStatusFromPlayerTitleData(*npc)
                           ? "DebugSettings/Unrescue"
                           : "DebugSettings/Rescue");
    SetBuilding->SetTerm(npc && player.GetCurrentBuildingStatusFromPlayerTitleData(*npc)
                             ? "DebugSettings/Unbuild"
                             : "DebugSettings/Rebuild");
}

// Callers pass terms as well as finished sentences, and both go through Localization::Get. This
// relies on Get handing back a text that is no term.
void DebugDialog::Report(const std::string& textOrTerm) {
    OnScreenDebugLog->text = Localization::Get(textOrTerm);
}

void DebugDialog::ReportMore(const std::string& textOrTerm) {
    const std::string& before = OnScreenDebugLog->text.Get();
    // The line break goes only between entries: the first stands alone, and the second starts a
    // new line. The whole right side is built before the assignment, so it is no matter that
    // before refers to the text being replaced.
    OnScreenDebugLog->text = before + (before.empty() ? "" : "\n") + Localization::Get(textOrTerm);
}

// Runs the cheat before it returns, so a cheat may capture locals of its caller. An exception
// replaces the log with its text, but nothing is rolled back: what the cheat wrote before the
// throw stays written.
void DebugDialog::WithTitleData(const std::function<void()>& cheat) {
    if (!PlayerTitleData::Instance().dataLoaded.Get()) return Report("DebugSettings/NoTitleData");
    try {
        cheat();
    } catch (const std::exception& error) {
        Report(error.what());
    }
}

void DebugDialog::OnSetLevel() {
    WithTitleData([this] {
        auto& player = PlayerData::Instance();
        // Stages are saved one by one up to and including the chosen position, so choosing
        // position 2 saves 0, 1 and 2. Choosing the empty option at the end saves all the stages,
        // since only the empty one itself is skipped.
        for (int i = 0; i <= LevelListDropDown->Value(); i++)
            if (auto& stage = LevelListDropDown->Options().at(i); !stage.empty())
                player.SaveFurthestStageReached(stage);
        // One save after the loop covers all the stages.
        player.SavePlayerData();
        Report(Format(Localization::Get("DebugSettings/FurthestStageNotificationText"),
                      LevelListDropDown->Chosen()));
    });
}

void DebugDialog::OnSetRescue() {
    WithTitleData([this] {
        auto& player = PlayerData::Instance();
        NPCType npc = NpcChosenIn(*NPCListDropDown);
        player.UpdateNPCRescueStatus(npc, player.GetCurrentRescueStatusFromPlayerTitleData(npc), true);
        // Comes after the update, because the labels are worked out from the stored status.
        LabelNpcButtons();
        // The status is read again rather than kept from before, so the log tells what is stored
        // now.
        Report(Format("{0}:{1}", npc, player.GetCurrentRescueStatusFromPlayerTitleData(npc)));
    });
}

// Takes the same steps as OnSetRescue, for the villager's building. If no villager is chosen,
// NpcChosenIn throws before the update and the labels stay as they are.
void DebugDialog::OnSetBuilding() {
    WithTitleData([this] {
        auto& player = PlayerData::Instance();
        NPCType npc = NpcChosenIn(*NPCListDropDown);
        player.UpdateNPCBuildingRebuildStatus(npc, player.GetCurrentBuildingStatusFromPlayerTitleData(npc),
                                              true);
        LabelNpcButtons();
        Report(Format("{0}:{1}", npc, player.GetCurrentBuildingStatusFromPlayerTitleData(npc)));
    });
}

void DebugDialog::OnClearCutscenes() {
    WithTitleData([this] {
        auto& values = PlayerTitleData::Instance();
        Report("");
        for (auto& keys : {StageFlythroughKeys(), HubFlythroughKeys()})
            for (auto& key : keys) {
                // A key that was never stored holds no value and so differs from True as well. It
                // is skipped, which keeps the clearing from creating an entry for each key that
                // could exist.
                if (values.TryGetPlayerTitleData(key) != Constants::True) continue;
                values.AddOrUpdatePlayerTitleData(key, Constants::False);
                ReportMore(Format(Localization::Get("DebugSettings/CutsceneNotificationText"), key));
            }
        // Saved once for all the keys, also when none of them had to be changed.
        values.ForceSavePlayerTitleData();
    });
}

void DebugDialog::OnClearAchievements() {
    WithTitleData([this] {
        // Puts an empty container in place of the whole progress, so no achievement has to be
        // named here.
        PlayerData::Instance().UpdateAchProgress(AchProgressContainer{}, true);
        Report("DebugSettings/AchievemnentNotificationText");
    });
}

void DebugDialog::OnGiveItem() {
    WithTitleData([this] {
        std::string option = ItemListDropDown->Chosen();
        // Asked before the lookup below: operator[] would add an empty pointer for an unknown
        // option, and that pointer would then be dereferenced. This and the two checks of the
        // amount come before the reward, so refused input changes nothing.
        if (!giftItemReference.contains(option)) return Report("DebugSettings/Gift_NotFound");
        auto amount = ParseInteger(ItemAmount->Value());
        if (!amount) return Report("DebugSettings/Gift_NoNumber");
        if (*amount < 1) return Report("DebugSettings/Gift_TooFew");
        auto& item = *giftItemReference[option];
        NPCQuestController::OnRewardCollectionTest(item.ItemClass, item.ItemId);
        PlayerData::Instance().SavePlayerData();
        Report(Format(Localization::Get("DebugSettings/Gift_Given"), option, ItemAmount->Value()));
    });
}

void DebugDialog::OnForceNewQuest() {
    WithTitleData([this] {
        Report("DebugSettings/ForceNewQuest_Clear");
        // The old progress goes first, so that InitializeQuest starts from an empty one.
        PlayerData::Instance().UpdateNPCQuestProgress(NPCQuestProgressContainer{}, true);
        ReportMore("DebugSettings/ForceNewQuest_Create");
        NPCQuestController::Instance().InitializeQuest();
        ReportMore("DebugSettings/ForceNewQuest_Refresh");
    });
}

// The flag lives on the hero and not in the stored data, so this does not pass through
// WithTitleData. Without a hero it does nothing and reports nothing.
void DebugDialog::OnInvincibleToggle() {
    if (!Player::instance) return;
    Player::instance->DebugInvincible = InvincibleToggle->IsOn();
    Report(InvincibleToggle->IsOn() ? "DebugSettings/InvincibiltyOn_Text"
                                    : "DebugSettings/InvincibiltyOff_Text");
}

// Asks for the new scene first and then takes away the pause menu and this panel, which would
// otherwise stay in front of it.
void DebugDialog::ShowIntroNow() {
    Report("DebugSettings/ShowIntroComplete");
    GameScreen::StaticLoadSceneWithLoadingScreen(Constants::Scene_Bookshelf_Cutscene);
    LeavePause();
    Close();
}

void DebugDialog::PlaySelectedSound() {
    auto path = AudioConstants::TryGetEventPath(SoundListDropDown->Chosen());
    // A sound without a path is still passed on, with an empty one, and the log shows what
    // PlayOneShot answers. Without a controller the log stays as it was.
    if (auto sounds = FMODController::Instance()) Report(sounds->PlayOneShot(path.value_or(""), &object));
}

void DebugDialog::OnResetRating() { DialogController::ResetAppRating(); }

void DebugDialog::OnSetRatingAvailable() { DialogController::SetRatingAvailable(); }

void DebugDialog::OnDungeonRandomToggle() {
    bool random = DungeonRandomToggle->IsOn();
    DungeonPresettings->SetActive(!random);
    // DungeonEntryDialog takes an empty name as leave to draw one at random and keeps any other.
    // Type 2 and difficulty 7 give "Dungeon_Castle_TimeAttack_2_Easy_7". The two fields are read
    // only here, so a number changed later counts once this runs again.
    DungeonManager::DungeonName = random
                                      ? ""
                                      : Format("Dungeon_Castle_TimeAttack_{0}_Easy_{1}",
                                               DungeonTypeNumber->Value(), DungeonDifficultyNumber->Value());
    LOG_INFO("* OnDungeonRandomToggle() {0}", DungeonManager::DungeonName);
}

void DebugDialog::OnClearPlayerData() {
    auto dialogs = DialogController::GetInstance();
    if (!dialogs) return Report("DebugSettings/ClearPlayerFailed");
    // The answer comes later, when this panel may be gone, hence WhileAlive. Declining has no
    // action of its own.
    dialogs->ShowConfirmDialog(Localization::Get("DebugSettings/ClearPlayerInventoryConfirm"),
                               WhileAlive(this, [this] { DoClearPlayerData(); }), {}, true);
}

// Each step checks its own conditions, so one that refuses does not hold up those after it. The
// sketchbook folder is found by the player's id, so the local data has to go before ResetPlayer.
void DebugDialog::DoClearPlayerData() {
    ClearPlayerTitleData();
    ClearPlayerInk();
    PlayerTitleData::ClearDeviceSettings();
    ClearPlayerLocalData();
    ClearPlayerInventory();
    PlayFabWrapper::Instance().ResetPlayer();
}

void DebugDialog::ClearPlayerTitleData() {
    WithTitleData([this] {
        Report("DebugSettings/PlayerTitleDataStarted");
        PlayerTitleData::Instance().ClearPlayerTitleData();
    });
}

void DebugDialog::ClearPlayerInk() {
    auto& purse = *PlayerData::Instance().currencyManager;
    // Takes off exactly what is there: a balance of 120 less 120 leaves none.
    purse.SubstractVirtualCurrency(purse.Balance(CurrencyType::IK), CurrencyType::IK);
}

// Also an operation in its own right, and then it deletes without asking first.
void DebugDialog::ClearPlayerLocalData() {
    ClearPlayerSketchbookDirectory();
    ClearLocalFiles();
}

void DebugDialog::ClearPlayerSketchbookDirectory() {
    const std::string& player = PlayFabWrapper::Instance().PlayFabId.Get();
    auto folder = Format(Constants::FileLocation_SketchbookDrawings_PlayerDirectory, Files::Folder(), player);
    // The id becomes part of the path, so it is checked before anything is deleted. An id such as
    // ".." would lead to a folder that is not this player's.
    if (!Files::IsPlainName(player))
        LOG_ERROR("Unable to delete: {0}: the player's id is no name of a folder", folder);
    else if (Files::Exists(folder) && !Files::Delete(folder))
        LOG_ERROR("Unable to delete: {0}: the disk has refused", folder);
}

void DebugDialog::ClearLocalFiles() {
    Files::Delete(FileService::File_JSON_Inventory);
    Files::Delete(FileService::File_JSON_PlayerTitleData);
}

void DebugDialog::ClearPlayerInventory() {
    auto& player = PlayerData::Instance();
    // The inventory hangs on the player data and not on the title data, so it has its own check in
    // place of WithTitleData.
    if (!player.playerDataLoaded.Get()) return Report("DebugSettings/ClearPlayerFailed");
    Report("DebugSettings/ClearPlayerInventoryStarted");
    // The outcome arrives through callbacks, possibly after this panel has gone, so both are
    // guarded. Success closes the panel, while failure leaves it open with the reason in the log.
    auto cleared = WhileAlive(this, [this] {
        Report("DebugSettings/ClearPlayerDataComplete");
        LeavePause();
        Close();
    });
    auto failed = WhileAlive(this, [this] { Report("DebugSettings/ClearPlayerFailed"); });
    player.ClearPlayerInventory([cleared](auto&) { cleared(); }, [failed](auto&) { failed(); });
}

// Either owner may be unset, so each is tested by itself.
void DebugDialog::Close() {
    if (parentDialog) parentDialog->Close();
    if (notification) notification->Hide();
}
