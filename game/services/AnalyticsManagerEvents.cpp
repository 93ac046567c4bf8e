/*
 * Turns moments of play into named events with fields, and hands each one to the manager's queue
 * through Send. Stopwatches tie some of them together: a level's start sets one running under the
 * scene's name, deaths and finished subsections read it, and the level's end stops it. The events
 * of one level must therefore come to the same scene name, whether it is passed in or taken from
 * the active scene.
 */
#include "engine/core/Log.h"
#include "game/services/AnalyticsManager.h"

// The common way to the queue. The instruction is made here and the queue takes ownership of it.
// An event without fields passes a default Json.
void AnalyticsManager::Send(Text eventName, Json fields) {
    Instance().QueueEvent(
        std::make_unique<Analytics::AnalyticsEventInstructionCustom>(eventName, std::move(fields)));
}

// Gives back a string of its own, so that callers can use one name both as the stopwatch's id and
// as the scene field, even if the active scene changes later.
static std::string SceneOrActive(const std::string& name) {
    return name.empty() ? Constants::GetActiveSceneName() : name;
}

// The stopwatch runs under the resolved name. If the active scene is "Forest", a start with an
// empty name and an end with "Forest" meet on the same stopwatch; an end with an empty name misses
// it when another scene is active by then.
void AnalyticsManager::LevelStartedEvent(Text sceneName, bool firstTime) {
    std::string scene = SceneOrActive(sceneName);
    Instance().StartTimer(scene);
    Send(Constants::Event_Level_Begin,
         Json::Object({{Constants::Analytics_Parameter_Scene_Name, scene},
                       {Constants::Analytics_Parameter_First_Time, firstTime}}));
}

// Stops the stopwatch that LevelStartedEvent set running and sends its seconds. If none runs under
// this name, the time sent is -1.
void AnalyticsManager::LevelCompletedEvent(Text sceneName, bool firstTime) {
    std::string scene = SceneOrActive(sceneName);
    Send(Constants::Event_Level_End,
         Json::Object({{Constants::Analytics_Parameter_Scene_Name, scene},
                       {Constants::Analytics_Parameter_First_Time, firstTime},
                       {Constants::Analytics_Parameter_Time, Instance().EndTimer(scene, true)}}));
}

// Reads two stopwatches in different ways. The scene's is sampled and runs on, while
// "player_spawn" is ended, so the next lifetime needs a new start under that id. For a level begun
// at 0 s, with a death at 40 s and its end at 90 s, the death reports 40 and the level's end 90.
// Either value is -1 when its stopwatch is not running.
void AnalyticsManager::PlayerDeathEvent(Text deathSource, Text sceneName) {
    std::string scene = SceneOrActive(sceneName);
    Send(
        Constants::Event_Player_Death,
        Json::Object({{Constants::Analytics_Parameter_Scene_Name, scene},
                      {Constants::Analytics_Parameter_Source, deathSource},
                      {Constants::Analytics_Parameter_Time, Instance().SampleTimer(scene)},
                      {Constants::Analytics_Parameter_Lifetime, Instance().EndTimer("player_spawn", true)}}));
}

// Takes no scene name, so it reports the scene that is active at the call.
void AnalyticsManager::PlayerRevive(int reviveCount) {
    Send(Constants::Event_PlayerRevive,
         Json::Object({{Constants::Analytics_Parameter_Scene_Name, Constants::GetActiveSceneName()},
                       {Constants::Analytics_Parameter_Count, reviveCount}}));
}

// The count field holds the heals here, and the revives have a field of their own; in PlayerRevive
// the same count field holds the revives. Keep this in mind when comparing the two events.
void AnalyticsManager::PlayerReviveTopUp(int reviveCount, int healCount, float healthPercent) {
    Send(Constants::Event_PlayerReviveTopUp,
         Json::Object({{Constants::Analytics_Parameter_Scene_Name, Constants::GetActiveSceneName()},
                       {Constants::Analytics_Parameter_Revive, reviveCount},
                       {Constants::Analytics_Parameter_Count, healCount},
                       {Constants::Analytics_Parameter_Health, healthPercent}}));
}

// Samples the level's stopwatch without stopping it, so each subsection reports the seconds since
// the level began, not since the subsection before it.
void AnalyticsManager::SubSectionCompleted(Text subSectionId, Text sceneName) {
    std::string scene = SceneOrActive(sceneName);
    Send(Constants::Event_Subsection_Completed,
         Json::Object({{Constants::Analytics_Parameter_Scene_Name, scene},
                       {Constants::Analytics_Parameter_SubsectionId, subSectionId},
                       {Constants::Analytics_Parameter_Time, Instance().SampleTimer(scene)}}));
}

// The caller measures this time; no stopwatch takes part.
void AnalyticsManager::FirstLoadTimedEvent(float time) {
    Send(Constants::Event_First_Load_Time, Json::Object({{Constants::Analytics_Parameter_Time, time}}));
}

void AnalyticsManager::PlayerSetting(Text key, Text value) {
    Send(Constants::Event_Player_Settings,
         Json::Object({{Constants::Analytics_Parameter_SettingKey, key},
                       {Constants::Analytics_Parameter_SettingValue, value}}));
}

