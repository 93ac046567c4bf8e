#pragma once

#include <functional>
#include <string>
#include <string_view>

// The program and the device it runs on. Its folders: Files::Folder and Resources::Folder.
namespace Application {
std::string Platform();         // "Linux", "Android", "iOS", …
std::string Version();          // of the game: "1.2.3"
std::string OperatingSystem();  // with its version
std::string DeviceModel();
std::string DeviceId();        // made once, then kept in the settings: tells nothing about the player
std::string SystemLanguage();  // "en", "en-GB", "zh-CN", …
std::string UsualDataFolder(std::string_view product);  // where this system keeps a player's files

// In the browser, without a shell: http, https, and what ships with the game, as "Pages/Help.en.html". False
// when refused, or when there is no browser.
bool OpenLink(std::string_view address);
void SpareBrowser();  // from now on links are only checked: no person is playing
void Quit();

// Answers of outside services wait here and are given from the frame loop, in order. What is added
// while they are given waits for the next frame.
void Later(std::function<void()> answer);
}  // namespace Application
