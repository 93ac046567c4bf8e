#pragma once

#include <string>
#include <string_view>

// Small choices of this device, by key. They last once Save was called.
namespace Settings {
std::string GetText(std::string_view key, std::string_view otherwise = "");
int GetInteger(std::string_view key, int otherwise = 0);
float GetNumber(std::string_view key, float otherwise = 0);
void SetText(std::string_view key, std::string_view value);
void SetInteger(std::string_view key, int value);
void SetNumber(std::string_view key, float value);
bool Has(std::string_view key);
void Remove(std::string_view key);
void RemoveAll();
void Save();
}  // namespace Settings

// Secrets of this device: encrypted, in a file that only the player's account can read. Saved at once.
namespace ProtectedStore {
std::string Get(std::string_view key);  // empty when there is none
void Set(std::string_view key, std::string_view secret);
void Remove(std::string_view key);
}  // namespace ProtectedStore
