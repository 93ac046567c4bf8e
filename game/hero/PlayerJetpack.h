#pragma once

#include <functional>
#include <optional>

#include "engine/core/SceneObject.h"

// A flight along half an ellipse, height above the straight line at its middle.
struct JetPackPath {
    Vector3 startPosition, endPosition;
    double speed = 1;  // of position, a second
    double height = 0;
    double decayStart = 0, decayAmount = 0;  // from that position on it loses this share of its speed
    double position = 0;                     // 0 to 1

    Vector3 GetPosition();      // flies on for a frame
    Vector3 GetOffset() const;  // from the start
    double GetSpeed() const;
    double GetSquareRoot() const;  // the height of the arc; 0 beyond its ends
    bool IsFinished() const { return position >= 1; }
};

// Carries the hero through a jump that the level makes for it.
class PlayerJetpack : public Component {
public:
    std::function<void()> onComplete;

    void InitializeJetPackSequence(Vector3 startPosition, Vector3 endPosition, double speed, double height);
    void MoveWithJetPack();
    void Cancel() { path.reset(); }
    bool JetPackOn() const { return path.has_value(); }

    void OnFrame() override { MoveWithJetPack(); }

private:
    std::optional<JetPackPath> path;
};
