/*
 * Runs the page of one level: it sets up the stage nodes and their trails, remembers the chosen
 * stage, walks the hero's marker to it and starts it. SetInfo comes first, as it fills stages, the
 * map by number that the rest relies on. On selection SetupCurrentStages ranks the nodes and picks
 * one through ChangeCurrentStage, which calls back into UpdateCurrentStage to refresh the panels
 * and move the marker. selectedStage is where the marker should end up; currentStagePosition is
 * the node it stands on or is walking to.
 */
#include "game/menus/bookshelf/StoryBookPage.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/appflow/GameScreen.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/hero/RararadiDrawing.h"
#include "game/menus/bookshelf/BookshelfUIControl.h"
#include "game/menus/bookshelf/LevelProgressPanel.h"
#include "game/menus/bookshelf/LevelUnlockButton.h"
#include "game/menus/bookshelf/StageNode.h"
#include "game/playerdata/LevelProgress.h"
#include "game/playerdata/PageInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"
#include "game/services/VersionManager.h"

REFLECT(StoryBookPage) {
    BASE(BookPage);
    FIELD(splashImage);
    FIELD(trail1);
    FIELD(trail2);
    FIELD(arrow1);
    FIELD(stageTemplate);
    FIELD(stageTrailTemplate);
    FIELD(currentProgressMarker);
    FIELD(notReached);
    FIELD(tweenTime);
}

static void LayTrail(const Ref<Rectangle>& trail, const TrailDetail& detail) {
    if (!trail) return;
    trail->SetAnchors(detail.anchorMin, detail.anchorMax);
    trail->transform.SetLocalRotation(Quaternion::Euler(0, 0, detail.rotation));
}

void StoryBookPage::SetInfo(std::shared_ptr<PageInfo> pageInfo) {
    BookPage::SetInfo(std::move(pageInfo));
    auto* chapter = dynamic_cast<LevelPageInfo*>(info.get());
    // Info of another kind, or without level data, leaves the page without stages and initialized
    // unset.
    if (!chapter || !chapter->level) return;
    const LevelDetail& detail = *chapter->level;
    level = detail.number;
    object.name = Format(Constants::Scene_Level_Naming, level);

    // With a template the nodes are made from the level data; without one the page must already
    // hold them, as many as the level has stages and in the same order.
    if (stageTemplate)
        SetupFromNew(detail);
    else
        PopulateStages(detail);
    if (stages.empty()) return Remove();

    if (splashImage) splashImage->sprite = info->avatar;
    LayTrail(trail1, detail.trail1);
    LayTrail(trail2, detail.trail2);
    if (arrow1) arrow1->object.SetActive(detail.hasArrow);
    ShowMarker(false);
    // Raised last, because whoever waits on it, such as LevelSlotItem, goes on to read the level
    // and goals of this page.
    initialized = true;
}

static bool IsStageInBuild(int level, int stage) {
    if (StageNode::DoesStageSceneExist(level, stage)) return true;
    ChannelLogger::LogChannel("info", LogSeverity::Warning,
                              "StoryBookPage Stage {0}x{1} is not in build settings", level, stage);
    return false;
}

// The nodes are the marker's siblings, so that it can walk among them however the book lies.
void StoryBookPage::SetupFromNew(const LevelDetail& detail) {
    // A stage missing from the build gets no node here, whereas PopulateStages keeps its node as
    // NotIncluded.
    for (auto& stage : detail.stages)
        if (IsStageInBuild(level, stage.number))
            PopulateStage(
                stageTemplate->Instantiate(currentProgressMarker->Parent())->GetComponent<StageNode>(),
                stage);
}

void StoryBookPage::PopulateStages(const LevelDetail& detail) {
    auto nodes = pageElement->GetComponentsInChildren<StageNode>(true);
    // Nodes and details are paired by index, so with differing counts a node could get another
    // stage's data. Nothing is populated then, and SetInfo removes the page because stages is
    // empty.
    if (nodes.empty() || nodes.size() != detail.stages.size())
        return ChannelLogger::LogChannel("info", LogSeverity::Error, "PopulateStages isn't set up correctly");
    for (size_t i = 0; i < nodes.size(); i++) PopulateStage(nodes[i], detail.stages[i]);
    SetStageTrails();
}

void StoryBookPage::PopulateStage(Ref<StageNode> node, const StageDetail& detail) {
    // emplace keeps the first node of a number. The second is destroyed, or it would stand on the
    // page unknown to the map.
    if (!stages.emplace(detail.number, node).second) {
        node->object.Destroy();
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "StoryBookPage {0} already contains Stage {1}", level, detail.name);
    }
    if (IsStageInBuild(level, detail.number)) node->stageStatus = StageStatus::Unavailable;
    node->storyBookPage = this;
    node->SetDetails(detail);
}

