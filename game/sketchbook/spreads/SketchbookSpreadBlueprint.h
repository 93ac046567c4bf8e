#pragma once

#include <memory>
#include <vector>

#include "game/foundation/DrawingTypes.h"
#include "game/sketchbook/spreads/SketchbookSpread.h"

class BlueprintSketchbookGridPage;
class Template;

// The enhancements for one group of drawings on the left, and those drawings on the right.
class SketchbookSpreadBlueprint : public SketchbookSpread {
public:
    BlueprintType blueprintType = BlueprintType::None;
    std::shared_ptr<Template> enhancementPageTemplate, blueprintPageTemplate;

    void SetType(BlueprintType type);  // makes its pages
    Ref<BlueprintSketchbookGridPage> GetBlueprintPage() const;
    void Refresh() override;
};

// The spread of sketches: it has a page for every kind of drawing, and shows one of them.
class SketchbookSpreadBlueprintBeta : public SketchbookSpread {
public:
    // One of each for every page.
    std::vector<std::shared_ptr<Template>> blueprintPageTemplates;
    std::vector<BlueprintType> blueprintTypes;
    std::vector<SketchbookDrawingType> gridPageDrawingTypes;

    std::vector<Ref<BlueprintSketchbookGridPage>> gridPages;
    SketchbookDrawingType currentSketchDrawingType = SketchbookDrawingType::None;

    void SetupPages() override;
    void SetupPageBySketchDrawingType(SketchbookDrawingType type);
    void SetupPageByBlueprintType(BlueprintType type);  // the first page of heroes or of tools
    Ref<BlueprintSketchbookGridPage> GetSketchbookPage(SketchbookDrawingType type) const;
    Ref<BlueprintSketchbookGridPage> GetBlueprintPage(BlueprintType type) const;  // when it is the shown one
    void Refresh() override { SetupPageBySketchDrawingType(currentSketchDrawingType); }
};
