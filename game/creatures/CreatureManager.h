#pragma once

#include <vector>

#include "game/appflow/IReadyElement.h"
#include "game/foundation/Singleton.h"

class Creature;

// Knows the creatures of a scene, and keeps them off a hero who cannot defend itself.
class CreatureManager : public WaitForSingleton<CreatureManager>, public IReadyElement {
public:
    const std::vector<Ref<Creature>>& Creatures() const { return creatureList; }  // the oldest first
    Property<bool>& Ready() override { return ready; }

    void AddCreature(Ref<Creature> creature);
    void RemoveCreature(Ref<Creature> creature);

    void StopCreatures();
    void ResumeCreatures();
    void ResetCreatures();  // back home, where they will begin afresh

private:
    void OnSingletonAwake() override { ready = true; }
    std::vector<Ref<Creature>> NewestFirst();

    std::vector<Ref<Creature>> creatureList;
    Property<bool> ready;
};
