/*
 * Moves one bundle between Unavailable, Available and Loaded. LoadBundle puts the opening off
 * through Application::Later, and UnloadBundle leads back to Available. A file that can't be
 * opened is deleted and becomes Unavailable.
 */
#include "game/appflow/bundles/AssetBundleItem.h"

#include "engine/data/Files.h"
#include "engine/data/Resource.h"
#include "engine/services/Application.h"
#include "game/foundation/ChannelLogger.h"

void AssetBundleItem::LoadBundle() {
    // The state stays Available until the bundle is open, so the flag is what keeps a second call
    // from queuing another opening.
    if (!Is(AssetBundleState::Available) || opening) return;
    ChannelLogger::LogChannel("asset_bundles", LogSeverity::Message, "Asset bundle loading: {0}", name);
    opening = true;
    // Held weakly, so a waiting load doesn't keep the item alive.
    Application::Later([weak = weak_from_this()] {
        if (auto self = weak.lock()) self->BundleLoaded();
    });
}

void AssetBundleItem::BundleLoaded() {
    opening = false;
    bundle = Bundle::Open(path);
    if (!bundle) {
        LOG_WARNING("The bundle {0} cannot be opened, and will be fetched again", name);
        return Discard();
    }
    ChannelLogger::LogChannel("asset_bundles", LogSeverity::Message, "Asset bundle loaded: {0}", name);
    state = AssetBundleState::Loaded;
}

void AssetBundleItem::UnloadBundle() {
    if (!bundle) return;
    ChannelLogger::LogChannel("asset_bundles", LogSeverity::Message, "Asset bundle unloaded: {0}", name);
    bundle.reset();
    if (unloadObjects) Resources::Forget();
    state = AssetBundleState::Available;
}

void AssetBundleItem::Discard() {
    bundle.reset();
    Files::Delete(path);
    state = AssetBundleState::Unavailable;
}

void AssetBundleItem::DoOnAvailable(Owner owner, std::function<void()> action) {
    state.Is(AssetBundleState::Available).Once(owner, std::move(action));
}
