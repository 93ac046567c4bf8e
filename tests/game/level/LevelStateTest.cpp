/*
 * Checks what a stage remembers between visits and restarts: object states, rewards, wires,
 * checkpoints and the version it was saved under, and then how the level table and the story
 * follow from progress. Most tests change the shared stage record, close and reopen the game or
 * enter another scene, and compare what is left. A change has to be given time to be written
 * before the game starts again, which is why the waits stand before a new start.
 */
#include <sys/stat.h>

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/machines/StateMachine.h"
#include "game/foundation/AppVersion.h"
#include "game/level/Checkpoint.h"
#include "game/level/KillTrigger.h"
#include "game/level/RespawnController.h"
#include "game/level/UniqueObject.h"
#include "game/menus/hub/Story.h"
#include "game/playerdata/LevelProgress.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/LevelStateManager.h"
#include "game/services/VersionManager.h"
#include "tests/support/HeroLevel.h"

namespace {

struct StageState : HeroLevel {
    static LevelStateManager& Stage() { return LevelStateManager::Instance(); }

    // Closes the game once the player's values are written, and starts it again.
    void Reopen(const char* objects) {
        Run(3.1f);
        Open(objects);
    }
    // The scene is defined as an empty one, so just its name matters. The stage record is told of
    // it after a step, once the load has had a frame to take effect.
    void Enter(const std::string& scene) {
        Scenes::Define(scene, [] {});
        Scenes::Load(scene);
        Step();
        Stage().CheckContinuedStage(scene);
    }
    static DrawnMesh SomeWire() {
        DrawnMesh wire;
        wire.color = 5;
        wire.position = {-7.9f, 0.2f, 12.5f};
        wire.linePoints = {{{0, 0, 0}, {1, 0, 0}}};
        wire.connectedBegin = "A";
        wire.connectedEnd = "B";
        return wire;
    }
};

// The starting values differ from those the tests store, so a load that did nothing would show.
// Saving and loading name the same four variables, while "used" is changed by its own event.
constexpr char KEEPER[] = R"({ "name": "Keeper", "UniqueObject": {}, "StateMachine": {
    "variables": { "open": false, "turns": 7, "angle": 0.0, "spot": [9, 9, 9], "used": false },
    "states": { "Idle": {} },
    "anywhere": {
        "SavedState": [{ "set": "used", "to": true }],
        "Save": [{ "LevelStateSave":
            { "varBools": ["open"], "varInts": ["turns"], "varFloats": ["angle"], "varVector3s": ["spot"] } }],
        "Load": [{ "LevelStateLoad":
            { "varBools": ["open"], "varInts": ["turns"], "varFloats": ["angle"], "varVector3s": ["spot"] } }] } } })";

constexpr char CHECKPOINTS[] = R"(
    { "template": "Prefabs/RespawnController" },
    { "template": "Things/Checkpoint", "at": "Before the hedge" },
    { "template": "Things/Spawn", "at": "Spawn" })";

}  // namespace

TEST_F(StageState, MachinesKeepTheirVariablesAsText) {
    Open(KEEPER);
    auto machine = Find::ByName("Keeper")->GetComponent<StateMachine>();
    // Names and truth values are read whatever their case, and braces, blanks and empty entries do
    // no harm. The bad "turns:x" is not made up for by the later "turns:4", so 7 stays, and a spot
    // with two of three numbers leaves the old one.
    Stage().SetObjectState({"Keeper", "{Open:TRUE, turns:x,turns:4,,other:1,angle:12.5,spot:(1|2)}"});
    machine->SendEvent("Load");
    EXPECT_TRUE(machine->Get<bool>("open"));
    EXPECT_EQ(machine->Get<int>("turns"), 7);
    EXPECT_EQ(machine->Get<Vector3>("spot"), Vector3(9, 9, 9));

    // Saving merges into this text: "turns" is overwritten with 7, the unknown "other" is kept and
    // moves to the end, and 12.5 is still in the machine from the load above.
    Stage().SetObjectState({"Keeper", "turns:1,other:1"});
    machine->Set("spot", Vector3(1.5f, 0, -3));
    machine->SendEvent("Save");
    EXPECT_EQ(Stage().GetObjectState("Keeper")->data, "open:True,turns:7,angle:12.5,spot:(1.5|0|-3),other:1");

    Reopen(KEEPER);
    machine = Find::ByName("Keeper")->GetComponent<StateMachine>();
    machine->SendEvent("Load");
    EXPECT_EQ(machine->Get<Vector3>("spot"), Vector3(1.5f, 0, -3));
}

