/*
 * Decides for each named placement whether an ad may play, shows it through the ad network and
 * tells the caller how it ended. Placements are registered by name at awake, and the title data
 * then fills in their limits. A play request goes through MayPlay, which asks DecideOnAd and uses
 * up a skip, while the CanPlay queries ask the same question without changing a limit. The network
 * answers by notices, so the end of an ad arrives there and sets the delay before the placement's
 * next one.
 */
#include "game/services/AdsManager.h"

#include <algorithm>
#include <optional>

#include "engine/core/Time.h"
#include "engine/services/AdNetwork.h"
#include "engine/services/Application.h"
#include "game/backend/TitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/ExtensionJsonUtility.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"

using PlayAdResult = AdsManager::PlayAdResult;

// Prefixes of the skip conditions: the first holds until the level that follows it is passed, the
// second while the player is in that place.
static constexpr std::string_view SKIP_CONDITION_INCOMPLETE_LEVEL = "Open_", SKIP_CONDITION_IN_LEVEL = "In_";

// What is logged for each "no", in the order of PlayAdResult.
static constexpr struct {
    // Indexed by the numeric value of PlayAdResult, so a new refusal needs a row at the same
    // position. Yes comes last in the enum and has no row.
    const char *interstitial, *rewarded;
} AD_REFUSALS[] = {
    {"Ads - Skipping insterstitial play on skip count - {0}",
     "Ads - Skipping rewarded ad play on skip count - {0}"},
    {"Ads - Skipping interstitial play on skip condition - {0}",
     "Ads - Skipping rewarded ad play on skip condition - {0}"},
    {"Ads - Skipping insterstitial play on ad delay - {0}",
     "Ads - Skipping rewarded ad play on ad delay - {0}"},
    {"Ads - Skipping interstitial play due to video not ready - {0}",
     "Ads - Skipping rewarded play due to video not ready - {0}"},
    {"Ads - Skipping disabled interstitial play - {0}", "Ads - Skipping disabled rewarded ad - {0}"}};

REFLECT(AdsManager::PlacementConfig) {
    FIELD(gameId);
    FIELD(serverId);
    FIELD(skips);
    FIELD(delaySecs);
    FIELD(skipConds);
    FIELD(disabled);
}

void AdsManager::OnSingletonAwake() {
    object.KeepAcrossScenes();
    StartNetwork();
    // Each placement must be registered before ApplyConfig runs, because that only fills in
    // entries it can find.
    for (const EnumInfo* kind : {&EnumOf<Constants::AdInterstitial>(), &EnumOf<Constants::AdRewarded>()})
        for (auto& member : kind->Members()) placementInfos[member.name].gameId = member.name;
    // The loaded flag is true from the start, also while there is no title data yet.
    Watch([] { return TitleData::Instance().VerifyDataLoaded(); }).OnceTrue(this, [this] { ApplyConfig(); });
    ChannelLogger::LogChannel("ads", LogSeverity::Message, "Ads are initializing");
}

static std::map<std::string, std::string> LoggedTexts(const Json& values, const char* what) {
    std::map<std::string, std::string> texts;
    for (auto& [key, value] : values.AsMembers()) {
        // Text is taken as it is, without the quotes that writing it as JSON would add; a number
        // or a flag is written out, so 5 becomes "5".
        texts[key] = value.IsText() ? value.AsText() : value.Write();
        LOG_INFO("Ads - {0} {1}: {2}", what, key, texts[key]);
    }
    return texts;
}

void AdsManager::StartNetwork() {
    auto& network = AdNetwork::Get();
    network.notices.Subscribe(this, [](const AdNotice& notice) {
        if (notice.what == AdNotice::Segment) LOG_INFO("Ads - segment received: {0}", notice.text);
        // The segment notice is handled above this line because it is not about an interstitial;
        // what follows concerns that kind alone.
        if (notice.kind != AdKind::Interstitial) return;
        // A closed interstitial is used up, so the next one is fetched now to be ready in time. A
        // failed load is only logged here; MayPlay starts another when a request finds nothing
        // ready.
        if (notice.what == AdNotice::Closed) AdNetwork::Get().LoadInterstitial();
        if (notice.what == AdNotice::LoadFailed)
            LOG_INFO("Ads - interstitial load failed (err: {0} - {1})", notice.number, notice.text);
    });
    auto& settings = VersionManager::Instance();
    network.Start({.appKey = Constants::GetAdAppKey(),
                   .userId = Application::DeviceId(),
                   .metadata = LoggedTexts(settings.RemoteSettingsIronSourceMetaData, "metadata"),
                   .segment = LoggedTexts(settings.RemoteSettingsIronSourceCustomSegment, "segment")});
    network.LoadInterstitial();
}