void StoryBookPage::SetStageTrails() {
    for (auto& child : pageElement->Children()) {
        if (child->name.find("StageTrail") == std::string::npos) continue;
        // The last character of the name is the stage that the trail leads to: StageTrail_3 gives
        // '3' - '0' = 3. The number must therefore be a single digit; a name ending in something
        // else finds no node.
        if (auto node = stages.find(child->name.back() - '0'); node != stages.end())
            KeepTrailTo(node->second, child);
    }
}

void StoryBookPage::AddStageTrails() {
    if (!stageTrailTemplate) return;
    for (auto& [number, node] : stages) {
        // A trail runs from the stage numbered one lower, so the first stage has none and a gap in
        // the numbers leaves a gap in the trails. Asking contains first also keeps the operator[]
        // below from inserting an empty node.
        if (!stages.contains(number - 1)) continue;
        auto start = stages[number - 1]->GetComponent<Rectangle>();
        // Length and angle are taken once from the local positions, so the nodes must be in their
        // places before this runs.
        Vector3 way = node->transform.LocalPosition() - start->transform.LocalPosition();
        auto trail = stageTrailTemplate->Instantiate(node->object.Parent());
        trail->name = Format("StageTrail_{0}", number);
        trail->SetSiblingIndex(0);  // under the nodes
        auto area = trail->GetOrAddComponent<Rectangle>();
        // With its pivot at the middle of the left edge, the trail stretches and turns about the
        // start node. A next node 300 across and 400 up makes it 500 long and tilts it that way.
        area->SetPivot({0, 0.5f});
        area->SetSize({way.Length(), start->Height() / 2});
        trail->transform.SetLocalPosition(start->transform.LocalPosition());
        trail->transform.SetLocalRotation(Quaternion::FromTo(Vector3::Right, way));
        KeepTrailTo(node, trail);
    }
}

void StoryBookPage::KeepTrailTo(Ref<StageNode> node, Ref<SceneObject> trail) {
    // Filed under the stage it leads to and shown by that stage's status: when stage 3 becomes
    // playable, the way from 2 to 3 appears.
    stageTrails[node->stage] = trail;
    node->stageStatus.Subscribe(trail, [node, trail] { trail->SetActive(node->IsPlayable()); });
}

void StoryBookPage::SetStageTrailActive(const StageNode& stage) {
    // A stage without a trail gets an empty entry from operator[], which the test then passes
    // over.
    if (auto trail = stageTrails[stage.stage]) trail->SetActive(false);
}

void StoryBookPage::CalculateProgress(ProgressType type, const StageNode& stage) {
    auto& goals = stage.levelProgress.Get();
    if (stage.stageStatus.Get() == StageStatus::NotIncluded || !goals.contains(type)) return;
    auto& sum = levelProgress[type];
    // The first goal of a type is copied, not shared, because setting stage to 0 below would
    // otherwise change the node's own goal. Each call adds to the sum, so a stage should be passed
    // once per type.
    sum = sum ? sum + goals.at(type) : std::make_shared<LevelProgress>(*goals.at(type));
    sum->stage = 0;
}

bool StoryBookPage::IsPlayable() const {
    return std::ranges::any_of(stages, [](auto& entry) { return entry.second->IsPlayable(); });
}

bool StoryBookPage::Show(bool show) {
    object.SetActive(!stages.empty());
    // Leaving the page stops its walk but not the other tweens; Play asks for the full reset.
    if (!show) RemoveAllTweens(false);
    if (notReached) notReached->SetActive(show && !IsPlayable());
    return BookPage::Show(show);
}

void StoryBookPage::RemoveAllTweens(bool fullReset) {
    walk.Cancel();
    if (!fullReset) return;
    Tween::CancelAll();
    if (!VersionManager::Instance().RemoteSettingsDevConfig.TweenReset) return;
    Tween::Reset();
    ChannelLogger::LogChannel("info", LogSeverity::Message, "StoryBookPage has reset the tweens");
}

bool StoryBookPage::OnSelection() {
    // Without a position the marker is placed at once instead of walking from where an earlier
    // visit left it. An empty selectedStage also shows, further down, whether SetupCurrentStages
    // made a choice.
    selectedStage = nullptr;
    currentStagePosition = nullptr;
    if (!BookPage::OnSelection()) return false;
    SetupCurrentStages();
    if (selectedStage) return true;

    // The stored stage may belong to another level. This page then opens on its first playable
    // stage, or on none if the player has not got this far.
    auto first = std::ranges::find_if(stages, [](auto& entry) { return entry.second->IsPlayable(); });
    if (first != stages.end()) first->second->ChangeCurrentStage(true);
    return true;
}

