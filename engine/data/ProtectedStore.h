#pragma once

#include <string>
#include <string_view>

// Secrets of this device: encrypted, in a file that only the player's account can read. Saved at once.
// The key lies beside the data folder ("FOLDER.key"), so that a copy of the folder gives nothing away.
namespace ProtectedStore {
std::string Get(std::string_view key);  // empty when there is none
bool Set(std::string_view key, std::string_view secret);
void Remove(std::string_view key);
}  // namespace ProtectedStore