void AdsManager::ApplyConfig() {
    std::string text = TitleData::Instance().GetTitleData(Constants::Ad_TitleData_Key, "[]");
    // A placement without an entry keeps its defaults: no skips, no delay, no conditions, not
    // disabled. If a name occurs twice, the later entry wins.
    for (auto& config : ExtensionJsonUtility::ArrayFromJson<PlacementConfig>(text)) {
        PlacementInfo* placement = GetPlacementInfo(config.gameId);
        // The title data may name placements that this game does not have; they are passed over.
        if (!placement) continue;
        placement->skips = config.skips;
        placement->configNextAdDelaySecs = config.delaySecs;
        placement->serverId = config.serverId;
        placement->disabled = config.disabled;
        placement->configSkipConditions = config.skipConds;
    }
}

AdsManager::PlacementInfo* AdsManager::GetPlacementInfo(const std::string& placementName) {
    auto found = placementInfos.find(placementName);
    return found == placementInfos.end() ? nullptr : &found->second;
}

void AdsManager::OnApplicationPause(bool paused) { AdNetwork::Get().SetPaused(paused); }

// For "Open_1x2" the rest is "1x2", and the condition holds while that level is not passed. A
// condition with neither prefix never holds, so it blocks nothing.
static bool IsSkipConditionMet(std::string_view condition) {
    auto after = [&](std::string_view prefix) -> std::optional<std::string> {
        // A condition shorter than the prefix gives a shorter piece here and fails the comparison,
        // so the second substr never starts beyond the end.
        if (!EqualsIgnoringCase(condition.substr(0, prefix.size()), prefix)) return {};
        return ToLower(condition.substr(prefix.size()));
    };
    if (auto stage = after(SKIP_CONDITION_INCOMPLETE_LEVEL))
        return !PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_Prefix + *stage);
    auto place = after(SKIP_CONDITION_IN_LEVEL);
    if (!place) return false;
    // The hub is recognised by its scene type; other places are compared by scene name. The rest
    // is in lower case by now, so "In_Hub" and "In_hub" both match.
    if (*place == "hub") return Constants::GetActiveSceneType() == SceneType::Hub;
    return EqualsIgnoringCase(Constants::GetActiveSceneName(), Constants::Scene_Level_Prefix + *place);
}

// The first reason that applies is the answer, so the order matters: a placement that is both
// disabled and delayed is reported as disabled. Nothing is changed here, which lets the CanPlay
// queries call it freely.
static PlayAdResult DecideOnAd(const AdsManager::PlacementInfo& placement, AdKind kind) {
    if (placement.disabled) return PlayAdResult::No_UnavaiableDisabled;
    if (placement.skips > 0) return PlayAdResult::No_SkipOnCount;
    // The delay ends at the stated moment: with 130 stored, an ad is refused at 129.9 and no
    // longer at 130.
    if (placement.nextAdRealtimeSecs > Time::RealNow()) return PlayAdResult::No_UnavailableDelayed;
    if (std::ranges::any_of(placement.configSkipConditions, IsSkipConditionMet))
        return PlayAdResult::No_UnavailableByCondition;

    auto& network = AdNetwork::Get();
    // The cap is asked for only with rewarded ads, and only when the title data gave the network's
    // name for the placement. A capped ad counts as not ready.
    bool capped =
        kind == AdKind::Rewarded && !placement.serverId.empty() && network.IsCapped(placement.serverId);
    return network.IsReady(kind) && !capped ? PlayAdResult::Yes : PlayAdResult::No_UnavaiableNotReady;
}

PlayAdResult AdsManager::CanPlayAdInterstitial(Constants::AdInterstitial placement) {
    if (!IsActive()) return PlayAdResult::No_UnavaiableDisabled;
    return DecideOnAd(Instance()->placementInfos[ToText(placement)], AdKind::Interstitial);
}

PlayAdResult AdsManager::CanPlayAdRewarded(Constants::AdRewarded placement) {
    if (!IsActive()) return PlayAdResult::No_UnavaiableDisabled;
    return DecideOnAd(Instance()->placementInfos[ToText(placement)], AdKind::Rewarded);
}

static void ReportAd(const AdsManager::PlacementInfo& placement, AdKind kind, AdsPhaseResult result,
                     const std::string& error = "") {
    // With an error the logged text is the result followed by the reason, such as "FAILED: no
    // connection".
    std::string text = error.empty() ? ToText(result) : Format("{0}: {1}", result, error);
    if (kind == AdKind::Interstitial)
        AnalyticsManager::AdInterstitialEvent(placement.gameId, text);
    else
        AnalyticsManager::AdRewardedEvent(placement.gameId, text);
}

// Counts from the moment of the call: at 100 seconds with a delay of 30, the next ad may play from
// 130.
static void DelayNextAd(AdsManager::PlacementInfo& placement) {
    placement.nextAdRealtimeSecs = Time::RealNow() + placement.configNextAdDelaySecs;
}

// Every request uses up a skip, whatever its answer.
bool AdsManager::MayPlay(PlacementInfo& placement, AdKind kind) {
    // The decision comes before the count goes down. With 2 skips the first two requests are
    // refused, and the third is the first to get past this check; counting first would lose one
    // refusal.
    PlayAdResult result = DecideOnAd(placement, kind);
    if (placement.skips > 0) placement.skips--;
    if (result == PlayAdResult::Yes) return true;

    auto& refusal = AD_REFUSALS[int(result)];
    LOG_INFO(kind == AdKind::Interstitial ? refusal.interstitial : refusal.rewarded, placement.gameId);
    // Only a missing ad is reported as NO_ADS; the other refusals are the game's own choice and
    // are just logged.
    if (result != PlayAdResult::No_UnavaiableNotReady) return false;
    ReportAd(placement, kind, AdsPhaseResult::NO_ADS);
    if (kind == AdKind::Interstitial) AdNetwork::Get().LoadInterstitial();
    return false;
}

