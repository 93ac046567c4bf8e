/*
 * Declares a panel of cheats whose public operations are registered by name, while private helpers
 * fill its lists and write its log. Init prepares the lists and labels that the operations then
 * read, and Close acts on whichever owner is set.
 */
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"

class Button;
class Control;
class Dialog;
class Dropdown;
class InputField;
class SettingsDialog;
class Text;
class Toggle;
struct CatalogItem;

// A developer's cheats. They write what normal play writes, and each reports in the dialog's log.
class DebugDialog : public Component {
public:
    // Close uses this and notification, and copes with either being unset.
    Ref<SettingsDialog> parentDialog;
    Ref<Dialog> notification;

    Ref<Text> OnScreenDebugLog;
    Ref<Toggle> InvincibleToggle, DungeonRandomToggle;
    Ref<Dropdown> LanguageListDropDown, ItemListDropDown, LevelListDropDown, NPCListDropDown,
        SoundListDropDown;
    Ref<InputField> ItemAmount, DungeonTypeNumber, DungeonDifficultyNumber;
    Ref<Button> SetRescue, SetBuilding;
    Ref<SceneObject> DungeonPresettings;
    std::vector<Ref<Control>> needLogin;  // dead without one at the service

    void OnCreate() override;
    void Init();
    void Close();

    void OnSetLevel();
    void OnSetRescue();
    void OnSetBuilding();
    void OnClearCutscenes();
    void OnClearAchievements();
    void OnGiveItem();
    void OnForceNewQuest();
    void OnInvincibleToggle();
    void ShowIntroNow();
    void PlaySelectedSound();
    void OnResetRating();
    void OnSetRatingAvailable();
    void OnDungeonRandomToggle();

    void OnClearPlayerData();  // asks first
    // Erases at once. The question is asked only by OnClearPlayerData, which calls this when the
    // answer is yes.
    void DoClearPlayerData();
    void ClearPlayerTitleData();
    void ClearPlayerInk();
    void ClearPlayerLocalData();
    void ClearPlayerSketchbookDirectory();
    void ClearLocalFiles();
    void ClearPlayerInventory();

private:
    void ListItems();
    void ShowStoredFlags();
    void LabelNpcButtons();
    void WithTitleData(const std::function<void()>& cheat);
    void Report(const std::string& textOrTerm);
    void ReportMore(const std::string& textOrTerm);

    // Filled by ListItems under the exact text it puts in the list, such as "Hat(a)". OnGiveItem
    // finds the item by that text, so the two have to agree on its format.
    std::map<std::string, std::shared_ptr<CatalogItem>> giftItemReference;  // by option
};
