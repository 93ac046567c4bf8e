#include "engine/services/SignIn.h"

#include "engine/core/Text.h"
#include "engine/services/Application.h"

SignIn& SignIn::Social() {
    static SignIn one("a social network");
    return one;
}

SignIn& SignIn::GameService() {
    static SignIn one("a game service");
    return one;
}

void SignIn::Request(std::vector<std::string>, std::function<void(const std::string&)> answer) {
    Application::Later([answer, refusal = Format("Signing in to {0} is not possible on this device.", name)] {
        if (answer) answer(refusal);
    });
}
