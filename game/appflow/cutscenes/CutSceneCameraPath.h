#pragma once

#include <string>

#include "game/appflow/cutscenes/CameraPath.h"

// A flythrough that each player sees once. It can be skipped when its state machine knows the event "Skip".
class CutSceneCameraPath : public CameraPath {
public:
    static constexpr const char* skipEvent = "Skip";

    int level = 0, stage = 0;  // both 0 in a hub
    int index = 0;             // tells those of one scene apart
    bool alwaysShow = false;
    bool loadState = true;  // with alwaysShow: only once in each saved state of the level
    bool oncePerSceneLoad = false;

    // Of the one that plays now.
    static void StopCurrentCutSceneCameraPath();
    static void SkipCutscene();
    static bool IsSkipped();
    static Ref<SceneObject> GetCurrentCutScene();
    static bool SkipFadeOut();
    static bool SkipFadeIn();
    static bool SkipCompleted();

    void FadeOut() { SkipFadeOut(); }
    void FadeIn() { SkipFadeIn(); }
    bool CutsceneHasPlayed() const;   // whether or not it always shows
    bool HaveWeSeenCutscene() const;  // never when it always shows
    void SeenCutscene();
    void Skip();
    static void StopAllCreatures(bool isStop);

    bool InitCutScene() override;
    void TriggerFlythrough() override;
    void Completed() override;
    void ForcedCompleted() override;

private:
    void Play();
    std::string SeenKey() const;
    bool NotePlayingInLevelState();
    void SetToStartUsingAnimation();
    void StopAnimation();
    void ReturnCamera();

    static inline Ref<CutSceneCameraPath> current;
    bool setup = false, seenInCurrentLoad = false, skipped = false;
};
