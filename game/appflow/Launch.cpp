/*
 * Turns the command line into Switches, then plays the game by hand or from a walkthrough script.
 * Both ways go through Run, which claims the player's files, opens the window, loads the first
 * scene, hands the loop to the given play function and saves at the end. A script is cut into
 * sittings, each run in a forked child, so one sitting passes on to the next only what lies on the
 * disk. Errors are thrown up to ExitCodeOf, which prints them and turns them into exit code 1.
 */
#include "game/appflow/Launch.h"

#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>

#include "engine/audio/Audio.h"
#include "engine/audio/Recorder.h"
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Template.h"
#include "engine/data/Files.h"
#include "engine/data/Resource.h"
#include "engine/data/Settings.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/services/Application.h"
#include "engine/services/Hardware.h"
#include "engine/services/HostedBackend.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/walkthrough/Walkthrough.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/menus/settings/ScreenChoice.h"
#include "game/playerdata/PlayerData.h"

static constexpr char PRODUCT[] = "Inkwood";

static constexpr char LAUNCHER[] = "Launcher";
static constexpr char HELP[] = R"(Draw your hero and play. Without a switch the game opens its window.

  --script FILE     plays a walkthrough, such as those in tests/play
  --out FOLDER      for its pictures and its player's files; else build/play/NAME
  --seed N          of chance: the same seed gives the same run; a walkthrough's is 1
  --frames N        ends after N frames
  --picture FILE    writes the last frame as PNG
  --sound FILE      writes what is heard as WAV
  --data FOLDER     keeps the player's files there
  --size 1280x720   of the window
  --scene NAME      begins there, with the player whose files these are
  --fail CALL=CODE  makes the hosted service fail: Login=ServiceUnavailable
  --device NAME     is another device to the service, from now on
  --help            says this

)";

