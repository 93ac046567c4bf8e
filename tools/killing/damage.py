"""Spoils the files of a player who is in the middle of the workshop, with a wire laid."""
import json

from .belongings import read

STAGE = "Level_3x1"


def with_wrong_types(value):
    if isinstance(value, dict):
        return {key: with_wrong_types(inner) for key, inner in value.items()}
    if isinstance(value, list):
        return [with_wrong_types(inner) for inner in value] or 7
    return [1] if isinstance(value, str) else "seven"


def mistyped(content, chance):
    try:
        return json.dumps(with_wrong_types(json.loads(content))).encode()
    except ValueError:  # of a binary file every number after the first few
        return content[:32] + b"\xff" * len(content[32:])


WAYS = {
    "cut off": lambda content, chance: content[:chance.randrange(1, len(content))],
    "emptied": lambda content, chance: b"",
    "garbage": lambda content, chance: chance.randbytes(len(content)),
    "wrong types": mistyped,
    "wrong shape": lambda content, chance: b'[{"objects": 3}, null, -1]',
}


def files(pattern):
    def spoil(player, change):
        paths = [path for path in player.glob(pattern) if path.is_file()]
        assert paths, f"there is no {pattern} to damage"
        for path in paths:
            path.write_bytes(change(path.read_bytes()))
    return spoil


def level_state(player, change):
    values = read(player / "PlayerTitleData.json")
    values["LevelState"] = change(values["LevelState"].encode()).decode("latin-1")
    (player / "PlayerTitleData.json").write_text(json.dumps(values))


KINDS = {
    "level state": level_state,
    "wires": files("wire/*"),
    "funnels": files("ftue*.json"),
    "reminders": files("Notifications.json"),
}
