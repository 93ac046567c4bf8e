/*
 * Puts things into a small hero level and checks how they answer pencils, tools, the hero and the
 * passing of time. OpenWith and OpenThing build the scene from JSON and leave the new object in
 * `thing`; Effect, Draw and Hit then act on it, so a scene must be opened first. The outcome is
 * read from the state machine, the tint or a component's fields, as a rule after some frames have
 * run. What a thing has saved can outlast a new opening: some tests count on that, others prevent
 * it with an empty `saved` list.
 */
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/machines/StateMachine.h"
#include "engine/navigation/Navigation.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/terrain/Cutout.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Text.h"
#include "game/creatures/Creature.h"
#include "game/drawing/DrawingManager.h"
#include "game/hero/SpeechBubble.h"
#include "game/level/Speaker.h"
#include "game/pencils/PencilEffect.h"
#include "game/pencils/things/DragonStatue.h"
#include "game/pencils/things/FlowerPot.h"
#include "game/pencils/things/Health.h"
#include "game/pencils/things/InteractableData.h"
#include "game/pencils/things/Lava.h"
#include "game/pencils/things/SwingingVines.h"
#include "game/playerdata/PlayerData.h"
#include "tests/support/HeroLevel.h"

namespace {

using enum DrawingAttributes::AttributeType;

// A tool that brings nothing but its attributes. Power, speed and type are fixed and the setters
// do nothing, so hits differ only by the list they are given.
struct PlainTool : Component, ITool {
    std::vector<DrawingAttributes::AttributeType> attributes;

    std::vector<DrawingAttributes::AttributeType> GetToolAttributes() const override { return attributes; }
    float ToolPower() const override { return 10; }
    ToolType GetToolType() const override { return ToolType::None; }
    PalloColor ToolColor() const override { return {}; }
    float ToolSpeed() const override { return 1; }
    std::optional<DateTime> LastModified() const override { return {}; }
    void SetToolType(ToolType) override {}
    void SetToolColor(PalloColor) override {}
    void SetToolPower(float) override {}
    void SetLastModified(std::optional<DateTime>) override {}
    void SetHand(Hand) override {}
    void Equip(Hand, Ref<SceneObject>) override {}
};

struct Things : HeroLevel {
    Ref<SceneObject> thing;

    // A little to the right of the hero.
    void OpenWith(const std::string& members) {
        // `members` is pasted in behind a comma, so it must hold at least one JSON member and have
        // no braces around the whole.
        Open(R"({ "name": "It", "at": "Spawn", "position": [0, 0, -22], )" + members + "}");
        thing = Find::ByName("It");
    }
    void OpenThing(const std::string& name, const std::string& variables = "") {
        // `variables` may be empty, which leaves an empty object and so the template's own values.
        OpenWith(R"("template": "Things/)" + name + R"(", "StateMachine": { "variables": {)" + variables +
                 "} }");
    }
    std::string State() const { return thing->GetComponent<StateMachine>()->State(); }
    Color Tint() const { return thing->FindChild("Look")->GetComponent<Cutout>()->color; }

    // The volume stays until the caller or the scene ends it. Draw gives it a short life, while
    // other tests keep it to have an effect that lasts.
    Ref<SceneObject> Effect(DrawingType type) {
        auto volume =
            Resources::Load<Template>("Prefabs/PencilEffect")->Instantiate(thing->transform.Position());
        volume->GetComponent<PencilEffect>()->effectType = type;
        return volume;
    }
    void Draw(DrawingType type) {
        // The effect is there for 0.2 seconds, and the rest of the 3 seconds is left for the thing
        // to finish its change.
        Effect(type)->DestroyAfter(0.2f);
        Run(3);
    }
    void Hit(std::vector<DrawingAttributes::AttributeType> attributes) {
        auto tool = SceneObject::Create()->AddComponent<PlainTool>();
        tool->attributes = std::move(attributes);
        // Touches the thing directly, without the hero or a swing. If it has no Interactable, the
        // hit passes without a word.
        if (auto touch = thing->GetComponentInChildren<Interactable>()) touch->Interact(tool);
    }
};

}  // namespace

