#include "game/hero/RararadiDrawing.h"

#include "engine/core/Reflection.h"

REFLECT(RararadiDrawing) { BASE(SketchbookDrawing); }

void RararadiDrawing::UpdateLines() {
    if (useImage && imageMesh) imageMesh->Update();
    SketchbookDrawing::UpdateLines();
}
