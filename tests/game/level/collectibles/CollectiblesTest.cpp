/*
 * Takes finds of the level and checks what the player then owns, has counted and is told. Place
 * writes the JSON of a find and names it after its distance, Found looks it up by that name, and
 * Take puts the hero on it and waits until it is destroyed. Two finds in one level therefore need
 * different distances, or Found can't tell them apart. Opening the same level again stands for a
 * restart: what was taken has to be in the inventory and no longer on the path.
 */
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Text.h"
#include "game/foundation/PalloColors.h"
#include "game/hero/SpeechBubble.h"
#include "game/level/collectibles/CollectBlueprint.h"
#include "game/level/collectibles/CollectColorBuddy.h"
#include "game/level/collectibles/CollectCounters.h"
#include "game/level/collectibles/CollectDrawing.h"
#include "game/level/collectibles/CollectGuide.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/progress/NPCRewardItem.h"
#include "game/progress/StatManager.h"
#include "tests/support/HeroLevel.h"

namespace {
class Collecting : public HeroLevel {
public:
    // On the path, to the right of the hero.
    static std::string Place(const std::string& kind, const std::string& fields = "", int away = 20) {
        // An away of 20 gives x 12.86 and z -15.32, which lie 20 from Spawn, as 0.643 and 0.766
        // are cosine and sine of one angle. A negative away lies on the opposite side. Doubled
        // braces come out of Format as single ones.
        return Format(
            R"({{ "template": "Collectibles/{0}", "name": "Find {1}", "at": "Spawn", "position": [{2}, 0, {3}]{4} }})",
            kind, away, away * 0.643f, away * -0.766f, fields.empty() ? "" : ", " + fields);
    }
    static Ref<Collectible> Found(int away = 20) {
        auto object = Find::ByName(Format("Find {0}", away));
        return object ? object->GetComponent<Collectible>() : nullptr;
    }
    void Take(Ref<Collectible> find) {
        // A failed ASSERT leaves just this helper, not the test that called it.
        ASSERT_TRUE(find);
        PutHeroAt(find->transform.Position());
        // The Ref turns false once its object is destroyed, so the captured copy tells when the
        // find is gone.
        ASSERT_TRUE(RunUntil([find] { return !find; }, 4));
    }
    static ItemInstances Owned(const char* itemId) {
        return PlayerData::Instance().GetInventoryItems(itemId);
    }
};
}  // namespace

TEST_F(Collecting, EveryKindIsOwnedAfterARestartAndLiesThereNoMore) {
    const struct {
        const char *kind, *fields, *itemId;
        TextMap mark = {};
    } CASES[] = {
        {"Pencils/Rain", "", "CloudPencil"},
        {"Blueprints/Axe", "", "AxeToolBlueprint"},
        {"Guide", R"("CollectGuide": { "catalogItemId": "CatGuide" })", "CatGuide"},
        {"ColorBuddy", "", "ColorBuddy", {{"PalloColor", "Pumpkin"}}},
        {"GemPile", R"("CollectGemPile": { "key": "A" })", "GemPile", {{"GemPile", "A"}}},
        {"InkPot", R"("CollectInkPot": { "key": "A" })", "InkPot", {{"InkPot", "A"}}},
        {"HeartCrystal", "", "HeartCrystal"},
        {"TreeSeed", "", "TreeSeed"},
    };
    // Each row is copied, so that mark can take LevelFound as well, though CASES is const.
    for (auto [kind, fields, itemId, mark] : CASES) {
        SCOPED_TRACE(kind);
        Open(Place(kind, fields));
        Take(Found());
        EXPECT_TRUE(hero->playerInControl);

        Open(Place(kind, fields));
        EXPECT_FALSE(Found());
        ASSERT_EQ(Owned(itemId).size(), 1u);
        mark["LevelFound"] = "9x2";
        EXPECT_EQ(Owned(itemId).front()->CustomData, mark);
    }
    EXPECT_EQ(hero->maxHealth, 40);
    EXPECT_GT(PlayerData::Instance().HasPencil(PencilType::Cloud), LoadoutState::None);
    EXPECT_TRUE(CollectColorBuddy::DoesPlayerHave(PalloColor::Pumpkin));
    EXPECT_EQ(std::ranges::count(CollectBlueprint::GetBlueprintsPlayerHas(), SketchbookDrawingType::Axe), 1);
    EXPECT_EQ(CollectGuide::GetPlayerGuides().at(SketchbookDrawingType::Rararadi).size(), 1u);
}