TEST_F(StageState, AnotherStageBeginsAfreshButUniqueObjectsStayUsed) {
    Open(KEEPER);
    Stage().SetReward("Chest");
    // A reward is noted only on an object that already has a state, so the same call works once
    // the chest has been given one.
    EXPECT_FALSE(Stage().GetRewarded("Chest")) << "it has no state";
    Stage().SetObjectState({"Chest", "open:True"});
    Stage().SetReward("Chest");
    EXPECT_TRUE(Stage().GetRewarded("Chest"));
    EXPECT_FALSE(Find::ByName("Keeper")->GetComponent<StateMachine>()->Get<bool>("used"));
    Find::First<UniqueObject>()->Interact();
    ASSERT_TRUE(SomeWire().Save(DrawnMesh::NewPath({})));

    // Entering another stage drops the chest's state, its reward and the wire files. The keeper's
    // "used" comes back true after reopening, so it must be kept apart from the stage record.
    Enter("PlayerHub");
    Reopen(KEEPER);
    EXPECT_FALSE(Stage().GetObjectState("Chest"));
    EXPECT_FALSE(Stage().GetRewarded("Chest"));
    EXPECT_EQ(Files::List("wire"), std::vector<std::string>());
    EXPECT_TRUE(Find::ByName("Keeper")->GetComponent<StateMachine>()->Get<bool>("used"));
}

TEST_F(StageState, ABrokenRecordIsAFreshOne) {
    Start();
    // The JSON breaks off inside a string. The next start must report that and still end with a
    // loaded record, whose spawn point is the -1 of a fresh one.
    PlayerTitleData::Instance().UpdateLevelStateTitleData("{\"stage\": \"Lev");
    Run(3.1f);
    Start();
    EXPECT_FALSE(complaints.Take().empty());
    EXPECT_TRUE(Stage().IsLoaded());
    EXPECT_EQ(Stage().GetPlayerSpawnPoint(), -1);
}

TEST_F(StageState, WiresHaveAFileEachAndOnlyThoseOfTheStageAreKept) {
    Start();
    Enter("Level_2x1");
    DrawnMesh wire = SomeWire(), twin = wire, read;
    std::string path = DrawnMesh::NewPath(wire.position);
    ASSERT_TRUE(wire.Save(path));
    // The twin has the same position and the first file already exists, so the path must differ;
    // the count of two files below would otherwise be one.
    ASSERT_TRUE(twin.Save(DrawnMesh::NewPath(wire.position)));
    // Coordinates in the name are cut toward zero: -7.9 becomes -7, 0.2 becomes 0 and 12.5 becomes
    // 12.
    EXPECT_TRUE(path.starts_with("wire/Level_2x1_") && path.ends_with("_-7_0_12.dat")) << path;
    // The two connected names close the file, each after one byte with its length.
    EXPECT_EQ(Files::Read(path)->substr(60), "\1A\1B");
    read.Load(path);
    EXPECT_EQ(read.linePoints, wire.linePoints);

    // This wire belongs to another stage and must be gone after the restart. The plain file beside
    // the folder must outlive the call with "../", so deleting has to stay within the wire folder.
    ASSERT_TRUE(wire.Save("wire/Level_3x1_1_0_0_0.dat"));
    ASSERT_TRUE(Files::Write("precious", "!"));
    Stage().DeleteWireMesh("../precious");
    Run(3.1f);
    Start();
    EXPECT_EQ(Files::List("wire").size(), 2u);
    EXPECT_TRUE(Files::Exists("precious"));
}

TEST_F(StageState, AWireThatTheDiskDoesNotGiveThisTimeIsKept) {
    Start();
    Enter("Level_2x1");
    ASSERT_TRUE(Files::Write("wire/Level_2x1_1_0_0_0.dat", "half"));
    std::string unreadable = Files::Join(Files::Folder(), "wire/Level_2x1_2_0_0_0.dat");
    // A named pipe stands in for a file that is listed but yields no wire. An ordinary open for
    // reading would wait for a writer, so loading must not get stuck on it either. The readable
    // but broken "half" is deleted, while the pipe stays.
    ASSERT_EQ(mkfifo(unreadable.c_str(), 0600), 0);
    Stage().LoadWireMesh();
    EXPECT_EQ(Files::List("wire"), std::vector<std::string>{"Level_2x1_2_0_0_0.dat"});
    EXPECT_FALSE(complaints.Take().empty());
}

TEST_F(StageState, AWireFileThatClaimsMoreThanItHoldsGivesWhatItHas) {
    Start();
    ASSERT_TRUE(SomeWire().Save("wire/a.dat"));
    // Four bytes are replaced by four, so the file keeps its length; read with the lowest byte
    // first they make 2147483647, far more than the file can hold. The colour must still be read,
    // with a single complaint.
    ASSERT_TRUE(Files::Write("wire/a.dat", Files::Read("wire/a.dat")->replace(32, 4, "\xff\xff\xff\x7f")));
    DrawnMesh read;
    read.Load("wire/a.dat");
    EXPECT_EQ(read.color, 5);
    EXPECT_EQ(complaints.Take().size(), 1u);
}

