/*
 * Plays the prize service in memory and passes news to the listener through Tell, in a later turn
 * of the frame loop. Showing the pages signs the player in and activates the offers whose events
 * Start or UpdateSession named. PostProgress then counts towards an offer's goal, and a won prize
 * waits in unfulfilled until the game accepts it.
 */
#include "engine/services/PrizeService.h"

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "engine/services/Application.h"
#include "engine/ui/Button.h"

static constexpr char NO_MESSAGES[] = "This device can send no messages.";

std::unique_ptr<PrizeService> PrizeService::MakeLocal() { return std::make_unique<LocalPrizeService>(); }

void LocalPrizeService::Tell(std::function<void(PrizeListener&)> news) {
    // The listener is looked up on delivery, so one set after the call still hears the news, and
    // with none it is dropped.
    Application::Later([this, news] {
        if (listener) news(*listener);
    });
}

void LocalPrizeService::Start(std::vector<std::string> names, const std::string& externalPlayerId) {
    eventNames = std::move(names);
    if (!Files::Write(SAVE_FILE, Json::Object({{"externalPlayerId", externalPlayerId}}).Write()))
        LOG_WARNING("The prize service will not remember its player");
}

void LocalPrizeService::UpdateSession(std::vector<std::string> names, Ended ended) {
    if (signedIn) eventNames = std::move(names);
    // The state is copied now, so a sign-in before the answer arrives does not change it.
    Application::Later([ended, known = signedIn] { ended(known ? "" : "Nobody is signed in."); });
}

void LocalPrizeService::PostProgress(const std::string& eventName, int amount) {
    auto offer = offers.find(eventName);
    if (!signedIn || offer == offers.end()) return;
    offer->second.challenge.progress += amount;
    // A copy, since the erase below destroys the offer that holds the challenge. With a goal of 3,
    // two posts of 2 leave 2 and then 4: the second wins, and the offer can't be won twice.
    PrizeChallenge challenge = offer->second.challenge;
    if (challenge.progress < offer->second.goal) return;
    offers.erase(offer);
    unfulfilled.push_back(challenge.prize);
    Tell([challenge](PrizeListener& game) { game.OnWonChallenges({challenge}); });
}

void LocalPrizeService::Show(View view, const std::string&) {
    shown.push_back(view);
    if (view == View::Pages) Tell([this](PrizeListener& game) { VisitPages(game); });
}

void LocalPrizeService::VisitPages(PrizeListener& game) {
    game.OnOpenVersus();
    if (!signedIn) {
        game.OnLoginTry();
        signedIn = true;
        game.OnLoginSucceed();
        game.OnGetAvailableChallenges();
        // The check keeps the lookup by name from creating an empty offer.
        for (auto& name : eventNames)
            if (offers.contains(name)) game.OnChallengeActivated(offers[name].challenge);
    }
    game.OnCloseVersus();
}

void LocalPrizeService::FulfillAnyUnfulfilledPrizes() {
    Tell([this](PrizeListener& game) {
        // A prize that the game refuses stays for the next call.
        std::erase_if(unfulfilled, [&](auto& prize) { return game.DeveloperFulfillPrize(prize); });
    });
}

void LocalPrizeService::StartVerification(const std::string&, Ended ended) {
    Application::Later([ended] { ended(NO_MESSAGES); });
}

void LocalPrizeService::Verify(const std::string&, Ended ended) {
    Application::Later([ended] { ended(NO_MESSAGES); });
}

void PrizeButton::Init() {
    clicks.Dispose();
    if (auto button = GetComponent<Button>())
        clicks = button->clicked.AsStream().Subscribe(this, [this] { Open(); });
}

REFLECT(PrizeButton) { OPERATION(Open); }
