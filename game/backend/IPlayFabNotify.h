#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/Object.h"

class DownloadEvent;
class Texture;

// What a download brought: a picture or the bytes of a content bundle; neither after a failure.
struct Downloaded {
    std::shared_ptr<Texture> picture;
    std::shared_ptr<const std::string> bundle;
};

// Whoever fetches a file from content storage.
class IPlayFabNotify {
public:
    virtual ~IPlayFabNotify() = default;
    virtual void DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) = 0;
    // The address is known; DownloadSpriteFromCDN or DownloadAssetBundleFromCDN fetches the file.
    virtual void ReceivedCDNPath(const DownloadEvent& event, const std::string& address) = 0;
    virtual void LogError() = 0;
};

// Points to a shared record or a component for as long as that lives; nobody once it is gone.
class NotifyTarget {
public:
    NotifyTarget() = default;
    NotifyTarget(std::nullptr_t) {}
    template <class T>
    NotifyTarget(const std::shared_ptr<T>& record)
        : find([weak = std::weak_ptr<T>(record)]() -> std::shared_ptr<IPlayFabNotify> {
              return weak.lock();
          }) {}
    template <class T>
    NotifyTarget(const Ref<T>& component)
        : find([component] {
              IPlayFabNotify* target = component.Get();
              return std::shared_ptr<IPlayFabNotify>(std::shared_ptr<void>(), target);
          }) {}

    std::shared_ptr<IPlayFabNotify> Get() const { return find ? find() : nullptr; }

private:
    std::function<std::shared_ptr<IPlayFabNotify>()> find;
};
