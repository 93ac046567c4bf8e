#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "game/foundation/Constants.h"
#include "game/foundation/Singleton.h"

enum class AdKind;

ENUM(AdsPhaseResult, NO_ADS, SUCCESS, FAILED)

// Decides whether an ad may play now, and plays it. The remote settings make it; without it no ad ever plays.
class AdsManager : public Singleton<AdsManager> {
public:
    CLASS_ENUM(PlayAdResult, No_SkipOnCount, No_UnavailableByCondition, No_UnavailableDelayed,
               No_UnavaiableNotReady, No_UnavaiableDisabled, Yes)

    // One entry of the title data "AdConfig".
    struct PlacementConfig {
        std::string gameId, serverId;
        int skips = 0;
        float delaySecs = 0;
        std::vector<std::string> skipConds;
        bool disabled = false;
    };
    struct PlacementInfo {
        std::string gameId, serverId;  // the game's name for it, and the network's
        bool disabled = false;
        std::vector<std::string> configSkipConditions;  // "Open_1x2", "In_1x2", "In_Hub"
        float configNextAdDelaySecs = 0;
        int skips = 0;  // so many more requests play nothing
        float nextAdRealtimeSecs = 0;
    };
    using Rewards = std::map<std::string, int>;
    using RewardedCallback = std::function<void(bool success, const Rewards& rewards)>;

    static constexpr float AD_REWARDED_RESOLUTION_WAIT_SECS_MAX = 0.5f;
    static constexpr char AD_REWARDED_FAIL_RESULTS_KEY_ERROR_CODE[] = "err";

    static bool IsActive() { return bool(Instance()); }
    static PlayAdResult CanPlayAdInterstitial(Constants::AdInterstitial placement);
    static PlayAdResult CanPlayAdRewarded(Constants::AdRewarded placement);

    // After true, onComplete runs exactly once, in a later frame; after false it never does.
    static bool PlayAdInterstitial(Constants::AdInterstitial placement,
                                   std::function<void()> onComplete = {});
    static bool PlayAdRewarded(Constants::AdRewarded placement, RewardedCallback onComplete = {});

    PlacementInfo* GetPlacementInfo(const std::string& placementName);  // or none

    void OnApplicationPause(bool paused) override;

private:
    void OnSingletonAwake() override;
    void StartNetwork();
    void ApplyConfig();
    bool MayPlay(PlacementInfo& placement, AdKind kind);
    Routine PlayRewarded(PlacementInfo& placement, RewardedCallback onComplete);

    std::map<std::string, PlacementInfo> placementInfos;
};
