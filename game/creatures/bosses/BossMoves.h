#pragma once

#include "engine/animation/Tween.h"

// How bosses get about.
namespace BossMoves {

// In an arc that high above the higher end, at the pace of the hero's own jumps.
Tween Leap(const Ref<SceneObject>& object, Vector3 to, float height, float seconds);

// Sinks out of sight, and comes up at the other place: each half takes that long.
Tween Dive(const Ref<SceneObject>& object, Vector3 to, float seconds);

}  // namespace BossMoves
