#pragma once

#include "game/pencils/WorldDrawing.h"

// A closed stroke that floats up and towards the hero, with whatever is put below its object.
class BubbleDrawing : public WorldDrawing {
public:
    float floatSpeed = 1;  // units a second
    bool isFloating = true, isMovingTowardPlayer = true;
    bool isBossBubble = false;  // placed by a level, which also moves and shows it

    void Complete() override;
    void Activate() override;
    void LoadTemplate();            // gives it a body and a machine, or else removes it
    void Float(Vector3 direction);  // for one frame
    bool CanInteractWith(const SceneObject& thing) const override;
    void Die() override;
    void DestroyDrawingObject() override;  // what it carried stays in the level

protected:
    void FindCameraAndShader() override;
    void ActiveUpdate() override;
    void UpdateLines() override;

private:
    void VanishIfOpen();
};
