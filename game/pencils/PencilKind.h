#pragma once

#include "engine/core/Layers.h"
#include "game/audio/AudioConstants.h"
#include "game/foundation/PalloColors.h"
#include "game/pencils/WorldDrawing.h"

// All values by which a pencil or a combination differs from the others. Times are in seconds.
struct PencilKind {
    const ComponentClass* drawingClass = nullptr;
    WorldDrawing::Origin origin = WorldDrawing::Origin::Pencil;
    LineDrawMode drawMode = LineDrawMode::Flat;
    DrawingSplitMode splitMode = DrawingSplitMode::LineAABB;
    float splitDistance = 0.1f;
    float fadeTime = 1, effectTime = 4;
    float thickness = 0.2f;
    float heightOffset = 0, rayOffset = 0;  // both bring the landed drawing nearer to the camera
    LineDeaths death = LineDeaths::None;
    Color line = PalloColors::DarkGray, lineDecay{0, 0, 0, 0};
    std::optional<Color> fill = {};
    Color fillDecay{0, 0, 0, 0};
    Color effectTint = PalloColors::White;
    Vector3 effectScale{1, 1, 1};
    const char* landsOn = nullptr;  // things that know this event, where it is not that of its effect
    AudioReference drawingSound = AudioReference::None, effectSound = AudioReference::None;
    LayerMask interactionLayers = 0;
    bool castShadows = false;
    bool permanent = false;

    const char* look = nullptr;  // its shader in "Shaders/Pencils"; the filling's has "Fill" behind the name
    float lookWidth = 2;         // of the finished line with its glow, in thicknesses

    static std::map<DrawingType, PencilKind>& All();
};
