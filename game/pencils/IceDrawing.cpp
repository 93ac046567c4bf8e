/*
 * Loads the steam and cube templates when the pencil is connected to input.
 */
#include "game/pencils/IceDrawing.h"

#include "engine/core/Template.h"

void IceDrawing::ConnectToInput() {
    WorldDrawing::ConnectToInput();
    iceSteamObject = Resources::Load<Template>("Prefabs/IceSteam");
    iceCubeObject = Resources::Load<Template>("Prefabs/IceCube");
}
