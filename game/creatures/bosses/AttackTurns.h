#pragma once

#include <functional>
#include <optional>

#include "engine/core/Component.h"
#include "engine/core/Loop.h"
#include "game/creatures/bosses/AttackQueue.h"
#include "game/foundation/DrawingTypes.h"

// How a dragon fights: one attack after another, each announced by a window in which one pencil stops it.
//
//   AttackTurns<Attack> turns{*this, {.select = [this] { turns.Add(Attack::Flame); },
//                                     .weakness = [](Attack) { return DrawingType::Rain; },
//                                     .perform = [this](Attack attack) { … turns.FinishAction(); }}};
//
//   turns.Begin(attackPrepTime);                              // the entry of the attacking state
//   if (turns.Disrupt(type)) state = State::Disrupted;        // a drawing has hit
template <class Attack>
class AttackTurns {
public:
    struct Rules {
        std::function<void()> select;                 // adds at least one attack, when none is waiting
        std::function<DrawingType(Attack)> weakness;  // None leaves the vulnerability as it is
        std::function<void(Attack)> perform;          // when its window has passed
    };

    Subscriptions attackStreams;  // of the running attack, until the next Clear

    AttackTurns(Component& boss, Rules rules) : boss(boss), rules(std::move(rules)) {}

    void Add(Attack attack) { attacks.Add(attack); }

    void Begin(float attackPrepTime) {
        prepTime = attackPrepTime;
        takingTurns = true;
        BeginAction();
    }

    // The next one is prepared at once, unless the turns have been cleared.
    void FinishAction() {
        attacks.FinishAction();
        if (takingTurns) BeginAction();
    }

    // For an attack that is over with the last of so many ticks.
    Stream<int> Ticks(const Stream<int>& timer, int count) {
        return timer.Take(count).WhenCompleted([this] { FinishAction(); });
    }

    // Ends the turns and the running attack. One that has been announced still comes, unless another is
    // announced before that.
    void Clear() {
        takingTurns = false;
        attacks.Clear();
        attackStreams.Dispose();
    }

    // True when that is the pencil: then the announced attack never comes.
    bool Disrupt(DrawingType type) {
        if (type == DrawingType::None || type != currentVulnerability) return false;
        CancelPreparation();
        return true;
    }

    void CancelPreparation() {
        actionPrepStream.Dispose();
        announced.reset();
    }

    DrawingType CurrentVulnerability() const { return currentVulnerability; }
    std::optional<Attack> Announced() const { return announced; }        // while its window is open
    std::optional<Attack> Current() const { return attacks.Current(); }  // being prepared or performed

private:
    void BeginAction() {
        if (attacks.Current()) return;
        if (attacks.IsEmpty()) rules.select();
        attacks.BeginAtOnce();  // its window tells the hero what to draw
    }

    void PrepareAttack(Attack attack) {
        CancelPreparation();
        announced = attack;
        if (DrawingType weakness = rules.weakness(attack); weakness != DrawingType::None)
            currentVulnerability = weakness;
        actionPrepStream = After(prepTime).Subscribe(&boss, [this, attack] {
            announced.reset();
            currentVulnerability = DrawingType::None;
            rules.perform(attack);
        });
    }

    Component& boss;
    Rules rules;
    AttackQueue<Attack> attacks{[this](Attack attack) { PrepareAttack(attack); }};
    Subscription actionPrepStream;
    std::optional<Attack> announced;
    DrawingType currentVulnerability = DrawingType::None;
    float prepTime = 0;
    bool takingTurns = false;
};
