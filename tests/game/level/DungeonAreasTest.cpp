/*
 * Plays eighteen castle areas through by simulation, to check that the hoard is out of reach at
 * first and can then be had well within the run time. Distances come from navigation paths, and
 * walks and rides merely add to a counted clock, while deeds run the real scene so that its
 * machines can open new ways. These steps share the place reached, the clock and the counts of
 * what was done, so the starting place has to be set before any way is asked for.
 */
#include <map>
#include <optional>

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "game/audio/FMODController.h"
#include "game/hero/StandingPicture.h"
#include "game/level/DungeonManager.h"
#include "tests/support/Complaints.h"
#include "tests/support/PlayersDevice.h"

namespace {

// Goes through an area as a dawdling player would who has only the first chapter behind them: it always walks
// to the nearest thing that is still to be done, and takes a ride when there is none on this side.
class DungeonArea : public PlayersDevice, public testing::WithParamInterface<int> {
public:
    static constexpr float WALKING_SPEED = 22, SECONDS_FOR_A_DEED = 10, SECONDS_FOR_A_RIDE = 12;

    void SetUp() override {
        Start();
        // The parameter covers two groups of nine: 13 gives 13 / 9 + 1 = 2 and 13 % 9 + 1 = 5, so
        // the name ends in "2_Easy_5". It is set before the manager is added below.
        DungeonManager::DungeonName =
            Format("Dungeon_Castle_TimeAttack_{0}_Easy_{1}", GetParam() / 9 + 1, GetParam() % 9 + 1);
        Resources::Load<Template>("Prefabs/Sound")->Instantiate();  // things wait for their sounds
        FMODController::Instance()->TurnOnSounds();
        SceneObject::Create("Dungeon")->AddComponent<DungeonManager>();
        Run(0.1f);
        here = PlaceOf("Spawn");
    }

    static Vector3 PlaceOf(const char* name) { return Find::ByName(name)->transform.Position(); }

    // How far it is to walk until that place is within reach.
    std::optional<float> WayTo(Vector3 place, Vector3* end = nullptr) const {
        constexpr float REACH = 9;
        std::optional<float> shortest;
        // The place itself may lie off the walkable ground, so four points 6 to the side are tried
        // too. The end of a path is measured against the place, not against the shifted point,
        // because a path may stop short of its goal.
        for (Vector3 side : {Vector3{}, {6, 0, 0}, {-6, 0, 0}, {0, 0, 6}, {0, 0, -6}}) {
            auto corners = Navigation::FindPath(here, place + side).corners;
            if (corners.empty() || (corners.back() - place).Length() > REACH) continue;
            float length = 0;
            for (size_t i = 1; i < corners.size(); i++) length += (corners[i] - corners[i - 1]).Length();
            if (shortest && *shortest < length) continue;
            shortest = length;
            if (end) *end = corners.back();
        }
        return shortest;
    }

    // Moves just the counted player: no scene time passes, and 44 units add 44 / 22 = 2 seconds.
    // Where there is no way, place and clock stay as they were.
    bool WalkTo(Vector3 place) {
        Vector3 end;
        auto way = WayTo(place, &end);
        if (!way) return false;
        seconds += *way / WALKING_SPEED;
        here = end;
        return true;
    }

    bool DoNearestThing() {
        Ref<StateMachine> nearest;
        float shortest = 0;
        for (auto& thing : Find::All<StateMachine>()) {
            // The counts go by object name, so of several things with the same name just one gets
            // done.
            if (thing->State() != "Waiting" || !HasDeed(*thing) || timesDone[thing->object.name] > 0)
                continue;
            auto way = WayTo(thing->transform.Position());
            if (!way || (nearest && *way > shortest)) continue;
            nearest = thing;
            shortest = *way;
        }
        if (!nearest) return false;
        WalkTo(nearest->transform.Position());
        timesDone[nearest->object.name]++;
        seconds += SECONDS_FOR_A_DEED;
        // All deeds are sent, whichever of them the machine listens for. The run afterwards gives
        // it time to change its state, on which Rides() depends.
        for (auto deed : DEEDS) nearest->SendEvent(deed);
        Run(3);
        return true;
    }

    bool TakeLeastUsedRide() {
        auto rides = Rides();
        std::erase_if(rides, [&](auto& ride) { return !WayTo(ride.from); });
        if (rides.empty()) return false;
        // The two directions are counted apart, so after "Raft there" the way back has the lower
        // count and is preferred. Among equal counts the first in the list wins.
        auto& ride = *std::ranges::min_element(rides, {}, [&](auto& one) { return timesDone[one.name]; });
        timesDone[ride.name]++;
        WalkTo(ride.from);
        // With no walkable ground within 5 of the landing, the player stays where the ride began,
        // yet its time is still counted.
        here = Navigation::NearestPoint(ride.to, 5).value_or(here);
        seconds += SECONDS_FOR_A_RIDE;
        return true;
    }

