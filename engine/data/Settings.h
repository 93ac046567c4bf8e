#pragma once

#include <string>
#include <string_view>

// Small choices of this device, by key, in "Settings.json". They last once Save was called.
namespace Settings {
std::string GetText(std::string_view key, std::string_view otherwise = "");
int GetInteger(std::string_view key, int otherwise = 0);
float GetNumber(std::string_view key, float otherwise = 0);
void SetText(std::string_view key, std::string_view value);
void SetInteger(std::string_view key, int value);
void SetNumber(std::string_view key, float value);
bool Has(std::string_view key);
void Remove(std::string_view key);
bool Save();              // false when they could not be written; they stay as they are then
void SaveInBackground();  // what the disk refuses now it gets later
void Reload();            // forgets what was not saved, as a new start of the program does
}  // namespace Settings
