/*
 * Plays the flythrough of a level or hub, or an animation in its place, and records that the
 * player has seen it. TriggerFlythrough waits until no other path flies; Play then makes this path
 * current, sets the camera to its start, holds the creatures and flies. The static operations work
 * on current, so a state machine or a button needs no reference to the path that plays. Completed
 * and ForcedCompleted both hand the camera back through ReturnCamera, which clears current.
 * Repeats are decided by the player's title data or, for an alwaysShow path with loadState, by the
 * saved state of the level.
 */
#include "game/appflow/cutscenes/CutSceneCameraPath.h"

#include "engine/animation/Animator.h"
#include "engine/core/Scene.h"
#include "engine/machines/StateMachine.h"
#include "game/appflow/LevelLoader.h"
#include "game/audio/FMODController.h"
#include "game/backend/PlayerTitleData.h"
#include "game/creatures/Creature.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/MainCamera.h"
#include "game/progress/LevelStateManager.h"
#include "game/services/AnalyticsManager.h"

REFLECT(CutSceneCameraPath) {
    BASE(CameraPath);
    FIELD(level);
    FIELD(stage);
    FIELD(index);
    FIELD(alwaysShow);
    FIELD(loadState);
    FIELD(oncePerSceneLoad);
    OPERATION(StopCurrentCutSceneCameraPath);
    OPERATION(SkipCutscene);
    OPERATION(IsSkipped);
    OPERATION(GetCurrentCutScene);
    OPERATION(SkipFadeOut);
    OPERATION(SkipFadeIn);
    OPERATION(SkipCompleted);
    OPERATION(FadeOut);
    OPERATION(FadeIn);
    OPERATION(CutsceneHasPlayed);
    OPERATION(HaveWeSeenCutscene);
    OPERATION(SeenCutscene);
    OPERATION(StopAllCreatures);
}

static void ShowSkipButton(bool show) {
    if (auto game = GamePlayController::Instance()) game->ShowSkipButton(show);
}

void CutSceneCameraPath::StopCurrentCutSceneCameraPath() {
    if (current) current->ForcedCancel();
}

void CutSceneCameraPath::SkipCutscene() {
    if (current) current->Skip();
}

bool CutSceneCameraPath::IsSkipped() { return current && current->skipped; }

Ref<SceneObject> CutSceneCameraPath::GetCurrentCutScene() { return current ? &current->object : nullptr; }

bool CutSceneCameraPath::SkipFadeOut() {
    if (auto loader = LevelLoader::Instance()) loader->BlackoutShowThis();
    return true;
}

bool CutSceneCameraPath::SkipFadeIn() {
    if (auto loader = LevelLoader::Instance()) loader->BlackoutHideThis();
    return true;
}

bool CutSceneCameraPath::SkipCompleted() {
    if (current) current->Completed();
    return true;
}

// With level and stage both 0 the scene's name takes their place; otherwise all hubs would share
// one key for each index.
std::string CutSceneCameraPath::SeenKey() const {
    if (level > 0 || stage > 0)
        return Format(Constants::TitleDataKey_SeenCutSceneFlyThrough, level, stage, index);
    return Format(Constants::TitleDataKey_SeenCutSceneFlyThrough_NoLevel, Scenes::Active().name, index);
}

bool CutSceneCameraPath::CutsceneHasPlayed() const {
    return PlayerTitleData::Instance().TryGetPlayerTitleData(SeenKey()) == Constants::True;
}

bool CutSceneCameraPath::HaveWeSeenCutscene() const { return !alwaysShow && CutsceneHasPlayed(); }

void CutSceneCameraPath::SeenCutscene() {
    if (!CutsceneHasPlayed())
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(SeenKey(), Constants::True);
}

// Reaches just the creatures found at this moment, so one that appears later is not held by this
// call.
void CutSceneCameraPath::StopAllCreatures(bool isStop) {
    for (auto& creature : Find::All<Creature>()) {
        if (isStop)
            creature->TakeControl();
        else
            creature->ReturnControl();
        creature->enableActions = !isStop;
    }
}

// True only means that an earlier call did the work; false is no failure. Thanks to setup this can
// run early and once more from Play without moving the camera or sending the event twice. An
// alwaysShow path does both again on each call.
bool CutSceneCameraPath::InitCutScene() {
    if (setup && !alwaysShow) return true;
    setup = true;
    if (HaveWeSeenCutscene()) return false;
    if (useAnimation)
        SetToStartUsingAnimation();
    else
        SetToStart();
    AnalyticsManager::StartCutsceneEvent(Scenes::Active().name);
    return false;
}

