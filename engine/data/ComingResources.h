#pragma once

#include <future>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

class Resource;

// For whoever makes resources beside the frames. Like Resources, it belongs to the main thread.
namespace ComingResources {
using Coming = std::shared_future<std::shared_ptr<Resource>>;

// For as long as the caller keeps it, Resources::Load waits for this one in place of reading the file.
void Announce(const std::string& path, const std::type_info& type, const std::shared_ptr<Coming>& coming);

std::vector<std::shared_ptr<Resource>> AlreadyLoaded(const std::string& path);  // of whatever kind
}  // namespace ComingResources
