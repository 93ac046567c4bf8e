/*
 * Checks what liquid pools do to the hero and to creatures, and how magic, hiding and graphics
 * quality change the pools. The Pools fixture names the liquids of the terrain, and a test then
 * opens a level and moves bodies to its named marks. Contact is noticed while game time runs, so
 * most checks follow a Run, while those directly after a call demand an immediate effect. Outcomes
 * are read from flags on the hero or creature, from distances, and from the pool that the terrain
 * reports at a place.
 */
#include "engine/core/Template.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Material.h"
#include "engine/terrain/Terrain.h"
#include "game/creatures/Creature.h"
#include "game/hero/WalkTarget.h"
#include "game/level/liquids/Liquids.h"
#include "game/level/liquids/MakeMeshFromPoints.h"
#include "game/level/liquids/ObservableCompoundTriggerTrigger.h"
#include "game/level/liquids/PoolMagic.h"
#include "tests/support/HeroLevel.h"

namespace {
class Pools : public HeroLevel {
public:
    // Set in the constructor, so the fields are in place before a test calls Open or Start.
    Pools() {
        terrainFields =
            R"("liquids": { "water": "Liquids/Water", "ice": "Liquids/Ice", "lava": "Liquids/Lava",
                                        "blight": "Liquids/Blight" },)";
    }
    void StandAt(const char* mark) {
        PutHeroAt(Mark(mark));
        Run(0.3f);
    }
    // The pools that do something to whoever stands in them, and how one sees it.
    std::vector<std::pair<const char*, Property<bool>*>> Holding() const {
        // The pointers lead into the hero itself, so this may be called only once the level is
        // open, and they are good only while that hero exists.
        return {{"Rink", &hero->InIceVolume},
                {"Crater", &hero->TakingLavaDamage},
                {"Blight pool", &hero->InCorruptionVolume}};
    }
    // Makes a new object at each call; the spell works on the pool at the place where the object
    // stands.
    Ref<PoolMagic> MagicAt(const char* mark) {
        auto thing = SceneObject::Create();
        thing->transform.SetPosition(Mark(mark));
        return thing->AddComponent<PoolMagic>();
    }
};
}  // namespace

TEST_F(Pools, IceLavaAndBlightHoldTheHeroForAsLongAsItStandsInThem) {
    Open();
    for (auto [mark, flag] : Holding()) {
        SCOPED_TRACE(mark);
        StandAt(mark);
        EXPECT_TRUE(flag->Get());
        // Going back to dry ground also lets the next pool start with its flag down.
        StandAt("Spawn");
        EXPECT_FALSE(flag->Get());
    }
}

TEST_F(Pools, APoolThatIsHiddenOrDestroyedLetsTheHeroGo) {
    Open();
    for (auto [mark, flag] : Holding()) {
        SCOPED_TRACE(mark);
        StandAt(mark);
        auto patch = Terrain::Active()->PoolAt(Mark(mark))->object;
        patch->SetActive(false);
        // No time runs in between: hiding the patch has to release the hero at once, without
        // waiting for a physics step to report that contact ended.
        EXPECT_FALSE(flag->Get());
        patch->SetActive(true);
        Run(0.2f);
        EXPECT_TRUE(flag->Get());
        // Comes last, as the patch cannot be shown again after this. The hero still stands on the
        // spot when the flag drops.
        patch->DestroyNow();
        EXPECT_FALSE(flag->Get());
    }
}

