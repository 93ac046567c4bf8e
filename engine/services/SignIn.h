#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/services/Application.h"
#include "engine/services/Service.h"

// The player's account somewhere else: at a social network, or at the game service of the device's maker.
class SignIn {
public:
    static SignIn& Social();
    static SignIn& GameService();

    virtual ~SignIn() = default;
    bool IsSignedIn() const { return !Token().empty(); }
    virtual const std::string& Token() const = 0;  // proves the account to the hosted back end

    // The answer is an empty text after a success, else why there was none, in words that can be shown.
    using Refusal = std::function<void(const std::string& refusal)>;
    virtual void Request(std::vector<std::string> permissions, Refusal answer) = 0;
};

class SocialNetwork : public SignIn, public Service<SocialNetwork> {
public:
    virtual bool IsStarted() const = 0;
    virtual void Start(std::function<void()> ended) = 0;  // in success or not
    virtual void ReportActivation() = 0;

    static std::unique_ptr<SocialNetwork> MakeLocal();
};

class GamePlatform : public SignIn, public Service<GamePlatform> {
public:
    using Achievements = std::map<std::string, float>;  // how much of each is done, in percent

    virtual bool IsAmazonEdition() const = 0;  // comes from a store that has no game service
    virtual void Report(const std::string& achievement, float percent,
                        std::function<void(bool taken)> answer) = 0;
    virtual void LoadAchievements(std::function<void(const Achievements&)> answer) = 0;
    virtual void ShowAchievements() = 0;

    static std::unique_ptr<GamePlatform> MakeLocal();
};

// This device has neither account: everybody is turned down, unless a test gives the player one.
template <class Interface>
class LocalSignIn : public Interface {
public:
    explicit LocalSignIn(std::string name) : name(std::move(name)) {}

    std::string account;
    int requests = 0;

    const std::string& Token() const override { return token; }
    void Request(std::vector<std::string>, SignIn::Refusal answer) override {
        requests++;
        Application::Later([this, answer] {
            token = account;
            if (answer)
                answer(token.empty() ? "Signing in to " + name + " is not possible on this device." : "");
        });
    }

private:
    std::string name, token;
};

class LocalSocialNetwork : public LocalSignIn<SocialNetwork> {
public:
    LocalSocialNetwork() : LocalSignIn("a social network") {}

    bool startFails = false;
    int activations = 0;

    bool IsStarted() const override { return started; }
    void Start(std::function<void()> ended) override;
    void ReportActivation() override { activations++; }

private:
    bool started = false;
};

class LocalGamePlatform : public LocalSignIn<GamePlatform> {
public:
    LocalGamePlatform() : LocalSignIn("a game service") {}

    bool amazonEdition = false;
    Achievements achievements;
    int screensShown = 0;

    bool IsAmazonEdition() const override { return amazonEdition; }
    void Report(const std::string& achievement, float percent, std::function<void(bool)> answer) override;
    void LoadAchievements(std::function<void(const Achievements&)> answer) override;
    void ShowAchievements() override { screensShown++; }
};