    Complaints complaints;  // a logged error fails the test
    float seconds = 0;

private:
    struct Ride {
        std::string name;
        Vector3 from, to;
    };

    static constexpr const char* DEEDS[] = {
        "TriggerStay:Player",   "NoToolInteractionEvent", "LeafInteractionEvent",
        "RainInteractionEvent", "WindInteractionEvent",   "FireInteractionEvent",
        "ToolInteractionEvent", "ToolInteractionEvent",   "ToolInteractionEvent"};

    // Just the first accepted attribute decides, so a list of "Leaf" and "Pickaxe" would not count
    // as a deed.
    static bool HasDeed(const StateMachine& thing) {
        if (thing.object.name == "Ghost") return false;
        auto tools = thing.Get<std::vector<std::string>>("acceptedToolAttributes", {"Pickaxe"});
        return tools.front() == "Pickaxe" &&
               std::ranges::any_of(DEEDS, [&](auto deed) { return thing.HasEvent(deed); });
    }

    static std::vector<Ride> Rides() {
        std::vector<Ride> rides;
        auto bothWays = [&](const std::string& name, Vector3 one, Vector3 other) {
            rides.push_back({name + " there", one, other});
            rides.push_back({name + " back", other, one});
        };
        for (auto& machine : Find::All<StateMachine>()) {
            SceneObject& thing = machine->object;
            Vector3 place = thing.transform.Position(), right = thing.transform.Right();
            bool isGrown = machine->State() == "Done";
            if (auto landing = machine->Get<Ref<SceneObject>>("landing"); landing && isGrown)
                rides.push_back({thing.name + " there", place, landing->transform.Position()});
            if (auto ledge = machine->Get<Ref<SceneObject>>("ledge"); ledge && isGrown)
                bothWays(thing.name, place, ledge->transform.Position());
            if (thing.name == "Near ledge") bothWays("Swing", place, PlaceOf("Far ledge"));
            // The ends lie 10 beyond the raft's travel on both sides: a way of 30 gives rides
            // between -10 and 40 along its right.
            if (thing.name == "Raft")
                bothWays("Raft", place - right * 10, place + right * (machine->Get<Vector3>("way").x + 10));
        }
        return rides;
    }

    Vector3 here;
    std::map<std::string, int> timesDone;
};

}  // namespace

TEST_P(DungeonArea, HasAChestThatIsLockedAwayAndCanBeReachedInTime) {
    auto vault = Find::ByName("Vault")->GetComponent<StateMachine>();
    auto crown = Find::ByName("Crown")->GetComponent<SpriteRenderer>()->material;
    EXPECT_FALSE(WayTo(PlaceOf("Hoard")));
    EXPECT_EQ(crown->numbers.at("_EffectAmount"), 1) << "grey";

    // The condition itself makes the last walk and adds its time. A ride is tried just when
    // nothing is left to do on this side, and the test stops when neither is possible.
    while (!WalkTo(PlaceOf("Hoard")) && seconds < DungeonManager::RUN_SECONDS)
        ASSERT_TRUE(DoNearestThing() || TakeLeastUsedRide()) << "stuck after " << seconds << " seconds";
    EXPECT_LT(seconds, DungeonManager::RUN_SECONDS * 3 / 4);
    EXPECT_EQ(vault->State(), "Done");
    EXPECT_EQ(crown->numbers.at("_EffectAmount"), 0);
    EXPECT_TRUE(WalkTo(PlaceOf("Hoard") + vault->transform.Right() * 18)) << "to the way home";
}

TEST_P(DungeonArea, HasRoomForTheGhostBesideTheHero) {
    constexpr float BESIDE = 11, LEAST = 5;
    EXPECT_TRUE(Navigation::NearestPoint(PlaceOf("Ghost"), 2)) << "he waits in a wall";
    for (auto& thing : Find::All<StateMachine>()) {
        // Things without walkable ground within 8 are passed over, as no hero could stand there.
        auto feet = Navigation::NearestPoint(thing->transform.Position(), 8);
        if (!feet) continue;
        // The ghost may end up closer than the 11 asked for: a distance of 6 passes, 4 fails.
        Vector3 ghost = StandingPicture::PlaceBeside(*feet, BESIDE, *feet);
        EXPECT_GT(Distance(ghost, *feet), LEAST) << "beside " << thing->object.name;
    }
}

INSTANTIATE_TEST_SUITE_P(Each, DungeonArea, testing::Range(0, 18));
