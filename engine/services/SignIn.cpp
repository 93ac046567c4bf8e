/*
 * Answers for both accounts out of plain fields, through Application::Later, so a caller gets its
 * answer after its call has returned.
 */
#include "engine/services/SignIn.h"

#include <algorithm>

SignIn& SignIn::Social() { return SocialNetwork::Get(); }
SignIn& SignIn::GameService() { return GamePlatform::Get(); }

std::unique_ptr<SocialNetwork> SocialNetwork::MakeLocal() { return std::make_unique<LocalSocialNetwork>(); }
std::unique_ptr<GamePlatform> GamePlatform::MakeLocal() { return std::make_unique<LocalGamePlatform>(); }

void LocalSocialNetwork::Start(std::function<void()> ended) {
    Application::Later([this, ended] {
        started = !startFails;
        ended();
    });
}

void LocalGamePlatform::Report(const std::string& achievement, float percent,
                               std::function<void(bool)> answer) {
    // Decided once, so that the answer matches what was recorded even if the sign-in changes
    // before it arrives.
    bool taken = IsSignedIn();
    // Progress never falls: 40 after 60 leaves 60.
    if (taken) achievements[achievement] = std::max(achievements[achievement], percent);
    Application::Later([answer, taken] { answer(taken); });
}

void LocalGamePlatform::LoadAchievements(std::function<void(const Achievements&)> answer) {
    // Sign-in and achievements are read on delivery, so a Report made in between is included.
    Application::Later([this, answer] { answer(IsSignedIn() ? achievements : Achievements()); });
}
