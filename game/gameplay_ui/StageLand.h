#pragma once

#include <string>

#include "engine/core/Component.h"

// Shows the land to which the hero goes: the template of the scene's name in Interface/Lands/, or else the
// village's.
class StageLand : public Component {
public:
    static std::string TemplateOf(const std::string& scene);

    void OnCreate() override;
};
