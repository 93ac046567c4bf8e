#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "game/gameplay_ui/hud/HealthBar.h"
#include "game/pencils/things/Health.h"

// Keeps the HealthBar on its object as long as the health of the boss that carries it.
class ShowsHealth : public Component {
public:
    void OnStart() override;
};

REFLECT(ShowsHealth) {}

void ShowsHealth::OnStart() {
    auto health = object.GetComponentInParent<Health>();
    health->health.Subscribe(this, [bar = GetComponent<HealthBar>(), health](int left) {
        bar->UpdateScale(std::max(left, 0), health->maxHealth);
    });
}
