/*
 * Fills in the title and pictures of a page when it is constructed, from a level's details or from
 * the owner of a hub. A page made from a null pointer keeps its empty defaults.
 */
#include "game/playerdata/PageInfo.h"

#include "engine/core/Text.h"
#include "engine/data/Localization.h"
#include "engine/services/HostedRecords.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/FriendData.h"
#include "game/progress/LevelDetails.h"

static std::string HubTitle(const std::string& playerName) {
    return Format(Localization::Get("BookshelfMenu/HubSlotTitle"), playerName);
}

LevelPageInfo::LevelPageInfo(std::shared_ptr<LevelDetail> detail) : level(std::move(detail)) {
    if (!level) return;
    // A localised title for the level's number wins over the title in the detail.
    title =
        Localization::Find(Format(Constants::Localization_Title_Level, level->number)).value_or(level->title);
    avatar = level->avatar;
}

std::string LevelPageInfo::GetName() const { return level ? level->name : ""; }

PlayerPageInfo::PlayerPageInfo(const FriendData& friendData)
    : friendInfo(friendData.friendInfo),
      playerName(friendData.playerName),
      isRararadi(friendData.isRararadi) {
    avatar = friendData.avatar;
    background = friendData.background;
    title = HubTitle(playerName);
}

PlayerPageInfo::PlayerPageInfo(const std::shared_ptr<FriendInfo>& record) {
    if (!record) return;
    *this = PlayerPageInfo(FriendData(record));
    // The assignment above replaced all fields, so the record is set after it, or it would be
    // lost.
    friendInfo = record;
}
