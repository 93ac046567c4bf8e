#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/services/Service.h"

struct PrizeChallenge {
    std::string id, displayName, prize;
    int progress = 0;
};

// What the game answers and hears.
class PrizeListener {
public:
    struct Handshake {
        std::string token, birthDate;
    };
    using Status = std::string;  // of a request: the error, or empty

    virtual ~PrizeListener() = default;
    virtual int GetChallengeProgress(const std::string& text) = 0;
    virtual bool DeveloperFulfillPrize(const std::string& prize) = 0;
    virtual Handshake DeveloperAuthorizationHandshakeParams() = 0;

    virtual void OnLoginTry() = 0;
    virtual void OnLoginSucceed() = 0;
    virtual void OnLoginPasswordSucceed() = 0;
    virtual void OnLoginTokenSucceed() = 0;
    virtual void OnLogoutSucceed() = 0;
    virtual void OnOpenVersus() = 0;
    virtual void OnCloseVersus() = 0;
    virtual void OnGetAvailableChallenges() = 0;
    virtual void OnChallengeActivated(const PrizeChallenge& challenge) = 0;
    virtual void OnWonChallenges(const std::vector<PrizeChallenge>& challenges) = 0;
};

// Challenges for real prizes, run by another firm with an account and pages of its own.
class PrizeService : public Service<PrizeService> {
public:
    enum class View { Pages, OfflinePages, Won, Lost, Cancelled, Updated, NewPrizes, Banners };
    using Ended = std::function<void(const PrizeListener::Status&)>;
    static constexpr char SAVE_FILE[] = "versus.gd";  // in the data folder: {"externalPlayerId": "…"}

    Ref<PrizeListener> listener;

    virtual void Start(std::vector<std::string> eventNames, const std::string& externalPlayerId) = 0;
    virtual bool HasOwnSignIn() const = 0;
    virtual bool IsFullySignedIn() const = 0;
    virtual void UpdateSession(std::vector<std::string> eventNames, Ended ended) = 0;
    virtual void PostProgress(const std::string& eventName, int amount) = 0;
    virtual void Show(View view, const std::string& prize = "") = 0;
    virtual void FulfillAnyUnfulfilledPrizes() = 0;
    virtual void StartVerification(const std::string& phoneNumber, Ended ended) = 0;
    virtual void Verify(const std::string& code, Ended ended) = 0;
    virtual void SetBuildType(int type) = 0;

    static std::unique_ptr<PrizeService> MakeLocal();
};

// Has no pages and no prizes. Opening its pages signs the player in and begins the challenges that a test
// gave it.
class LocalPrizeService : public PrizeService {
public:
    struct Offer {
        PrizeChallenge challenge;
        int goal = 1;
    };
    std::map<std::string, Offer> offers;  // by event name
    std::vector<std::string> eventNames;
    std::vector<View> shown;
    int buildType = 0;

    void Start(std::vector<std::string> eventNames, const std::string& externalPlayerId) override;
    bool HasOwnSignIn() const override { return false; }
    bool IsFullySignedIn() const override { return signedIn; }
    void UpdateSession(std::vector<std::string> eventNames, Ended ended) override;
    void PostProgress(const std::string& eventName, int amount) override;
    void Show(View view, const std::string& prize) override;
    void FulfillAnyUnfulfilledPrizes() override;
    void StartVerification(const std::string& phoneNumber, Ended ended) override;
    void Verify(const std::string& code, Ended ended) override;
    void SetBuildType(int type) override { buildType = type; }

private:
    void Tell(std::function<void(PrizeListener&)> news);
    void VisitPages(PrizeListener& game);

    bool signedIn = false;
    std::vector<std::string> unfulfilled;
};

// Marks the button that opens the service's pages.
class PrizeButton : public Component {
public:
    void Init();  // ties its Button to the service, once
    void Open() { PrizeService::Get().Show(PrizeService::View::Pages); }

private:
    Subscription clicks;
};
