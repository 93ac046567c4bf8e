#pragma once

#include <set>
#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/DrawingAttributes.h"
#include "game/foundation/DrawingTypes.h"
#include "game/progress/PlayerStat.h"

class Creature;
class PencilEffect;

// Lets a thing in a level count in the statistics: each pencil, each tool and its end once.
class StatInteractables : public Component {
public:
    InteractablesID ID = InteractablesID::None;

    void PencilInteraction(Ref<PencilEffect> effect);
    void OnToolInteraction(const std::vector<DrawingAttributes::AttributeType>& toolAttributes);
    void OnKilled(Ref<Creature> creature = {});
    void OnComplete();

private:
    bool Is(const char* variable, bool otherwise) const;  // of its machine

    std::set<DrawingType> countedDrawings;
    std::set<ToolType> countedTools;
    bool completed = false, destroyed = false;
};

// Every goal counts.
class SoccerNetStatInteractables : public StatInteractables {
public:
    void OnGoal();
};