static std::optional<LevelAndStage> StoredStage(const char* key) {
    return Constants::FindStage(PlayerTitleData::Instance().TryGetPlayerTitleData(key).value_or(""));
}

void StoryBookPage::SetupCurrentStages() {
    auto current = StoredStage(PlayerTitleData::PlayerTitleData_Key_CurrentStage);
    auto stored = StoredStage(PlayerTitleData::PlayerTitleData_Key_FurthestStageReached);
    if (!current || !stored) {
        Constants::SetCurrentAndFarthestStageReached(1, 1);
        current = LevelAndStage{1, 1};
    }
    // An empty optional is less than one with a value, so with nothing stored the furthest is
    // current, which has a value by now. Current also wins when it is ahead: stored 2x1 and
    // current 2x3 give 2x3.
    auto furthest = *std::max(stored, current);
    // This has to precede the IsPlayable test below, which reads the status given here.
    for (auto& [number, node] : stages) node->SetStatus(level, furthest.level, furthest.stage);

    auto [currentLevel, number] = *current;
    if (currentLevel != level || !stages.contains(number) || !stages[number]->IsPlayable()) return;
    // The walk from the stage before is for a player whose current stage is the furthest one, and
    // only until hasWalkedOn is set, which the start of a walk does.
    if (current == furthest && stages.contains(number - 1) && !hasWalkedOn)
        WalkOnFrom(stages[number - 1], stages[number]);
    else
        stages[number]->ChangeCurrentStage(true);
}

// The hero is seen for a moment on the stage that was passed last.
void StoryBookPage::WalkOnFrom(Ref<StageNode> passed, Ref<StageNode> reached) {
    // This puts the marker on the reached stage and makes that stage the goal; only then is the
    // marker moved back to the passed one. The other way round, the marker would already stand at
    // the goal with nothing left to walk.
    reached->ChangeCurrentStage(true);
    PlaceMarker(passed);
    // The wait is twice as long as one step: a tweenTime of 0.5 gives a delay of 1.
    WalkToSelectedStage(2 * tweenTime);
}

void StoryBookPage::UpdateCurrentStage(Ref<StageNode> stage, bool instant) {
    // The stage left behind loses Current, or two nodes would show the selected ring. One out of
    // reach keeps its status, since Available would make it playable.
    if (selectedStage && selectedStage != stage && selectedStage->IsPlayable())
        selectedStage->stageStatus = StageStatus::Available;
    selectedStage = stage;
    ShowSelectedStage();
    // The marker is placed directly when it has nowhere to walk from or already stands on this
    // stage. During a walk currentStagePosition names the node still being approached, so a match
    // alone does not mean that the marker is there.
    if (instant || !currentStagePosition || (currentStagePosition == stage && !walk.Running())) {
        PlaceMarker(stage);
        ShowHideLeftPanel(true);
    } else {
        WalkToSelectedStage(0);
    }
}

void StoryBookPage::PlaceMarker(Ref<StageNode> target) {
    // A walk still running would pull the marker away from its new place.
    walk.Cancel();
    currentStagePosition = target;
    // As the last sibling the marker is drawn over the nodes and trails.
    currentProgressMarker->SetSiblingIndex(currentProgressMarker->Parent()->ChildCount() - 1);
    currentProgressMarker->transform.SetLocalPosition(target->transform.LocalPosition());
    ShowMarker(true);
}

// From node to node, by way of those between.
void StoryBookPage::WalkToSelectedStage(float delay) {
    ShowHideLeftPanel(false);
    auto next = stages.find(currentStagePosition->stage);
    // Each call goes one node further: from 2 to 4 the marker first walks to 3, and OnDone calls
    // again for 4. With equal numbers next stays put and the marker finishes its way to that node,
    // as when the stage being approached is chosen in mid-walk. The position must be set and in
    // the map.
    if (next->first < selectedStage->stage)
        ++next;
    else if (next->first > selectedStage->stage)
        --next;
    Ref<StageNode> node = next->second;
    Vector3 place = node->transform.LocalPosition();

    walk.Cancel();
    walk = Tween::MoveLocal(currentProgressMarker, place, tweenTime).Delay(delay).RealTime();
    walk.OnStart([this, node, place] {
        hasWalkedOn = true;
        // Changed at the start of the step, not at its end, so that a new choice made on the way
        // continues from the node being approached.
        currentStagePosition = node;
        Face(place.x - currentProgressMarker->transform.LocalPosition().x);
        if (rararadiDrawing && rararadiDrawing->distortion) rararadiDrawing->distortion->SetMovingAnimation();
    });
    walk.OnDone([this, node] { node == selectedStage ? Arrive() : WalkToSelectedStage(0); });
}

