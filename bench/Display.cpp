/*
 * Gives benchmarks an X display: where DISPLAY is unset, the first call starts Xvfb as a child,
 * waits until it reports its number over a pipe, and exports that number as DISPLAY. The child
 * belongs to a function-local static, so it is stopped when the program exits normally.
 */
#include "bench/Display.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

namespace {
class VirtualDisplay {
public:
    VirtualDisplay() {
        int ends[2];
        if (pipe(ends)) return;
        std::string answer = std::to_string(ends[1]);
        const char* words[] = {"Xvfb", "-displayfd",   answer.c_str(), "-screen",
                               "0",    "1600x1000x24", "-noreset",     nullptr};
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_addclose(&actions, ends[0]);
        posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", 1, 0);
        bool runs = !posix_spawnp(&server, words[0], &actions, nullptr, const_cast<char**>(words), environ);
        posix_spawn_file_actions_destroy(&actions);
        // Our copy of the write end must be closed before the read. Otherwise a child that dies
        // without answering would leave the read waiting for ever, where now it returns 0 and the
        // name stays empty.
        close(ends[1]);

        char number[16]{};  // comes when it is ready
        if (runs && read(ends[0], number, sizeof number - 1) > 0) name = ":" + std::to_string(atoi(number));
        close(ends[0]);
    }
    ~VirtualDisplay() {
        if (server <= 0) return;
        kill(server, SIGTERM);
        waitpid(server, nullptr, 0);
    }

    std::string name;

private:
    pid_t server = 0;
};
}  // namespace

bool HasDisplay(benchmark::State& state) {
    if (!getenv("DISPLAY")) {
        static VirtualDisplay display;
        if (!display.name.empty()) setenv("DISPLAY", display.name.c_str(), 1);
    }
    if (!getenv("DISPLAY")) {
        state.SkipWithError("it needs a display, or Xvfb");
        return false;
    }
    setenv("SDL_VIDEODRIVER", "x11", 1);
    return true;
}
