#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/SketchbookTypes.h"

class BlueprintGridEntry;
class Button;
class Template;

// A row of small buttons that slides open under a drawing of the book.
class BlueprintDrawingActionsDialog : public Component {
public:
    std::vector<Ref<Button>> buttons;  // one for each action, in their order
    std::shared_ptr<Template> DrawingSharerTemplate;
    bool isShown = false;

    void RefreshInfo(Ref<BlueprintGridEntry> entry, bool includeCancel);
    void Show(bool instantShow);
    void Hide(bool instantHide);
    void OnClick(DrawingActionType type, Ref<BlueprintGridEntry> entry);
    void OnClickDefault(Ref<BlueprintGridEntry> entry, bool includeCancel);
    void OnClickCancel(bool includeCancel);
};
