#pragma once

#include "engine/core/Component.h"

class Nest;

// What has hatched in a nest, or lay there from the start.
class Hatchable : public Component {
public:
    Ref<Nest> nest;

    void OnStart() override;
};
