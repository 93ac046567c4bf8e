#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "game/foundation/DrawingTypes.h"
#include "game/foundation/SketchbookTypes.h"
#include "game/sketchbook/grid/SketchbookGridEntry.h"

class BlueprintDrawingActionsDialog;
class BlueprintSketchbookGridPage;
class DrawingData;
class EnhancementData;
class Sprite;
class Template;
struct ItemInstance;

// One of the player's drawings in the book, or an empty slot for a new one. Its picture is read only when
// its page asks for that, which it does for those in view.
class BlueprintGridEntry : public SketchbookGridEntry {
public:
    Ref<SceneObject> face;  // holds all that is seen of it
    Ref<SceneObject> card;  // that a drawing lies on
    Ref<Image> mainImage, enhancement, toolIcon;
    Ref<Image> highlightedImage;   // of the focus
    Ref<Image> notificationImage;  // until the picture is there
    Ref<Image> mouseOverImage;     // where a copy would go
    Ref<SceneObject> enhancementParent, newEntry, newOption;
    std::shared_ptr<Sprite> defaultImage;
    Color selectedColor{0, 1, 0, 1}, deselectedColor{0.5f, 0.5f, 0.5f, 0.5f};
    std::shared_ptr<Template> drawingDialogTemplate;  // its menu of actions, made when it is first opened
    Ref<BlueprintDrawingActionsDialog> drawingDialog;

    std::shared_ptr<DrawingData> drawing;  // an empty slot has an empty record of its own
    std::function<void(const std::shared_ptr<DrawingData>&)> drawingCompletedCallback;  // used once

    BlueprintGridEntry();

    void SetDrawing(std::shared_ptr<DrawingData> record);
    void SetupDrawing(std::shared_ptr<DrawingData> record);  // and tells the page and whoever waits for it
    void SetDrawingType(DrawingType type);
    void DrawingCompleted(const std::shared_ptr<DrawingData>& record, bool forceRefreshSprite);
    void DrawingCancelled();
    void AddEnhancement(EnhancementData* data, const ItemInstance* item);
    SketchbookDrawingType GetGridPageSketchbookDrawingType() const;
    BlueprintType GetBlueprintType() const;
    std::vector<SketchbookDrawingType> GetGridPageSketchbookDrawingTypes() const;  // that the player may draw

    void Refresh(bool forceRefresh);
    void SetInView(bool inView);
    bool LoadPicture();  // false: there was nothing to do
    void RefreshNotification();
    void SetTitle() override;

    void CheckForDrawingActionMenu();  // a tap
    void OpenDrawingTypeMenu(bool allowCancel);
    void OpenDrawingMode(bool allowCancel, bool addToLoadout);
    void OpenDrawingActionMenu();  // or closes it
    void HideDrawingActionDialog(bool instantHide);
    void ActivateOptionButton();
    void SelectDrawing();  // the hero becomes it, or takes it
    void OnSelect(bool select) override;
    void OnFocused(bool focused);
    void OnMouseOverCopyMode();
    void OnMouseOutCopyMode();

    bool IsOverwriteable() const;
    bool CanWeEditThis() const;
    bool CanWeDeleteThis() const;
    bool DisableButton(DrawingActionType action);
    void CopyThis(SketchbookDrawingType type);
    void DeleteThis();      // the drawing and the entry
    void DeleteData();      // only the drawing's item and files
    void ResetToDefault();  // the drawing leaves the lists, and this is an empty slot again

    // By their drawings.
    bool Equals(Ref<BlueprintGridEntry> other) const;
    int CompareTo(Ref<SketchbookGridEntry> other) const override;

    void OnCreate() override;
    void OnPointerEnter(const PointerEvent&) override { OnMouseOverCopyMode(); }
    void OnPointerExit(const PointerEvent& event) override;

private:
    void ShowEnhancement(EnhancementData* data);
    Ref<BlueprintSketchbookGridPage> BlueprintPage() const;
    void ShowEmptySlot();
    void SetToolIcon(SketchbookDrawingType type);
    void DisableOtherDrawingActionPanel();

    bool wantsPicture = false;
    std::shared_ptr<Sprite> shownPage;  // of which the picture may be a part
};