TEST_F(Pools, ATreeShieldsFromTheBlightAndCleansingEndsIt) {
    Open(R"({ "name": "Tree", "at": "Blight pool", "SphereCollider": { "isTrigger": true, "radius": 4 },
              "CorruptionNullificationVolume": {} })");
    StandAt("Blight pool");
    Run(2);
    EXPECT_EQ(hero->health, 30);
    // About 9.2 from the tree, since 6² + 7² = 85, and so outside its radius of 4 but still in the
    // blight.
    PutHeroAt(Mark("Blight pool") + Vector3(6, 0, -7));
    Run(1.3f);
    EXPECT_LT(hero->health, 30);

    MagicAt("Blight pool")->Cleanse(1);
    // The hero is freed as soon as cleansing begins; the pool itself is checked only after 1.2
    // seconds.
    EXPECT_FALSE(hero->InCorruptionVolume);
    Run(1.2f);
    EXPECT_FALSE(Terrain::Active()->PoolAt(Mark("Blight pool")));
}

TEST_F(Pools, TheHeroCrossesWaterOnlyWhenItIsFrozen) {
    Open();
    Vector3 pond = Mark("Pond");
    hero->WalkToPathPoint(pond + Vector3::Up * hero->walkTargetOffset);
    Run(6);
    // Six seconds of walking towards the middle must still leave the hero on the shore.
    EXPECT_GT(Distance(Feet(), pond), 12);

    MagicAt("Pond")->Freeze(0);
    Run(1);
    WalkTo(pond);
    EXPECT_LT(Distance(Feet(), pond), 2);
    EXPECT_TRUE(hero->InIceVolume);
}

TEST_F(Pools, AWalkEndsWheneverItsMarkerLiesInWaterButNotOnPlanksOrIce) {
    // The planks reach 2 to each side of the pond's middle, so the middle is dry to stand on while
    // a marker 6 away lies in open water.
    Open(R"({ "name": "Planks", "at": "Pond", "layer": "Terrain", "BoxCollider": { "size": [4, 1, 4] } })");
    // Starts a walk with a tap, moves the marker by hand and tells whether the hero still walks
    // 0.2 seconds later. Each call begins at the spawn, so one result does not depend on where the
    // last walk ended.
    auto walksOnWithMarkerAt = [this](Vector3 place) {
        PutHeroAt(Mark("Spawn"));
        Tap(Mark("Spawn") + hero->transform.Right() * 20);
        EXPECT_TRUE(hero->Moving());
        WalkTarget::MoveTo(place);
        Run(0.2f);
        return hero->Moving();
    };
    Vector3 wet = Mark("Pond") + Vector3(6, 0, 0);
    EXPECT_FALSE(walksOnWithMarkerAt(wet));
    // A check that ran only when the marker's place changed would miss this second time.
    EXPECT_FALSE(walksOnWithMarkerAt(wet)) << "the same water again";
    EXPECT_TRUE(walksOnWithMarkerAt(Mark("Pond")));
    MagicAt("Pond")->Freeze(0);
    EXPECT_TRUE(walksOnWithMarkerAt(wet));
}

TEST_F(Pools, AHeroThrownIntoWaterJumpsAshore) {
    Open();
    for (int step = 0; step < 5; step++) {  // so that there is no dry place to be pulled back to
        hero->transform.SetPosition(Mark("Pond") + Vector3::Up * 8);
        Step();
    }
    Run(3);
    EXPECT_FALSE(Terrain::Active()->PoolAt(Feet()));
    // The jump takes control away from the player at most for a while; it has to be given back
    // after landing.
    EXPECT_TRUE(hero->playerInControl);
}

TEST_F(Pools, ACreatureWaitsAtTheShoreAndWalksOnWhenItCanFollow) {
    Open();
    auto egg = SceneObject::Create("Egg");
    egg->tag = "Egg";
    egg->transform.SetPosition(Mark("Pond"));
    auto goat = Resources::Load<Template>("Creatures/Goat/Creature")
                    ->Instantiate(Mark("Pond") + Vector3(28, 0, 0))
                    ->GetComponent<Creature>();
    Run(0.3f);
    // Hands the egg over directly, so the test does not depend on the goat noticing it.
    goat->AddObjectInRadius(egg);
    Run(2);
    EXPECT_GT(Distance(goat->transform.Position(), Mark("Pond")), 20);

    // The egg now lies beyond the goat as seen from the pond, so no water is between them.
    egg->transform.SetPosition(Mark("Pond") + Vector3(50, 0, 0));
    Run(0.5f);
    auto gait = goat->skeletonAnimation->FindTrack(goat->animTrack_Regular);
    ASSERT_TRUE(gait);
    EXPECT_EQ(gait->animation, goat->chargeAnimation);
}

