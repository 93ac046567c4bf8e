#pragma once

#include <string>

#include "engine/core/Component.h"
#include "game/progress/QuestTypes.h"

// What the dialogs of the village's folk share: they speak with their owner's voice, and close when the game
// is paused.
class NPCPopup : public Component {
public:
    NPCType npcType = NPCType::None;

    void OnClose();
    void PlayAudioExplain() const;
    void PlayAudioCheer() const;

    void OnStart() override;

protected:
    std::string NameInCapitals() const;  // as the terms have it: "OLDMINER"
};
