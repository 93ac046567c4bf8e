#include "game/pencils/WorldDrawing.h"

#include "engine/core/SceneObject.h"
#include "engine/core/Text.h"

static std::map<DrawingType, const ComponentClass*>& Kinds() {
    static std::map<DrawingType, const ComponentClass*> kinds;
    return kinds;
}

void AddWorldDrawingKind(DrawingType type, const ComponentClass& kind) { Kinds()[type] = &kind; }

Ref<WorldDrawing> WorldDrawing::Create(DrawingType type) {
    auto kind = Kinds().find(type);
    if (kind == Kinds().end()) return {};
    auto object = SceneObject::Create(ToLower(ToText(type)));
    auto* made = dynamic_cast<WorldDrawing*>(object->AddComponent(*kind->second));
    made->drawingType = type;
    return made;
}
