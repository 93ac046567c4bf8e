/*
 * Runs each entry of a table of player actions on a disk that fails at one change after another,
 * and compares what the player owns at the next start with what an undisturbed run gave. The
 * undisturbed run comes first and records the belongings before and after each step. Every failing
 * round then begins from the same copy of the player's folder. After a single refusal the final
 * state must be reached, while after a kill any recorded state will do, since a step may be
 * missing but never half done.
 */
#include <algorithm>
#include <filesystem>

#include "engine/core/Log.h"
#include "engine/render/Texture.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/ItemInstanceWrapper.h"
#include "game/playerdata/PurchaseManager.h"
#include "game/progress/Achievement.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/NPCRewardItem.h"
#include "game/progress/QuestProgress.h"
#include "game/progress/UntakenLoot.h"
#include "tests/support/FailingDisk.h"
#include "tests/support/PlayersDevice.h"

using Drawn = SketchbookDrawingType;

// What the player does, in steps of which each happens whole or not at all.
struct Deed {
    // Becomes part of the test's name, so it has to be unique and made of letters, digits and
    // underscores.
    const char* name;
    // Plain function pointers, so the lambdas cannot capture anything and reach the game through
    // its singletons. Where one step ends and the next begins is a state in which a kill may leave
    // the player.
    std::vector<void (*)()> steps;
};

static PlayerData& ThePlayer() { return PlayerData::Instance(); }
// Needs at least one sword, or at() throws; Prepare() draws it. It is looked up at each call
// because the game is started anew between rounds.
static std::shared_ptr<DrawingData> TheSword() {
    return ThePlayer().GetSketchbookDrawings(Drawn::Sword).at(0);
}

// The picture is saved first, and if that fails the drawing is never added to the sketchbook, so
// no drawing is recorded without its picture.
static bool Draw(const std::string& name) {
    auto drawing = std::make_shared<DrawingData>();
    drawing->type = DrawingType::Sword;
    drawing->name = name;
    return drawing->SavePNGFile(Texture(4, 4, Color::Red).EncodePng()) && ThePlayer().SaveNewDrawing(drawing);
}

static void Give(const char* itemClass, const char* id) {
    NPCRewardItem gift;
    gift.item.SetItemByItemId(itemClass, id);
    gift.GiveItemToPlayer(CurrencyType::None);
}

static const Deed DEEDS[] = {
    {"AHouseIsPaid", {[] {
         // Price and house belong in one save: with two, a kill in between could take the 60 and
         // leave no house.
         ThePlayer().SaveTogether([] {
             ThePlayer().currencyManager->SubstractVirtualCurrency(60, CurrencyType::IK);
             ThePlayer().UpdateNPCBuildingRebuildStatus(NPCType::Farmer, false, true);
         });
     }}},
    {"AnInkIsBoughtForADrawing", {[] {
         // The ink can only be tied to the sword in the callback, where the id of the bought
         // instance is known.
         CatalogData::Instance()
             .GetEnhancement(BlueprintType::Tool, "FireEnhancement")
             ->Purchase([](auto& item) { TheSword()->AddEnhancement(item->ItemInstanceId); });
     }}},
    {"ARewardIsCollected", {[] {
         // The goal is marked as completed by hand because a reward is not paid for one that is
         // still in progress.
         auto& goals = AchievementManager::Instance();
         std::string id = goals.achList.front()->ID;
         goals.GetAchProgress(id)->status = AchievementStatus::Completed;
         goals.OnRewardCollection(id);
     }}},
    {"LootIsThrownOutAndTakenInPart", {[] {
         // After this save 60 lie there; after the next, 25 are in the purse and 35 still lie
         // there. Belongings() credits the rest, so both make 100 + 60 = 160, and one step covers
         // both saves. Taking has to be saved with the payment, or the 25 could count twice or
         // vanish.
         ThePlayer().SaveTogether([] { UntakenLoot::Add(CurrencyType::IK, 60); });
         ThePlayer().SaveTogether([] {
             ThePlayer().currencyManager->PurchaseCurrency(25, CurrencyType::IK);
             UntakenLoot::Take(CurrencyType::IK, 25);
         });
     }}},
    {"AStageIsWon",
     {[] { Give("Pencil", "FirePencil"); },
      [] {
          // A step of its own, so a kill may leave the pencil without the 270. Reaching 2x1 also
          // turns "chapter open" into "chapter passed", because 1x3 lies before it.
          ThePlayer().SaveTogether([] {
              ThePlayer().currencyManager->PurchaseCurrency(270, CurrencyType::IK);
              ThePlayer().SaveFurthestStageReached("Level_2x1");
          });
      }}},
    {"AGiftBringsInk", {[] { Give("InkPot", "InkPot"); }}},
    {"AnItemIsBought", {[] {
         auto offer = std::make_shared<CatalogItem>();
         offer->ItemId = "TreeSeed";
         ThePlayer().SetCatalogItems({offer});
         auto seed = std::make_shared<ItemInstance>();
         seed->ItemId = offer->ItemId;
         ItemInstanceWrapper bought(seed);
         PlayerData::Loader()->PurchaseItem(bought, "", offer->ItemId, 40, "IK");
     }}},
    {"ADrawingIsMade",  // when the disk refuses it, it stays on the page for another try
     {[] {
         // A try is counted only when Draw() fails, so there are at most three. One refusal is
         // made good by the next try; after a kill all of them may fail.
         for (int tries = 0; tries < 3 && !Draw("New");) tries++;
     }}},
    {"ADrawingIsFound", {[] {
         ThePlayer().CollectDrawings.push_back({Drawn::Tree, "OakTreeDrawing"});
         ThePlayer().UpdateCollectDrawings();
     }}},
    {"ADrawingIsDeleted", {[] {
         // Fetched once and held, because the second call needs the same drawing after its item
         // has been taken.
         auto sword = TheSword();
         ThePlayer().purchaseManager->TakeItemFromPlayer(sword);
         ThePlayer().RemoveDrawing(sword);
     }}},
    {"ADrawingIsTakenAway", {[] { ThePlayer().RemovePlayerInventory("SwordDrawing"); }}},
    {"AllBeginsAnew", {[] { ThePlayer().ResetAllDrawings(); }}},
};

