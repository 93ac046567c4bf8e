#pragma once

#include <map>
#include <memory>

#include "engine/core/Component.h"
#include "game/foundation/Enumerations.h"

struct LevelProgress;

// One stage on the page of its level. No scene has one yet.
class StageNode : public Component {
public:
    Value<std::map<ProgressType, std::shared_ptr<LevelProgress>>> levelProgress;
};