TEST_F(Things, AskForWhatThePlayerHas) {
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    auto words = [this] {
        // Silences what is still being said, so that the text read below belongs to the new
        // reminder.
        thing->GetComponent<Speaker>()->Hush();
        thing->GetComponent<Speaker>()->Remind();
        return std::string(thing->GetComponentInChildren<SpeechBubble>()->speechText->text);
    };
    OpenThing("Boulder");  // the pickaxe is owned, but not in the hand
    EXPECT_EQ(words(), Localization::Get("Things/Boulder_WithPickaxe"));
    OpenThing("Gearbox");
    EXPECT_EQ(words(), Localization::Get("Things/Gearbox"));
    OpenThing("Windmill");
    EXPECT_EQ(words(), Localization::Get("Things/Windmill_WithoutWind"));
    // The pencil is granted while the windmill stands there, so the wording must be chosen anew at
    // each reminder and not once at the start.
    PlayerData::Instance().HasPencil(PencilType::Wind, LoadoutState::Has);
    EXPECT_EQ(words(), Localization::Get("Things/Windmill"));
}

TEST_F(Things, ThatABareHandCannotWearDownAskForTheTool) {
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    OpenWith(
        R"("Health": {}, "InteractableData": {}, "StateMachine": { "anywhere": { "ToolInteractionEvent": ["Hush"] } },
                "Speaker": {}, "children": [{ "ToolInteractable": { "fsmData": ".." } }])");
    auto touch = thing->GetComponentInChildren<Interactable>();
    EXPECT_TRUE(touch->AnswersTouch());
    // A null tool stands for the bare hand.
    touch->Interact(nullptr);
    auto says = [](auto& bubble) {
        return std::string(bubble->speechText->text) == Localization::Get("Tools/PutAway");
    };
    // It is the hero who says this, so the search starts from him and not from the thing.
    EXPECT_TRUE(std::ranges::any_of(hero->object.GetComponentsInChildren<SpeechBubble>(), says));
}

TEST_F(Things, SayTheirWordsUntilTheyAreRead) {
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    OpenThing("Boulder");
    auto speaker = thing->GetComponent<Speaker>();
    auto isHeard = [&] { return thing->GetComponentInChildren<SpeechBubble>()->uiElement->IsVisible(); };
    // Although 1 is passed here, the words must still stand after 3.5 seconds and be gone after
    // 4.5.
    speaker->Say("Foe/WrongPencil", 1);
    Run(3.5f);
    EXPECT_TRUE(isHeard());
    Run(1);
    EXPECT_FALSE(isHeard());
}

TEST_F(Things, WhoeverIsAskedIsHeardOutBeforeANeighbourGivesItsHint) {
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    OpenThing("Boulder");
    auto neighbour = SceneObject::Create("Neighbour");
    neighbour->transform.SetPosition(Feet() + hero->transform.Right() * 12);
    auto caller = neighbour->AddComponent<Speaker>();
    caller->hint = "Things/Crate";
    // With so little patience the neighbour would speak almost at once. If it is silent after 2.5
    // seconds, it is because the boulder is still being heard.
    caller->patience = 0.1f;
    auto isHeard = [](const SceneObject& one) {
        auto bubble = one.GetComponentInChildren<SpeechBubble>();
        // A speaker may have no bubble yet, which counts as not being heard.
        return bubble && bubble->uiElement->IsVisible();
    };
    thing->GetComponent<Speaker>()->Remind();
    Run(2.5f);
    EXPECT_TRUE(isHeard(*thing));
    EXPECT_FALSE(isHeard(*neighbour));
    Run(3);
    EXPECT_FALSE(isHeard(*thing));
    EXPECT_TRUE(isHeard(*neighbour));
}

TEST_F(Things, EachAnswersItsOwnPencilAndStaysChanged) {
    using enum DrawingType;
    std::pair<const char*, DrawingType> cases[] = {
        {"WitheredPlant", Rain}, {"Vine", Leaf},     {"Bucket", Rain},        {"Bramble", Fire},
        {"Furnace", Fire},       {"Windmill", Wind}, {"Bridge", Wind},        {"Geyser", Ice},
        {"Crate", Bubble},       {"Snapper", Egg},   {"IronBall", Lodestone}, {"LightningRod", Storm}};
    for (auto [name, pencil] : cases) {
        SCOPED_TRACE(name);
        std::string scene =
            Format(R"({{ "template": "Things/{0}", "at": "Spawn", "position": [0, 0, -22] }})", name);
        Open(scene);
        // The scene gives no name, so the thing goes by that of its place until it is renamed
        // below.
        thing = Find::ByName("Spawn");
        thing->name = name;
        // A wrong pencil comes first: Ice for the things that want Fire, such as the furnace, and
        // Fire for the others.
        Draw(pencil == Fire ? Ice : Fire);
        EXPECT_EQ(State(), "Waiting");
        Draw(pencil);
        EXPECT_EQ(State(), "Done");

        // Nothing is drawn on this second thing, so it can be Done only because the change was
        // kept under its name.
        Open(Format(R"({{ "template": "Things/{0}", "name": "{0}" }})", name));
        thing = Find::ByName(name);
        EXPECT_EQ(State(), "Done");
    }
}

