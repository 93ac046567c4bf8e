/*
 * Tells the game about its device and version, opens links in the browser, and carries answers
 * into the frame loop. Later only queues a function; the queue is a part of the loop and is
 * emptied in its Services phase.
 */
#include "engine/services/Application.h"

#include <SDL.h>
#include <fcntl.h>
#include <stdlib.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/data/Cryptography.h"
#include "engine/data/Files.h"
#include "engine/data/Resource.h"
#include "engine/data/Settings.h"

std::string Application::Platform() { return SDL_GetPlatform(); }
std::string Application::Version() { return GAME_VERSION; }

std::string Application::OperatingSystem() {
    utsname system{};
    uname(&system);
    return std::string(system.sysname) + " " + system.release;
}

std::string Application::DeviceModel() {
    utsname system{};
    uname(&system);
    return system.machine;
}

std::string Application::DeviceId() {
    static constexpr const char* KEY = "device_id";
    std::string id = Settings::GetText(KEY);
    if (!id.empty()) return id;
    id = Cryptography::RandomName(16);
    Settings::SetText(KEY, id);
    // Saved at once, so that the next start finds the same id.
    Settings::Save();
    return id;
}

std::string Application::SystemLanguage() {
    std::string language = "en";
    SDL_Locale* preferred = SDL_GetPreferredLocales();
    // SDL lists the locales by preference, so the first one counts; without any, "en" stays.
    if (preferred && preferred->language) {
        language = preferred->language;
        if (preferred->country) language += std::string("-") + preferred->country;
    }
    SDL_free(preferred);
    return language;
}

std::string Application::UsualDataFolder(std::string_view product) {
    const char* chosen = getenv("XDG_DATA_HOME");
    // SDL would take a relative value as it stands. Unset, it falls back to its usual folder; an
    // empty value goes the same way.
    if (chosen && *chosen != '/') unsetenv("XDG_DATA_HOME");  // only a whole path counts
    char* found = SDL_GetPrefPath(nullptr, std::string(product).c_str());
    if (!found) throw Error(std::string("there is no place for the player's files: ") + SDL_GetError());
    std::string folder = found;
    SDL_free(found);
    return folder;
}

static bool IsWebAddress(std::string_view address) {
    std::string start = ToLower(address.substr(0, 8));
    size_t host = start.starts_with("https://") ? 8 : start.starts_with("http://") ? 7 : address.size();
    auto printable = [](unsigned char c) { return c > 0x20 && c != 0x7F; };
    return host < address.size() && address[host] != '/' &&
           std::all_of(address.begin(), address.end(), printable);
}

static bool IsOwnPage(std::string_view address) {
    constexpr std::string_view FOLDER = "Pages/";
    return address.starts_with(FOLDER) && address.ends_with(".html") &&
           Files::IsPlainName(address.substr(FOLDER.size())) && Resources::Exists(address);
}

static bool browserIsSpared = false;

void Application::SpareBrowser() { browserIsSpared = true; }

bool Application::OpenLink(std::string_view address) {
    std::string text(address);
    if (IsOwnPage(address)) {
        text = std::filesystem::absolute(Resources::Folder()) / text;
    } else if (!IsWebAddress(address)) {
        LOG_WARNING("This is no link to a web page: {0}", address);
        return false;
    }
    // The checks have run by now, so a bad link is refused here just as it is with a browser.
    if (browserIsSpared) return true;
    int complaint[2];
    // The opener's end of the pipe closes by itself when execlp succeeds, and the read below gets
    // 0 bytes. When it fails, the "!" arrives and the read gets 1.
    if (pipe2(complaint, O_CLOEXEC) != 0) return false;
    // The opener may stay as long as the browser: a child of its own starts it, so that nobody waits.
    pid_t child = fork();
    if (child == 0) {
        if (fork() == 0) {
            execlp("xdg-open", "xdg-open", text.c_str(), static_cast<char*>(nullptr));
            _exit(write(complaint[1], "!", 1) == 1 ? 1 : 2);
        }
        _exit(0);
    }
    // This copy must be closed before reading, or the pipe would never end.
    close(complaint[1]);
    if (child > 0) waitpid(child, nullptr, 0);
    char heard;
    bool started = child > 0 && read(complaint[0], &heard, 1) == 0;  // the pipe closes when the opener starts
    close(complaint[0]);
    return started;
}

void Application::Quit() { Loop::Get().Quit(); }

namespace {
struct Answers {
    std::vector<std::function<void()>> waiting;

    Answers() {
        Loop::Get().At(Phase::Services, [this] {
            // The list is taken out whole, because an answer may call Later, and growing the list
            // during the loop would break it. One that throws is reported and the rest still run.
            for (auto& answer : std::exchange(waiting, {})) {
                try {
                    answer();
                } catch (...) {
                    ReportListenerError();
                }
            }
        });
    }
};
}  // namespace

void Application::Later(std::function<void()> answer) {
    Loop::Get().Part<Answers>().waiting.push_back(std::move(answer));
}
