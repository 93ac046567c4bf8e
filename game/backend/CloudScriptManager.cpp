/*
 * Listens to the results of server calls and keeps at most one repeat timer, which a failure
 * starts and a success or the loss of the account ends.
 */
#include "game/backend/CloudScriptManager.h"

#include "engine/core/Loop.h"
#include "game/backend/AccountChange.h"
#include "game/backend/PlayFabWrapper.h"

static constexpr float RETRY_INTERVAL = 60;

CloudScriptManager::CloudScriptManager(PlayerData& playerData) : PlayFabSubscription(playerData) {
    subscriptions += PlayFabWrapper::EventStream<CloudScriptEvent>().Subscribe([this](auto& event) {
        if (event->Success()) return retry.Dispose();
        // While the timer runs, it goes on repeating the request that started it.
        if (retry || !event->request) return;
        retry = Interval(RETRY_INTERVAL, ClockKind::Real).Subscribe([request = *event->request](int) {
            PlayFabWrapper::Instance().ExecuteCloudScript(request, false);
        });
        subscriptions += retry;
    });
    subscriptions += AccountLeft().Subscribe([this] { retry.Dispose(); });
}