void StoryBookPage::Arrive() {
    // Whichever way the walk went, the hero ends up facing right.
    Face(1);
    if (rararadiDrawing && rararadiDrawing->distortion) rararadiDrawing->distortion->SetIdleAnimation();
    ShowHideLeftPanel(true);
}

void StoryBookPage::Face(float direction) {
    if (rararadiDrawing)
        rararadiDrawing->drawingScale.x = std::copysign(rararadiDrawing->drawingScale.x, direction);
}

void StoryBookPage::ShowMarker(bool show) {
    // Even when asked to show, the marker stays hidden until it has a node to stand on.
    if (currentProgressMarker) currentProgressMarker->SetActive(show && currentStagePosition);
}

void StoryBookPage::SetStickFigureDrawing(Ref<RararadiDrawing> drawing) {
    rararadiDrawing = drawing;
    // Parented first, so that the position, rotation and scale set below are relative to the
    // marker and replace those the drawing came with.
    drawing->object.SetParent(currentProgressMarker, false);
    drawing->object.layer = currentProgressMarker->layer;
    drawing->object.SetActive(true);
    drawing->transform.SetLocalPosition({0, 195, -100});
    drawing->transform.SetLocalRotation({});
    drawing->transform.SetLocalScale(Vector3::One);
}

void StoryBookPage::ShowHideLeftPanel(bool show) {
    if (auto panel = leftUI ? leftUI->GetComponent<AnimatedElement>() : nullptr)
        show ? panel->Show() : panel->Hide();
    // The arrows are offered to all nodes before the marker's own is taken away, so one hidden for
    // an earlier position can come back.
    ShowArrowOnCurrentStage(true);
    if (show) ShowArrowOnCurrentStage(false);  // the hero stands there
}

void StoryBookPage::ShowArrowOnCurrentStage(bool show) {
    if (show)
        for (auto& [number, node] : stages) node->ShowArrow(true);
    else if (currentStagePosition)
        currentStagePosition->ShowArrow(false);
}

void StoryBookPage::ShowSelectedStage() {
    if (!bookshelfUI) return;
    SetupBottomTitle();
    SetupBottomButton();
    auto panel = SetupBookshelfLeftSideUI();
    if (!panel) return;
    if (auto play = panel->GetComponentInChildren<LevelUnlockButton>(true))
        play->SetStage(this, selectedStage);
    if (auto finds = panel->GetComponentInChildren<LevelProgressPanel>(true)) finds->SetStage(selectedStage);
}

std::string StoryBookPage::StageTitle() const {
    return Format(Localization::Get("BookshelfMenu/BottomTitle_StoryBook_Stage"), level, selectedStage->stage,
                  selectedStage->Name());
}

void StoryBookPage::SetupMainTitle() {
    bookshelfUI->mainTitle = selectedStage
                                 ? StageTitle()
                                 : Format(Localization::Get("BookshelfMenu/StoryBookLevelDefault"), level);
}

void StoryBookPage::SetupBottomTitle() {
    std::string levelName = Localization::Get(Format(Constants::Localization_Title_Level, level));
    bookshelfUI->bottomLevelTitle =
        Format(Localization::Get("BookshelfMenu/BottomTitle_StoryBook_Level"), level, levelName);
    // StageTitle reads selectedStage, so without one the stage title and the main title stay as
    // they are.
    if (!selectedStage) return;
    bookshelfUI->bottomStageTitle = StageTitle();
    SetupMainTitle();
}

void StoryBookPage::SetupBottomButton() {
    BookPage::SetupBottomButton();
    bookshelfUI->bottomButtonText = Localization::Get("BookshelfMenu/StoryBook_Button");
    bookshelfUI->bottomButton->interactable = selectedStage && selectedStage->IsPlayable();
    bookshelfUI->bottomButton->clicked.AddListener(this, [this](auto&) { Play(); });
}

void StoryBookPage::Play() {
    auto screen = GameScreen::Instance();
    // The panel's button and the bottom button both lead here. The tryingToLoad test keeps a
    // second press from starting another load.
    if (!selectedStage || !selectedStage->IsPlayable() || (screen && screen->tryingToLoad)) return;
    RemoveAllTweens(true);
    bookshelfUI->HideBookshelfDialog();
    // Comes last, because without an ad the level may begin to load within this call.
    selectedStage->GoToScene();
}