TEST_F(Things, AnIronBallRollsToTheMagnetAndAwayFromAReversedOne) {
    for (auto [aside, strength] : {std::pair{-12.0f, 20.0f}, {12.0f, 20.0f}, {12.0f, -20.0f}}) {
        // The empty `saved` list lets the ball start afresh in each case instead of where the last
        // one left it.
        OpenThing("IronBall", R"("saved": [])");
        auto magnet = SceneObject::Create("Magnet");
        magnet->transform.SetPosition(thing->transform.PointToWorld({aside, 0, 0}));
        auto machine = thing->GetComponent<StateMachine>();
        // The magnet is handed to the machine by hand, so no lodestone has to be drawn.
        machine->Set("drawingEffectObject", magnet);
        for (float reversed : {1.0f, -1.0f}) {
            machine->Set("lodestoneAttractionStrength", strength * reversed);
            machine->SendEvent("LodestoneMagnetInteractionEvent");
            Run(3);
            // The product is positive when the ball lies on the expected side. For a magnet at -12
            // with strength 20 the factor is -240, so x must be negative; with the strength
            // reversed x must be positive, and the ball has to roll back past its start.
            EXPECT_GT(thing->FindChild("Look")->transform.LocalPosition().x * aside * strength * reversed, 0);
        }
    }
}

TEST_F(Things, ADeadPlantWantsALeafBeforeRainAlsoAcrossARestart) {
    OpenThing("WitheredPlant", R"("isDead": true)");
    Draw(DrawingType::Rain);
    EXPECT_EQ(State(), "Waiting");
    Draw(DrawingType::Leaf);
    EXPECT_EQ(State(), "Waiting");

    // The scene says again that the plant is dead, yet rain alone is now enough: the healing that
    // was kept outweighs the value in the scene.
    OpenThing("WitheredPlant", R"("isDead": true)");
    Draw(DrawingType::Rain);
    EXPECT_EQ(State(), "Done");
}

TEST_F(Things, ADeadPlantDrinksTheRainThatStillFallsWhenALeafHasHealedIt) {
    OpenThing("WitheredPlant", R"("isDead": true)");
    // Made with Effect and not Draw, so that this rain is still falling when the leaf comes.
    auto rain = Effect(DrawingType::Rain);
    Run(1);
    Draw(DrawingType::Leaf);
    // Without this the test could pass for the wrong reason, by some other way to Done than the
    // rain that began before the healing.
    EXPECT_TRUE(rain);
    EXPECT_EQ(State(), "Done");
}

TEST_F(Things, NobodyAsksToCloseAnEggThatWasEaten) {
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    OpenThing("Snapper");
    // The request has several wordings, and any of them counts.
    constexpr const char* WORDINGS[] = {"Drawing/CloseLine", "Drawing/CloseLine_2", "Drawing/CloseLine_3"};
    auto isToldToClose = [&] {
        // Looks through the bubbles of the whole scene, whoever is speaking.
        return std::ranges::any_of(Find::All<SpeechBubble>(), [&](auto& bubble) {
            auto isSaid = [&](auto* term) {
                return bubble->speechText->text.Get() == Localization::Get(term);
            };
            return bubble->uiElement->IsVisible() && std::ranges::any_of(WORDINGS, isSaid);
        });
    };
    auto drawOpenEgg = [&](Vector3 place) {
        DrawingManager::instance->StartWorldDrawing(DrawingType::Egg);
        Step();
        Vector2 middle = OnScreen(place);
        // The stroke starts 20 pixels to one side of the middle and ends 20 to the other, so a gap
        // of 40 keeps the line open.
        Press(middle + Vector2{-20, 0});
        Drag(middle + Vector2{0, 40});
        Release(middle + Vector2{20, 0});
        DrawingManager::instance->CompleteCurrentDrawing();
    };
    // Far from the snapper the open egg is complained about, which proves that the search below
    // can find the words at all.
    drawOpenEgg(Feet() - hero->transform.Right() * 20);
    EXPECT_TRUE(RunUntil(isToldToClose, 2));
    // Gives the first request time to disappear, or the second search might find it again.
    Run(6);
    EXPECT_EQ(State(), "Waiting");
    drawOpenEgg(thing->transform.Position());
    // When the words do not come, this runs for the full 2 seconds, in which the snapper can
    // finish eating.
    EXPECT_FALSE(RunUntil(isToldToClose, 2));
    EXPECT_EQ(State(), "Done");
}

