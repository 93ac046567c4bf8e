#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Maths.h"
#include "game/foundation/Singleton.h"

class AchievementTile;
class AnimatedElement;
class ScrollView;
class SketchTabs;
class Template;
class TopTitlePanel;
class VersusTab;

// The list of goals: a strip of the quests that the player has accepted, and one of all achievements. The
// game screen opens and closes it.
class HubMissionMenu : public Singleton<HubMissionMenu> {
public:
    struct Strip {
        Ref<SketchTabs> tab;
        Ref<ScrollView> scrollWindow;
        Ref<SceneObject> content;  // lays its tiles out
        std::vector<Ref<AchievementTile>> tiles;
    };

    Ref<AnimatedElement> uiElement;
    Ref<TopTitlePanel> topTitlePanel;  // gives way to the menu
    Ref<SceneObject> contents;         // comes when the panel has opened
    Ref<SceneObject> emptyContent;
    Strip missions, achievements;
    Color activeTabColor;
    std::shared_ptr<Template> tilePrefab;
    std::vector<std::shared_ptr<Template>> particles;  // of a collected reward
    Ref<SceneObject> particleObject;
    std::shared_ptr<Template> versusGUIPrefab;
    Ref<VersusTab> versusTab;

    bool isHubMissionActive() const;
    void ToggleActive(bool active);
    void OnClose();
    void OnClickMissionTab() { ShowStrip(missions); }
    void OnClickAchievementTab() { ShowStrip(achievements); }
    void RefreshVersusTab(bool forceLoggedIn, bool forceLoggedOut);

    // Whether a reward waits there. The tab's badge follows.
    bool CheckIsAnyAchievementCompleted() { return CheckIsAnyCompleted(achievements); }
    bool CheckIsAnyQuestCompleted() { return CheckIsAnyCompleted(missions); }
    bool RefreshAlerts();  // both

    void ShowVFX();
    static Routine Celebrate(Ref<SceneObject> holder);  // the menu's particles, under any object

    void OnStart() override;

private:
    void SetupPrizes();
    void DataLoaded();
    void QuestsDataLoaded();
    void AddNewTile(Strip& strip, const std::string& goalID);
    void Opened();
    void ShowStrip(Strip& chosen);
    void ToggleTabContent(Strip& strip, bool isEnabled);
    static bool CheckIsAnyCompleted(Strip& strip);
};
