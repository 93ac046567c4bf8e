/*
 * Checks every 0.3 seconds whether the spawned hero has a complete path to the navigable point
 * nearest to this object, and shows or hides the hand accordingly.
 */
#include "game/level/PointingHand.h"

#include "engine/navigation/Navigation.h"
#include "game/hero/Player.h"

REFLECT(PointingHand) { FIELD(hand); }

void PointingHand::OnStart() {
    NowAndEvery(0.3f).Subscribe(this, [this] { hand->SetActive(IsWithinReach()); });
}

bool PointingHand::IsWithinReach() const {
    constexpr float BESIDE_THE_WAY = 20;  // as a log lies in the water
    auto hero = Player::instance;
    if (!hero || !hero->playerSpawned) return false;
    auto place = Navigation::NearestPoint(transform.Position(), BESIDE_THE_WAY);
    // A path that ends short of the place does not count.
    return place && Navigation::FindPath(hero->transform.Position(), *place).complete;
}
