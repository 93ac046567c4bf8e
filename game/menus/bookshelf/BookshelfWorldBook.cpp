/*
 * Fills a book with hub pages and keeps them in step with the friend list. Init adds the player's
 * own hub and Rararadi's, which stay, and then subscribes to playerFriends. A list that arrives
 * goes to UpdateFriends, which compares it with friendPages by account, removes the pages of those
 * who are gone and adds the new ones.
 */
#include "game/menus/bookshelf/BookshelfWorldBook.h"

#include <set>

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/services/HostedRecords.h"
#include "game/menus/bookshelf/BookshelfUIControl.h"
#include "game/playerdata/FriendData.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PageInfo.h"
#include "game/playerdata/PlayerData.h"

REFLECT(BookshelfWorldBook) {
    BASE(BookshelfBook);
    FIELD(worldPrefab);
}

bool BookshelfWorldBook::ValidateComponents(bool valid) {
    // IsSet stands to the left of && so that it runs even when valid is already false.
    return BookshelfBook::ValidateComponents(IsSet(worldPrefab, "worldPrefab") && valid);
}

void BookshelfWorldBook::Init() {
    auto& player = PlayerData::Instance();
    auto ownHub = std::make_shared<PlayerPageInfo>(player.HubInfo());
    ownHub->title = Localization::Get("LevelDetails/Title_PlayerHub");
    AddPage(*worldPrefab, ownHub);
    AddPage(*worldPrefab, std::make_shared<PlayerPageInfo>(FriendData::Rararadi()));
    // Requested only if no list is held yet; the subscription below takes it up once it is there.
    if (!player.playerFriends.Get()) player.GetDataLoader().GetFriends();
    player.playerFriends.Subscribe(this, [this](auto& friends) {
        if (friends) UpdateFriends(*friends);
    });
}

void BookshelfWorldBook::SetupMainTitle() {
    bookshelfUI->mainTitle = Localization::Get("BookshelfMenu/BottomTitle_WorldBook_Contents");
    bookshelfUI->mainTitleType = SketchbookBookType::WorldBook;
}

void BookshelfWorldBook::UpdateFriends(const std::vector<std::shared_ptr<FriendInfo>>& friends) {
    std::set<std::string> accounts;
    for (auto& record : friends)
        if (record) accounts.insert(record->FriendPlayFabId);
    // Walks over a copy of the map, because erasing from the map being walked would invalidate the
    // loop's iterator. The copied page also stays usable after its entry is erased.
    for (auto [account, page] : std::map(friendPages)) {
        if (accounts.contains(account)) continue;
        friendPages.erase(account);
        if (!page) continue;
        // The book must let go of the page while it still exists, so this comes before Destroy.
        RemovePage(page);
        page->object.Destroy();
    }
    // An account listed twice gets one page, since the first record already fills the map. AddPage
    // may give none, and the entry stays even so, which is why the loop above tests page.
    for (auto& record : friends)
        if (record && !friendPages.contains(record->FriendPlayFabId))
            friendPages[record->FriendPlayFabId] =
                AddPage(*worldPrefab, std::make_shared<PlayerPageInfo>(record));
}

void BookshelfWorldBook::OnContentsPageAdded(ContentsBookPage& contents, Ref<BookPage> lastListed) {
    if (auto* hubs = dynamic_cast<ContentsWorldBookPage*>(&contents)) hubs->AddFriend(lastListed);
}
