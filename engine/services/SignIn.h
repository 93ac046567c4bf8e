#pragma once

#include <functional>
#include <string>
#include <vector>

// The player's account somewhere else: at a social network, or at the game service of the device's maker.
// This device has neither: the service is there, and turns everybody down in words that can be shown.
class SignIn {
public:
    static SignIn& Social();
    static SignIn& GameService();

    bool IsSignedIn() const { return !token.empty(); }
    const std::string& Token() const { return token; }  // proves the account to the hosted back end

    // Answers from the frame loop: an empty text after a success, else why there was none.
    void Request(std::vector<std::string> permissions,
                 std::function<void(const std::string& refusal)> answer);

private:
    explicit SignIn(std::string name) : name(std::move(name)) {}
    std::string name, token;
};
