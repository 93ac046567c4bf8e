#include "game/appflow/Launch.h"

#include <chrono>
#include <cstdio>
#include <fstream>
#include <iterator>
#include <optional>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/data/Files.h"
#include "engine/data/Resource.h"
#include "engine/input/InputScript.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/services/Application.h"
#include "engine/services/HostedBackend.h"
#include "game/appflow/PlayfabErrorDialog.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/PlayerData.h"

static constexpr char PRODUCT[] = "Inkwood";

static constexpr char HELP[] =
    "Draw your hero and play. Without a switch the game opens its window.\n"
    "\n"
    "  --script FILE    plays the strokes, clicks and keys of the file, each in its frame\n"
    "  --frames N       ends after N frames\n"
    "  --picture FILE   writes the last frame as PNG\n"
    "  --data FOLDER    keeps the player's files there\n"
    "  --size 1280x720  of the window\n"
    "  --scene NAME     begins there\n"
    "  --fail CALL=CODE makes the hosted service fail: Login=ServiceUnavailable\n"
    "  --help           says this\n"
    "\n"
    "A script has a line a deed: \"30 press 400 300\", \"40 move 500 320 10\", \"50 release\",\n"
    "\"60 click 100 50\", \"70 key Space\", \"80 text Ink\". Places are pixels from the lower left.\n";

namespace {
struct Switches {
    std::string script, picture, data, scene = Constants::Scene_Intro;
    std::vector<std::pair<std::string, ServiceErrorCode>> failures;
    int frames = 0;  // 0: until the player leaves
    int width = 1280, height = 720;
    bool help = false;
};

Switches Read(const std::vector<std::string>& arguments) {
    Switches switches;
    for (size_t i = 0; i < arguments.size(); i++) {
        const std::string& name = arguments[i];
        auto value = [&]() -> const std::string& {
            if (i + 1 == arguments.size()) throw Error(name + " needs a value");
            return arguments[++i];
        };
        auto number = [&](std::string_view text) {
            auto read = ParseInteger(text);
            if (!read || *read < 1 || *read > 1'000'000) throw Error(name + " needs a number above 0");
            return int(*read);
        };
        if (name == "--script") {
            switches.script = value();
        } else if (name == "--picture") {
            switches.picture = value();
        } else if (name == "--data") {
            switches.data = value();
        } else if (name == "--scene") {
            switches.scene = value();
        } else if (name == "--frames") {
            switches.frames = number(value());
        } else if (name == "--size") {
            auto sides = Split(value(), 'x');
            if (sides.size() != 2) throw Error("--size needs a width and a height: 1280x720");
            switches.width = number(sides[0]), switches.height = number(sides[1]);
        } else if (name == "--fail") {
            auto parts = Split(value(), '=');
            auto code = ParseEnum<ServiceErrorCode>(parts.back());
            if (parts.size() != 2 || !code)
                throw Error("--fail needs a call and an error: Login=ServiceUnavailable");
            switches.failures.push_back({parts[0], *code});
        } else if (name == "--help") {
            switches.help = true;
        } else {
            throw Error("unknown switch " + name + "; --help names them all");
        }
    }
    return switches;
}

std::string ReadWhole(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw Error("cannot read " + path);
    return {std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>()};
}

void WritePicture(const std::string& path) {
    auto picture = Graphics::Screenshot();
    std::ofstream file(path, std::ios::binary);
    if (!picture || !(file << picture->EncodePng())) throw Error("cannot write " + path);
}

void Play(Switches switches) {
    Files::SetFolder(switches.data.empty() ? Application::UsualDataFolder(PRODUCT) : switches.data);
    Files::Claim();
    std::optional<InputScript> script;
    if (!switches.script.empty()) script.emplace(ReadWhole(switches.script));

    Loop loop;
    // A script meets every frame at the same game time, however fast this machine is.
    bool scripted = script || switches.frames;
    Window::Open({.title = PRODUCT, .width = switches.width, .height = switches.height, .paced = !scripted});
    if (!scripted && !Window::HasDisplay()) {
        std::puts(
            "There is no display here, so the game runs unseen for two seconds. See --help for scripts and "
            "pictures.");
        scripted = true, switches.frames = 120;
    }
    if (script && !switches.frames) switches.frames = script->LastFrame() + 60;

    for (auto& [call, code] : switches.failures) HostedBackend::Get().MakeFail(call, code);
    PlayfabErrorDialog::Watch({});
    Scenes::Load(switches.scene);
    using Clock = std::chrono::steady_clock;
    auto before = Clock::now();
    for (int frame = 0; !loop.Quitting() && (!switches.frames || frame < switches.frames); frame++) {
        if (script) script->FeedFrame();
        auto now = Clock::now();
        loop.Step(scripted ? 1 / 60.0f : std::chrono::duration<float>(now - before).count());
        before = now;
    }
    if (PlayerData::Exists()) PlayerTitleData::Instance().SavePlayerTitleData(false);  // the last seconds
    if (!switches.picture.empty()) WritePicture(switches.picture);
}
}  // namespace

int Launch(const std::vector<std::string>& arguments) {
    try {
        Switches switches = Read(arguments);
        if (switches.help)
            std::fputs(HELP, stdout);
        else
            Play(switches);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
