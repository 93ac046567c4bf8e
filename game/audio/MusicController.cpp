/*
 * Keeps one current tune in eventInstance, which comes either from MusicPath or from an emitter,
 * and points volume, parameters and stopping at it. Claiming the instance loads the banks and
 * prepares the tune, and OnStart picks what plays. From then on a routine turns the shares that
 * triggers leave through AddIntensity into the parameter "Intensity", once a second. A change of
 * tune has to stop the old one first, while eventInstance still refers to it.
 */
#include "game/audio/MusicController.h"

#include "engine/audio/SoundBank.h"
#include "game/audio/VolumeController.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(MusicController) {
    FIELD(MusicPath);
    FIELD(EventEmitters);
    FIELD(AutoStartEventEmitter);
    FIELD(LevelEventEmitter);
    FIELD(BossEventEmitter);
    FIELD(BossParameterTriggers);
    FIELD(InitialIntensity);
    FIELD(IntensityDecay);
    FIELD(LockIntensity);
    FIELD(AutoPlay);
    FIELD(EnableIntensity);
    FIELD(DebugPlay);
    FIELD(ReloadBanks);
    FIELD(audioBankAssets);
    OPERATION(IsInScene);
    OPERATION(StopFade);
    OPERATION(PlayLevelMusic);
    OPERATION(PlayLevelMusicAfterDelay);
    OPERATION(PlayBossMusic);
    OPERATION(TriggerNextBossMusicParam);
    OPERATION(TriggerLastBossMusicParam);
    OPERATION(SetParam);
    OPERATION(Mute);
}

void MusicController::ClaimInstance() {
    Singleton::ClaimInstance();
    Intensity = naturalIntensity = InitialIntensity;
    // Stop goes through EventEmitters alone, so these two must be in it to be switched off with
    // the rest.
    for (auto& emitter : {LevelEventEmitter, BossEventEmitter})
        if (emitter) EventEmitters.push_back(emitter);
    // Before the instance, which can only be created from a loaded bank.
    LoadBanks();
    TryCreateEventInstance();
    SetDefaultVolume();
}

void MusicController::ReleaseInstance() {
    StopFade();
    ReleaseEventInstance();
    UnloadBanks();
    Singleton::ReleaseInstance();
}

void MusicController::OnStart() {
    if (auto registered = Instance()) LOG_DEBUG("The music comes from {0}", registered->object.name);
    CheckAutoPlay();
    if (BossEventEmitter) Audio::HasEvent(BossEventEmitter->event);  // reads the tune before the fight
    // After CheckAutoPlay, because the routine looks for a valid instance before its first wait.
    if (EnableIntensity) StartRoutine(FollowIntensity());
}

void MusicController::CheckAutoPlay() {
    if (!AutoPlay) return;
    // Before Play, as stopping switches off the emitters, among them perhaps the one about to
    // start.
    StopNow();
    if (AutoStartEventEmitter)
        Play(AutoStartEventEmitter);
    else
        Play();
}

void MusicController::OnFrame() {
    if (DebugPlay) {
        DebugPlay = false;
        StopNow();
        PlayOwnMusic();
    }
    if (ReloadBanks) {
        ReloadBanks = false;
        LoadBanks();
    }
}

void MusicController::Play() { eventInstance.Start(); }

void MusicController::Play(Ref<EventEmitter> emitter) {
    if (!emitter) return;
    emitter->SetEnabled(true);
    emitter->object.SetActive(true);
    // From here on Stop, SetParam and SetVolume reach this emitter's tune and no longer the former
    // one.
    eventInstance = emitter->Instance();
    SetDefaultVolume();
}

void MusicController::Stop(StopMode mode) {
    eventInstance.Stop(mode);
    for (auto& emitter : EventEmitters)
        if (emitter) emitter->object.SetActive(false);
}

bool MusicController::ChangeMusic(AudioReference reference) {
    auto path = AudioConstants::TryGetEventPath(reference);
    if (path) ChangeMusic(*path);
    // True says only that the reference has a path; a tune that cannot be created is just logged.
    return path.has_value();
}

void MusicController::ChangeMusic(const std::string& path) {
    // The fade must begin before PlayOwnMusic, which releases the old instance without stopping
    // it.
    StopFade();
    MusicPath = path;
    PlayOwnMusic();
}

void MusicController::PlayOwnMusic() {
    if (!TryCreateEventInstance()) return;
    SetDefaultVolume();
    Play();
}

