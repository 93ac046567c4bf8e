#pragma once

#include "engine/core/Maths.h"
#include "game/menus/bookshelf/BookPage.h"

class GridLayout;
class SlotItem;
class Sprite;

// A page with a slot for each of the pages that follow.
class ContentsBookPage : public BookPage {
public:
    enum class AddPageStatus { Added, NeedEmptyPage, NotAdded, Error };  // the second: added, and now full

    std::shared_ptr<Template> contentsSlotPrefab;
    Ref<GridLayout> grid;
    int rows = 2, columns = 2;  // an even number of columns: none lies in the fold

    void SetBookshelf(Ref<BookshelfUIControl> menu) override;
    virtual int HowManySlotsOpen() const;
    virtual AddPageStatus AddPage(Ref<BookPage> page);
    void RemoveSlotItem(const std::shared_ptr<PageInfo>& pageInfo);

    void OnFrame() override;

protected:
    bool ValidateComponents(bool valid) override;
    Ref<SlotItem> AddSlotItem(Ref<BookPage> page);

private:
    void SetPadding();
};

class ContentsStoryBookPage : public ContentsBookPage {
protected:
    void SetupBottomTitle() override;
};

// The contents of the world book: the hero's hub looks different from those of players.
class ContentsWorldBookPage : public ContentsBookPage {
public:
    std::shared_ptr<Sprite> rararadiAvatar, playerAvatar;
    Color rararadiBackgroundColor, rararadiBorderColor, playerBackgroundColor, playerBorderColor;

    int HowManySlotsOpen() const override;  // the invitation to add a friend gives way to a hub
    AddPageStatus AddPage(Ref<BookPage> page) override;
    void AddFriend(Ref<BookPage> page);

    Color GetBackgroundColor(bool isRararadi) const;
    Color GetOutlineColor(bool isRararadi) const;
    std::shared_ptr<Sprite> GetAvatar(bool isRararadi) const;

protected:
    void SetupBottomTitle() override;

private:
    std::vector<Ref<SlotItem>> Invitations() const;
};
