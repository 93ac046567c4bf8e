#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "game/foundation/Singleton.h"

ENUM(GameService, GOOGLEPLAY, GAMECENTER, STEAMWORKS)

// Signs the player in to the device's game service, and mirrors the achievements there.
class AchievementSocialPlatformManager : public Quenlo::Singleton<AchievementSocialPlatformManager> {
public:
    Property<bool> bLoggedIn{false};
    GameService currGameService = GameService::GOOGLEPLAY;
    std::map<GameService, std::map<std::string, float>> achievementList;  // as loaded last, in percent

    void SignIn(std::function<void(bool success)> callback = {});  // the player is asked once in a run

    // Both sign in first, and do nothing when that fails.
    void ReportAchievement(const std::string& achievementID, float progress);
    void ShowAchievementUI();

    void LoadAchievement(GameService game);
    void IOSReport(const std::string& achievementID, float progress);

private:
    Routine SignInRoutine();
    void WhenSignedIn(std::function<void()> action);

    bool authAttempted = false, loggingIn = false;
    std::vector<std::function<void(bool)>> loginCallbacks;
};
