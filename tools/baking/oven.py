"""Runs jobs side by side and remembers their results, for all checkouts on this machine."""
import hashlib
import os
import subprocess
import sys
import tempfile
from concurrent.futures import ProcessPoolExecutor
from dataclasses import dataclass
from multiprocessing import get_context
from pathlib import Path
from typing import Callable, Optional

CACHE = Path(os.environ.get("XDG_CACHE_HOME") or Path.home() / ".cache") / "inkwood-bake"


class Spoiled(Exception):
    """A source from which nothing can be made."""


@dataclass
class Job:
    result: Path  # below the baked folder
    recipe: bytes  # everything that the result depends on
    make: Optional[Callable[[], bytes]] = None  # none: the recipe is the result


def copy(result, data):
    return Job(result, data)


def run(command, given=b""):
    """What the command prints."""
    done = subprocess.run(command, input=given, capture_output=True)
    if done.returncode != 0:
        raise Spoiled(done.stderr.decode(errors="replace").strip())
    return done.stdout


def state_of(*folders):
    """Differs once a file in them was written, added or removed."""
    state = hashlib.sha256()
    for folder in folders:
        for place, _, names in sorted(os.walk(folder)):
            for path in (os.path.join(place, name) for name in sorted(names)):
                facts = os.stat(path)
                state.update(f"{path} {facts.st_size} {facts.st_ctime_ns}\n".encode())
    return state.hexdigest()


def bake(jobs, folder):
    """Leaves exactly the jobs' results in the folder; says whether all could be made."""
    with ProcessPoolExecutor(os.cpu_count(), get_context("fork"), _begin, (jobs, folder)) as pool:
        all_made = all(list(pool.map(_finish, range(len(jobs)))))
    wanted = {folder / job.result for job in jobs}
    for path in list(folder.rglob("*")):
        if path.is_file() and path not in wanted:
            path.unlink()
    return all_made


def _begin(jobs, folder):
    """A worker is a copy of this process: it knows the jobs, and is sent only their numbers."""
    global _order
    _order = jobs, folder


def _finish(number):
    jobs, folder = _order
    job = jobs[number]
    try:
        data = remember(job.recipe, job.make).read_bytes() if job.make else job.recipe
    except Spoiled as problem:
        print(f"error: {job.result} cannot be baked: {problem}", file=sys.stderr)
        return False
    result = folder / job.result
    if not result.is_file() or result.read_bytes() != data:
        _write(result, data)
    return True


def remember(recipe, make):
    """The file with what was once made by this recipe."""
    kept = CACHE / hashlib.sha256(recipe).hexdigest()
    if not kept.is_file():
        _write(kept, make())
    return kept


def _write(path, data):
    """Beside and renamed: another bake, or the game, may be reading."""
    path.parent.mkdir(parents=True, exist_ok=True)
    with tempfile.NamedTemporaryFile(dir=path.parent, delete=False) as file:
        file.write(data)
    os.chmod(file.name, 0o644)
    os.replace(file.name, path)
