/*
 * Puts one tree into the hero's level, calls its phase, attack and death methods by hand and reads
 * its public fields. SetUp opens the level and stores the tree before a test body runs. A phase
 * goes through InitializeAttackSequence, which wakes attack objects, and AttackNegated, which is
 * called until the tree is stunned and the phase rises. Awake and Playing turn attacks and
 * skeleton into short strings to compare.
 */
#include "game/creatures/bosses/tree/GuardianTree.h"

#include "engine/animation/Skeleton.h"
#include "engine/machines/StateMachine.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "game/creatures/bosses/tree/GuardianTreeRoot.h"
#include "game/progress/StatManager.h"
#include "tests/support/HeroLevel.h"

// The tests lead the fight in place of the level's machine.
class TreeFight : public HeroLevel {
public:
    using State = GuardianTree::GuardianState;
    Ref<GuardianTree> tree;

    void SetUp() override {
        HeroLevel::SetUp();
        Open(R"({ "name": "Gift" },
                { "template": "Creatures/GuardianTree/GuardianTree", "at": "Spawn", "position": [40, 0, 40],
                  "GuardianTree": { "dropPencils": [null, "Gift"] } })");
        tree = Find::First<GuardianTree>();
    }
    // One mark per attack in the order life, fire, wind, water, so "xx--" means that life and fire
    // are awake. An empty reference is tested before it is followed and gives '-' too.
    std::string Awake() const {
        std::string marks;
        for (auto& attack :
             {tree->lifeAttackObj, tree->fireAttackObj, tree->windAttackObj, tree->waterAttackObj})
            marks += attack && attack->IsActiveSelf() ? 'x' : '-';
        return marks;
    }
    std::string Playing() const { return tree->skeletonAnimation->CurrentAnimation(); }
};

TEST_F(TreeFight, EachPhaseAddsAnElementAndTheLastOneUndoneDropsTheShield) {
    tree->InitializeAttackSequence();
    EXPECT_EQ(Awake(), "----") << "not before the battle";
    tree->BeginBattle();
    for (std::string awake : {"x---", "xx--", "xxx-", "xxxx"}) {
        int phase = tree->phase;
        // The round before left the tree Stunned, so it has to be Attacking again before its
        // attacks are woken.
        tree->SetGuardianState(State::Attacking);
        tree->InitializeAttackSequence();
        EXPECT_EQ(Awake(), awake);
        // In phase 3 this takes three calls: the tree is still Attacking before the third and
        // Stunned after it.
        for (int undone = 0; undone < phase; undone++) {
            EXPECT_EQ(tree->guardianState(), State::Attacking);
            tree->AttackNegated();
        }
        EXPECT_EQ(tree->guardianState(), State::Stunned);
        EXPECT_EQ(tree->phase, phase + 1);
    }
    // Four rounds have brought the phase from 1 to 5. No attack is counted there, yet one more
    // call still moves the phase to 6.
    tree->InitializeAttackSequence();
    EXPECT_EQ(tree->activeAttacks, 0) << "there is no fifth phase";
    tree->AttackNegated();
    EXPECT_EQ(tree->phase, 6);
}

TEST_F(TreeFight, AMissingAttackKeepsTheLaterOnesAsleep) {
    tree->fireAttackObj = {};
    tree->phase = 3;
    tree->InitializeAttackSequence();
    EXPECT_EQ(Awake(), "x---");
    // The count follows the phase, 3, and not the single attack that woke before the empty fire
    // slot.
    EXPECT_EQ(tree->activeAttacks, 3);
}

TEST_F(TreeFight, ItIdlesAgainAfterAnAttackButHoldsDamageDeathAndBliss) {
    for (auto [played, after] : {std::pair{"Slam", "Idle"},
                                 {"Blow", "Idle"},
                                 {"BubbleWobble", "Idle"},
                                 {"Damage", "Damage"},
                                 {"Death", "Death"},
                                 {"Bliss", "Bliss"}}) {
        tree->SetAnimation(0, played, false);
        // Blink goes to 2 and not to 0, so it must not change what Playing reports.
        tree->SetAnimation(2, "Blink", false);
        Run(0.5f);
        EXPECT_EQ(Playing(), played);
        Run(3);
        EXPECT_EQ(Playing(), after);
    }
}

TEST_F(TreeFight, ItsInkHitsAHeroWhoStandsStill) {
    int health = hero->health;
    tree->CorruptionProjectileAttack();
    EXPECT_TRUE(RunUntil([=, this] { return hero->health < health; }, 4));
}

TEST_F(TreeFight, ItsDeathIsToldAndCountedAndThePencilWaitsForTheDrop) {
    EXPECT_EQ(tree->skeletonAnimation->GetMaterial(), tree->darkMaterial);
    // The level lists null and "Gift". One entry shows that the null was not kept, and the ASSERT
    // guards the index 0 used below.
    ASSERT_EQ(tree->dropPencils.size(), 1u);
    int told = 0;
    tree->onDeadCallback.Subscribe(tree, [&](auto&) { told++; });
    tree->TreeDead();
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(tree->victoryFSM->object.IsActiveSelf());
    EXPECT_EQ(
        StatManager::Instance().GetCreatureKilledCountByCreatureID(CreatureID::GuardianTree, ToolType::None),
        1);
    EXPECT_FALSE(tree->dropPencils[0]->IsActiveSelf());
    tree->SpawnDropItems();
    EXPECT_TRUE(tree->dropPencils[0]->IsActiveSelf());
}

TEST_F(TreeFight, CleansingARootLeavesTheOthersSick) {
    auto roots = tree->object.GetComponentsInChildren<GuardianTreeRoot>();
    roots[0]->Cleanse();
    Run(1.1f);
    // Root 0 has its texture shifted by -0.5 and its crystal shrunk to nothing, while root 1 keeps
    // offset 0 and full size.
    for (auto [index, offset, size] : {std::tuple{0, -0.5f, 0.0f}, {1, 0.0f, 1.0f}}) {
        EXPECT_FLOAT_EQ(roots[index]->rootObj->GetComponent<MeshRenderer>()->OwnMaterial()->textureOffset.y,
                        offset);
        EXPECT_NEAR(roots[index]->corruptionCrystalContainer->Children()[0]->transform.Scale().y, size,
                    1e-4f);
    }
}