TEST_F(Collecting, TheHeroHoldsItUpAndOnlyThenIsItGrantedAndTheLevelTold) {
    Open(Place("HeartCrystal"));
    auto crystal = Found();
    int told = 0;
    crystal->onCollectedEvent.Subscribe([&] { told++; });
    // While canCollect is false, the hero can stand on the crystal and nothing happens.
    crystal->canCollect = false;
    PutHeroAt(crystal->transform.Position());
    Run(0.5f);
    EXPECT_TRUE(hero->playerInControl);

    crystal->canCollect = true;
    // The grant falls between 2.3 and 2.9 seconds after that: until then he holds the crystal up
    // and owns nothing; afterwards he has it, is in control again, and the event has come once.
    Run(2.3f);
    EXPECT_FALSE(hero->playerInControl);
    EXPECT_TRUE(hero->playerCollecting);
    EXPECT_TRUE(Owned("HeartCrystal").empty());

    Run(0.6f);
    EXPECT_TRUE(hero->playerInControl);
    EXPECT_FALSE(hero->playerCollecting);
    EXPECT_EQ(hero->health, 40);
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(crystal);
}

TEST_F(Collecting, TheHeroExplainsEachKindOfFindOnce) {
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    Open(Place("GemPile", R"("CollectGemPile": { "key": "A" })", 20) + "," + Place("HeartCrystal", "", 30) +
         "," + Place("GemPile", R"("CollectGemPile": { "key": "B" })", 40) + "," +
         Place("HeartCrystal", "", 50));
    // The second gem pile is passed in silence, while the second crystal has words of its own.
    const std::pair<int, std::string> FINDS[] = {{20, Localization::Get("Finds/Gem")},
                                                 {30, Localization::Get("Finds/HeartCrystal")},
                                                 {40, ""},
                                                 {50, Localization::Get("Finds/HeartCrystal_Again")}};
    for (auto& [away, words] : FINDS) {
        PutHeroAt(Found(away)->transform.Position());
        Run(1);
        // Joins the words of the visible bubbles, so that a second bubble would fail the test too.
        std::string said;
        for (auto& bubble : Find::All<SpeechBubble>())
            if (bubble->uiElement->IsVisible()) said += bubble->speechText->text;
        EXPECT_EQ(said, words) << away;
        Run(5);
    }
}

TEST_F(Collecting, AnotherKeyOrColourIsAnotherFind) {
    std::string four = Place("GemPile", R"("CollectGemPile": { "key": "A" })", -20) + "," +
                       Place("GemPile", R"("CollectGemPile": { "key": "B" })", -40) + "," +
                       Place("ColorBuddy", "", 20) + "," +
                       Place("ColorBuddy", R"("CollectColorBuddy": { "buddyColor": "Amethyst" })", 40);
    Open(four);
    int gems = PlayerData::Instance().currencyManager->Balance(CurrencyType::GM);
    Take(Found(-20));
    Take(Found(20));
    Open(four);
    EXPECT_FALSE(Found(-20) || Found(20));
    EXPECT_TRUE(Found(-40) && Found(40));
    // One pile is worth 5 gems; B is still lying there and has paid nothing.
    EXPECT_EQ(PlayerData::Instance().currencyManager->Balance(CurrencyType::GM), gems + 5);
}

TEST_F(Collecting, APileAndAPotCountForQuestsOnceAlsoWithAPickupOfTheirOwn) {
    // The loose gem lies at 25.7 and -30.6, just where Place puts the pile at 40: 40 * 0.643 and
    // 40 * -0.766.
    Open(Place("GemPile", R"("CollectGemPile": { "key": "A" })", -20) + "," +
         Place("InkPot", R"("CollectInkPot": { "key": "A" })", 20) +
         R"(, { "template": "Pickups/Gem", "name": "Gem", "at": "Spawn", "position": [25.7, 2, -30.6] },)" +
         Place("GemPile", R"("CollectGemPile": { "key": "B", "gemPickup": "Gem" })", 40));
    for (int away : {-20, 20, 40}) Take(Found(away));
    EXPECT_FALSE(Find::ByName("Gem"));
    auto count = [](PickupStat::PickupType type) {
        return StatManager::Instance().GetCollectedPickupCount(type);
    };
    // Pile A counts 5 and pile B just the one gem of its pickup, which makes 6 and not 10.
    EXPECT_EQ(count(PickupStat::PickupType::Gem), 5 + 1);
    EXPECT_EQ(count(PickupStat::PickupType::Ink), 10);
}