TEST_F(Things, WindTurnsEachMillThatItsGustsAreSeenToReach) {
    OpenThing("Windmill");
    Vector3 right = hero->transform.Right(), up = hero->transform.Forward(),
            place = thing->transform.Position();
    auto farther = Resources::Load<Template>("Things/Windmill")
                       ->Instantiate(place + up * 40 - right * 30, thing->transform.Rotation());
    farther->name = "Another";
    Step();
    DrawingManager::instance->StartWorldDrawing(DrawingType::Wind);
    Step();
    // The first gust runs from 32 to 14 units left of the near mill and never touches it. The
    // second starts 10 units left of the far one and ends 8 to its right.
    for (Vector3 end :
         {place - right * 14, farther->transform.Position() + right * 8}) {  // beside it, across it
        Press(OnScreen(end - right * 18));
        for (float way : {14.0f, 10.0f, 6.0f, 2.0f}) Drag(OnScreen(end - right * way));
        Release(OnScreen(end));
    }
    // Both gusts belong to one drawing, so each mill has to be found from its own stroke.
    DrawingManager::instance->CompleteCurrentDrawing();
    Run(2);
    EXPECT_EQ(State(), "Done");
    EXPECT_EQ(farther->GetComponent<StateMachine>()->State(), "Done");
}

TEST_F(Things, AnEffectThatEntersTwiceCountsOnceHoweverFastTheFramesAre) {
    // The machine has no states and only counts: each rain event that gets through adds one to
    // `drops`.
    OpenWith(R"("template": "Things/Thing", "StateMachine": { "states": {}, "variables": { "drops": 0 },
        "anywhere": { "RainInteractionEvent": [{ "add": 1, "to": "drops" }] } })");
    auto machine = thing->GetComponent<StateMachine>();
    auto volume = Effect(DrawingType::Rain)->GetComponent<Collider>();
    while (machine->Get<int>("drops") == 0) loop->Step(0.002f);
    // Switching the collider off and on makes the same volume enter a second time.
    volume->SetEnabled(false);
    volume->SetEnabled(true);
    // A hundred frames of 0.002 seconds give a second count 0.2 seconds to show up.
    for (int frame = 0; frame < 100; frame++) loop->Step(0.002f);
    EXPECT_EQ(machine->Get<int>("drops"), 1);

    // A new volume must count again, so the thing may not simply ignore rain after the first time.
    Draw(DrawingType::Rain);
    EXPECT_EQ(machine->Get<int>("drops"), 2);
}

TEST_F(Things, ABoulderFlashesAtTheWrongToolAndGivesWayToThePickaxe) {
    OpenThing("Boulder");
    // An earlier tint must not become the colour that the flash returns to, which is why white is
    // expected below.
    thing->GetComponent<InteractableData>()->ApplyTintAndEffect({0, 0, 1, 1}, nullptr, 0);
    Run(3);
    Hit({Tool, Sword});
    // Short enough to look while the flash is still on; a second later it must be over.
    Run(0.15f);
    EXPECT_LT(Tint().g, 0.7f);
    Run(1);
    EXPECT_EQ(Tint(), Color::White);

    auto isInTheWay = [&] {
        Vector3 middle = thing->transform.Position(), side = thing->transform.Forward() * 10;
        // A straight way has just its two ends as corners. More than that means that the path
        // bends round the boulder.
        return Navigation::FindPath(middle - side, middle + side).corners.size() > 2;
    };
    // The boulder takes two hits, and after the first it must still block the way.
    for (int hit = 0; hit < 2; hit++) {
        EXPECT_TRUE(isInTheWay());
        Hit({Tool, Pickaxe});
        Run(0.5f);
    }
    EXPECT_EQ(State(), "Done");
    EXPECT_FALSE(isInTheWay());
}

