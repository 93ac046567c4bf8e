#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Texture.h"
#include "engine/terrain/Cutout.h"
#include "game/creatures/bosses/zarp/ZarpDragon.h"

// Lets the player read the ZarpDragon on its object: what he is about to do, and which pencil stops it.
class ZarpDragonCues : public Component {
public:
    Ref<SceneObject> flames, snow, sparks, frostRing, stars;
    Ref<SceneObject> hearth;  // upright ground before him: fire lands on nothing else, and would fall behind
    Ref<Cutout> sign;
    std::shared_ptr<Sprite> rainSign, fireSign, lodestoneSign;

    void OnStart() override;

private:
    using State = ZarpDragon::ZarpDragonState;
    using Action = ZarpDragon::Action;

    void ShowCues();
    std::string Pose() const;

    Ref<ZarpDragon> dragon;
};

REFLECT(ZarpDragonCues) {
    FIELD(flames);
    FIELD(snow);
    FIELD(sparks);
    FIELD(frostRing);
    FIELD(hearth);
    FIELD(stars);
    FIELD(sign);
    FIELD(rainSign);
    FIELD(fireSign);
    FIELD(lodestoneSign);
}

void ZarpDragonCues::OnStart() {
    dragon = GetComponent<ZarpDragon>();
    EveryFrame().Subscribe(this, [this] { ShowCues(); });
    Watch([this] { return Pose(); }).Subscribe(this, [this](const std::string& pose) {
        dragon->SetAnimation(0, pose, true);
    });
}

void ZarpDragonCues::ShowCues() {
    State state = dragon->CurrentState();
    Action action = state == State::Attacking ? dragon->CurrentAction() : Action::None;
    flames->SetActive(action == Action::FlameGrenade);
    snow->SetActive(action == Action::AreaFreeze);
    frostRing->SetActive(action == Action::AreaFreeze);
    sparks->SetActive(action == Action::LightningFollow);
    stars->SetActive(state == State::Disrupted || state == State::Morphed);

    DrawingType weakness = state == State::Attacking ? dragon->CurrentVulnerability() : DrawingType::None;
    sign->object.SetActive(weakness != DrawingType::None);
    hearth->SetActive(weakness == DrawingType::Fire);
    if (weakness == DrawingType::Rain) sign->sprite = rainSign;
    if (weakness == DrawingType::Fire) sign->sprite = fireSign;
    if (weakness == DrawingType::Lodestone) sign->sprite = lodestoneSign;
}

std::string ZarpDragonCues::Pose() const {
    switch (dragon->CurrentState()) {
        case State::Idle: return "Idle";
        case State::ChangePositions: return "Dive";
        case State::Disrupted:
        case State::Morphed: return "Dizzy";
        case State::ScourgeAttack:
        case State::BeamAttack: return dragon->attackTarget->IsActive() ? "Roar" : "Prepare";
        case State::Attacking: break;
    }
    switch (dragon->CurrentAction()) {
        case Action::FlameGrenade:
        case Action::AreaFreeze:
        case Action::LightningFollow: return dragon->AnnouncedAction() == Action::None ? "Roar" : "Prepare";
        case Action::WingFlap:
        case Action::DebrisSummon: return "Flap";
        default: return "Idle";
    }
}
