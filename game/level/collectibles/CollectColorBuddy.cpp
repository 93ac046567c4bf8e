/*
 * Decides whether a paint blob's colour is already owned, dyes the blob, and marks the granted
 * item with its stage and colour.
 */
#include "game/level/collectibles/CollectColorBuddy.h"

#include "engine/terrain/Cutout.h"
#include "game/foundation/Constants.h"
#include "game/level/collectibles/FirstFind.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"

REFLECT(CollectColorBuddy) {
    BASE(Collectible);
    FIELD(buddyColor);
    FIELD(paint);
}

bool CollectColorBuddy::DoesPlayerHave(PalloColor color) {
    return PlayerData::Exists() && PlayerData::Instance().DoesPlayerHave(color);
}

bool CollectColorBuddy::DoesPlayerHave() const {
    // A unique buddy is judged by the mark of its stage, the others by colour: once the colour is
    // owned, such a blob goes away in other stages too.
    if (item.HasAttributeType(DrawingAttributes::AttributeType::Unique)) return Collectible::DoesPlayerHave();
    return item.HasItemInstance() && DoesPlayerHave(buddyColor);
}

void CollectColorBuddy::ValidateComponents() const {
    WarnIf(buddyColor == PalloColor::None, "  buddyColor is not set: ");
    Collectible::ValidateComponents();
}

void CollectColorBuddy::OnStart() {
    if (paint) paint->color = PalloColors::GetColorFromEnum(buddyColor);
}

void CollectColorBuddy::UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) {
    // The base version is not called, as this map already starts from the same stage mark.
    TextMap mark = GetLevelFoundCustomData();
    mark[Constants::CustomData_Key_PalloColor] = ToText(buddyColor);
    Finds::Mark(instance, mark);
    FirstFind::TellIfAllAreFound();
}
