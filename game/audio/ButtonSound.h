#pragma once

#include "engine/core/Component.h"
#include "game/audio/AudioConstants.h"

// Makes the button, toggle or slider on its object heard: "ButtonSound": { "sound": "Confirmation" }.
class ButtonSound : public Component {
public:
    AudioReference sound = AudioReference::UI_GenericTap;

    void OnCreate() override;
};