TEST_F(StageState, TheLastCheckpointIsWhereTheHeroComesBack) {
    Open(CHECKPOINTS);
    // The spawn location lies 7 above the mark on the ground, which is taken off to compare the
    // two.
    auto place = [] { return RespawnController::Instance()->GetActiveSpawnLocation() - Vector3(0, 7, 0); };
    EXPECT_EQ(place(), Mark("Spawn"));
    WalkTo(Mark("Before the hedge"));
    EXPECT_EQ(place(), Mark("Before the hedge"));
    EXPECT_FALSE(Find::ByName("Spawn point")->GetComponent<Checkpoint>()->activated);

    Reopen(CHECKPOINTS);
    EXPECT_EQ(place(), Mark("Before the hedge"));
    // No checkpoint answers to index 5, so the hero must fall back to the first spawn instead of
    // failing.
    Stage().SetPlayerSpawnPoint(5);
    Reopen(CHECKPOINTS);
    EXPECT_EQ(place(), Mark("Spawn"));
}

TEST_F(StageState, EveryBossStageKeepsItsCheckpointOnlyUntilItIsLeft) {
    Start();
    // Builds two checkpoints at x = 10 and x = 20 and makes the first the initial one before the
    // controller appears, so the x returned tells which was chosen: 10 for a fresh stage, 20 for a
    // remembered one.
    auto spawnPlaceIn = [this](const std::string& scene) {
        Enter(scene);
        for (float x : {10.0f, 20.0f}) Resources::Load<Template>("Things/Checkpoint")->Instantiate({x, 0, 0});
        Find::First<Checkpoint>()->initialPlayerSpawn = true;
        Resources::Load<Template>("Prefabs/RespawnController")->Instantiate();
        Step();
        return RespawnController::Instance()->GetActiveSpawnLocation().x;
    };
    for (std::string boss : {"Level_1x3", "Level_5x3"}) {
        EXPECT_EQ(spawnPlaceIn(boss), 10);
        Find::All<Checkpoint>().back()->Activate();
        // Dropping the record in use must not cost the checkpoint, as entering the same stage
        // again gets it back. It takes the visit to the hub to forget it.
        Stage().Delete();
        EXPECT_EQ(spawnPlaceIn(boss), 20);
        spawnPlaceIn("PlayerHub");
        EXPECT_EQ(spawnPlaceIn(boss), 10) << boss;
    }
}

TEST_F(StageState, TheRecordMayLieInAFileOfItsOwn) {
    Start();
    // Set before the stage is entered, so that the spawn point goes into the local file. Delete()
    // followed by Load() then proves that the 2 was read back and not just left in memory.
    Stage().useLocalData = true;
    Enter("Level_2x1");
    Stage().SetPlayerSpawnPoint(2);
    Stage().Delete();
    Stage().Load();
    EXPECT_EQ(Stage().GetPlayerSpawnPoint(), 2);
    EXPECT_TRUE(Files::Exists("LevelState.json"));
}

TEST_F(StageState, AStageThatAnUpdateHasChangedIsNotContinued) {
    // The record below was saved by 1.2.0. After the first entry, a change counts if it is newer
    // than that, not newer than the game, and names the stage. In the last row neither does: 1.2.0
    // is the record's own version, and 1.4.0 lies beyond the game's 1.3.1.
    const struct {
        const char *game, *changes;
        bool checks, continued;
    } CASES[] = {
        {"1.3.1", "{}", true, true},
        {"1.3.1", R"({"1.2.5": "Level_1x1"})", true, false},  // the first entry counts for every stage
        {"1.3.1", R"({"1.2.5": "Level_1x1"})", false, true},
        {"1.3.0", R"({"1.2.5": "Level_1x1"})", true, true},
        {"1.3.1", R"({"1.0.0": "", "1.3.1": "Level_1x1,Level_2x1"})", true, false},
        {"1.3.1", R"({"1.0.0": "", "1.3.1": "Level_1x1"})", true, true},
        {"1.3.1", R"({"1.0.0": "", "1.2.0": "Level_2x1", "1.4.0": "Level_2x1"})", true, true},
    };
    for (auto [game, changes, checks, continued] : CASES) {
        SCOPED_TRACE(Format("{0} {1} {2}", game, changes, checks));
        Start().SaveContinueStage("Level_2x1");
        auto& values = PlayerTitleData::Instance();
        values.UpdateLevelStateTitleData(
            R"({"version": "1.2.0", "stage": "Level_2x1", "playerStateData": {"spawnIndex": 2}})");
        VersionManager::Instance().RemoteSettingsDevConfig.CheckLevelStatesVersions = checks;
        VersionManager::Instance().RemoteSettingsLevelStatesVersions = *Json::Parse(changes);
        // The record in use is dropped first, so that LoadFor() has to judge the stored one. If it
        // is refused, the spawn index falls back to -1 and the stage to continue becomes the hub.
        Stage().Delete();

        Stage().LoadFor(AppVersion(game));
        EXPECT_EQ(Stage().IsLoaded(), continued);
        EXPECT_EQ(Stage().Data().playerStateData.spawnIndex, continued ? 2 : -1);
        EXPECT_EQ(values.TryGetPlayerTitleData(PlayerTitleData::PlayerTitleData_Key_ContinueStage),
                  continued ? "Level_2x1" : "PlayerHub");
    }
}

