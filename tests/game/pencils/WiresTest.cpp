/*
 * Draws wires between posts on a flat ground and checks which things have power, and what is left
 * when a wire is destroyed, saved, rebuilt or burnt as a fuse. The fixture sets up a source and
 * four terminals: SOURCE to END runs through MIDDLE, and ABOVE to BELOW crosses the first half of
 * that line. Tests draw with Wire, let frames pass with Step or Run, then read IsPowered or the
 * machine's state. A Ref turns false once its object is destroyed, which shows that a wire is
 * gone.
 */
#include "engine/data/Files.h"
#include "engine/machines/StateMachine.h"
#include "game/pencils/Terminal.h"
#include "game/pencils/WireDrawing.h"
#include "game/pencils/Wireable.h"
#include "game/progress/LevelStateManager.h"
#include "tests/support/DrawingGround.h"
#include "tests/support/World.h"

struct WiresTest : World, DrawingGround {
    static constexpr Vector2 SOURCE{-20, 0}, MIDDLE{0, 0}, END{20, 0}, ABOVE{-10, 20}, BELOW{-10, -14};

    // The base classes are constructed before these members, so Post can already place objects
    // here.
    Ref<Wireable> source = Post("Source", SOURCE, "Things/PowerSource"), middle = Post("Middle", MIDDLE),
                  end = Post("End", END), above = Post("Above", ABOVE), below = Post("Below", BELOW);

    Ref<Wireable> Post(const char* name, Vector2 place, const char* path = "Things/Terminal") {
        auto post = Put(path, place);
        post->name = name;
        return post->GetComponent<Wireable>();
    }
    Ref<WireDrawing> Wire(Vector2 from, Vector2 to) {
        return Cast<WireDrawing>(DrawingType::Wire, Straight(from, to));
    }
    static std::string StateOf(Ref<Wireable> thing) { return thing->wireableFSM->State(); }
};

TEST_F(WiresTest, PowerRunsDownAChainAndABlackoutToo) {
    auto tooEarly = Wire(MIDDLE, END);
    auto first = Wire(SOURCE, MIDDLE);
    // MIDDLE had no power yet when tooEarly was drawn. It is looked at only after this wait, so it
    // may be refused at once or vanish a little later.
    Run(1.2f);
    EXPECT_FALSE(tooEarly);
    auto second = Wire(MIDDLE, END);
    Run(10);
    EXPECT_EQ(StateOf(end), "Powered");
    EXPECT_EQ(second->lineColor, PalloColors::PowerOrange);

    // The name is copied now because `second` is no longer valid once the wire before it has been
    // destroyed.
    std::string file = "wire/" + second->drawnFileName;
    EXPECT_TRUE(Files::Exists(file));
    first->DestroyDrawingObject();
    Step();
    EXPECT_FALSE(second);
    EXPECT_FALSE(Files::Exists(file));
    EXPECT_EQ(StateOf(middle), "Unpowered");
    EXPECT_EQ(StateOf(end), "Unpowered");
    EXPECT_EQ(StateOf(source), "Powered");
}

TEST_F(WiresTest, AnotherWayToTheSourceKeepsAThingPowered) {
    auto direct = Wire(SOURCE, MIDDLE);
    Wire(SOURCE, ABOVE);
    auto detour = Wire(ABOVE, MIDDLE);
    // MIDDLE loses its direct wire but is still reached from SOURCE by way of ABOVE.
    direct->DestroyDrawingObject();
    Step();
    EXPECT_TRUE(detour);
    EXPECT_TRUE(middle->IsPowered());
    EXPECT_EQ(StateOf(middle), "Powered");
}

TEST_F(WiresTest, StrokesOfOneDrawingAreSettledFromTheSourceOn) {
    // This stroke touches no power by itself. It holds because both strokes are settled together
    // in Done, and the next one links MIDDLE to the source although it ends two units off.
    Draw(DrawingType::Wire, Straight(END, MIDDLE));
    Draw(DrawingType::Wire, Straight(SOURCE, {0, 2}));
    Done();
    EXPECT_EQ(manager->wires.size(), 2u);
    EXPECT_TRUE(end->IsPowered());
}

TEST_F(WiresTest, ACrossingJoinsWiresOfOneColour) {
    auto mains = Wire(SOURCE, MIDDLE);
    // This wire touches neither SOURCE nor MIDDLE. It meets the mains only at (-10, 0), so its
    // power can come from nowhere but the crossing.
    auto branch = Wire(ABOVE, BELOW);
    EXPECT_TRUE(above->IsPowered() && below->IsPowered());
    EXPECT_EQ(mains->connectedWires, std::vector{branch});
    branch->DestroyDrawingObject();
    Step();
    EXPECT_TRUE(mains->connectedWires.empty());
    EXPECT_FALSE(above->IsPowered());
    EXPECT_TRUE(middle->IsPowered());
}

TEST_F(WiresTest, AnotherColourRuinsBoth) {
    // The colour must be set before the wires are drawn. Only the branch ends on blue terminals,
    // yet both wires are lost.
    for (auto& post : {above, below}) post->terminals[0]->palloColor = PalloColor::PowerBlue;
    auto mains = Wire(SOURCE, MIDDLE);
    auto branch = Wire(ABOVE, BELOW);
    Run(1.2f);
    EXPECT_FALSE(mains || branch || middle->IsPowered() || above->IsPowered());
}

