#pragma once

#include "game/drawing/SketchbookDrawing.h"

class Rararadi;

// The player's hero, as drawn. It moves with its rig, and on a body it stands in the level as a cut-out.
class RararadiDrawing : public SketchbookDrawing {
public:
    float rararadiScale = 0.9f;
    bool intro = false;     // as large as it was drawn
    bool forceDraw = true;  // takes strokes also when it is complete and on a body
    Color materialOverrideColor{0, 0, 0, 0}, defaultMaterialColor = Color::White;
    Vector3 drawingScale{1, 1, 1};  // of the picture; a negative X mirrors it

    void SetRararadi(Ref<Rararadi> body);
    float Kill(DamageSource damageSource);   // gives the seconds that it takes
    void SwitchMaterialTint(bool original);  // false: to the other one
    void SetStatusColor(Color color);        // washes the figure; the alpha says how much
    void MatchBounds();
    void ForceDistort();
    void Complete() override;

protected:
    void ConnectToInput() override;
    void StepFrame() override;
    void UpdateLines() override;
    void OnCanvasDrawActive(bool active) override;
    void LoadImage(std::shared_ptr<Material> material, bool createNewMesh) override;

private:
    void SetDrawingScale(Vector2 scale);
    void CutOut();
    void StandOnBody();
    void MoveToolToHand();
    std::vector<DrawingMesh*> Meshes() const;

    Ref<Rararadi> parentRararadi;
    Vector2 imageShape{1, 1};           // the picture's sides as shares of the longer one
    Vector2 drawnHand;                  // on the picture, 0 to 1
    std::shared_ptr<Material> glimpse;  // of the figure behind a tree
    bool isCutOut = false;
    bool ftueSendHeroDrawEvent = false;
};
