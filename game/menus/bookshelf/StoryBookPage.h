#pragma once

#include <map>

#include "engine/animation/Tween.h"
#include "game/menus/bookshelf/BookPage.h"
#include "game/playerdata/LevelProgress.h"

class Image;
class LevelDetail;
class RararadiDrawing;
class Rectangle;
class StageNode;
struct LevelProgress;
struct StageDetail;

// The map of one level. The player's hero walks to the stage that is chosen, and the play buttons start it.
class StoryBookPage : public BookPage {
public:
    Ref<Image> splashImage;
    Ref<Rectangle> trail1, trail2, arrow1;
    std::shared_ptr<Template> stageTemplate;  // none: the page holds its nodes already
    std::shared_ptr<Template> stageTrailTemplate;
    Ref<SceneObject> currentProgressMarker;
    Ref<SceneObject> notReached;  // in place of the stage's panel while no stage is open
    float tweenTime = 1;          // real seconds from one node to the next

    int level = 0;
    std::map<int, Ref<StageNode>> stages;
    Value<bool> initialized;  // its stages are there
    std::map<ProgressType, std::shared_ptr<LevelProgress>> levelProgress;

    void SetInfo(std::shared_ptr<PageInfo> pageInfo) override;
    bool OnSelection() override;
    bool Show(bool show) override;
    void ShowMarker(bool show) override;
    bool IsPlayable() const override;

    void UpdateCurrentStage(Ref<StageNode> stage, bool instant);
    void Play();  // the selected stage, if the player has come that far
    void SetStickFigureDrawing(Ref<RararadiDrawing> drawing);
    void ShowArrowOnCurrentStage(bool show);
    void CalculateProgress(ProgressType type, const StageNode& stage);  // adds its goal to the level's

    // Trails that show only once the stage they lead to is open, for a page that does without painted ones.
    void SetStageTrails();  // finds those that are on the page, "StageTrail_2" for the way to stage 2
    void AddStageTrails();  // lays one from each node to the next
    void SetStageTrailActive(const StageNode& stage);

protected:
    void SetupMainTitle() override;
    void SetupBottomTitle() override;
    void SetupBottomButton() override;

private:
    void SetupFromNew(const LevelDetail& detail);
    void PopulateStages(const LevelDetail& detail);
    void PopulateStage(Ref<StageNode> node, const StageDetail& detail);
    void KeepTrailTo(Ref<StageNode> node, Ref<SceneObject> trail);
    void RemoveAllTweens(bool fullReset);
    void SetupCurrentStages();
    void WalkOnFrom(Ref<StageNode> passed, Ref<StageNode> reached);
    void PlaceMarker(Ref<StageNode> target);
    void WalkToSelectedStage(float delay);
    void Arrive();
    void Face(float direction);
    void ShowHideLeftPanel(bool show);
    void ShowSelectedStage();
    std::string StageTitle() const;

    std::map<int, Ref<SceneObject>> stageTrails;  // by the stage that they lead to
    Ref<StageNode> selectedStage;
    Ref<StageNode> currentStagePosition;  // where the marker stands, or which it reaches next
    Ref<RararadiDrawing> rararadiDrawing;
    bool hasWalkedOn = false;  // to the newest stage, which the hero shows once
    Tween walk;
};
