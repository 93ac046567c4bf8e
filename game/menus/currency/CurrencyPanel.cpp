/*
 * Keeps the currency counters and the glow behind them in step with the player's balances. Panel
 * and glow both go through FollowBalance, which waits for the player's data and then passes the
 * amount of one type to a callback. A new amount rewrites the number, brings the counter up and
 * starts the timer that hides it, except in the player hub scene, where it stays. The wrapper
 * picks its first visibility by the same scene test and moves the group as the maximum health
 * changes.
 */
#include "game/menus/currency/CurrencyPanel.h"

#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/FirstFind.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"

REFLECT(CurrencyPanel) {
    FIELD(type);
    FIELD(currencyTotal);
    FIELD(currencyTitle);
    FIELD(titleLocalizationID);
    FIELD(uiElement);
}

REFLECT(CurrencyWrapper) { FIELD(parentTransform); }

REFLECT(CurrencyGlowColourization::ColourPair) {
    FIELD(MinAmount);
    FIELD(Color);
}

REFLECT(CurrencyGlowColourization) {
    FIELD(Type);
    FIELD(TargetGlow);
    FIELD(SaturationMult);
    FIELD(Colors);
}

static constexpr float COUNTER_SECONDS = 5;

static bool CountersStayUp() { return Constants::GetActiveSceneName() == Constants::Scene_PlayerHub; }

// Tells the balance once the player's data is there, and every change of it.
static void FollowBalance(Component* owner, CurrencyType type, std::function<void(int)> show) {
    PlayerData::Instance().playerDataLoaded.OnceTrue(owner, [=] {
        // A type that has no balance at this moment is not followed at all. Afterwards the watch
        // looks the type up anew each time, so one that disappears counts as 0 instead of making
        // at() throw.
        auto balances = PlayerData::Instance().currencyManager->currencyValues;
        if (!balances || !balances->contains(type)) return;
        Watch([=] { return balances->contains(type) ? balances->at(type) : 0; }).Subscribe(owner, show);
    });
}

void CurrencyPanel::OnStart() {
    FollowBalance(this, type, [this](int balance) { OnValueChanged(balance); });
    UpdateCurrencyTitle();
}

void CurrencyPanel::OnPointerClick(const PointerEvent&) {
    static const std::map<CurrencyType, const char*> FINDS{
        {CurrencyType::IK, "Ink"}, {CurrencyType::PG, "Page"}, {CurrencyType::GM, "Gem"}};
    if (FINDS.contains(type)) FirstFind::Repeat(FINDS.at(type));
}

void CurrencyPanel::UpdateCurrencyTitle() {
    if (!currencyTitle) return;
    if (titleLocalizationID.empty()) return currencyTitle->object.SetActive(false);
    currencyTitle->term = titleLocalizationID;
}

void CurrencyPanel::OnValueChanged(int balance) {
    if (currencyTotal) currencyTotal->text = Format("{0:N0}", balance);
    // The number above is written even while the panel is switched off; only the showing is left
    // out then.
    if (!uiElement || !object.IsActiveSelf()) return;
    uiElement->Show();
    if (CountersStayUp()) return;
    // Each change drops the running timer and starts a new one. Two changes 3 seconds apart keep
    // the counter up until 8 seconds after the first.
    waitToHide.Dispose();
    waitToHide = After(COUNTER_SECONDS).Subscribe(uiElement, [element = uiElement] { element->Hide(); });
}

void CurrencyWrapper::OnStart() {
    if (auto element = GetComponent<AnimatedElement>()) {
        element->hidesAfter = CountersStayUp() ? 0 : COUNTER_SECONDS;
        if (CountersStayUp())
            element->Show(true);
        else
            element->Hide(true);
    }
    if (!parentTransform) return;
    // Stored before the subscription, because SetMaxHealth starts from this place and not from the
    // current one. Otherwise the indent would add up with every change of health.
    localPosition = parentTransform->transform.LocalPosition();
    if (auto hero = Player::instance)
        hero->maxHealth.Subscribe(this, [this](int health) { SetMaxHealth(health); });
}

void CurrencyWrapper::SetMaxHealth(int health) {
    constexpr int HEARTS_IN_A_ROW = 6;
    constexpr float INDENT = 50, TOP = 430, ROW_HEIGHT = 50;
    // The minus one keeps a full row from counting as a further one: 6 hearts give 5 / 6 = 0 and y
    // 430, 7 give 1 and 380, 13 give 2 and 330.
    int furtherRows = (health / Constants::HealthFactor - 1) / HEARTS_IN_A_ROW;
    parentTransform->transform.SetLocalPosition(
        {localPosition.x + INDENT, TOP - ROW_HEIGHT * float(furtherRows), localPosition.z});
}

void CurrencyGlowColourization::OnStart() {
    // Gives the glow its colour for an empty purse until the balance is known, and for good if the
    // type has none.
    SetColor(0);
    FollowBalance(this, Type, [this](int balance) { SetColor(balance); });
}

void CurrencyGlowColourization::SetColor(int amount) {
    if (!TargetGlow) return;
    // Colors may be in any order: the highest threshold that the amount reaches wins. With 0, 10
    // and 50, an amount of 30 takes the colour of 10. If none is reached the glow is white, which
    // has no saturation to multiply.
    const ColourPair* highest = nullptr;
    for (auto& pair : Colors)
        if (amount >= pair.MinAmount && (!highest || pair.MinAmount > highest->MinAmount)) highest = &pair;
    Hsv glow = ToHsv(highest ? highest->Color : Color::White);
    glow.saturation *= SaturationMult;
    TargetGlow->color = FromHsv(glow);
}
