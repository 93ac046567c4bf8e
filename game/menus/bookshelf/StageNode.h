#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/foundation/ValidatedBehaviour.h"
#include "game/playerdata/LevelProgress.h"

class Graphic;
class Image;
class Sprite;
class StoryBookPage;
class Text;
struct LevelProgress;
struct StageDetail;

// Available is the furthest stage reached, and Current the one that the player has chosen.
ENUM(StageStatus, NotIncluded, Unavailable, Available, Completed, Current)

// One stage on the page of its level: a little picture with its stars. A press only chooses it.
class StageNode : public ValidatedBehaviour {
public:
    Ref<Button> button;
    Ref<Image> selectedRing, unselectedRing, stageImageIcon, stageInfoImage;
    std::vector<Ref<Graphic>> itemsToDesaturate;
    std::vector<Ref<Image>> starImages;
    std::shared_ptr<Sprite> starSprite, starSprite_Greyed;
    Ref<Text> stageTitle;
    Ref<SceneObject> arrow;

    Ref<StoryBookPage> storyBookPage;
    int stage = 0;  // within its level, from 1
    int stars = 0;
    Property<StageStatus> stageStatus{StageStatus::NotIncluded};
    Value<std::map<ProgressType, std::shared_ptr<LevelProgress>>> levelProgress;

    static bool DoesStageSceneExist(int level, int stage);
    int Level() const;
    std::string Name() const;  // as the player reads it
    std::shared_ptr<Sprite> Picture() const;
    bool IsPlayable() const { return stageStatus.Get() > StageStatus::Unavailable; }

    void SetDetails(const StageDetail& detail);
    void SetStatus(int pageLevel, int furthestLevel, int furthestStage);
    void SetPosition(int count);  // in a row of so many
    void ShowArrow(bool show);    // only over the first chapter's next stage

    void OnClick();
    void ChangeCurrentStage(bool instant);
    void GoToScene();  // after an ad, if one is due

    void OnStart() override;

private:
    void SetupProgress();
    int CountStars() const;
    void UpdateProgress();
    void SetVisibility();

    std::shared_ptr<Sprite> stageSprite, stageSprite_Greyed;
};
