/*
 * Queues deleted items and revokes them in batches, one call at a time: a CloudScriptEvent, failed
 * or not, ends the wait and starts the next batch.
 */
#include "game/backend/PlayFabCleanup.h"

#include "engine/core/Reflection.h"
#include "game/backend/AccountChange.h"
#include "game/backend/PlayFabWrapper.h"

static constexpr size_t ITEMS_PER_CALL = 25;

REFLECT(PlayFabCleanup) {}

static Ref<PlayFabCleanup> cleanup;

void PlayFabCleanup::RemoveItemModal(const std::shared_ptr<ItemInstance>& item) {
    if (cleanup) cleanup->RemoveItem(item);
}

void PlayFabCleanup::OnCreate() {
    cleanup = this;
    PlayFabWrapper::EventStream<CloudScriptEvent>().Subscribe(this, [this](auto&) {
        waitingForCall = false;
        MakeCall();
    });
    // What still waits belongs to the account being left and must not be revoked from the next
    // one.
    AccountLeft().Subscribe(this, [this] { items.clear(); });
}

void PlayFabCleanup::RemoveItem(const std::shared_ptr<ItemInstance>& item) {
    items.push_back(item);
    MakeCall();
}

void PlayFabCleanup::MakeCall() {
    if (waitingForCall || items.empty() || !PlayFabWrapper::Instance().LoggedInToPlayFab()) return;
    waitingForCall = true;
    // With 60 items waiting the calls carry 25, 25 and 10. The batch is copied out before the
    // erase, which makes end invalid.
    auto end = items.begin() + std::min(items.size(), ITEMS_PER_CALL);
    ItemInstances some(items.begin(), end);
    items.erase(items.begin(), end);
    PlayFabWrapper::Instance().RevokeItems(some);
}
