/*
 * Collects name, avatar and hub background for a friend from the record and the catalog, or for
 * the hero from fixed sources.
 */
#include "game/playerdata/FriendData.h"

#include "engine/data/Localization.h"
#include "game/playerdata/CatalogData.h"

FriendData::FriendData(const std::shared_ptr<FriendInfo>& record) {
    // A null record leaves the name empty and both pictures null.
    if (!record) return;
    bool named = record->Profile && !record->Profile->DisplayName.empty();  // the file keeps no profiles
    // TitleDisplayName stands in when there is no profile or its name is empty.
    playerName = named ? record->Profile->DisplayName : record->TitleDisplayName;
    avatar = CatalogData::Instance().GetFriendAvatar(record.get());
    background = CatalogData::Instance().GetFriendHubBackground(record.get());
}

FriendData FriendData::Rararadi() {
    FriendData hero;
    hero.playerName = Localization::Get("BookshelfMenu/Rararadi_Name");
    hero.avatar = CatalogData::Instance().GetRararadiAvatar();
    hero.background = CatalogData::Instance().GetRararadiHubBackground();
    hero.isRararadi = true;
    return hero;
}