namespace {
struct Switches {
    // An empty text means that the switch was not given; only the scene starts with a value.
    std::string script, out, picture, sound, data, device, scene = LAUNCHER;
    std::vector<std::pair<std::string, ServiceErrorCode>> failures;
    int seed = 0;    // 0: another one each time
    int frames = 0;  // 0: until the player leaves
    int width = 1280, height = 720;
    bool sized = false;  // by a switch, which holds over the settings
    bool help = false;
};

const std::map<std::string, std::string Switches::*> TEXTS = {
    {"--script", &Switches::script}, {"--out", &Switches::out},   {"--picture", &Switches::picture},
    {"--sound", &Switches::sound},   {"--data", &Switches::data}, {"--scene", &Switches::scene},
    {"--device", &Switches::device}};
const std::map<std::string, int Switches::*> COUNTS = {{"--seed", &Switches::seed},
                                                       {"--frames", &Switches::frames}};

// Lays the arguments over the switches passed in, so that a sitting can change what the command
// line said: with a seed of 5 there and "--seed 7" here, 7 holds. Failures add up instead.
Switches Read(const std::vector<std::string>& arguments, Switches switches = {}) {
    for (size_t i = 0; i < arguments.size(); i++) {
        const std::string& name = arguments[i];
        // Moves i on to the value, so it may be called only once per switch. The name stays bound
        // to the switch itself and is still right in later messages.
        auto value = [&]() -> const std::string& {
            if (i + 1 == arguments.size()) throw Error(name + " needs a value");
            return arguments[++i];
        };
        // Zero is refused because it stands for "not given" in Switches: "--frames 0" is an error,
        // not an endless run.
        auto number = [&](std::string_view text) {
            auto read = ParseInteger(text);
            if (!read || *read < 1 || *read > 1'000'000) throw Error(name + " needs a number above 0");
            return int(*read);
        };
        if (auto text = TEXTS.find(name); text != TEXTS.end()) {
            switches.*text->second = value();
        } else if (auto count = COUNTS.find(name); count != COUNTS.end()) {
            switches.*count->second = number(value());
        } else if (name == "--size") {
            auto sides = Split(value(), 'x');
            if (sides.size() != 2) throw Error("--size needs a width and a height: 1280x720");
            switches.width = number(sides[0]);
            switches.height = number(sides[1]);
            switches.sized = true;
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

void WritePicture(const std::string& path) {
    auto picture = Graphics::Screenshot();
    std::ofstream file(path, std::ios::binary);
    if (!picture || !(file << picture->EncodePng())) throw Error("cannot write " + path);
}

// A stage waits until there is a hero.
void LendHero() {
    if (!PlayerData::Instance().HasADrawingOfType(SketchbookDrawingType::Rararadi))
        Resources::Load<Template>("Levels/Playground/Loans")->Instantiate();
}

// A later scene gets what the launcher, the title and the prologue would have left for it.
void Begin(const std::string& scene) {
    // The launcher needs none of this. The intro gets the device but no login, because it starts
    // one itself when data is missing.
    if (scene != LAUNCHER) Resources::Load<Template>("Prefabs/Device")->Instantiate();
    if (scene != LAUNCHER && scene != Constants::Scene_Intro) PlayerTitleData::Instance().OfflineLogin();
    if (Constants::FindStage(scene)) LendHero();
    Scenes::Load(scene);
}

// The player's files belong to the copy that runs already, or to another user. This one only says so, until
// it is tapped away.
void BeginWithoutFiles() {
    Scenes::Load("RunsAlready");
    if (!Files::MayBeRead())
        Find::ByName("Message")->GetComponent<Text>()->term = "Dialogs/BelongsToAnotherUser";
    Find::ByName("Page")->GetComponent<Button>()->clicked.Subscribe(Application::Quit);
}

// Opens the window and the first scene, lets somebody play, and ends as a closed window does.
void Run(const Switches& switches, const std::function<void(Loop&)>& play) {
    Files::SetFolder(switches.data.empty() ? Application::UsualDataFolder(PRODUCT) : switches.data);
    std::string refusal;  // why the player's files are not to be used
    try {
        Files::Claim();
    } catch (const Error& error) {
        // A walkthrough has nobody to read a page, so it fails here. By hand, the reason is kept
        // until the player has left.
        if (!switches.script.empty()) throw;
        refusal = error.what();
    }
    if (switches.seed) Random::Seed(switches.seed);

    Loop loop;
    Window::Open({.title = PRODUCT,
                  .width = switches.width,
                  .height = switches.height,
                  .paced = !switches.frames && switches.script.empty()});
    if (!switches.sized && refusal.empty()) ScreenChoice::Restore();
    // Failures and the device are set before Begin, whose login would otherwise go through without
    // them.
    for (auto& [call, code] : switches.failures) HostedBackend::Get().MakeFail(call, code);
    if (!switches.device.empty()) PlayFabWrapper::DebugSetUserId(switches.device);
    std::optional<Recorder> recorder;
    if (!switches.sound.empty()) recorder.emplace(switches.sound);
    refusal.empty() ? Begin(switches.scene) : BeginWithoutFiles();
    play(loop);

    if (!switches.picture.empty()) WritePicture(switches.picture);
    // The play function may return with the game still running, after its last frame or line. One
    // more step of zero seconds follows the quit without moving time on.
    if (!loop.Quitting()) {
        loop.Quit();
        loop.Step(0);
    }
    // Ahead of the saves, so that files this copy could not claim are not written here; the throw
    // also makes the exit code 1.
    if (!refusal.empty()) throw Error(refusal);
    if (PlayerData::Exists()) PlayerTitleData::Instance().SaveInBackground();  // the last seconds
    Settings::Save();
    // The save above runs in the background, so the process waits here, or it could end before the
    // file is written.
    if (!Files::WaitForSaves()) LOG_ERROR("The disk refuses what was done last");
}

void PlayByHand(const Switches& switches) {
    Run(switches, [frames = switches.frames](Loop& loop) mutable {
        if (!frames && !Window::HasDisplay()) {
            std::puts(
                "There is no display here, so the game runs unseen for two seconds. See --help for more.");
            frames = 120;
        }
        if (!frames) Audio::OpenDevice();
        using Clock = std::chrono::steady_clock;
        auto before = Clock::now();
        for (int frame = 0; !loop.Quitting() && (!frames || frame < frames); frame++) {
            auto now = Clock::now();
            bool waits = Hardware::Get().TimeStandsStill();
            float seconds = waits ? 0 : std::chrono::duration<float>(now - before).count();
            // With a count of frames each step is 1/60 second however fast the machine is, so 120
            // frames are two seconds of play. Otherwise it is the real time since the last frame,
            // or zero while time stands still.
            loop.Step(frames ? 1 / 60.0f : seconds);
            // Moves on even when time stands still, so that the wait is not made up for in one
            // long step afterwards.
            before = now;
        }
    });
}

int ExitCodeOf(const std::function<void()>& work) {
    try {
        work();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

// In a process of its own, so that the next start finds nothing of it but its files.
void PlaySitting(const Sitting& sitting, const Switches& switches) {
    pid_t child = fork();
    if (child == 0) {
        // The exit keeps the child from returning into PlayScript, where it would go on with the
        // next sittings beside its parent.
        std::exit(ExitCodeOf([&] {
            Walkthrough walkthrough({.pictures = switches.out, .walkerTag = "Player"});
            Run(Read(sitting.switches, switches), [&](Loop&) { walkthrough.Play(sitting.lines); });
            walkthrough.Finish();
        }));
    }
    int status = 0;
    // A failed fork gives -1 and is not waited for. The wait blocks, so the next sitting starts
    // only after this one has ended.
    if (child < 0 || waitpid(child, &status, 0) != child) throw Error("the game could not be started");
    if (WIFSIGNALED(status)) throw Error(Format("the game crashed: {0}", strsignal(WTERMSIG(status))));
    // The child has already printed its reason; throwing here stops the sittings that would
    // follow.
    if (WEXITSTATUS(status) != 0) throw Error("the walkthrough failed");
}

// With the key to its secrets, which lies beside the folder.
void CopyPlayer(const std::filesystem::path& from, const std::filesystem::path& to) {
    namespace fs = std::filesystem;
    // An existing file of the same name makes this throw, so the target must hold none of them.
    fs::copy(from, to, fs::copy_options::recursive);
    // Added to the text, not as a part of the path: "a/player" gives "a/player.key", beside the
    // folder and not in it.
    fs::path key = from.string() + ".key";
    if (fs::exists(key)) fs::copy_file(key, to.string() + ".key");
}

void PlayScript(Switches switches) {
    namespace fs = std::filesystem;
    Script script = Script::Read(switches.script);
    Application::SpareBrowser();
    if (!switches.seed) switches.seed = 1;
    // The stem drops folder and ending: "tests/play/first.txt" plays into "build/play/first".
    if (switches.out.empty()) switches.out = "build/play" / fs::path(switches.script).stem();
    if (switches.data.empty()) {
        fs::path out = fs::absolute(switches.out) / "";
        switches.data = out / "player";
        // Done only for the default folder, so that each run begins afresh; a folder given by
        // --data is kept as it is.
        fs::remove_all(switches.data);
        fs::remove(switches.data + ".key");
        fs::remove(out / "failed.png");
        fs::create_directories(switches.data);
        // The other walkthrough's folder lies next to this one: with out "build/play/b" and from
        // "a", the player comes from "build/play/a/player". The folders are made first, because
        // this path leads through out.
        if (!script.from.empty()) CopyPlayer(out / ".." / script.from / "player", switches.data);
    }
    for (const Sitting& sitting : script.sittings) PlaySitting(sitting, switches);
}
}  // namespace

int Launch(const std::vector<std::string>& arguments) {
    return ExitCodeOf([&] {
        Switches switches = Read(arguments);
        std::filesystem::remove(switches.sound);  // each start of a walkthrough adds to it
        if (switches.help)
            std::printf("%s%s", HELP, Walkthrough::HELP);
        else if (switches.script.empty())
            PlayByHand(switches);
        else
            PlayScript(switches);
    });
}
