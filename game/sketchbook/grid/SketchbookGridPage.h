#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/DrawingTypes.h"
#include "game/foundation/SketchbookTypes.h"

class GridLayout;
class ScrollView;
class SketchbookGridEntry;
class SketchbookSpread;
class Template;
class Text;

// Half a spread with a grid of entries. The grid is filled row by row, shows `rows` × `columns` at a
// time, and slides sideways to the next of them.
class SketchbookGridPage : public Component {
public:
    BlueprintType type = BlueprintType::None;
    SketchbookDrawingType sketchDrawingType = SketchbookDrawingType::None;  // None: all of its group
    Facing leftOrRight = Facing::Left;
    Ref<Text> title, description, noEntriesDescription;
    std::vector<Ref<SceneObject>> noEntriesItems;
    int rows = 4, columns = 3, padding = 0;
    int maxEntries = 12;  // room for all it has and an empty slot, in whole screens
    Ref<ScrollView> scrollView;
    Ref<GridLayout> grid;
    std::shared_ptr<Template> gridElementTemplate;
    Ref<SceneObject> previousPageButton, nextPageButton;  // else the book's
    int currentScrollPage = 0;

    // How its spread sets it up; SetFacing comes last.
    void SetSketchDrawingType(SketchbookDrawingType drawingType);
    virtual void SetType(BlueprintType blueprintType);
    void SetSpread(Ref<SketchbookSpread> owner) { spread = owner; }
    virtual void SetFacing(Facing direction);
    virtual void SetupFinished() {}  // all pages of the spread are there
    virtual void PlayerLoaded() {}
    virtual void CatalogLoaded() {}

    const std::vector<Ref<SketchbookGridEntry>>& Entries() const { return gridEntries; }
    virtual int GetEntryCount() const { return int(gridEntries.size()); }
    virtual int CountEntries(bool includeDefault, Ref<SketchbookGridEntry> excludeGridEntry) const;
    virtual Ref<SketchbookGridEntry> AddNewGridEntry();
    virtual void AddDefaultGridEntryIfNone() { AddNewGridEntry(); }
    void RemoveEntry(Ref<SketchbookGridEntry> entry);  // whose object the caller destroys
    virtual void Updated(Ref<SketchbookGridEntry> entry, bool deleted, int idxEntry) {}
    virtual void CheckGridContent();
    static int DefaultFirst(Ref<SketchbookGridEntry> left, Ref<SketchbookGridEntry> right);

    virtual void Refresh();
    virtual void RefreshBlueprint();
    virtual void SetActiveAll();
    void NoEntries(bool show);
    void ScrollPageTo(int deltaPage);
    int GetTotalPages() const;
    int GetTotalColumnOfEntries() const { return rows > 0 ? GetEntryCount() / rows : 0; }
    bool CheckIfScrollIsFull() const;
    float SizeOfContents() const;
    virtual void CalculateGridSize();

protected:
    int EntriesPerScreen() const { return rows * columns; }
    virtual void Scrolled() {}
    virtual bool HasEmptySlots() const { return true; }

    Ref<SketchbookSpread> spread;
    std::vector<Ref<SketchbookGridEntry>> gridEntries;

private:
    void NameObject();
    void ShowPageButtons();
};