TEST_F(Collecting, ADrawingGoesIntoTheSketchbookAtOnceOrWithThePool) {
    const std::string OAK =
        R"("CollectDrawing": { "sketchbookDrawingType": "Tree", "catalogDrawing": "OakTreeDrawing" })";
    const std::string CLOUD = R"("CollectDrawing": { "sketchbookDrawingType": "SkyObject",
        "catalogDrawing": "CloudSkyObjectDrawing", "useCollectingPool": true })";
    auto count = [](SketchbookDrawingType type) {
        return PlayerData::Instance().HowManySketchbookDrawings(type);
    };
    Open(Place("Drawing", OAK) + "," + Place("Drawing", CLOUD, 40));
    Found()->LoadFromCatalogItem();
    Take(Found());
    Found(40)->LoadFromCatalogItem();
    Found(40)->OnCollect();
    Run(3);
    // With the pool the drawing is not in the sketchbook yet, and the hero stays held until the
    // pool is updated.
    EXPECT_EQ(count(SketchbookDrawingType::SkyObject), 0);
    EXPECT_FALSE(hero->playerInControl);
    hero->PM_UpdateCollectDrawingPool();
    Run(0.5f);

    Open(Place("Drawing", OAK) + "," + Place("Drawing", CLOUD, 40));
    EXPECT_EQ(count(SketchbookDrawingType::Tree), 1);
    EXPECT_EQ(count(SketchbookDrawingType::SkyObject), 1);
    // The finds still exist right after opening. They vanish once their catalog entry is loaded
    // and a step has run.
    Found()->LoadFromCatalogItem();
    Found(40)->LoadFromCatalogItem();
    Step();
    EXPECT_FALSE(Found() || Found(40));
}

TEST_F(Collecting, ATreasureOutsideAChestGrantsNothing) {
    Open(Place("Treasure"));
    size_t items = Owned("").size();
    // The pick-up runs to its end and frees the hero, yet the number of items stays the same.
    Found()->Show();
    Take(Found());
    EXPECT_EQ(Owned("").size(), items);
    EXPECT_TRUE(hero->playerInControl);
}

TEST_F(Collecting, AHopSwoopsAndEndsAtItsTarget) {
    Open(Place("TreeSeed"));
    Vector3 start = Found()->transform.Position(), target = start + Vector3(10, 1, 0);
    Found()->HopTo(target, 2, 5);
    Run(0.99f);
    // Half way through the 2 seconds a straight line would be 0.5 up; the hop is still at the
    // height of its start, and a slack of 0.2 tells the two apart.
    EXPECT_LT(Distance(Found()->transform.Position(), start + Vector3(5, 0, 0)), 0.2f);
    Run(1.2f);
    EXPECT_EQ(Found()->transform.Position(), target);
}

TEST_F(Collecting, ARewardBuddyHasTheColourOfItsRewardOrElseOfTheCatalog) {
    Open();
    // The first reward brings its colour along; the second gets MasterGold from the catalog's
    // ColorBuddyGold.
    for (const char* customData : {R"({"PalloColor":"Cedar"})", ""}) {
        NPCRewardItem reward;
        reward.item.SetItemByItemId("PremiumColorBuddy", "ColorBuddyGold");
        reward.CustomData = customData;
        reward.GiveItemToPlayer(CurrencyType::None);
    }
    Open();
    EXPECT_TRUE(CollectColorBuddy::DoesPlayerHave(PalloColor::Cedar));
    EXPECT_TRUE(CollectColorBuddy::DoesPlayerHave(PalloColor::MasterGold));
    EXPECT_FALSE(CollectColorBuddy::DoesPlayerHave(PalloColor::Amethyst));
}
