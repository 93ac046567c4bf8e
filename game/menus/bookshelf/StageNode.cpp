/*
 * Runs one stage on a level's page: its picture, rings, title and stars, and the way from a press
 * to the loaded scene. SetDetails fills the node, SetStatus ranks it against the furthest stage
 * reached, and changes of stageStatus redraw it through SetVisibility. A press reports to the
 * page, which moves the marker; GoToScene later loads the level. The node needs its storyBookPage
 * before SetDetails, because Level() gives 0 without one and names, title and goals are built from
 * it.
 */
#include "game/menus/bookshelf/StageNode.h"

#include "engine/core/Scene.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/audio/FMODController.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/menus/bookshelf/StoryBookPage.h"
#include "game/menus/motion/Motions.h"
#include "game/playerdata/LevelProgress.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/StatManager.h"
#include "game/services/AdsManager.h"

REFLECT(StageNode) {
    FIELD(button);
    FIELD(selectedRing);
    FIELD(unselectedRing);
    FIELD(stageImageIcon);
    FIELD(stageInfoImage);
    FIELD(itemsToDesaturate);
    FIELD(starImages);
    FIELD(starSprite);
    FIELD(starSprite_Greyed);
    FIELD(stageTitle);
    FIELD(arrow);
    FIELD(stars);
    OPERATION(IsPlayable);
    OPERATION(OnClick);
}

bool StageNode::DoesStageSceneExist(int level, int stage) {
    return Scenes::Exists(Format(Constants::Scene_Level, level, stage));
}

int StageNode::Level() const { return storyBookPage ? storyBookPage->level : 0; }

std::string StageNode::Name() const {
    return Localization::Get(Format(Constants::Localization_Title_Stage, Level(), stage));
}

std::shared_ptr<Sprite> StageNode::Picture() const { return IsPlayable() ? stageSprite : stageSprite_Greyed; }

void StageNode::OnStart() {
    if (!storyBookPage) storyBookPage = object.GetComponentInParent<StoryBookPage>();
    SetupPointerEnterVisual(button);
}

void StageNode::SetDetails(const StageDetail& detail) {
    // If either anchor is zero the pair counts as not given, and the node keeps the anchors it
    // has.
    if (detail.anchorMin != Vector2{} && detail.anchorMax != Vector2{})
        GetComponent<Rectangle>()->SetAnchors(detail.anchorMin, detail.anchorMax);
    stage = detail.number;
    object.name = Format(Constants::Scene_Stage_Naming, Level(), stage);
    stageTitle->text = Format(Localization::Get("BookshelfMenu/Stage_TitleNumbers"), Level(), stage);
    stageImageIcon->transform.SetLocalScale({detail.scale, detail.scale, 1});
    stageSprite = detail.avatar;
    stageSprite_Greyed = detail.avatar_gray;
    // The stars are counted from the goals, so the goals have to be set up first.
    SetupProgress();
    UpdateProgress();
    ShowArrow(false);
    // Subscribed after the two sprites are stored, because SetVisibility takes its picture from
    // them.
    stageStatus.Subscribe(this, [this] { SetVisibility(); });
}

void StageNode::SetupProgress() {
    std::map<ProgressType, std::shared_ptr<LevelProgress>> goals;
    // Each goal is copied into an object of this node's own. The map holds one per type, so a
    // second goal of the same type replaces the first.
    for (auto& goal : LevelDetails::GetCurrentStageProgress(Level(), stage))
        if (goal.type != ProgressType::None) goals[goal.type] = std::make_shared<LevelProgress>(goal);
    levelProgress = goals;
}

// One for the end of the stage, two with any find, three with all of them.
int StageNode::CountStars() const {
    auto& player = PlayerData::Instance();
    bool isLast = stage >= LevelDetails::MAX_STAGES;
    // A stage is finished once the player has got to the one after it. If MAX_STAGES were 5, 2x3
    // would need 2x4, and 2x5 would need 3x1.
    LevelAndStage next = isLast ? LevelAndStage{Level() + 1, 1} : LevelAndStage{Level(), stage + 1};
    if (PlayerData::FurthestStage() < next) return 0;

    bool any = false, all = true;
    // With goals of 3 and 2, finds of 0 and 0 give one star, 1 and 0 give two, 3 and 2 give three.
    // With no goals at all any stays false, which gives one star.
    for (auto& [type, goal] : levelProgress.Get()) {
        int found = player.GetPlayerLevelProgress(goal.get());
        any |= found > 0;
        all &= found >= goal->numberToFind;
    }
    if (!any) return 1;
    return all ? 3 : 2;
}

void StageNode::UpdateProgress() {
    stars = CountStars();
    for (int i = 0; i < int(starImages.size()); i++) {
        starImages[i]->sprite = i < stars ? starSprite : starSprite_Greyed;
        starImages[i]->color = i < stars ? Color::White : Color{0.5f, 0.5f, 0.5f, 1};
    }
    StatManager::Instance().OnStageCompleteWithStars(InteractablesID::Stagestar,
                                                     Format(Constants::Scene_Level, Level(), stage), stars);
}