TEST_F(Things, ASwingHitsOnceAlsoWhenTheThingOrTheHeroWasHiddenForAMoment) {
    OpenThing("Boulder");
    PutHeroAt(thing->transform.Position() + Vector3(0, 0, 6));
    // Hides first the part that is touched, then the hero, each for 0.1 seconds, which breaks and
    // renews the contacts between them.
    for (auto& hidden : {thing->FindChild("Touch"), Ref<SceneObject>(&hero->object)})
        for (bool shown : {false, true}) {
            hidden->SetActive(shown);
            Run(0.1f);
        }
    ASSERT_TRUE(DrawingManager::instance->EquipTool(ToolType::Pickaxe));
    // Two hits are needed, so Waiting after the first swing shows that it counted once. Had it
    // counted twice, the boulder would be gone already.
    for (const char* state : {"Waiting", "Done"}) {
        hero->PerformInteraction();
        Run(3);
        EXPECT_EQ(State(), state);
    }
}

TEST_F(Things, AnEnhancedToolHurtsByItsKindsAndActsAsItsElement) {
    OpenWith(R"("template": "Things/Furnace",
        "Health": { "health": 100, "modifiers": [{ "attribute": "Fire", "modAmount": 1.55 }] },
        "StateMachine": { "events": ["ToolInteractionEvent"] })");
    // Fire is used twice here: it matches the modifier of the health and also works on the furnace
    // as the pencil would.
    Hit({Tool, Fire});
    Run(1);
    // The power of 10 times 1.55 is 15.5, and 85 of 100 are left, so the half point is not taken
    // off.
    EXPECT_EQ(thing->GetComponent<Health>()->health, 85);
    EXPECT_EQ(State(), "Done");
}

TEST_F(Things, DecayEndsButRaisesNoDead) {
    OpenWith(R"("Health": { "health": 20, "maxHealth": 20 })");
    auto health = thing->GetComponent<Health>();
    // Takes 5 a second for 3 seconds: 20 falls to 5 and stays there in the half second that
    // follows.
    health->SetDecay(5, 3);
    Run(3.5f);
    EXPECT_EQ(health->health, 5);
    EXPECT_EQ(health->healthState.Get(), Health::HealthState::Normal);

    health->SetDecay(5, 3);
    Run(3.5f);
    // Another 15 would lead to -10, but health stops at zero and the state turns to Dead.
    EXPECT_EQ(health->health, 0);
    EXPECT_EQ(health->healthState.Get(), Health::HealthState::Dead);
}

TEST_F(Things, EachBreathOfTheStatueHurtsUntilItIsFrozen) {
    for (std::string breath : {"Fire", "Laser", "Lava"}) {
        SCOPED_TRACE(breath);
        // With an empty `saved` list the statue frozen in one round does not stay frozen in the
        // next.
        OpenWith(
            R"("template": "Things/Hazards/DragonStatue", "StateMachine": { "variables": { "saved": [] } },
            "DragonStatue": { "statueBreathAction": ")" +
            breath + R"(" })");
        // The breath of the round before has hurt the hero, so he is healed before the next loss
        // is looked for.
        hero->health = hero->maxHealth.Get();
        PutHeroAt(thing->transform.Position() - thing->transform.Forward() * 7);
        EXPECT_TRUE(RunUntil([&] { return hero->health < hero->maxHealth; }, 8));

        auto statue = thing->GetComponent<DragonStatue>();
        // The stun of 2 seconds ends within the 3 that Draw lets pass, and its end must not wake
        // the frozen statue.
        statue->Stun(2);
        Draw(DrawingType::Ice);
        EXPECT_EQ(statue->statueState.Get(), DragonStatue::StatueState::Deactivated);
    }
}

TEST_F(Things, ALavaBallLeavesAPoolThatBurnsUntilItHasShrunkAway) {
    Open();
    // Keeps the hero alive in the pool. The flag for lava damage is expected all the same.
    hero->invincibile = true;
    Resources::Load<Template>("Things/Hazards/LavaBall")->Instantiate(Feet() + Vector3(0, 6, -10));
    ASSERT_TRUE(RunUntil([] { return bool(Find::First<LavaPool>()); }));
    auto pool = Find::First<LavaPool>();
    PutHeroAt(pool->transform.Position());
    EXPECT_TRUE(RunUntil([&] { return hero->TakingLavaDamage.Get(); }));
    EXPECT_TRUE(RunUntil([&] { return !pool; }));
    // The hero never walked out, so the pool's own end has to clear the flag.
    EXPECT_FALSE(hero->TakingLavaDamage);
}