// False when it has played in this state of the level before. The data are "key:True,key:True".
bool CutSceneCameraPath::NotePlayingInLevelState() {
    if (!loadState || !alwaysShow || !LevelStateManager::Exists()) return true;
    auto& states = LevelStateManager::Instance();
    std::string key = Format("{0}_{1}.{2}.{3}", object.name, level, stage, index);
    ObjectData state = states.GetObjectState(object.name).value_or(ObjectData{object.name});
    // The colon closes the key, so index 1 does not match an entry of index 10.
    for (auto& pair : Split(state.data, ','))
        if (pair.starts_with(key + ":")) return false;
    // A comma goes in only behind an earlier entry: "Gate_2.1.0:True" becomes
    // "Gate_2.1.0:True,Gate_2.1.1:True".
    if (state.data.find(':') != std::string::npos) state.data += ",";
    state.data += Format("{0}:{1}", key, Constants::True);
    states.SetObjectState(state);
    return true;
}

void CutSceneCameraPath::TriggerFlythrough() {
    WhenNoneFlies([this] { Play(); });
}

void CutSceneCameraPath::Play() {
    if (seenInCurrentLoad) return;
    current = this;
    // A path that may not play again still ends through Completed, which clears current and resets
    // the camera. The entry is written before the flight, so one that is broken off counts as
    // played in this state.
    if (!NotePlayingInLevelState()) return Completed();
    InitCutScene();
    StopAllCreatures(true);
    if (HaveWeSeenCutscene()) return Completed();

    FadeIn();
    if (auto sounds = FMODController::Instance(); sounds && index == 0)
        sounds->PlayOneShot(Format("event:/CutScene_SFX/FlyOvers/Start{0}x{1}", level, stage), &object);
    CameraPath::TriggerFlythrough();
    skipped = false;
    auto machine = GetComponent<StateMachine>();
    // The flight may already have ended inside the call above. ReturnCamera has then cleared
    // current and hidden the button, and showing it now would leave it on the screen.
    if (current.Get() == this && machine && machine->HasEvent(skipEvent)) ShowSkipButton(true);
}

// Stops the movement without ending the cutscene: current stays set, so the state machine can
// still reach this path through SkipCompleted. Animation and flight stop before the event goes
// out, as its states may act on the camera. Without a state machine nothing happens.
void CutSceneCameraPath::Skip() {
    auto machine = GetComponent<StateMachine>();
    if (!machine) return;
    skipped = true;
    for (auto& event : machine->Events()) LOG_INFO("***** FSM event: {0}", event);
    ShowSkipButton(false);
    StopAnimation();
    StopFlying();
    machine->SendEvent(skipEvent);
}

void CutSceneCameraPath::SetToStartUsingAnimation() {
    MainCamera::WaitFor([this, self = Ref<CameraPath>(this)] {
        // The wait for the main camera can outlast this component, so self is tested before any
        // member is touched.
        if (!self) return;
        DisablePlayerControl();
        if (MainCamera::instance) MainCamera::instance->Disable();
        if (auto stageSet = object.Child(0)) stageSet->SetActive(true);
        if (auto animator = GetComponent<Animator>()) animator->SetEnabled(true);
    });
}

void CutSceneCameraPath::StopAnimation() {
    if (auto animator = GetComponent<Animator>(); animator && useAnimation) animator->SetEnabled(false);
}

void CutSceneCameraPath::ReturnCamera() {
    current = nullptr;
    ShowSkipButton(false);
    auto camera = MainCamera::instance;
    if (useAnimation) {
        // The main camera comes on before the one in the first child goes off, so there is no
        // moment without a camera between them.
        if (camera) camera->Enable();
        if (auto stageSet = object.Child(0)) stageSet->SetActive(false);
        StopAnimation();
    }
    if (camera) camera->ResetToPlayer();
}

void CutSceneCameraPath::Completed() {
    if (oncePerSceneLoad) seenInCurrentLoad = true;
    ReturnCamera();
    CameraPath::Completed();
    SeenCutscene();
}

// Unlike Completed, this sets neither seenInCurrentLoad nor the title data, so a cutscene ended by
// force is not recorded as seen.
void CutSceneCameraPath::ForcedCompleted() {
    ReturnCamera();
    CameraPath::ForcedCompleted();
}