bool AdsManager::PlayAdInterstitial(Constants::AdInterstitial name, std::function<void()> onComplete) {
    auto self = Instance();
    if (!self) return false;
    PlacementInfo& placement = self->placementInfos[ToText(name)];
    if (!self->MayPlay(placement, AdKind::Interstitial)) return false;

    // Other notices, also those of rewarded ads, must not end the wait for this interstitial.
    auto endsIt = [](const AdNotice& notice) {
        return notice.kind == AdKind::Interstitial &&
               (notice.what == AdNotice::Closed || notice.what == AdNotice::ShowFailed);
    };
    // The reference to the placement outlives this call because map entries stay where they are
    // when others are added; erasing entries would break it. The subscription is made before Show,
    // so a failure announced at once is not missed.
    AdNetwork::Get().notices.First(endsIt).Subscribe(self, [&placement, onComplete](const AdNotice& notice) {
        if (notice.what == AdNotice::Closed) {
            // Only an ad that was closed starts the delay; after a failure the placement may be
            // tried again immediately.
            DelayNextAd(placement);
            LOG_INFO("Ads - Completed play interstitial ad - {0}", placement.gameId);
            ReportAd(placement, notice.kind, AdsPhaseResult::SUCCESS);
        } else {
            LOG_WARNING("Ads - failed to play interstitial ad - {0} (err: {1} - {2})", placement.gameId,
                        notice.number, notice.text);
            ReportAd(placement, notice.kind, AdsPhaseResult::FAILED, notice.text);
        }
        if (onComplete) onComplete();
    });
    AdNetwork::Get().Show(AdKind::Interstitial, placement.serverId);
    return true;
}

bool AdsManager::PlayAdRewarded(Constants::AdRewarded name, RewardedCallback onComplete) {
    auto self = Instance();
    if (!self) return false;
    PlacementInfo& placement = self->placementInfos[ToText(name)];
    if (!self->MayPlay(placement, AdKind::Rewarded)) return false;
    self->StartRoutine(self->PlayRewarded(placement, std::move(onComplete)));
    return true;
}

// Runs in two waits: first until the ad is closed or fails to show, then briefly for a reward that
// has not come yet. An empty success means that no verdict has arrived, which is different from
// false.
Routine AdsManager::PlayRewarded(PlacementInfo& placement, RewardedCallback onComplete) {
    std::optional<bool> success;
    bool closed = false;
    Rewards results;
    Subscriptions listening;
    // The handler refers to the locals of this routine, so the subscription must not outlast them.
    listening += AdNetwork::Get().notices.Subscribe(this, [&](const AdNotice& notice) {
        if (notice.kind != AdKind::Rewarded) return;
        if (notice.what == AdNotice::ShowFailed) {
            LOG_WARNING("Ads - Failed to play rewarded ad - {0} (err: {1})", placement.gameId, notice.text);
            ReportAd(placement, notice.kind, AdsPhaseResult::FAILED, notice.text);
            results[AD_REWARDED_FAIL_RESULTS_KEY_ERROR_CODE] = notice.number;
            // The failure settles both waits at once: success has a value, so the grace period
            // below is skipped too.
            success = false;
            closed = true;
        } else if (notice.what == AdNotice::Reward) {
            LOG_INFO("Ads - Received rewarded ad reward - {0}", placement.gameId);
            // One reward, named by the notice's text with its number as the amount; it replaces
            // whatever was stored before.
            results = {{notice.text, notice.number}};
            success = true;
        } else if (notice.what == AdNotice::Closed) {
            DelayNextAd(placement);
            LOG_INFO("Ads - Completed play rewarded ad - {0}", placement.gameId);
            // This reports that the ad ran to its close; whether a reward was earned is told to
            // the caller through success.
            ReportAd(placement, notice.kind, AdsPhaseResult::SUCCESS);
            closed = true;
        }
    });
    AdNetwork::Get().Show(AdKind::Rewarded, placement.serverId);

    while (!closed) co_await NextFrame();
    // The reward may follow the close.
    float givingUp = Time::RealNow() + AD_REWARDED_RESOLUTION_WAIT_SECS_MAX;
    while (!success.has_value() && Time::RealNow() < givingUp) co_await NextFrame();

    // Ended before the callback, so an ad that the callback starts does not send its notices to
    // this handler as well.
    listening.Dispose();
    // Closing without a reward leaves success empty after the wait, and the caller gets false with
    // no results.
    bool rewarded = success.value_or(false);
    // Starts the delay anew from here, as the reward may have come some time after the close.
    if (rewarded) DelayNextAd(placement);
    if (onComplete) onComplete(rewarded, results);
}
