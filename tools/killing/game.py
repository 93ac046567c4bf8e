"""Runs the real program on a player's folder, and kills it."""
import fcntl
import os
import re
import signal
import struct
import subprocess
import time
from contextlib import suppress
from pathlib import Path

WALKTHROUGHS = Path(__file__).resolve().parents[2] / "tests/play"
UNSEEN = {"SDL_VIDEODRIVER": "offscreen", "SDL_AUDIODRIVER": "dummy", "LP_NUM_THREADS": "2"}
PATIENCE = 900  # seconds
F_SETOWN_EX, F_OWNER_TID, F_OWNER_PGRP = 15, 0, 2  # as in fcntl.h


class Fault(Exception):
    pass


def steps_of(name, folder=WALKTHROUGHS):
    """The lines of a walkthrough and of those that it includes, without its pictures."""
    path = folder / f"{name}.txt"
    steps = []
    for line in path.read_text().splitlines():
        if line.startswith("include "):
            steps += steps_of(line.split()[1], path.parent)
        elif line and not line.startswith(("#", "from ", "picture ")):
            steps.append(re.sub(r"then include (\S+)", rf'then include "{path.parent}/\1"', line))
    return steps


def leniently(steps):
    """For a player who has done some of them before: what is gone or is not said again is passed over."""
    def lenient(step):
        return step if step.startswith("start") or "then include" in step else "try " + step
    return [lenient(step) for step in steps if not step.startswith("expect")]


def files_in(folder):
    """Changes with every save. Spare copies are left out: they come when they like."""
    return {(path, path.stat().st_mtime_ns) for path in folder.rglob("*")
            if path.suffix not in (".spare", ".writing") and path.is_file()}


def threads_of_children(process):
    try:
        children = Path(f"/proc/{process}/task/{process}/children").read_text().split()
        return [int(thread) for child in children for thread in os.listdir(f"/proc/{child}/task")]
    except (FileNotFoundError, ProcessLookupError):  # between two sittings
        return []


def is_stopped(process):
    """The game runs in a child of the program, which may stop sooner or later than that."""
    def state(one):
        return Path(f"/proc/{one}/stat").read_text().rpartition(") ")[2][0]
    with suppress(FileNotFoundError, ProcessLookupError):
        children = Path(f"/proc/{process}/task/{process}/children").read_text().split()
        playing = [one for one in children if state(one) != "Z"]
        return all(state(one) == "T" for one in playing or [process])
    return False


class Game:
    def __init__(self, program, player):
        self.program, self.player, self.log = program, player, player.parent / "log.txt"

    def run(self, *switches):
        self._finish(self._start(switches))

    def play(self, steps):
        self.run(*self._script(steps))

    def interrupt(self, steps, seconds=PATIENCE, after_save=lambda number: False):
        """Kills it when the seconds are over, or at a save for which after_save is true. False if it ended first.

        Saves that belong together are microseconds apart. So the kernel is asked to stop the game in the very
        call that renames or deletes a file, and it goes on only when we have had our look."""
        process = self._start(self._script(steps))
        end = time.monotonic() + seconds
        watched, files, saves = {}, files_in(self.player), 0
        try:
            self._watch(watched, process.pid)
            while process.poll() is None and time.monotonic() < end:
                if not is_stopped(process.pid):
                    time.sleep(0.001)
                    continue
                before, files = files, files_in(self.player)
                saves += files != before
                if files != before and after_save(saves):
                    break
                self._watch(watched, process.pid)
                os.killpg(process.pid, signal.SIGCONT)
        finally:
            for handle in watched.values():
                os.close(handle)
            ended = process.poll() is not None
            with suppress(ProcessLookupError):  # also what a late signal has stopped
                os.killpg(process.pid, signal.SIGKILL)
        if ended:
            self._finish(process)
            return False
        process.wait()
        self._wait_for_folder()
        return True

    def _watch(self, watched, group):
        """A signal for all stops the main thread at once, and the others only some files later. So each thread
        gets one of its own for the player's top folder, where the saves in the background go."""
        wanted = [(folder, F_OWNER_PGRP, group) for folder, _, _ in os.walk(self.player)]
        wanted += [(self.player, F_OWNER_TID, thread) for thread in threads_of_children(group)]
        for folder, *whom in wanted:
            key = os.stat(folder).st_ino, *whom
            if key in watched:
                continue
            handle = watched[key] = os.open(folder, os.O_RDONLY)
            with suppress(ProcessLookupError):  # a thread that has just ended
                fcntl.fcntl(handle, F_SETOWN_EX, struct.pack("ii", *whom))
                fcntl.fcntl(handle, fcntl.F_SETSIG, signal.SIGSTOP)
                fcntl.fcntl(handle, fcntl.F_NOTIFY, fcntl.DN_DELETE | fcntl.DN_MULTISHOT)

    def _wait_for_folder(self):
        """The process that played is not our child; its claim on the folder ends with it."""
        handle = os.open(self.player, os.O_RDONLY)
        fcntl.flock(handle, fcntl.LOCK_EX)
        fcntl.flock(handle, fcntl.LOCK_UN)
        os.close(handle)

    def _script(self, steps):
        script = self.player.parent / "steps.txt"
        script.write_text("\n".join(steps))
        return "--script", script, "--out", self.player.parent

    def _start(self, switches):
        with self.log.open("w") as log:
            return subprocess.Popen([self.program, "--data", self.player, *switches], env=UNSEEN | os.environ,
                                    stdout=log, stderr=log, start_new_session=True)

    def _finish(self, process):
        try:
            process.wait(PATIENCE)
        except subprocess.TimeoutExpired:
            os.killpg(process.pid, signal.SIGKILL)
            raise Fault("it hangs") from None
        if process.returncode != 0:
            lines = self.log.read_text(errors="replace").splitlines()
            raise Fault(" | ".join([line for line in lines if not line.startswith("info: ")][-4:]))
