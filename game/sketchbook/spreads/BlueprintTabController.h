#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/DrawingTypes.h"

class BlueprintSketchbookGridPage;
class Image;
class SketchbookMenu;
class SketchbookSpread;
class Template;

// The tabs that lead from one group of drawings to another. They move to the grid that is open, where the
// tab of its own group gives way to a raised one.
class BlueprintTabController : public Component {
public:
    Ref<SketchbookMenu> sketchbookMenu;
    std::shared_ptr<Template> blueprintTabActiveTemplate, blueprintTabInactiveTemplate;  // the two containers
    std::shared_ptr<Template> blueprintTabTemplate;

    void SetTabActive(SketchbookSpread& activeSpread);

    void OnStart() override { SetUp(); }

private:
    bool SetUp();  // false without its templates
    void SetupTab(BlueprintType type);
    void ShowBeside(BlueprintSketchbookGridPage& page, const std::vector<BlueprintType>& activeTypes);
    void MoveTabsOntoGrid(SceneObject& grid);

    Ref<SceneObject> inactiveTabContainer, activeTabContainer;
    Ref<Image> activeIcon;
};
