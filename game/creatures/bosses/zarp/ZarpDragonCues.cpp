/*
 * Polls the dragon's state and action and turns them into a looping animation and two marks that
 * are switched on or off. It decides nothing about the fight, so a new state or action needs a
 * pose here too.
 */
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "game/creatures/bosses/zarp/ZarpDragon.h"

// Moves the figure of the ZarpDragon on its object, and marks the ground that he will freeze.
class ZarpDragonCues : public Component {
public:
    Ref<SceneObject> frostRing, stars;

    void OnStart() override;

private:
    using State = ZarpDragon::ZarpDragonState;
    using Action = ZarpDragon::Action;

    void ShowCues();
    std::string Pose() const;

    Ref<ZarpDragon> dragon;
};

REFLECT(ZarpDragonCues) {
    FIELD(frostRing);
    FIELD(stars);
}

void ZarpDragonCues::OnStart() {
    // Taken before the streams are set up, since both callbacks use it without a test.
    dragon = GetComponent<ZarpDragon>();
    EveryFrame().Subscribe(this, [this] { ShowCues(); });
    Watch([this] { return Pose(); }).Subscribe(this, [this](const std::string& pose) {
        dragon->SetAnimation(0, pose, true);
    });
}

void ZarpDragonCues::ShowCues() {
    State state = dragon->CurrentState();
    // CurrentAction also covers an announced action, so the ring is there before the frost.
    frostRing->SetActive(state == State::Attacking && dragon->CurrentAction() == Action::AreaFreeze);
    stars->SetActive(state == State::Disrupted || state == State::Morphed);
}

std::string ZarpDragonCues::Pose() const {
    switch (dragon->CurrentState()) {
        case State::Idle: return "Idle";
        case State::ChangePositions: return "Dive";
        case State::Disrupted:
        case State::Morphed: return "Dizzy";
        case State::ScourgeAttack:
        case State::BeamAttack: return dragon->attackTarget->IsActive() ? "Roar" : "Prepare";
        // Only this state leaves the pose to the action below.
        case State::Attacking: break;
    }
    switch (dragon->CurrentAction()) {
        case Action::FlameGrenade:
        case Action::AreaFreeze:
        // An action that is current but no longer announced is running: he prepares first, then
        // roars.
        case Action::LightningFollow: return dragon->AnnouncedAction() == Action::None ? "Roar" : "Prepare";
        case Action::None: return "Idle";
        default: return "Flap";
    }
}
