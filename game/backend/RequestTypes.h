#pragma once

#include "engine/core/Enumeration.h"

// What requests to the hosted service are about. Names and values are stored.

// What a change of an item's custom data is about.
ENUM(CustomDataType, None, Collection, Drawing)

// Whose data a request reads.
ENUM(TitleDataType, None, Title, TitleInternal, Player, PlayerInternal, PlayerReadOnly)
ENUM(InputFieldType, None, Email, Password, ConfirmPassword, Username, DisplayName, PlayFabId)
