#pragma once

#include "engine/core/Event.h"
#include "engine/core/Layers.h"

class ContactStreams;

// Raises its event the first time that something of certain layers enters a trigger.
class DoWhenHitsLayer : public Component {
public:
    Ref<ContactStreams> trigger;
    LayerMask layerMask;
    Event<> DoAction;
    bool destroyObject = false;  // afterwards

    void HitLayer();

    void OnCreate() override;
};
