#include "game/pencils/WorldDrawing.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Text.h"

static auto& Kinds() {
    static std::map<std::pair<DrawingType, WorldDrawing::Origin>, const ComponentClass*> kinds;
    return kinds;
}

void WorldDrawing::AddKind(DrawingType type, Origin origin, const ComponentClass& kind) {
    Kinds()[{type, origin}] = &kind;
}

Ref<WorldDrawing> WorldDrawing::Create(DrawingType type, Origin origin) {
    auto kind = Kinds().find({type, origin});
    if (kind == Kinds().end()) return {};
    auto object = SceneObject::Create(ToLower(ToText(type)));
    auto* made = dynamic_cast<WorldDrawing*>(object->AddComponent(*kind->second));
    made->drawingType = type;
    return made;
}
