#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "game/foundation/Constants.h"
#include "game/foundation/Singleton.h"
#include "game/services/AnalyticsEventInstruction.h"

// Where the game tells what players do: a queue of events, the play time, stopwatches, and the steps of a new
// player's first hour, by which the game also decides what to explain.
class AnalyticsManager : public Quenlo::Singleton<AnalyticsManager> {
public:
    using Text = const std::string&;
    using Funnel = Constants::Analytics_FTUE_FunnelType;
    using Queue = std::deque<std::unique_ptr<Analytics::AnalyticsEventInstruction>>;

    static constexpr size_t QUEUE_SIZE_MAX = 500;
    static constexpr float SEND_EVENT_INTERVAL_SECS_MIN = 0.1f;
    static constexpr char session_play_time[] = "SESSION_PLAY_TIME";

    void QueueEvent(std::unique_ptr<Analytics::AnalyticsEventInstruction> instruction);
    const Queue& Waiting() const { return eventQueue; }
    static void Flush() {}  // the bridge keeps nothing back

    // Stopwatches, in seconds; -1 for one that is not running. Without an id a new one is made up.
    std::string StartTimer(std::string id);
    float SampleTimer(Text id) const;
    float EndTimer(Text id, bool autoDispose);

    int GetTotalGamePlayTime() const;  // whole seconds, over all sessions
    static void DeleteTotalPlayTime();

    // What a crash report would carry.
    static void SetActiveScene(Text sceneName);
    static void SetPlayfabId(Text playfabId);
    const std::map<std::string, std::string>& CrashMetadata() const { return crashMetadata; }

    // First-time funnels: each step is reported once on this device.
    struct FtueConfig {
        std::string version = Constants::Analytics_FTUE_Version;
    };
    struct FtueStepState {
        std::vector<int> stepsCompleted;
    };
    template <DescribedEnum T>
    void FtueEvent(T step, Funnel funnel) {
        RecordStep(int(step), ToText(step), funnel);
    }
    template <DescribedEnum T>
    bool HasPassedFtueEvent(T step, Funnel funnel) const {
        return HasPassedStep(int(step), funnel);
    }
    template <DescribedEnum T>
    static void StaticSubFtueEvent(T step, Funnel funnel) {
        Instance().FtueEvent(step, funnel);
    }
    static void StaticMainFtueEvent(Constants::Analytics_FTUE_Step step);
    static bool StaticHasPassedMainFtueEvent(Constants::Analytics_FTUE_Step step);
    void FtueSaveState();

    // The events. An empty scene name means the active scene.
    static void LevelStartedEvent(Text sceneName, bool firstTime);
    static void LevelCompletedEvent(Text sceneName, bool firstTime);
    static void PlayerDeathEvent(Text deathSource, Text sceneName = "");
    static void PlayerRevive(int reviveCount);
    static void PlayerReviveTopUp(int reviveCount, int healCount, float healthPercent);
    static void SubSectionCompleted(Text subSectionId, Text sceneName = "");
    static void FirstLoadTimedEvent(float time);
    static void PlayerSetting(Text key, Text value);
    static void DownloadObbStart();
    static void DownloadObbFinished();
    static void UserRatingAppEvent(bool rated, bool denied, bool notEnjoyed, bool later);
    static void ReconnectionRetryEvent();
    static void ReconnectionRestartEvent(Text endpoint);
    static void ForcedAchievementSignInEvent(Text platform);
    static void LoadingProgressEvent(Text progressList);
    static void ABTestingEvent(Text eventName);
    static void VersusEvent(Text eventName);
    static void VersusAcceptedChallengeCount(int count);
    static void VersusCompletedChallengeCount(int count);
    static void QuestCompletedEvent(Text questId, Text status);
    static void QuestRewardClaimedEvent(Text questId, Text status);
    static void AchievementCompletedEvent(Text achId, Text status);
    static void AchievementRewardClaimedEvent(Text achId, Text status);
    static void AdRewardEvent(Text eventName);
    static void AdInterstitialEvent(Text placement, Text result, Text resultCode = "");
    static void AdRewardedEvent(Text placement, Text result, Text resultCode = "");

    // Moments that the game tells of, and of which nothing is sent.
    static void FirstInputEvent(Text buttonName, float time) {}
    static void LoginEvent(Text authMethod) {}
    static void PlayerDrawEvent(Text drawingType) {}
    static void PlayfabErrorEvent(Text error, Text sceneName = "") {}
    static void LevelQuitEvent(Text sceneName = "") {}
    static void LevelLoadEvent(Text sceneName = "") {}
    static void PlayerSpawnEvent(Text sceneName = "") {}
    static void StartCutsceneEvent(Text sceneName = "") {}
    static void ItemCollectedEvent(Text itemType, int amount,
                                   const std::vector<std::string>& additionalData = {}, Text sceneName = "") {
    }
    static void PlayerInteractToolEvent(Text toolType, Text objectType) {}
    static void PlayerInteractDrawingEvent(Text drawingType, Text objectType) {}

    void OnApplicationFocus(bool focused) override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    static void Send(Text eventName, Json fields = {});

    void OnSingletonCreate() override;
    void IdentityInit();
    void FtueInit();
    void SessionTimeInit();
    Routine ProcessQueuedEvents();
    void SetPlaying(bool playing);
    void RecordStep(int step, Text name, Funnel funnel);
    bool HasPassedStep(int step, Funnel funnel) const;

    int64_t sessionTotalPlayTime = 0, sessionStartTime = 0;  // milliseconds
    bool isPlaying = true;
    std::map<std::string, DateTime> timeIds;
    std::map<std::string, std::string> crashMetadata;
    Queue eventQueue;
    bool isSendingEvent = false;
    std::vector<FtueStepState> ftueStates;  // by funnel
    uint64_t ftueStateDirty = 0;            // a bit a funnel
    bool ftueSkip = true;
};
