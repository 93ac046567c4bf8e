/*
 * Moves its object along an arc, one step per MoveWithJetPack call, once InitializeJetPackSequence
 * has set the path.
 */
#include "game/hero/PlayerJetpack.h"

#include "engine/core/Reflection.h"
#include "engine/core/Time.h"

REFLECT(PlayerJetpack) {}

Vector3 JetPackPath::GetPosition() {
    position += GetSpeed() * Time::Delta();
    return startPosition + GetOffset();
}

Vector3 JetPackPath::GetOffset() const {
    return (endPosition - startPosition) * float(position) + Vector3::Up * float(GetSquareRoot());
}

double JetPackPath::GetSpeed() const {
    if (position <= decayStart) return speed;
    // Falls evenly from full speed at decayStart to speed * (1 - decayAmount) at position 1.
    return speed * (1 - decayAmount * (position - decayStart) / (1 - decayStart));
}

double JetPackPath::GetSquareRoot() const {
    // Half an ellipse: position 0.5 gives the full height, 0.1 gives 0.6 of it. The max keeps a
    // step past 1 from taking the root of a negative number.
    double fromMiddle = 2 * position - 1;
    return std::abs(height) * std::sqrt(std::max(1 - fromMiddle * fromMiddle, 0.0));
}

void PlayerJetpack::InitializeJetPackSequence(Vector3 startPosition, Vector3 endPosition, double speed,
                                              double height) {
    path = JetPackPath{startPosition, endPosition, speed, height};
}

void PlayerJetpack::MoveWithJetPack() {
    if (!path) return;
    Vector3 place = path->GetPosition();
    if (!path->IsFinished()) return transform.SetPosition(place);
    transform.SetPosition(path->endPosition);
    // Cleared before the callback, or a flight started there would be lost.
    path.reset();
    if (auto action = onComplete) action();  // a copy: it may start the next flight
}
