#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <optional>

#include "game/creatures/bosses/Boss.h"

// The attacks that a boss has in mind; it makes one at a time. Attack is an enumeration of the boss's own.
//
//   attacks.Add(Attack::Charge);
//   state.EveryFrame([this] { attacks.BeginAction(); });   // they are served while this state lasts
//   attacks.FinishAction();                                // when the charge has hit the wall
template <class Attack>
class AttackQueue {
public:
    explicit AttackQueue(std::function<void(Attack)> perform) : perform(std::move(perform)) {}

    void Add(Attack attack) { actionQueue.push_back(attack); }
    void AddOnce(Attack attack) {  // unless it is waiting already
        if (!IsWaiting(attack)) Add(attack);
    }
    void PutFirst(Attack attack) {  // if it is waiting
        if (std::erase(actionQueue, attack) > 0) actionQueue.push_front(attack);
    }
    void SortActions() { std::ranges::sort(actionQueue); }  // as the enumeration lists them

    // The first that waits, unless one is being made or the hero draws.
    void BeginAction() {
        if (!Boss::LetsHeroDraw()) BeginAtOnce();
    }
    void BeginAtOnce() {  // also while he draws
        if (curAction || actionQueue.empty()) return;
        curAction = actionQueue.front();
        actionQueue.pop_front();
        perform(*curAction);
    }
    void FinishAction() { curAction.reset(); }
    void Clear() {
        actionQueue.clear();
        FinishAction();
    }

    bool IsWaiting(Attack attack) const { return std::ranges::count(actionQueue, attack) > 0; }
    bool IsEmpty() const { return actionQueue.empty(); }
    std::optional<Attack> Current() const { return curAction; }

private:
    std::function<void(Attack)> perform;
    std::deque<Attack> actionQueue;
    std::optional<Attack> curAction;
};
