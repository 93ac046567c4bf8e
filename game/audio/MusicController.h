#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/audio/EventEmitter.h"
#include "game/audio/AssetBundleBankLoader.h"
#include "game/audio/AudioConstants.h"
#include "game/foundation/Singleton.h"

// A scene's music: one tune at a time, which swells near a MusicTrigger and follows a boss through its
// phases.
class MusicController : public Singleton<MusicController> {
public:
    std::string MusicPath;                         // its own tune, for a scene without emitters
    std::vector<Ref<EventEmitter>> EventEmitters;  // switched off when the music stops
    Ref<EventEmitter> AutoStartEventEmitter, LevelEventEmitter, BossEventEmitter;
    std::vector<Ref<ParameterTrigger>> BossParameterTriggers;  // the phases, in order
    float InitialIntensity = 0;
    float Intensity = 0;
    float IntensityDecay = 1;  // a second
    bool LockIntensity = false;
    bool AutoPlay = true;
    bool EnableIntensity = true;
    bool DebugPlay = false, ReloadBanks = false;  // for developers: done in the next frame
    BankAssets audioBankAssets;

    static bool IsInScene() { return bool(Instance()); }  // for machines

    void Play();  // the current tune, from its beginning
    void Play(Ref<EventEmitter> emitter);
    void StopFade() { Stop(StopMode::AllowFadeOut); }
    void StopNow() { Stop(StopMode::Immediate); }
    bool ChangeMusic(AudioReference reference);
    void ChangeMusic(const std::string& path);

    void PlayLevelMusic();
    void PlayLevelMusicAfterDelay(float delay);
    Routine PlayLevelMusicAfterDelayCo(float delay);
    void PlayBossMusic(bool triggerFirstParameter);

    // At most one of the phases is switched on.
    void TriggerFirstBossMusicParam();
    void TriggerNextBossMusicParam();
    void TriggerLastBossMusicParam();
    void EnableParamEvent(Ref<ParameterTrigger> trigger);
    void DisableParamEvents();

    void SetParam(const std::string& name, float value);
    float GetParam(const std::string& name) const { return eventInstance.Parameter(name); }
    void AddIntensity(Ref<SceneObject> source, float intensity);  // for this frame

    void SetVolume(float volume);
    void SetDefaultVolume();  // the player's
    void Mute(bool mute) { SetVolume(mute ? 0 : lastVolume); }

    EventInstance CurrentInstance() const { return eventInstance; }
    bool TryCreateEventInstance();  // of MusicPath; the one before is released, not stopped
    void ReleaseEventInstance() { eventInstance.Release(); }
    void LoadBanks();
    void UnloadBanks();

    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override { GOIntensites.clear(); }

protected:
    void ClaimInstance() override;
    void ReleaseInstance() override;

private:
    void CheckAutoPlay();
    void Stop(StopMode mode);
    void PlayOwnMusic();
    Routine FollowIntensity();

    float naturalIntensity = 0;  // what is left of InitialIntensity
    EventInstance eventInstance;
    float lastVolume = 0;
    std::map<Ref<SceneObject>, float> GOIntensites;
    BankAssets loadedBanks;
};
