#pragma once

#include <map>
#include <string>

#include "game/menus/bookshelf/BookshelfBook.h"

struct FriendInfo;

// The book of the hubs: the player's, the hero's and one for each friend. Only its contents are ever seen.
class BookshelfWorldBook : public BookshelfBook {
public:
    std::shared_ptr<Template> worldPrefab;

    void SetupMainTitle() override;
    void UpdateFriends(const std::vector<std::shared_ptr<FriendInfo>>& friends);

protected:
    bool ValidateComponents(bool valid) override;
    void Init() override;
    int LeafCount() const override { return int(contentPages.size()); }
    void OnContentsPageAdded(ContentsBookPage& contents, Ref<BookPage> lastListed) override;

private:
    std::map<std::string, Ref<BookPage>> friendPages;  // by account
};
