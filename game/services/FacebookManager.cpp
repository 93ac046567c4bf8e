/*
 * Keeps one manager alive across scenes, which starts the social network's service if needed and
 * then reports that the game was opened.
 */
#include "game/services/FacebookManager.h"

#include "engine/services/SignIn.h"
#include "game/foundation/ChannelLogger.h"

Ref<FacebookManager> FacebookManager::CreateAndInit() {
    if (Instance()) return Instance();
    auto holder = SceneObject::Create("FacebookManager");
    holder->KeepAcrossScenes();
    return holder->AddComponent<FacebookManager>();
}

void FacebookManager::OnSingletonAwake() {
    auto& network = SocialNetwork::Get();
    if (network.IsStarted()) return network.ReportActivation();
    network.Start([&network] {
        // Start may call back after a failure too, so the state is tested again before reporting.
        if (network.IsStarted()) return network.ReportActivation();
        ChannelLogger::LogChannel("Facebook", LogSeverity::Warning, "Facebook initialization failed.");
    });
}
