#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/hero/HeroTypes.h"

class Wireable;

// What scenes and templates may hold without a behaviour of its own.

// What a wall was built from.
class WallData : public Component {
public:
    struct Polygon {  // on the ground: x and z
        std::vector<Vector2> outline;
        std::vector<std::vector<Vector2>> holes;
    };

    Polygon polygon;
    std::vector<Vector3> points;  // its markers, in the world
};

class VineTopTint : public Component {
public:
    std::vector<Ref<SceneObject>> vineTopPieces;
};

struct KnockBack {
    bool active = false;
    float force = 0;
    bool useVectorToTarget = false;
    Vector3 direction;
    bool supressY = false;
};

struct SimpleCutscene {
    bool enabled = false;
    Vector3 targetOffset;
    float zoomLevel = 0.5f;
};

// A link in the chain of a drawn wire. The points belong to whoever holds the chain.
struct WirePoint {
    Ref<Wireable> wiredObject;
    Vector3 pointPosition;
    WirePoint *nextPoint = nullptr, *lastPoint = nullptr, *intersectedPoint = nullptr;
};

struct RararadiInstructionWalkInfo {
    Ref<SceneObject> walkTarget;
    Vector2 walkPosition;
    float walkSpeed = 1;
    bool teleport = false;
};

struct RararadiInstructionActionInfo {
    RararadiAction action = RararadiAction::Idle;
};

struct RararadiInstructionSpeechInfo {
    bool show = true;
    std::string text;
    float bubbleSize = 1;
    int fontSize = 48;
    bool showSpecial = false;
    int specialIndex = 0;
    std::string specialState;
    bool hideSpecial = false;
    SpeechBubbleTextEffect textEffect = SpeechBubbleTextEffect::None;
};

struct MessengerInfo {
    std::string key, message;
};
