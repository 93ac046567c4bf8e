#pragma once

#include "game/gameplay_ui/hud/HideableUI.h"

// The display's row of menu buttons. The village has all of them, a level only sketchbook and missions.
class HubPanel : public HideableUI {
public:
    Ref<SceneObject> RewardAdPagesButton, SketchbookButton, BookShelfButton, MOTDButton, MissionButton;

    void OnClickBookShelf();
    void OnClickSketchbook();
    void OnClickMission();
    void ShowBookshelfDialog();
    void HideBookshelfDialog();

    using HideableUI::Refresh;
    void Refresh(bool totalRefresh) override;
    void SetAsHub();
    void SetAsInGame();

    void OnStart() override;

private:
    void RefreshMissionAlert();
};