struct Saves : PlayersDevice, testing::WithParamInterface<Deed> {
    // Writes all that matters about the player into one text, so that states can be compared as
    // strings. A thing lost or doubled changes the text. It is no mere reading: the loot still
    // lying about is credited first.
    static std::string Belongings() {
        auto& player = ThePlayer();
        UntakenLoot::Credit();  // as the next scene does
        std::vector<std::string> has;
        for (auto& item : player.GetInventoryItems(""))  // ready-made heroes come back to whoever starts over
            if (item->ItemId != "RararadiProDrawing") has.push_back(item->ItemId);
        for (auto type : {Drawn::Sword, Drawn::Tree})
            for (auto& drawing : player.GetSketchbookDrawings(type))
                has.push_back(Format("{0} picture {1} ink {2}", drawing->name,
                                     drawing->LoadTexture() != nullptr,
                                     drawing->GetEnhancement(BlueprintType::Tool) != nullptr));
        for (auto& goal : player.GetCurrentAchievements().achList)
            if (goal->status == AchievementStatus::RewardCollected) has.push_back("reward " + goal->questID);
        // Sorted so that the order of items and drawings after a start does not matter; the lines
        // added below have a fixed order of their own.
        std::ranges::sort(has);
        for (auto currency : {CurrencyType::IK, CurrencyType::GM})
            has.push_back(Format("{0} {1}", player.currencyManager->Balance(currency), currency));
        has.push_back(Format("{0} houses", player.GetRebuiltBuildings().size()));
        has.push_back(player.IsPlayerPassedLevel("Level_1x3") ? "chapter passed" : "chapter open");
        return Join(has, ", ");
    }
    // The balances of 100 and 15 leave enough to pay for the deeds. The game is ended before its
    // folder is copied, so that the copy is not taken while it still writes.
    void Prepare() {
        Settings::SetInteger("HasProDraws", 1);
        Settings::Save();
        Start();
        EXPECT_TRUE(Draw("Flame"));
        ThePlayer().currencyManager->PurchaseCurrency(100, CurrencyType::IK);
        ThePlayer().currencyManager->PurchaseCurrency(15, CurrencyType::GM);
        Run(4);
        End();
        std::filesystem::copy(folder, folder + "-before", std::filesystem::copy_options::recursive);
    }
    void StartAsBefore() {
        End();
        std::filesystem::remove_all(folder);
        std::filesystem::copy(folder + "-before", folder, std::filesystem::copy_options::recursive);
        Start();
    }
    ~Saves() override { std::filesystem::remove_all(folder + "-before"); }
};

// The disk refuses one change, or the game is killed there: for each change in turn. At the next start
// nothing is missing that the player saw as theirs, and nothing is there twice.
TEST_P(Saves, HoldWhateverTheDiskRefusesAndWheneverTheGameIsKilled) {
    using Refuses = FailingDisk::Refuses;
    Prepare();
    // The undisturbed run: states gets the belongings at the start and after each step, so a deed
    // of two steps has three.
    Start();
    std::vector<std::string> states = {Belongings()};
    for (auto step : GetParam().steps) {
        step();
        states.push_back(Belongings());
        // A step that Belongings() cannot see would let all the failing rounds below pass without
        // proving anything.
        EXPECT_NE(states.back(), *(states.end() - 2)) << "the step does nothing";
    }
    Start();
    EXPECT_EQ(Belongings(), states.back());

    // How many changes a deed makes is learned on the way: the first round runs with 1, and the
    // number the disk then counted extends the loop.
    int changes = 1;
    for (auto refuses : {Refuses::One, Refuses::AllFromThere}) {
        bool killed = refuses == Refuses::AllFromThere;
        for (int at = 1; at <= changes; at += FailingDisk::Step()) {
            SCOPED_TRACE(Format("change {0} of {1}, killed {2}", at, changes, killed));
            Log::Listening deaf([](LogLevel, std::string_view) {});
            // Comes before the failing disk is set up, so that the changes of this start are
            // neither counted nor refused.
            StartAsBefore();
            {
                FailingDisk disk(at, refuses);
                for (auto step : GetParam().steps) {
                    step();
                    // Saving may go on after a step returns. Waiting keeps its changes within the
                    // life of the failing disk and ahead of those of the next step.
                    Files::WaitForSaves();
                }
                changes = std::max(changes, disk.Changes());
                // Ends the game while the disk still refuses, so that nothing written on the way
                // out can rescue what a killed game would have lost.
                if (killed) End();
            }
            Files::SetFolder(folder);
            Files::Claim();
            Start();
            // A killed game may stop between steps. One that lived on after a single refusal had
            // the chance to make it good, so only the last state is right.
            if (killed)
                EXPECT_NE(std::ranges::find(states, Belongings()), states.end()) << Belongings();
            else
                EXPECT_EQ(Belongings(), states.back());
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Table, Saves, testing::ValuesIn(DEEDS), [](auto& info) { return info.param.name; });
