#pragma once

#include "engine/core/Component.h"
#include "game/hero/SharedFlag.h"

// The trigger around a cleansing tree, in which the blight does not hurt the hero.
class CorruptionNullificationVolume : public Component {
public:
    CorruptionNullificationVolume();

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override;

private:
    int contacts = 0;  // of the hero
    SharedFlag flag;
};
