#pragma once

#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "game/creatures/Creature.h"
#include "game/creatures/CreatureManager.h"
#include "game/pencils/things/Health.h"
#include "game/progress/StatManager.h"
#include "tests/support/HeroLevel.h"

// The hero in the middle of a wide meadow. Places are units to its right, and up the screen.
class Paddock : public HeroLevel {
public:
    using enum Creature::BehaviorState;

    void SetUp() override {
        Open();
        PutHeroAt(At(0));
    }

    Vector3 At(float right, float up = 0) const {
        return Mark("Ooze") + Quaternion::Euler(0, 50, 0) * Vector3(right, 0, up);
    }
    template <class T = Creature>
    Ref<T> Put(const std::string& kind, float right, float up = 0) {
        auto source = Resources::Load<Template>("Creatures/" + kind);
        return source->Instantiate(At(right, up), Quaternion::Euler(0, 50, 0))->GetComponent<T>();
    }
    // One that has started, and takes no notice of the hero.
    Ref<Creature> Calm(const std::string& kind) {
        auto creature = Put(kind + "/Creature", 30);
        creature->awarenessRange = 0.1f;
        Run(0.3f);
        return creature;
    }
    bool Becomes(Ref<Creature> creature, Creature::BehaviorState state, float seconds = 10) {
        return RunUntil([&] { return creature->behaviorState.Get() == state; }, seconds);
    }
    static int Counted(CreatureID id, PlayerActionType deed) {
        int count = 0;
        for (auto& stat : StatManager::Instance().Stats().creatureStats)
            if (stat.creatureID == id && stat.actionType == deed) count += stat.stat;
        return count;
    }
};
