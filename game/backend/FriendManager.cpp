/*
 * Handles the results of two kinds of friend calls, reading the list and changing it, each with a
 * repeat timer of its own. A success stops the timer of its kind. A failure starts one only if
 * MayPass holds and none of that kind is running. Leaving the account stops both, so that no call
 * meant for the former player is repeated in the name of the next.
 */
#include "game/backend/FriendManager.h"

#include "engine/core/Loop.h"
#include "game/backend/AccountChange.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SavePlayerData.h"

static constexpr float FRIENDS_RETRY_INTERVAL = 60;

// Another try can help: the service was not reached, or was not there.
static bool MayPass(const LoggablePlayFabEvent& event) {
    if (!event.Error) return false;
    auto code = event.Error->Error;
    return code == ServiceErrorCode::ConnectionError || code == ServiceErrorCode::ServiceUnavailable ||
           code == ServiceErrorCode::DownstreamServiceUnavailable;
}

FriendManager::FriendManager(PlayerData& playerData) : PlayFabSubscription(playerData) {
    subscriptions += PlayFabWrapper::EventStream<FriendEvent>().Subscribe([this](auto& event) {
        if (event->Success()) {
            retryRead.Dispose();
            SavePlayerData::SaveFriends(event->friends);  // the next start has no login to ask with
            return this->playerData.SetFriends(event->friends);
        }
        if (retryRead || !MayPass(*event)) return;
        retryRead = Interval(FRIENDS_RETRY_INTERVAL, ClockKind::Real).Subscribe([](int) {
            PlayFabWrapper::Instance().GetFriends(false);  // nobody has asked
        });
        subscriptions += retryRead;
    });
    subscriptions += PlayFabWrapper::EventStream<UpdateFriendEvent>().Subscribe([this](auto& event) {
        if (event->Success()) return retryWrite.Dispose();
        if (retryWrite || !MayPass(*event)) return;
        // The whole event is captured, since the repeat needs both the friend's id and the kind of
        // id it is.
        retryWrite = Interval(FRIENDS_RETRY_INTERVAL, ClockKind::Real).Subscribe([event](int) {
            auto& client = PlayFabWrapper::Instance();
            // The type None marks a removal, while every other type means that the friend was to
            // be added.
            if (event->idType == InputFieldType::None) return client.RemoveFriend(event->friendId, false);
            client.AddFriend(event->idType, event->friendId, false);
        });
        subscriptions += retryWrite;
    });
    subscriptions += AccountLeft().Subscribe([this] {
        retryRead.Dispose();
        retryWrite.Dispose();
    });
}
