#pragma once

#include "engine/core/Component.h"
#include "engine/core/Loop.h"

// What a boss is doing, and the timers and steps that end when it does something else:
//
//   BossState<Mood> state{*this};
//
//   state.OnEnter([this](Mood mood) { … });             // in OnStart; the first mood is entered at once
//
//   void Goat::Charge() {                               // an entry
//       state.EveryStep([this] { Run(); });
//       state.After(3, [this] { state = Mood::Tired; });
//   }
//
// Setting the state that it is in enters nothing. An entry may set the next state: that one is entered inside
// the assignment, so whatever the entry adds after it belongs to the new state.
template <class State>
class BossState : public Value<State> {
public:
    explicit BossState(Component& boss, State first = {}) : Value<State>(first), boss(boss) {}
    using Value<State>::operator=;

    template <class F>
    void OnEnter(F enter) {
        this->Distinct().Subscribe(&boss, [this, enter](State state) {
            EndStreams();
            enter(state);
        });
    }

    template <class F>
    void After(float seconds, F step) {
        While(::After(seconds), step);
    }
    template <class F>
    void EveryFrame(F step) {
        While(::EveryFrame(), step);
    }
    template <class F>
    void EveryStep(F step) {
        While(EveryPhysicsStep(), step);
    }
    template <class T, class F>
    void While(const Stream<T>& stream, F listener) {
        updateStreams += stream.Subscribe(&boss, listener);
    }

    void EndStreams() { updateStreams.Dispose(); }

private:
    Component& boss;
    Subscriptions updateStreams;
};