bool MusicController::TryCreateEventInstance() {
    // Released before the path is looked at, so the former instance is gone even when this returns
    // false.
    ReleaseEventInstance();
    if (MusicPath.empty()) return false;
    eventInstance = Audio::Create(MusicPath);
    if (eventInstance.IsValid()) return true;
    ChannelLogger::LogChannel("info", LogSeverity::Error, "No loaded bank has the music {0}", MusicPath);
    return false;
}

void MusicController::PlayLevelMusic() {
    StopFade();
    Play(LevelEventEmitter);
}

void MusicController::PlayLevelMusicAfterDelay(float delay) {
    StartRoutine(PlayLevelMusicAfterDelayCo(delay));
}

Routine MusicController::PlayLevelMusicAfterDelayCo(float delay) {
    co_await Seconds(delay);
    // Whatever tune has become current during the delay is faded out here.
    PlayLevelMusic();
}

void MusicController::PlayBossMusic(bool triggerFirstParameter) {
    StopFade();
    // Without a boss emitter the music only fades, and the phases stay as they are.
    if (!BossEventEmitter) return;
    Play(BossEventEmitter);
    if (triggerFirstParameter) TriggerFirstBossMusicParam();
}

void MusicController::TriggerFirstBossMusicParam() {
    if (!BossParameterTriggers.empty()) EnableParamEvent(BossParameterTriggers.front());
}

void MusicController::TriggerLastBossMusicParam() {
    if (!BossParameterTriggers.empty()) EnableParamEvent(BossParameterTriggers.back());
}

void MusicController::TriggerNextBossMusicParam() {
    auto& triggers = BossParameterTriggers;
    auto active =
        std::ranges::find_if(triggers, [](auto& trigger) { return trigger && trigger->object.IsActive(); });
    // With three triggers and the second active, the distance to the end is 2 and the third goes
    // on. With the last one active it is 1, with none active 0, and both leave all of them off.
    EnableParamEvent(triggers.end() - active > 1 ? active[1] : nullptr);
}

void MusicController::EnableParamEvent(Ref<ParameterTrigger> trigger) {
    DisableParamEvents();
    if (trigger) trigger->object.SetActive(true);
}

void MusicController::DisableParamEvents() {
    for (auto& trigger : BossParameterTriggers)
        if (trigger) trigger->object.SetActive(false);
}

void MusicController::SetParam(const std::string& name, float value) {
    // An unchanged value is dropped, so callers may set a parameter every frame without flooding
    // the log.
    if (!eventInstance.IsValid() || GetParam(name) == value) return;
    eventInstance.SetParameter(name, value);
    LOG_DEBUG("The music's {0} is {1}", name, value);
}

void MusicController::AddIntensity(Ref<SceneObject> source, float intensity) {
    // One share for each source: a second call in the same frame replaces the first, while
    // different sources add up.
    GOIntensites[source] = intensity;
}

// It jumps up to what the triggers ask for, and sinks slowly.
Routine MusicController::FollowIntensity() {
    constexpr float MOST_FROM_TRIGGERS = 100;
    while (eventInstance.IsValid()) {
        co_await Seconds(1);
        if (!LockIntensity) {
            float gameObjectIntensity = 0;
            // Counts the shares of the current frame only, so the routine has to resume after the
            // triggers' OnFrame and before OnLateFrame empties the map.
            for (auto& [source, share] : GOIntensites) gameObjectIntensity += share;
            naturalIntensity = std::max(naturalIntensity - IntensityDecay, 0.0f);
            // The cap is on the triggers' sum alone. With a decay of 1, a natural 10 sinks to 9,
            // shares of 80 and 50 count as 100, and Intensity jumps to 109. Once the triggers are
            // silent it falls to 108 a second later.
            float asked = naturalIntensity + std::min(gameObjectIntensity, MOST_FROM_TRIGGERS);
            Intensity = std::max({Intensity - IntensityDecay, 0.0f, asked});
        }
        // Sent while locked too, so a tune that was changed meanwhile gets the held value.
        SetParam("Intensity", Intensity);
    }
}

void MusicController::SetVolume(float volume) {
    if (!eventInstance.IsValid()) return;
    // For Mute: from 0.8, muting notes 0.8 and sets 0, and unmuting passes the noted 0.8 back in.
    lastVolume = eventInstance.Volume();
    eventInstance.SetVolume(Clamp01(volume));
}

void MusicController::SetDefaultVolume() { SetVolume(VolumeController::StoredMusicVolume()); }

void MusicController::LoadBanks() {
    for (auto& bank : LoadBankAssets(audioBankAssets)) loadedBanks.push_back(bank);
}

// The list is emptied as it is handed over, so a second call has nothing left to unload.
void MusicController::UnloadBanks() { UnloadBankAssets(std::exchange(loadedBanks, {})); }