TEST_F(Things, ALavaPoolLastsAsLongAsItIsFed) {
    Open();
    auto pool = SceneObject::Create("Pool")->AddComponent<LavaPool>();
    // Lets the pool age before it is fed, so that feeding has to hold off an end that is drawing
    // near.
    Run(2.6f);
    for (int ball = 0; ball < 600; ball++) {
        pool->Grow();
        Step();
    }
    // Growing 600 times must bring the pool to its largest size but not beyond it.
    EXPECT_NEAR(pool->transform.LocalScale().x, pool->maxSize.x, 0.3f);
    pool->OverrideMaxSize({12, 0.1f, 12});  // in the middle of a change
    // Nothing feeds the pool any more, so it must vanish even though its size was changed on the
    // way.
    EXPECT_TRUE(RunUntil([&] { return !pool; }));
}

TEST_F(Things, AHeatZoneHoldsTheHeroOnlyWhileItIsInside) {
    Open(
        R"({ "name": "Heat", "at": "Spawn", "HeatZone": {}, "SphereCollider": { "radius": 6, "isTrigger": true } })");
    // The zone lies on the spawn point, so the hero is inside without taking a step.
    EXPECT_TRUE(RunUntil([&] { return bool(hero->InHeatZone); }));
    WalkTo(Mark("Before the hedge"));
    EXPECT_FALSE(hero->InHeatZone);
}

TEST_F(Things, WhoLeavesOneOfTwoLavaPoolsThatOverlapStillBurns) {
    constexpr const char* POOL =
        R"({ "name": "{0}", "at": "Spawn", "LavaPool": { "initialSize": [6, 6, 6] },
             "SphereCollider": { "radius": 1, "isTrigger": true } })";
    Open(Format(POOL, "Pool") + "," + Format(POOL, "Another"));
    ASSERT_TRUE(RunUntil([&] { return hero->TakingLavaDamage.Get(); }));
    Run(1);
    // Either pool may be found first, since the hero stands in both. DestroyNow takes effect at
    // once, so the flag can be read without another frame.
    Find::First<LavaPool>()->object.DestroyNow();
    EXPECT_TRUE(hero->TakingLavaDamage);
    Find::First<LavaPool>()->object.DestroyNow();
    EXPECT_FALSE(hero->TakingLavaDamage);
}

TEST_F(Things, ARaftCarriesTheHero) {
    OpenThing("Raft");
    PutHeroAt(thing->transform.Position() + Vector3::Up);
    ASSERT_TRUE(RunUntil([&] { return State() == "There"; }));
    // He starts one unit above the thing's position and must end between 22 and 26 units from it.
    EXPECT_NEAR((Feet() - thing->transform.Position()).Length(), 24, 2);
}

TEST_F(Things, AVineThrowsTheHeroToTheLedgeThatItIsNear) {
    for (auto [seconds, ledge] : {std::pair(0.6f, "Near ledge"), {1.2f, "Far ledge"}, {1.5f, "Far ledge"}}) {
        OpenWith(R"("template": "Things/SwingingVine")");
        auto vine = thing->GetComponent<SwingingVines>();
        PutHeroAt(thing->FindChild("Near ledge")->transform.Position());
        ASSERT_TRUE(vine->IsSwinging());
        // The press follows after this wait and is held for 0.06 seconds, so for 0.6 the hero lets
        // go about 0.26 seconds into the swing.
        Run(seconds - 0.4f);
        Press({600, 300});
        Run(0.06f);
        Release({600, 300});
        EXPECT_FALSE(vine->IsSwinging());
        Run(3);
        EXPECT_LT((Feet() - thing->FindChild(ledge)->transform.Position()).Length(), 4) << ledge;
        // Checked again after the landing, because the near ledge is also where the vine was
        // caught and it must not catch him anew.
        EXPECT_FALSE(vine->IsSwinging());
    }
}

