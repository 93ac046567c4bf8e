/*
 * Zones that hold a flag up stand in one common list, which Lower searches for others with the
 * same flag.
 */
#include "game/hero/SharedFlag.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "game/hero/Player.h"

static std::vector<const SharedFlag*> raised;

void SharedFlag::Raise(const Ref<Player>& by) {
    if (!std::exchange(hero, by)) raised.push_back(this);
    (*hero).*flag = true;
}

void SharedFlag::Lower() {
    std::erase(raised, this);
    // The hero is forgotten here, so a second Lower, as from the destructor, changes no flag.
    auto left = std::exchange(hero, nullptr);
    auto isSame = [this](auto* other) { return other->flag == flag; };
    if (left && std::ranges::none_of(raised, isSame)) (*left).*flag = false;
}
