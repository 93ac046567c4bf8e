/*
 * Draws the hero's health as hearts that fill from the left and play a clip on change. HeartBar
 * follows two properties of the hero: maxHealth makes the hearts, health spreads itself over them.
 * Without a hero at OnStart it hides and follows no health.
 */
#include "game/gameplay_ui/hud/HeartBar.h"

#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/FirstFind.h"

REFLECT(Heart) { FIELD(heartFill); }

REFLECT(HeartBar) {
    BASE(HideableUI);
    FIELD(heartTemplate);
    FIELD(layout);
}

void Heart::OnCreate() { animator = GetComponent<Animator>(); }

void Heart::OnStart() {
    if (heartFill) heartFill->fillFrom = FillFrom::Left;
}

void Heart::OnPointerClick(const PointerEvent&) { FirstFind::Repeat("Hearts"); }

void Heart::Fill(float amount) {
    if (!heartFill) return;
    float before = heartFill->fill;
    // SetHealth calls this for the whole row, so an unchanged heart must play no clip.
    if (amount == before) return;
    if (animator) animator->Play(amount > before ? regenClip : damagedClip);
    heartFill->fill = amount;
}

void HeartBar::OnStart() {
    MarkInitialized();
    auto group = object.GetOrAddComponent<GraphicGroup>();
    // A stroke may begin on it.
    Watch(DrawingManager::IsPencilInUse).Subscribe(this, [group](bool draws) {
        group->catchesPointer = !draws;
    });
    auto hero = Player::instance;
    if (!hero) {
        LOG_INFO("Hide heartbar!");
        return Hide();
    }
    hero->maxHealth.Subscribe(this, [this](int health) { SetMaxHealth(health); });
    hero->health.Subscribe(this, [this](int health) { SetHealth(health); });
}

void HeartBar::SetMaxHealth(int health) {
    if (!heartTemplate || !layout) return;
    // Counts whole hearts: with ten points to a heart, 25 makes two.
    while (std::ssize(hearts) < health / Constants::HealthFactor) {
        auto heart = heartTemplate->Instantiate(&layout->object)->GetComponent<Heart>();
        if (!heart) return;
        heart->Fill(0);
        hearts.push_back(heart);
    }
}

void HeartBar::SetHealth(int health) {
    for (auto& heart : hearts) {
        // Each heart takes its share and passes on the rest: at ten points a heart, 25 fills 1, 1
        // and 0.5; after that health is negative and clamps to 0.
        heart->Fill(Clamp01(float(health) / Constants::HealthFactor));
        health -= Constants::HealthFactor;
    }
}