TEST_F(WiresTest, AThingMayNeedAllItsTerminals) {
    Step();
    middle->needAllPowered = true;
    // The link goes both ways, so the list of `middle` and the terminal's own `wireable` are
    // changed together.
    middle->terminals.push_back(above->terminals[0]);
    above->terminals[0]->wireable = middle;
    // This removes the component and not its object, so the terminal at ABOVE stays and can still
    // be wired.
    above->Destroy();
    middle->terminals[0]->object.layer = LayerConstants::Default;  // its body would stand for both terminals
    // Powers the first terminal without a drawing. One of two is not enough until the wire to
    // ABOVE powers the other.
    middle->terminals[0]->Connect({});
    EXPECT_FALSE(middle->IsPowered());
    Step();
    Wire(SOURCE, ABOVE);
    EXPECT_TRUE(middle->IsPowered());
}

TEST_F(WiresTest, AWireHoldsAlsoAsFarFromTheCameraAsATallWindowHasIt) {
    camera->transform.Translate(camera->transform.Forward() * -50);
    Wire(SOURCE, MIDDLE);
    EXPECT_TRUE(middle->IsPowered());
}

TEST_F(WiresTest, AWireHangsAsHighAsTheKnobs) {
    auto wire = Wire(SOURCE, MIDDLE);
    // The index relies on the order of children in the terminal's template.
    float knob = middle->object.Child(1)->transform.Position().y;  // where the sparks fly
    EXPECT_NEAR(wire->transform.Position().y, knob, 0.3f);
}

TEST_F(WiresTest, ASavedWireComesBack) {
    auto wire = Wire(SOURCE, MIDDLE);
    DrawnMesh stored;
    // Loaded before the wire is destroyed, since its file goes with it.
    stored.Load("wire/" + wire->drawnFileName);
    Vector3 place = wire->transform.Position();
    wire->DestroyDrawingObject();
    Step();
    ASSERT_FALSE(middle->IsPowered());

    // An empty stroke at the end of the stored lines must not upset the rebuilding.
    stored.linePoints.emplace_back();
    auto rebuilt = manager->CreateWireDrawing(DrawingType::Wire, stored);
    Run(2);
    EXPECT_TRUE(middle->IsPowered());
    EXPECT_EQ(rebuilt->transform.Position(), place);
    Wire(ABOVE, BELOW);  // it can be crossed like a new one
    EXPECT_TRUE(above->IsPowered());
}

TEST_F(WiresTest, SavedWiresPowerAllThatTheyDid) {
    // Stands 8 units off the line from SOURCE to END, so it shows whether restored wires power too
    // much.
    auto beside = Post("Beside", {10, 8});
    std::vector<DrawnMesh> stored;
    auto through = Wire(SOURCE, END), branch = Wire(ABOVE, BELOW);
    ASSERT_TRUE(middle->IsPowered() && above->IsPowered() && !beside->IsPowered());
    for (auto& wire : {through, branch}) stored.emplace_back().Load("wire/" + wire->drawnFileName);
    for (auto& wire : {branch, through}) wire->DestroyDrawingObject();
    Step();
    ASSERT_FALSE(end->IsPowered() || above->IsPowered());

    // Destroying the wires removed their files, so they are written again from the copies in
    // memory.
    for (auto& wire : stored) ASSERT_TRUE(wire.Save("wire/" + wire.FileName()));
    auto& stage = LevelStateManager::Instance();
    stage.SetPlayerSpawnPoint(0);
    stage.CreateDrawnWires();
    Run(2);
    for (auto& thing : {middle, end, above})
        EXPECT_TRUE(thing->IsPowered() && thing->IsConnectedToPowerSource()) << thing->object.name;
    EXPECT_FALSE(beside->IsPowered());
}

TEST_F(WiresTest, ASavedWireReturnsToItsOwnTerminalOfSeveral) {
    auto second = above->terminals[0];
    above->DestroyNow();
    second->object.SetParent(&middle->object);
    second->wireable = middle;
    middle->terminals.push_back(second);
    middle->needAllPowered = true;
    auto wire = Wire(SOURCE, ABOVE);
    DrawnMesh stored;
    stored.Load("wire/" + wire->drawnFileName);
    wire->DestroyDrawingObject();
    Step();

    manager->CreateWireDrawing(DrawingType::Wire, stored);
    // Both terminals now belong to `middle`, so the wire has to be matched by its place and not
    // just by its thing.
    EXPECT_EQ(second->connectedDrawings.size(), 1u);
    EXPECT_FALSE(middle->terminals[0]->powered);
}

TEST_F(WiresTest, AFuseBurnsFromItsFreeEndToTheKeg) {
    const Vector2 KEG{0, 30}, FREE{25, 30};
    // Drawn from the keg, towards it, and as a single point on it.
    const Way WAYS[] = {Straight(KEG, FREE), Straight(FREE, KEG), {KEG}};
    std::string name = "Keg";
    for (const Way& way : WAYS) {
        name += '+';  // a spent keg is remembered
        auto keg = Post(name.c_str(), KEG, "Things/PowderKeg");
        auto fuse = Cast<WireDrawing>(DrawingType::Wire, way);
        ASSERT_TRUE(fuse->isFuse);
        if (way.size() > 1) {
            Cast(DrawingType::Fire, Straight({12, 28}, {13, 32}));  // in the middle it does not catch
            Run(5);
            Cast(DrawingType::Fire, Round(FREE, 2));
            Run(2);
            ASSERT_TRUE(fuse);
            // The fuse is 25 units long, so if its last point is the burning end, more than 9
            // units are gone by now.
            EXPECT_LT(
                Distance(fuse->transform.PointToWorld(fuse->lines.back()->abstractPoints.back()), At(KEG)),
                16);
            EXPECT_EQ(StateOf(keg), "Burning");
        } else {
            // A fuse of one point has no free end, so the fire is drawn round the keg itself.
            Cast(DrawingType::Fire, Round(KEG, 2));
        }
        Run(3);
        EXPECT_EQ(StateOf(keg), "Exploded");
        EXPECT_FALSE(fuse);
        keg->object.DestroyNow();
    }
}
