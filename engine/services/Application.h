#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/Maths.h"

// The program and the device it runs on.
namespace Application {
std::string Platform();       // "Linux", "Android", …
std::string Version();        // of the game: "1.2.3"
std::string DeviceModel();
std::string DeviceId();       // made once, then kept in the settings: tells nothing about the player
std::string DataFolder();     // the player's files
std::string CacheFolder();    // may be emptied at any time
std::string ContentFolder();  // read only
Vector2 ScreenSize();
std::string SystemLanguage(); // "en", "zh-CN", …

bool OpenLink(std::string_view address);  // http and https only, without a shell; false when refused
void Quit();

// Answers of outside services wait here and are given from the frame loop, in order.
void Later(std::function<void()> answer);
}  // namespace Application
