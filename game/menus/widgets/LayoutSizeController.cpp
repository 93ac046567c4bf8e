/*
 * Works out how large the cells of a grid must be for a number of columns or rows to fill its
 * area, gaps included. It does so only when CalculateGridSize is called, so a later change of the
 * area needs another call.
 */
#include "game/menus/widgets/LayoutSizeController.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/LayoutGroup.h"

REFLECT(LayoutSizeController) {
    FIELD(layout);
    FIELD(columns);
    FIELD(rows);
    FIELD(padding);
    FIELD(overridePadding);
    FIELD(overrideSpacing);
    FIELD(squareCells);
}

void LayoutSizeController::CalculateGridSize() {
    auto* grid = dynamic_cast<GridLayout*>(layout.Get());
    auto area = grid ? grid->GetComponent<Rectangle>() : nullptr;
    if (!area) return;
    bool countsColumns = grid->count == GridCount::Columns;
    // The count is kept in the field, so later calls no longer ask the grid.
    if (columns == 0 && countsColumns) columns = grid->lines;
    if (rows == 0 && !countsColumns) rows = grid->lines;

    Vector2 room = area->Size(), cell = grid->cellSize;
    auto gap = float(padding);
    auto shareOf = [gap](float length, int cells) {
        // A row of n cells has n + 1 gaps: 430 wide with 4 columns and padding 10 leaves (430 -
        // 50) / 4 = 95 each.
        return (length - gap * float(cells + 1)) / float(cells);
    };
    // An area without a size yet would give negative cells.
    if (room.x > 0 && room.y > 0) {
        if (columns != 0) cell.x = shareOf(room.x, columns);
        if (rows != 0) cell.y = shareOf(room.y, rows);
        if (squareCells && rows != 0)
            cell.x = cell.y;
        else if (squareCells && columns != 0)
            cell.y = cell.x;
    }
    if (overridePadding)
        for (auto* side : {&grid->left, &grid->right, &grid->top, &grid->bottom}) *side = gap;
    if (overrideSpacing) grid->spacing = Vector2{gap, gap};
    grid->cellSize = cell;
}