void StageNode::SetStatus(int pageLevel, int furthestLevel, int furthestStage) {
    // A stage without a scene in the build stays NotIncluded whatever the player has reached; a
    // higher status would make it playable.
    if (stageStatus.Get() == StageStatus::NotIncluded) return;
    // Pairs compare by level first and then by stage. With the furthest at 2x3, 1x5 is Completed,
    // 2x3 is Available and 2x4 is Unavailable. Current is not given here but by
    // ChangeCurrentStage.
    std::pair own(pageLevel, stage), furthest(furthestLevel, furthestStage);
    if (own == furthest)
        stageStatus = StageStatus::Available;
    else
        stageStatus = own < furthest ? StageStatus::Completed : StageStatus::Unavailable;
    ChannelLogger::LogChannel("stage", LogSeverity::Message,
                              "[BS] {0}x{1} Stage::SetStatus() furthest {2}x{3}, stageStatus = {4}",
                              pageLevel, stage, furthestLevel, furthestStage, stageStatus.Get());
}

void StageNode::SetVisibility() {
    StageStatus status = stageStatus;
    bool current = status == StageStatus::Current;
    selectedRing->object.SetActive(current);
    unselectedRing->object.SetActive(!current && status != StageStatus::NotIncluded);
    if (status == StageStatus::NotIncluded) return;

    // A stage out of reach can be pressed as well; OnClick then selects it without making it
    // Current.
    button->interactable = true;
    stageImageIcon->sprite = Picture();
    stageInfoImage->object.SetActive(IsPlayable());
    stageInfoImage->color = current ? PalloColors::BlizzardBlue : PalloColors::DarkGray;
    // The page also gives Available to a playable stage that is no longer selected. Leaving the
    // stars alone here keeps them shown on such a stage.
    if (status != StageStatus::Available)
        for (auto& star : starImages) star->object.SetActive(IsPlayable());
    if (current && !itemsToDesaturate.empty())
        itemsToDesaturate.front()->color = WithAlpha(itemsToDesaturate.front()->color, 1);
}

void StageNode::SetPosition(int count) {
    if (count == 0) return;
    // A single stage, or the middle one of an odd row, sits in the centre: of five, 5 / 2 + 1 = 3.
    if (count < 2 || (count % 2 == 1 && stage == count / 2 + 1)) return transform.SetLocalPosition({});
    auto row = object.Parent()->GetComponent<Rectangle>();
    float room = row ? row->Width() : 2000, own = GetComponent<Rectangle>()->Width();
    Vector3 place = transform.LocalPosition();
    // The others stand in equal steps to either side. Three stages in a room of 2000 are 2000 / 4
    // = 500 apart, so stage 1 goes to -500 and stage 3 to 500. A row no wider than one node uses
    // the node's width as the step.
    place.x = (room > own ? room / float(count + 1) : own) * float(stage - count / 2 - 1);
    transform.SetLocalPosition(place);
}

void StageNode::ShowArrow(bool show) {
    if (!arrow) return;
    show = show && Level() == 1 && stage > 1 && PlayerData::Instance().IndicateNextStage(Level(), stage);
    arrow->SetActive(show);
    if (auto bobbing = arrow->GetComponentInChildren<UpDownLoop>()) bobbing->Play();
}

void StageNode::OnClick() {
    if (IsPlayable())
        ChangeCurrentStage(false);
    else
        storyBookPage->UpdateCurrentStage(this, false);
}

void StageNode::ChangeCurrentStage(bool instant) {
    stageStatus = StageStatus::Current;
    Constants::SetCurrentAndFarthestStageReached(Level(), stage);
    storyBookPage->UpdateCurrentStage(this, instant);
}

void StageNode::GoToScene() {
    ChannelLogger::LogChannel("stage", LogSeverity::Message, "Stage GoToScene clicked");
    constexpr auto PLACEMENT = Constants::AdInterstitial::AdInterstitial_StartLevelv1_3;
    auto due = AdsManager::CanPlayAdInterstitial(PLACEMENT);
    Ref<FMODController> muted;
    // For other answers muted stays empty, and then neither this method nor startLevel touches the
    // sound.
    if (due == AdsManager::PlayAdResult::Yes || due == AdsManager::PlayAdResult::No_SkipOnCount)
        muted = FMODController::Instance();
    if (muted) muted->SetMasterMute(true);

    // Level and stage are captured by value, so the callback does not need the node, which may be
    // gone when an ad ends.
    auto startLevel = [muted, level = Level(), stage = stage] {
        if (muted) muted->SetMasterMute(false);
        if (auto screen = GameScreen::Instance()) screen->LoadLevel(level, stage, true);
    };
    // On false startLevel runs right here, so the mute is lifted and the level loads without an ad
    // too.
    if (!AdsManager::PlayAdInterstitial(PLACEMENT, startLevel)) startLevel();
}
