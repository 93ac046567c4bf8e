"""What a player's files say that they have, as a count by name."""
import json
from collections import Counter
from datetime import date

from .game import Fault

REWARD_COLLECTED = 3
FARMER = 3


def read(path):
    return json.loads(path.read_text(encoding="utf-8-sig")) if path.exists() else {}


def has_picture(player, item):
    picture = read(player / f"{item['ItemInstanceId']}.json").get("pngFile")
    return picture and (player / "SketchbookDrawings" / picture).exists()


def belongings(player):
    values = read(player / "PlayerTitleData.json")

    def listed(key, name):
        return json.loads(values.get(key) or "{}").get(name, [])

    has = Counter({f"balance {code}": amount for code, amount in read(player / "VirtualCurrencies.json").items()})
    chapter, stage = values.get("FurthestStage", "Level_1x1").removeprefix("Level_").split("x")
    has["stages passed"] = 3 * (int(chapter) - 1) + int(stage) - 1
    for item in read(player / "Inventory.json").values():
        if item["ItemClass"] == "Blueprint":  # it only leads to the drawing, and may be taken back
            continue
        if item["ItemClass"] != "Drawing" or has_picture(player, item):
            has[f"{item['ItemClass']} {item['ItemId']}"] += 1
    has.update(f"rescued {folk}" for folk in listed("NPCRescueStatus", "rescuedNPCList")
               if folk != FARMER or has["stages passed"])  # the meadow begins anew until it is passed
    has.update(f"house {folk}" for folk in listed("NPCBuildingStatus", "repairedNPCBuildingList"))
    quests = [quest for quest in listed("NPCQuestStatus", "questList")
              if quest["startDate"] >= str(date.today())]  # yesterday's go with the next start
    has.update(f"reward {goal['questID']}" for goal in quests + listed("PlayerAchievements", "achList")
               if goal["status"] == REWARD_COLLECTED)
    return +has


def expect_at_least(player, least):
    if lost := least - belongings(player):
        raise Fault(f"lost {dict(lost)}")


def expect_one_of(player, *outcomes):
    has = belongings(player)
    if has not in outcomes:
        raise Fault(" or ".join(f"lost {dict(one - has)} and gained {dict(has - one)}" for one in outcomes))
