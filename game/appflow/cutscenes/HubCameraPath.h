#pragma once

#include "game/appflow/cutscenes/CameraPath.h"

// The tour of the village, which each player gets once.
class HubCameraPath : public CameraPath {
public:
    void TriggerFlythrough() override;
    void FlyToPoint() override;
    void OnStart() override;
};