TEST_F(Things, TheHeroStaysAtTheVinesEndWhenHisFeetTouchTheWater) {
    OpenWith(R"("template": "Things/SwingingVine")");
    auto vine = thing->GetComponent<SwingingVines>();
    PutHeroAt(thing->FindChild("Near ledge")->transform.Position());
    ASSERT_TRUE(vine->IsSwinging());
    // Reported directly, so the scene needs no water. He must still hang at the grab point half a
    // second later.
    hero->HitWater();
    Run(0.5f);
    EXPECT_LT(Distance(hero->transform.Position(), vine->vineGrabPoint->transform.Position()), 0.1f);
}

TEST_F(Things, AVineIsTakenHoldOfByATap) {
    OpenWith(R"("template": "Things/SwingingVine")");
    auto vine = thing->GetComponent<SwingingVines>();
    auto ledge = thing->FindChild("Near ledge")->transform.Position();
    // Half as far again from the vine as the ledge, where he does not take hold by himself.
    PutHeroAt(ledge + (ledge - thing->transform.Position()) * 0.5f);
    EXPECT_FALSE(vine->IsSwinging());
    Tap(thing->FindChild("Pivot/Hold")->transform.Position() + Vector3::Up * 3);
    EXPECT_TRUE(RunUntil([&] { return vine->IsSwinging(); }, 3));
}

TEST_F(Things, APottedFlowerBloomsUntilTheIceMothComes) {
    OpenThing("FlowerPot");
    auto pot = thing->GetComponent<FlowerPot>();
    EXPECT_TRUE(pot->IsFlowerAlive());
    EXPECT_FALSE(pot->IsFlowerLit());
    Draw(DrawingType::Fire);
    EXPECT_TRUE(pot->IsFlowerLit());
    // Called directly, so no moth has to fly here.
    pot->SendIceMothInteraction();
    EXPECT_FALSE(pot->IsFlowerAlive());
}

TEST_F(Things, TheCleansingTreeSparesGoatsAndGreenOozes) {
    OpenWith(R"("CleansingTree": {}, "SphereCollider": { "radius": 5, "isTrigger": true })");
    struct Case {
        CreatureType type;
        CreatureID id;
        bool survives;
    };
    // Green spares only the grown ooze: the green baby dies like the blue one, while goat and
    // troll live.
    for (auto [type, id, survives] :
         {Case{CreatureType::PuddyOoze, CreatureID::GreenPuddyOoze, true},
          Case{CreatureType::PuddyOoze, CreatureID::BluePuddyOoze, false},
          Case{CreatureType::BabyPuddyOoze, CreatureID::GreenBabyPuddyOoze, false},
          Case{CreatureType::BullyGoat, CreatureID::BullyGoat, true},
          Case{CreatureType::Troll, CreatureID::Troll, true}}) {
        // A volume of type None serves as the body that the tree's trigger notices, without the
        // effect of a pencil.
        auto visitor = Effect(DrawingType::None);
        auto health = visitor->AddComponent<Health>();
        health->health = health->maxHealth = 8;
        visitor->AddComponent<Skeleton>();
        auto creature = visitor->AddComponent<Creature>();
        creature->creatureType = type;
        creature->creatureID = id;
        Run(0.2f);
        EXPECT_EQ(health->health > 0, survives) << ToText(id);
    }
}

TEST_F(Things, ALayerTriggerWaitsForItsLayer) {
    OpenWith(R"("SphereCollider": { "radius": 5, "isTrigger": true }, "ContactStreams": {},
        "DoWhenHitsLayer": { "trigger": ".", "layerMask": ["Rararadi"], "destroyObject": true })");
    // The fire's volume enters the same trigger but is not on the layer asked for, so the thing
    // must outlast it.
    Draw(DrawingType::Fire);
    ASSERT_TRUE(thing);
    PutHeroAt(thing->transform.Position());
    // No Run comes in between, so the contact has to be dealt with before PutHeroAt returns.
    EXPECT_FALSE(thing);
}

TEST_F(Things, ATrailEmitsForFiveFramesAfterItsObjectHasStopped) {
    OpenWith(R"("ParticleSystem": { "rate": 10 }, "ParticleTrail": { "delayShutoff": true })");
    auto particles = thing->GetComponent<ParticleSystem>();
    EXPECT_FALSE(particles->emitting);
    thing->transform.Translate({1, 0, 0});
    // One frame in which the move is noticed and five of delay: it still emits after the sixth and
    // stops with the seventh.
    for (int frame = 0; frame < 6; frame++) Step();
    EXPECT_TRUE(particles->emitting);
    Step();
    EXPECT_FALSE(particles->emitting);
}
