#pragma once

#include "game/gameplay_ui/FilterPanel.h"
#include "game/sketchbook/grid/SketchbookGridPage.h"

class BlueprintGridEntry;
class DrawingData;

// The player's drawings of one kind, followed by empty slots for new ones; or all drawings of a group,
// without slots. Only those in view show themselves, and one picture is read in a frame.
class BlueprintSketchbookGridPage : public SketchbookGridPage, public IFilterPanel {
public:
    Ref<FilterPanel> filterPanel;
    Ref<Image> toolIcon;
    Property<Ref<BlueprintGridEntry>> highlightedGridEntry;  // selected last

    void SetType(BlueprintType blueprintType) override;
    void PlayerLoaded() override;
    void Reload();  // so that it holds what the player has

    Ref<BlueprintGridEntry> SetupGridElement(const std::shared_ptr<DrawingData>& drawing);  // none: it has it
    void RefreshDrawing(const std::shared_ptr<DrawingData>& drawing);  // in place of its stand-in
    // The copy becomes the player's, unless the disk refuses it. A drawing in the target is deleted.
    void CopyDrawing(const std::shared_ptr<DrawingData>& copy);
    void CopyDrawing(Ref<BlueprintGridEntry> target, const std::shared_ptr<DrawingData>& copy);
    std::vector<Ref<BlueprintGridEntry>> BlueprintEntries() const;
    Ref<BlueprintGridEntry> GetFirstDefaultGridEntry() const;
    int CountEntries(bool includeDefault, Ref<SketchbookGridEntry> excludeGridEntry) const override;
    void AddDefaultGridEntryIfNone() override;
    void CheckGridContent() override;
    void RemoveDuplicateGridEntries();
    void Updated(Ref<SketchbookGridEntry> entry, bool deleted, int idxEntry) override;

    // It is the player's choice of its kind, and the hero becomes it, or takes it.
    void SelectDrawing(Ref<BlueprintGridEntry> entry);
    void SelectInPlaceOf(int deletedIndex);
    void ReselectSelected();
    void DeselectEntries();  // no copy is about to go anywhere
    std::vector<Ref<BlueprintSketchbookGridPage>> GetSpreadBlueprintPages() const;
    void EnableDrawingActionsPanel(Ref<BlueprintGridEntry> entry);  // the others close theirs

    void SetActiveAll() override;
    void Refresh() override {}
    void RefreshBlueprint() override;
    void RefreshEntrySprites();
    void CalculateGridSize() override;
    void FilterChanged(bool on, SketchbookDrawingType kind) override;
    void FilterSetupComplete() override { UpdateFilters(); }

    void OnFrame() override;

private:
    bool ShowsWholeGroup() const { return sketchDrawingType == SketchbookDrawingType::None; }
    std::vector<SketchbookDrawingType> Kinds() const;
    void MarkSelected(Ref<BlueprintGridEntry> entry);
    void KeepEmptySlots();
    void ShareThePage();
    Ref<BlueprintGridEntry> FirstFreeEntry();  // an empty slot, or a new one
    void DeleteFromGrid(Ref<BlueprintGridEntry> entry);
    void ShowSelection();
    void UpdateFilters();
    void Scrolled() override;
    bool HasEmptySlots() const override;

    std::vector<Ref<BlueprintGridEntry>> inView;
    bool playerLoadedSetupOnce = false;
    bool reloading = false;  // the slots are checked once, afterwards
};
