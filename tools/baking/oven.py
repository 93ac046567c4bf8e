"""Runs jobs side by side and remembers their results, for all checkouts on this machine."""
import hashlib
import os
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor
from dataclasses import dataclass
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
    with ThreadPoolExecutor(os.cpu_count()) as pool:
        all_made = all(list(pool.map(lambda job: _finish(job, folder), jobs)))
    wanted = {folder / job.result for job in jobs}
    for path in list(folder.rglob("*")):
        if path.is_file() and path not in wanted:
            path.unlink()
    return all_made


def _finish(job, folder):
    try:
        data = _remembered(job) if job.make else job.recipe
    except Spoiled as problem:
        print(f"error: {job.result} cannot be baked: {problem}", file=sys.stderr)
        return False
    result = folder / job.result
    if not result.is_file() or result.read_bytes() != data:
        _write(result, data)
    return True


def _remembered(job):
    kept = CACHE / hashlib.sha256(job.recipe).hexdigest()
    if not kept.is_file():
        _write(kept, job.make())
    return kept.read_bytes()


def _write(path, data):
    """Beside and renamed: another bake, or the game, may be reading."""
    path.parent.mkdir(parents=True, exist_ok=True)
    with tempfile.NamedTemporaryFile(dir=path.parent, delete=False) as file:
        file.write(data)
    os.chmod(file.name, 0o644)
    os.replace(file.name, path)
