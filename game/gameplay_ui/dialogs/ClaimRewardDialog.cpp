/*
 * Rolls a reward when the dialog starts, reveals it when the chest is opened and grants it on the
 * claim. A currency is entered in UntakenLoot as soon as it is rolled, and is paid only if it can
 * be taken out again. Claiming, destroying the dialog and quitting the game all lead to Grant,
 * which empties the stored reward before paying. The claim button stays hidden until the chest has
 * been opened.
 */
#include "game/gameplay_ui/dialogs/ClaimRewardDialog.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "engine/render/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/audio/FMODController.h"
#include "game/backend/DropsManager.h"
#include "game/foundation/ParticleRandomizer.h"
#include "game/hero/Player.h"
#include "game/menus/currency/PickupFlyingManager.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/NPCRewardItem.h"
#include "game/progress/StatManager.h"
#include "game/progress/UntakenLoot.h"

REFLECT(ClaimRewardDialog) {
    FIELD(RewardId);
    FIELD(ClaimButton);
    FIELD(ChestButton);
    FIELD(RewardText);
    FIELD(RewardAmountText);
    FIELD(ChestLidAnimator);
    FIELD(InkIcon);
    FIELD(PageIcon);
    FIELD(Particles);
    FIELD(ParticleObject);
}

// No value means that the reward is not a currency, which sends Grant down the path for items.
static std::optional<CurrencyType> CurrencyOf(const RewardItem& reward) {
    return reward.ItemClass == "Currency" ? ParseEnum<CurrencyType>(reward.ItemId) : std::nullopt;
}

static void GrantCurrency(CurrencyType type, int amount) {
    if (type == CurrencyType::None) return;
    // Taking the entry out and paying the amount belong in one save, so that neither is stored
    // without the other. If the entry is gone, nothing is paid.
    PlayerData::Instance().SaveTogether([&] {
        if (!UntakenLoot::Take(type, amount)) return;
        PlayerData::Instance().currencyManager->PurchaseCurrency(amount, type, true);
        using enum PickupStat::PickupType;
        if (type == CurrencyType::PG) StatManager::Instance().OnPickupCollected(Page, amount, true);
        if (type == CurrencyType::IK) StatManager::Instance().OnPickupCollected(Ink, amount, true);
    });
    auto camera = Camera::Main();
    auto flying = PickupFlyingManager::Instance();
    // Only the flying pickup needs a camera and a hero; the payment above is already done.
    if (camera && flying && Player::instance)
        flying->AddObject(type, camera->WorldToScreen(Player::instance->transform.Position()));
}

static void GrantItem(const RewardItem& reward) {
    NPCRewardItem gift;
    gift.item.SetItemByItemId(reward.ItemClass, reward.ItemId);
    if (!gift.GetItemId().empty()) gift.GiveItemToPlayer(CurrencyType::None);
}

void ClaimRewardDialog::OnCreate() {
    ClaimButton->clicked.Subscribe(this, [this] { OnClaimReward(); });
    ChestButton->clicked.Subscribe(this, [this] { OnOpenChest(); });
    ClaimButton->object.SetActive(false);
}

void ClaimRewardDialog::OnStart() {
    reward = RollRewardDrop();
    // A missing table, an outcome without items, or rates that add up to less than the roll all
    // give no reward. The 30 IK then take its place, so the chest is never empty.
    if (reward)
        LOG_INFO("[ROLL] Result: {0} {1}", reward->Amount, reward->ItemId);
    else
        reward = RewardItem{"Currency", "IK", 30, "No"};
    auto currency = CurrencyOf(*reward).value_or(CurrencyType::None);
    if (currency != CurrencyType::None) UntakenLoot::Add(currency, reward->Amount);
    ParticleObject->SetActive(false);
}

std::optional<RewardItem> ClaimRewardDialog::RollRewardDrop() const {
    auto table = DropsManager::Instance().GetRewardDropData(RewardId);
    if (!table) return {};
    auto outcomes = table->DropRates;
    // Picks the first outcome whose running total exceeds the roll. Rates of 0.5, 0.2 and 0.3 are
    // sorted to 0.2, 0.3 and 0.5; a roll of 0.4 is past the total of 0.2 but below 0.5, so the
    // outcome with rate 0.3 wins.
    std::ranges::stable_sort(outcomes, {}, &RewardDropRate::Rate);
    float roll = Random::Value(), sum = 0;
    for (auto& outcome : outcomes) {
        sum += outcome.Rate;
        if (roll >= sum) continue;
        if (outcome.Items.empty()) return {};
        return outcome.Items[Random::Range(0, int(outcome.Items.size()))];
    }
    return {};
}

void ClaimRewardDialog::OnOpenChest() {
    // Empty before OnStart and after the grant, when there is nothing left to reveal.
    if (!reward) return;
    LOG_INFO("Player opened the reward chest");
    ChestLidAnimator->Play("ChestLidOpening");
    PlaySoundAt(AudioReference::ChestOpenFancy, Player::instance ? &Player::instance->object : nullptr);
    ShowVFX();
    PlaySoundAt(AudioReference::Kids_Cheer, &object);
    RewardText->object.SetActive(false);
    RewardAmountText->object.SetActive(true);
    RewardAmountText->text = ToText(reward->Amount);
    PageIcon->SetActive(CurrencyOf(*reward) == CurrencyType::PG);
    InkIcon->SetActive(CurrencyOf(*reward) == CurrencyType::IK);
    ChestButton->interactable = false;
    ClaimButton->object.SetActive(true);
}

void ClaimRewardDialog::ShowVFX() {
    constexpr float LONGEST_DELAY = 0.5f, SECONDS = 4;
    ParticleObject->SetActive(true);
    for (auto& original : Particles) {
        auto burst = original->Instantiate(ParticleObject);
        // Kept inactive until its own random delay is over, so the bursts start up to half a
        // second apart.
        burst->SetActive(false);
        if (auto scatter = burst->GetComponent<ParticleRandomizer>()) scatter->RandomizePosition();
        After(Random::Range(0.0f, LONGEST_DELAY), ClockKind::Real).Subscribe(burst, [burst] {
            burst->SetActive(true);  // and so it plays
        });
    }
    // The clean-up comes well after the longest delay. It destroys every child of ParticleObject,
    // so nothing lasting may be placed under it.
    After(SECONDS, ClockKind::Real).Subscribe(this, [this] {
        for (auto& burst : ParticleObject->Children()) burst->Destroy();
        ParticleObject->SetActive(false);
    });
}

void ClaimRewardDialog::OnClaimReward() {
    Grant();
    object.GetComponentInParent<Dialog>()->Hide();
}

void ClaimRewardDialog::Grant() {
    // Emptied before anything is paid, so the later call from OnDestroy finds nothing and cannot
    // pay twice.
    auto due = std::exchange(reward, std::nullopt);
    if (!due) return;
    if (auto currency = CurrencyOf(*due))
        GrantCurrency(*currency, due->Amount);
    else
        GrantItem(*due);
    if (auto screen = GameScreen::Instance()) screen->ShowVFX();
}
