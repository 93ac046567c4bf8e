"""What is interrupted, and what has to be true afterwards."""
import json
import shutil
import time
from collections import defaultdict

from .belongings import belongings, expect_at_least, expect_one_of, read
from .game import WALKTHROUGHS, Fault, Game, leniently, steps_of


class Bench:
    """Hands out copies of players, each in a folder of its own."""

    def __init__(self, program, players, out):
        self.program, self.players, self.out = program, players, out

    def copy(self, player, name):
        shutil.rmtree(self.out / name, ignore_errors=True)
        copy = shutil.copytree(player, self.out / name / "player")
        if (key := player.with_suffix(".key")).exists():
            shutil.copy(key, copy.parent)
        return Game(self.program, copy)

    def player_for(self, walkthrough, name):
        lines = (WALKTHROUGHS / f"{walkthrough}.txt").read_text().splitlines()
        earlier = next(line.split()[1] for line in lines if line.startswith("from "))
        return self.copy(self.players / earlier / "player", name)


class Occasion:
    def __init__(self, walkthrough):
        self.walkthrough, self.name = walkthrough, walkthrough.split("/")[-1]
        self.steps = steps_of(walkthrough)

    def prepare(self, bench):
        return bench.player_for(self.walkthrough, f"{self.name}/before")

    def rehearse(self, bench):
        """Plays it once to its end, to learn how long it takes, how often it saves and what comes of it."""
        self.player = self.prepare(bench).player
        game = bench.copy(self.player, f"{self.name}/after")
        self.before = self.after = belongings(self.player)
        self.saves_of = defaultdict(list)  # by the belonging that they changed

        def note(save):
            had, self.after, self.saves = self.after, belongings(game.player), save
            for name in (had - self.after) | (self.after - had):
                self.saves_of[name].append(save)

        began = time.monotonic()
        game.interrupt(self.steps, after_save=note)
        self.seconds = time.monotonic() - began

    def kill(self, game, chance):
        """At any time, after any save, or after one that matters. False when the game was over before."""
        moment = chance.choice(["time", "save", "change", "change"])
        if moment == "time":
            return game.interrupt(self.steps, seconds=chance.uniform(0, self.seconds))
        saves = range(1, self.saves + 1) if moment == "save" else self.saves_of[chance.choice(sorted(self.saves_of))]
        last = chance.choice(saves)
        return game.interrupt(self.steps, after_save=lambda save: save == last)


class Stage(Occasion):
    def check(self, game, finish):
        expect_at_least(game.player, self.before)
        if not self.is_passed(game):
            if not finish:
                return
            game.play(leniently(steps_of("kills/Leave") + self.steps))
            if not self.is_passed(game):
                raise Fault("the stage was not finished")
        needed = ("Pencil ", "Drawing ", "rescued ")
        missing = [name for name in self.after - belongings(game.player) if name.startswith(needed)]
        if missing:
            raise Fault(f"the stage is passed without {missing}")

    def is_passed(self, game):
        return belongings(game.player)["stages passed"] == self.after["stages passed"]


class Deal(Occasion):
    """The last sitting of its walkthrough gives one thing for another. The ones before prepare that."""

    def prepare(self, bench):
        game = super().prepare(bench)
        last = max(number for number, step in enumerate(self.steps) if step.startswith("start"))
        if last > 0:
            game.play(self.steps[:last])
        self.steps = self.steps[last:]
        return game

    def check(self, game, finish):
        expect_one_of(game.player, self.before, self.after)


def as_player(name, walkthrough):
    return [step.replace("NAME", name) for step in steps_of(walkthrough)]


class Registration(Occasion):
    def prepare(self, bench):
        self.steps = as_player("anna", self.walkthrough)
        return super().prepare(bench)

    def check(self, game, finish):
        game.play(steps_of("kills/Account") + ["wait 4"])
        expect_one_of(game.player, self.after)


class AccountChange(Occasion):
    """Ben has paid for a house that his account does not know of yet, and Anna signs in on his device."""

    def prepare(self, bench):
        anna = bench.player_for("Level_1x2", f"{self.name}/anna")
        anna.play(as_player("anna", "kills/Register"))
        ben = bench.player_for("kills/House", f"{self.name}/before")
        shutil.copytree(anna.player / "Service", ben.player / "Service")
        settings = read(ben.player / "Settings.json")
        settings.update(device_id="b" * 32, cid="b" * 64)
        (ben.player / "Settings.json").write_text(json.dumps(settings))
        ben.play(as_player("ben", "kills/Register") + steps_of("kills/House"))
        self.steps = as_player("anna", self.walkthrough)
        return ben

    def check(self, game, finish):
        expect_one_of(game.player, self.before, self.after)
        for name, has in ("anna", self.after), ("ben", self.before):
            game.play(as_player(name, self.walkthrough))
            expect_one_of(game.player, has)


def occasions():
    """By kind."""
    return {
        "stage": [Stage(path.stem) for path in sorted(WALKTHROUGHS.glob("Level_?x?.txt"))],
        "reward": [Deal("kills/Badge"), Deal("kills/Quest"), Deal("kills/Boss")],
        "purchase": [Deal("kills/House")],
        "drawing": [Deal("kills/Copy"), Deal("kills/Deletion")],
        "account": [Registration("kills/Register"), AccountChange("kills/SignIn")],
    }
