#pragma once

#include "game/pencils/WorldDrawing.h"

// Freezes water and things.
class IceDrawing : public WorldDrawing {
public:
    std::shared_ptr<Template> iceSteamObject, iceCubeObject;  // the pencil itself places neither

    IceDrawing() { Become(DrawingType::Ice); }

protected:
    void ConnectToInput() override;
};
