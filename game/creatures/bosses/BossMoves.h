#pragma once

#include <string>
#include <string_view>

#include "engine/animation/Tween.h"

class Skeleton;

// How bosses get about and show themselves.
namespace BossMoves {

// In an arc that high above the higher end, at the pace of the hero's own jumps.
Tween Leap(const Ref<SceneObject>& object, Vector3 to, float height, float seconds);

// Sinks out of sight, and comes up at the other place: each half takes that long.
Tween Dive(const Ref<SceneObject>& object, Vector3 to, float seconds);

// Nothing without a figure. An animation that it lacks empties the track, with a warning.
void SetAnimation(const Ref<Skeleton>& figure, std::string_view boss, int track, const std::string& name,
                  bool loop);

}  // namespace BossMoves
