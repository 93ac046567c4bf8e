#pragma once

#include "game/playerdata/CurrencyType.h"

// The ink and pages that a chest or a creature has thrown out, until the hero takes them. They are the
// player's already: what was left lying is credited when the next scene begins, or when the game is closed.
// It is one of the player's values, so a kill loses nothing either. The same goes for a reward that waits in
// a dialog, and for the tokens of a dungeon that is still being loaded.
namespace UntakenLoot {
void Add(CurrencyType currency, int amount);
bool Take(CurrencyType currency, int amount);  // for who credits it then; false: it has been credited
void Credit();
}  // namespace UntakenLoot