void AnalyticsManager::DownloadObbStart() { Send("obb_download_start"); }

void AnalyticsManager::DownloadObbFinished() { Send("obb_download_finished"); }

// The order of the tests is the priority, and the first true flag wins: rated and later together
// give "Reviewed". With no flag set the step is empty text, and the event is still sent.
static const char* RatingStep(bool rated, bool denied, bool notEnjoyed, bool later) {
    if (rated) return "Reviewed";
    if (denied) return "Denined";
    if (notEnjoyed) return "NotEnjoyed";
    return later ? "Later" : "";
}

void AnalyticsManager::UserRatingAppEvent(bool rated, bool denied, bool notEnjoyed, bool later) {
    Send(Constants::Event_App_Rating,
         Json::Object({{Constants::Analytics_Parameter_Step, RatingStep(rated, denied, notEnjoyed, later)}}));
}

void AnalyticsManager::ReconnectionRetryEvent() { Send(Constants::Event_Reconnected_Retry); }

void AnalyticsManager::ReconnectionRestartEvent(Text endpoint) {
    Send(Constants::Event_Reconnected_Restart,
         Json::Object({{Constants::Analytics_Parameter_EndPoint, endpoint}}));
}

void AnalyticsManager::ForcedAchievementSignInEvent(Text platform) {
    Send(Constants::Event_Forced_Achievement_Signin,
         Json::Object({{Constants::Analytics_Parameter_Platform, platform}}));
}

void AnalyticsManager::LoadingProgressEvent(Text progressList) {
    Send(Constants::Event_Loading_Progress_Hang,
         Json::Object({{Constants::Analytics_Parameter_Platform, progressList}}));
}

// The group travels as a field under one fixed event name. VersionManager passes the full name of
// the A or B group, which is built from the test's name.
void AnalyticsManager::ABTestingEvent(Text eventName) {
    Send(Constants::Event_AB_Testing, Json::Object({{Constants::Analytics_Parameter_Group, eventName}}));
}

// The caller's text becomes the event's name itself and no fields go with it, so a changed text at
// the call makes a different event.
void AnalyticsManager::VersusEvent(Text eventName) {
    LOG_INFO("[Versus] VersusEvent() {0}", eventName);
    Send(eventName);
}

void AnalyticsManager::VersusAcceptedChallengeCount(int count) {
    Send(Constants::Event_Versus_Accepted_Challenge_Count,
         Json::Object({{Constants::Analytics_Parameter_Count, count}}));
}

void AnalyticsManager::VersusCompletedChallengeCount(int count) {
    Send(Constants::Event_Versus_Completed_Challenge_Count,
         Json::Object({{Constants::Analytics_Parameter_Count, count}}));
}

// Completing and claiming are separate events with the same two fields, so they can be matched by
// the quest's id. Achievements follow the same pattern.
void AnalyticsManager::QuestCompletedEvent(Text questId, Text status) {
    Send(Constants::Event_NPC_Quest_Completed,
         Json::Object({{Constants::Analytics_Parameter_Quest_ID, questId},
                       {Constants::Analytics_Parameter_Status, status}}));
}

void AnalyticsManager::QuestRewardClaimedEvent(Text questId, Text status) {
    Send(Constants::Event_NPC_Quest_Claimed, Json::Object({{Constants::Analytics_Parameter_Quest_ID, questId},
                                                           {Constants::Analytics_Parameter_Status, status}}));
}

void AnalyticsManager::AchievementCompletedEvent(Text achId, Text status) {
    Send(Constants::Event_Achievement_Completed,
         Json::Object({{Constants::Analytics_Parameter_Achievement_ID, achId},
                       {Constants::Analytics_Parameter_Status, status}}));
}

void AnalyticsManager::AchievementRewardClaimedEvent(Text achId, Text status) {
    Send(Constants::Event_Achievement_Claimed,
         Json::Object({{Constants::Analytics_Parameter_Achievement_ID, achId},
                       {Constants::Analytics_Parameter_Status, status}}));
}

// As with VersusEvent, the caller's text is the event's name.
void AnalyticsManager::AdRewardEvent(Text eventName) { Send(eventName); }

// The placement is accepted but not sent, unlike in AdRewardedEvent. A result code that was left
// out goes along as empty text.
void AnalyticsManager::AdInterstitialEvent(Text, Text result, Text resultCode) {
    Send(Constants::Event_Ads_Interstitial,
         Json::Object({{Constants::Analytics_Parameter_ResultCode, resultCode},
                       {Constants::Analytics_Parameter_AdsResult, result}}));
}

void AnalyticsManager::AdRewardedEvent(Text placement, Text result, Text resultCode) {
    Send(Constants::Event_Ads_Rewarded, Json::Object({{Constants::Analytics_Parameter_AdPlacement, placement},
                                                      {Constants::Analytics_Parameter_ResultCode, resultCode},
                                                      {Constants::Analytics_Parameter_AdsResult, result}}));
}
