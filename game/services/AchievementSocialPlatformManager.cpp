/*
 * Signs in to the platform's game service and passes achievement calls on to it. Callers of SignIn
 * are queued, and one routine answers them all when the platform's state is known.
 * ReportAchievement and ShowAchievementUI go through WhenSignedIn, which runs the action at once
 * or after a sign-in. Loaded achievements replace the list of their service, and IOSReport
 * compares new progress against that list.
 */
#include "game/services/AchievementSocialPlatformManager.h"

#include <optional>

#include "engine/services/SignIn.h"
#include "game/foundation/ChannelLogger.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"

void AchievementSocialPlatformManager::SignIn(std::function<void(bool)> callback) {
    ChannelLogger::LogChannel("Achievement", LogSeverity::Message, "AchievementSocialPlatformManager.SignIn");
    // A caller that arrives while a sign-in is running only joins the queue and is answered by
    // that same round.
    if (callback) loginCallbacks.push_back(std::move(callback));
    if (!loggingIn) StartRoutine(SignInRoutine());
}

Routine AchievementSocialPlatformManager::SignInRoutine() {
    loggingIn = true;
    co_await NextFrame();

    auto& platform = GamePlatform::Get();
    bool isAmazon = platform.IsAmazonEdition();
    LOG_INFO("***** isAmazon: {0}", isAmazon);
    if (isAmazon) VersionManager::Instance().DisableVersusSystemOnAmazon();

    if (!authAttempted && !isAmazon && !platform.IsSignedIn()) {
        // Set before the answer is known, so a player who declined is not asked again; later
        // rounds only read the current state.
        authAttempted = true;
        // Shared with the platform's callback, which keeps the flag alive by itself, however late
        // the answer comes.
        auto answered = std::make_shared<bool>(false);
        platform.Request({}, [answered](const std::string&) { *answered = true; });
        while (!*answered) co_await NextFrame();
    }
    bool success = platform.IsSignedIn();
    loggingIn = false;
    // The queue is emptied and loggingIn cleared before the callbacks run. A callback that calls
    // SignIn again thus starts a new round instead of growing the list being walked.
    auto callbacks = std::exchange(loginCallbacks, {});

    bLoggedIn = success && !isAmazon;
    if (bLoggedIn) {
        LOG_INFO("[Game Service Authenticated !");
        LoadAchievement(currGameService);
    } else {
        LOG_WARNING("[Game Service Failed Authentication");
    }
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::platform_logged_in);
    for (auto& callback : callbacks) callback(success);
}

void AchievementSocialPlatformManager::WhenSignedIn(std::function<void()> action) {
    if (bLoggedIn) return action();
    SignIn([action](bool success) {
        if (success) action();
    });
}

void AchievementSocialPlatformManager::ReportAchievement(const std::string& achievementID, float progress) {
    // The arguments are captured by value, since the action may run frames later, after the
    // caller's strings are gone.
    WhenSignedIn([this, achievementID, progress] {
        if (currGameService != GameService::GOOGLEPLAY) return;
        GamePlatform::Get().Report(achievementID, progress, [=](bool taken) {
            ChannelLogger::LogChannel(
                "GPG", LogSeverity::Message,
                "[Achievement Report Result] GPG achievement id: {0}, Progress: {1} > {2}", achievementID,
                progress, taken);
        });
    });
}

void AchievementSocialPlatformManager::ShowAchievementUI() {
    WhenSignedIn([this] {
        if (currGameService == GameService::GOOGLEPLAY) GamePlatform::Get().ShowAchievements();
    });
}

void AchievementSocialPlatformManager::LoadAchievement(GameService game) {
    GamePlatform::Get().LoadAchievements([game](const GamePlatform::Achievements& loaded) {
        Instance().achievementList[game] = loaded;
        for (auto& [id, percent] : loaded)
            ChannelLogger::LogChannel("Achievement", LogSeverity::Message, "[{0}] Achievement: {1}, {2}",
                                      game, id, percent);
    });
}

void AchievementSocialPlatformManager::IOSReport(const std::string& achievementID, float progress) {
    auto& known = achievementList[GameService::GAMECENTER];
    // Progress that is no advance is not sent: with 50 known, 40 and 50 return here and 75 is
    // reported. An achievement not in the list is reported whatever its progress.
    if (known.contains(achievementID) && known[achievementID] >= progress) return;
    GamePlatform::Get().Report(achievementID, progress, [achievementID](bool taken) {
        ChannelLogger::LogChannel("GameCenter", LogSeverity::Message,
                                  "[Achievement Report Result] GC achievement id: {0} : {1}", achievementID,
                                  taken);
        // Loads the list anew, so the next comparison uses what the service holds and not what was
        // sent.
        Instance().LoadAchievement(GameService::GAMECENTER);
    });
}
