/*
 * Joins a sketchbook drawing to the two roles it plays in a level, a tool in a hand and an item to
 * own. The tool's values are kept here and change through loading, Complete, SetAttributes or the
 * setters. Calls about the item are passed on to a shared InventoryItem where there is one.
 */
#pragma once

#include "game/drawing/SketchbookDrawing.h"
#include "game/hero/ITool.h"
#include "game/playerdata/IInventoryItem.h"

class InventoryItem;

// A drawn tool that the hero can hold.
class ToolDrawing : public SketchbookDrawing, public ITool, public IInventoryItem {
public:
    bool carried = false;  // it has been in a hand
    // The last real hand; Equip with None leaves it as it was.
    Hand hand = Hand::Right;
    // Reckoned for the right hand; SetHand turns its depth around for the left.
    Vector3 handlePoint;  // where it lies, seen from the hand
    float size = 0;       // the area of its extents
    // Null until FindCameraAndShader has run, so its users check it first.
    std::shared_ptr<InventoryItem> item;

    void SetDrawingType(DrawingType type);
    DrawingType GetDrawingType() const { return drawingType; }

    ToolType GetToolType() const override { return toolType; }
    void SetToolType(ToolType type) override { toolType = type; }
    PalloColor ToolColor() const override { return toolColor; }
    void SetToolColor(PalloColor color) override { toolColor = color; }
    float ToolPower() const override { return float(toolPower); }
    // Kept as a whole number: 2.7 is read back as 2.
    void SetToolPower(float power) override { toolPower = int(power); }
    float ToolSpeed() const override { return 1; }
    std::optional<DateTime> LastModified() const override { return lastModified; }
    void SetLastModified(std::optional<DateTime> time) override { lastModified = time; }
    std::vector<DrawingAttributes::AttributeType> GetToolAttributes() const override;
    void SetHand(Hand newHand) override;
    void Equip(Hand newHand, Ref<SceneObject> handSpot) override;

    std::string GetItemId() const override;
    void GiveItemToPlayer(CurrencyType currency) override;
    bool CanPlayerPurchase() const override { return true; }
    // A fixed answer, for which the item is not asked.
    bool DoesPlayerHave() const override { return false; }
    TextMap GetLevelFoundCustomData() const override { return {}; }
    void PurchaseFinished(const PurchaseEvent& event) override;

    void FindExtents() override;
    void Complete() override;
    bool LoadDrawing(std::shared_ptr<DrawingData> data, bool skipComplete, bool inSketchbook,
                     bool generateTint) override;

protected:
    void FindCameraAndShader() override;
    DrawingAttributes::Map GetAttributes() const override;
    void SetAttributes() override;
    void LoadImage(std::shared_ptr<Material> material, bool createNewMesh) override;

private:
    void CutOut();
    void FindToolColor();

    ToolType toolType = ToolType::None;
    PalloColor toolColor{};
    int toolPower = 0;
    // Empty until LoadImage or the first Equip sets it; later Equips restore this scale under the
    // new parent.
    std::optional<Vector3> initialScale;
};

namespace Constants {
Ref<ToolDrawing> GetToolDrawingFromType(SketchbookDrawingType type);  // a new one; none for what is no tool
}
