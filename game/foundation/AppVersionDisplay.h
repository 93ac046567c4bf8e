#pragma once

#include "engine/core/Component.h"

class Text;

// Shows the player which version this is.
class AppVersionDisplay : public Component {
public:
    Ref<Text> buildVersion;

    void OnStart() override;
};
