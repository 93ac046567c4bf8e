#pragma once

#include <map>
#include <memory>

#include "engine/core/Enumeration.h"

// The currencies by their codes: ink, gems, one that nothing uses, pages and dungeon tokens.
// None also stands for "the item's own price currency" where something is given.
ENUM(CurrencyType, None = -1, IK, GM, RM, PG, TO)

using CurrencyBalances = std::map<CurrencyType, int>;
