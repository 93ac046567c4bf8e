#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/foundation/DrawingTypes.h"

class FilterPanel;
class Image;
class LayoutGroup;
class Template;
class Text;
class Toggle;

// A list of drawings that a FilterPanel narrows.
class IFilterPanel {
public:
    virtual ~IFilterPanel() = default;
    virtual void FilterChanged(bool on, SketchbookDrawingType type) = 0;
    virtual void FilterSetupComplete() = 0;  // the time to call UpdateFilterItems
};

// The switch of one kind of drawing.
class FilterOptionItem : public Component {
public:
    Ref<Image> icon;
    Ref<Image> deselectionImage;  // shown while it is off
    Color noTypeColor = Color::Gray;
    SketchbookDrawingType type = SketchbookDrawingType::None;
    Ref<Toggle> toggle;   // else that of its object
    bool active = false;  // there are drawings of its kind

    void Init(FilterPanel& panel, SketchbookDrawingType kind);
    void SetType(SketchbookDrawingType kind);
    void HasItems(bool found);

private:
    void OnToggle(bool on);
};

// A row of switches, one for each kind of drawing. It shows only while there is something to choose between.
class FilterPanel : public Component {
public:
    Ref<SceneObject> filterPanel;  // the row
    Ref<LayoutGroup> filterLayout;
    Ref<Text> filterText;
    std::shared_ptr<Template> filterItemTemplate;
    std::vector<Ref<FilterOptionItem>> filterList;
    std::vector<SketchbookDrawingType> includedTypes;  // those that are switched on

    void SetParent(Ref<IFilterPanel> owner) { parent = owner; }
    void SetText(const std::string& term);
    void SetupFilterPanel(const std::vector<SketchbookDrawingType>& types);
    void UpdateFilterItems(SketchbookDrawingType type, bool hasDrawings);
    void FilterChanged(bool on, SketchbookDrawingType type);
    void CheckForItems();

    void OnEnable() override;

private:
    void SetupFilterItem(SketchbookDrawingType type);

    Ref<IFilterPanel> parent;
};