TEST_F(Pools, QualityChangesTheShadersOfAllButIce) {
    Open();
    auto terrain = Terrain::Active();
    // Looks the shader up anew each time, because a change of quality replaces it.
    auto shaderAt = [&](const char* mark) { return terrain->PoolAt(Mark(mark))->surface->shader; };
    auto plain = shaderAt("Rink");
    terrain->object.AddComponent<Liquids>()->SetGraphicsQuality(QualityLevel::Simple);
    // Even after this second call with the value 7, the simple shaders have to be in use.
    Liquids::instance->SetGraphicsQuality(QualityLevel(7));
    EXPECT_EQ(shaderAt("Pond"), Resources::Load<Shader>("Shaders/WaterShaderSimple"));
    EXPECT_EQ(shaderAt("Blight pool"), Resources::Load<Shader>("Shaders/CorruptionShaderSimple"));
    EXPECT_EQ(shaderAt("Rink"), plain);
}

TEST_F(Pools, APatchOfManyVolumesIsEnteredAndLeftOnceAndOnlyBlightLooksAtParents) {
    Start();
    // Both liquids fill the same long strip, so one passage tests them together.
    const Outline STRIP = {{0, 0}, {60, 0}, {60, 3}, {0, 3}};
    auto water = MakeMeshFromPoints::MakeMeshFromTriangulation(STRIP, {"", LiquidType::Water, {}}, "Brook");
    MakeMeshFromPoints::MakeMeshFromTriangulation(STRIP, {"", LiquidType::Corruption, {}}, "Blot");
    // With a single volume the count of entries below would prove nothing.
    ASSERT_GT(water->ChildCount(), 2u);
    int entries = 0;
    water->GetComponent<ObservableCompoundTriggerTrigger>()->Entered().Subscribe(
        [&](auto& other) { entries += other->object.name == "Foot"; });

    auto beast = SceneObject::Create("Beast");
    beast->transform.SetPosition({-5, 0, 1.5f});
    auto body = beast->AddComponent<Body>();
    body->SetGravity(false);
    beast->AddComponent<Skeleton>();
    auto creature = beast->AddComponent<Creature>();
    // The collider sits on a child while Creature and Body are on the parent. Blight has to find
    // the creature from the foot, water must not.
    auto foot = SceneObject::Create("Foot", beast)->AddComponent<SphereCollider>();
    foot->SetRadius(1);
    // From x = -5 at 20 a second the beast is near 25 after 1.5 seconds, inside the strip, and
    // near 75 after 4, past its end at 60.
    body->SetVelocity({20, 0, 0});
    Run(1.5f);
    EXPECT_TRUE(creature->InCorruptionVolume);
    EXPECT_FALSE(creature->inWater);
    Run(2.5f);
    EXPECT_FALSE(creature->InCorruptionVolume);
    EXPECT_EQ(entries, 1);
}

TEST_F(Pools, AHeroWhoDiesInLavaComesBackCoolAndCanBurnAgain) {
    Open();
    StandAt("Crater");
    ASSERT_TRUE(RunUntil([this] { return hero->IsDead.Get(); }));
    Run(3);
    hero->Respawn(Mark("Spawn") + Vector3::Up * hero->walkTargetOffset, false);
    Run(1);
    // Death must not leave the flag up, and the second visit shows that the lava has not kept the
    // hero on its books as already burning.
    EXPECT_FALSE(hero->TakingLavaDamage);
    StandAt("Crater");
    EXPECT_TRUE(hero->TakingLavaDamage);
}