TEST_F(StageState, AKillVolumeKillsAlsoJustAfterAHitUnlessItIsDisabled) {
    Open(R"({ "template": "Things/KillVolume", "at": "Before the hedge" })");
    KillTrigger::DisableKillTrigger();
    PutHeroAt(Mark("Before the hedge"));
    // The hero leaves the volume again, so that the next visit, with the trigger enabled, is a new
    // entry.
    PutHeroAt(Mark("Spawn"));
    ASSERT_FALSE(hero->IsDead);

    Find::First<KillTrigger>()->Enable();
    // Neither the hit just taken nor the debug flag may hold off the kill, and the kill must leave
    // the flag set.
    hero->Hurt(1, DamageSource::Generic, "");
    hero->DebugInvincible = true;
    PutHeroAt(Mark("Before the hedge"));
    EXPECT_TRUE(hero->IsDead);
    EXPECT_TRUE(hero->DebugInvincible);
}

TEST_F(StageState, TheLevelTableLeadsThroughAllStages) {
    Start();
    auto table =
        Resources::Load<Template>("Prefabs/LevelDetails")->Instantiate()->GetComponent<LevelDetails>();
    table->levelsIncluded.clear();  // also those that the game does not offer
    size_t stages = 0;
    for (auto& chapter : table->levels) {
        table->levelsIncluded.push_back(chapter.number);
        stages += chapter.stages.size();
    }
    int level = 1, stage = 1;
    size_t count = 0;
    // Follows the table's own order until it yields no stage. A skipped stage would leave the
    // count below the sum of all chapters, and the walk has to end at stage 1 of the chapter after
    // the last.
    for (; table->GetStage(level, stage); table->GetNextLevelAndStage(level, stage), count++) {
        EXPECT_EQ(LevelDetails::GetCurrentStageProgress(level, stage).size(), 3u);
        for (auto& [name, slot] : table->GetStage(level, stage)->recommended)
            EXPECT_TRUE(slot == LoadoutSlotType::Pencil ? ParseEnum<PencilType>(name).has_value()
                                                        : ParseEnum<ToolType>(name).has_value())
                << level << "x" << stage << " recommends " << name;
    }
    EXPECT_EQ(std::tuple(count, level, stage), std::tuple(stages, table->levels.back().number + 1, 1));

    std::string type, difficulty;
    EXPECT_TRUE(LevelDetails::GetDungeonLevelFrom("Dungeon_Castle_TimeAttack_2_Easy_7", type, level,
                                                  difficulty, stage));
    EXPECT_EQ(Format("{0} {1} {2} {3}", type, level, difficulty, stage), "TimeAttack 2 Easy 7");
    // A letter in place of the level number makes the whole name invalid.
    EXPECT_FALSE(LevelDetails::GetDungeonLevelFrom("Dungeon_Castle_TimeAttack_x_Easy_7", type, level,
                                                   difficulty, stage));
}

TEST_F(StageState, TheBookEndsWithTheLastChapterThatIsIncluded) {
    Start();
    // The terms have to be imported before the loop looks them up.
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    auto book =
        Resources::Load<Template>("Prefabs/LevelDetails")->Instantiate()->GetComponent<LevelDetails>();
    for (int chapter : book->levelsIncluded) {
        EXPECT_FALSE(Story::BookIsMended()) << "before chapter " << chapter;
        // Standing at the first stage of chapter + 1 means that this chapter is done, so the book
        // may count as mended only after the last round.
        PlayerData::Instance().SaveCurrentStage(Format("Level_{0}x1", chapter + 1));
        for (auto& term : Story::GiveThanks()) EXPECT_TRUE(Localization::Find(term)) << term;
    }
    EXPECT_TRUE(Story::BookIsMended());
    // Added after the loop, since growing the list while it is walked would invalidate the
    // iteration. One more chapter, not yet played, must undo the mending.
    book->levelsIncluded.push_back(book->levelsIncluded.back() + 1);
    EXPECT_FALSE(Story::BookIsMended());
}
