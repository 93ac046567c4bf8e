/*
 * Fills the entries of a book's contents from the pages they lead to, with title, pictures and a
 * tap that selects the page. SetInfo for a page wires the button and passes the page's info to the
 * other SetInfo, which ends in the virtual ShowPictures, where level and hub entries differ. Level
 * entries also get progress counters once their page is ready, and a hub entry can turn into the
 * invitation to add a friend.
 */
#include "game/menus/bookshelf/SlotItem.h"

#include "engine/core/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/ChannelLogger.h"
#include "game/menus/account/FriendMenuPanel.h"
#include "game/menus/bookshelf/ContentsBookPage.h"
#include "game/menus/bookshelf/ProgressIndicator.h"
#include "game/menus/bookshelf/StoryBookPage.h"
#include "game/menus/widgets/LayoutSizeController.h"
#include "game/playerdata/LevelProgress.h"
#include "game/playerdata/PageInfo.h"

REFLECT(SlotItem) {
    FIELD(background);
    FIELD(outline);
    FIELD(avatar);
    FIELD(titleText);
    FIELD(button);
}

REFLECT(LevelSlotItem) {
    BASE(SlotItem);
    FIELD(layout);
    FIELD(progressPrefab);
}

REFLECT(HubSlotItem) {
    BASE(SlotItem);
    FIELD(comingSoon);
    FIELD(invitation);
    FIELD(friendButton);
}

bool SlotItem::ValidateComponents(bool valid) {
    valid &= IsSet(background, "background");
    valid &= IsSet(outline, "outline");
    valid &= IsSet(avatar, "avatar");
    valid &= IsSet(titleText, "titleText");
    valid &= IsSet(button, "button");
    return valid;
}

void SlotItem::SetInfo(Ref<BookPage> page) {
    if (!page) return;
    object.name = page->object.name + object.name;
    // An entry set up a second time would otherwise still select its earlier page as well.
    button->clicked.RemoveListeners();
    button->clicked.AddListener(page, [page](auto&) { page->Select(); });
    SetInfo(page->info);
}

void SlotItem::SetInfo(std::shared_ptr<PageInfo> pageInfo) {
    if (!pageInfo) return;
    info = std::move(pageInfo);
    object.name = info->Title();
    titleText->text = info->Title();
    ShowPictures();
}

void SlotItem::ShowPictures() {
    background->sprite = info->background;
    avatar->sprite = info->avatar;
}

bool LevelSlotItem::ValidateComponents(bool valid) {
    valid &= IsSet(layout, "progress");
    valid &= IsSet(progressPrefab, "progressPrefab");
    return SlotItem::ValidateComponents(valid);
}

void LevelSlotItem::SetInfo(Ref<BookPage> page) {
    if (layout) {
        layout->columns = 2;
        // None gets no counter, so it needs no cell: with seven values, None among them, 7 / 2 = 3
        // rows of two hold the other six.
        layout->rows = int(EnumValues<ProgressType>().size()) / 2;
    }
    // A null page passes through here too: the base returns at once, the cast below gives null and
    // the error is logged with an empty name.
    SlotItem::SetInfo(page);
    Ref<StoryBookPage> story = dynamic_cast<StoryBookPage*>(page.Get());
    if (!story)
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "Tried to set up LevelSlotInfo with non-storybook page: {0}",
                                         page ? page->object.name : "");
    // StoryBookPage::SetInfo raises this flag at its end, and does not get that far for a page
    // without stages.
    story->initialized.OnceTrue(this, [this, story] { SetupProgressIndicators(*story); });
}

void LevelSlotItem::ShowPictures() {
    // A level without a background of its own keeps the sprite already there, which the base would
    // overwrite.
    if (info->background) background->sprite = info->background;
    avatar->sprite = info->avatar;
}

void LevelSlotItem::SetupProgressIndicators(StoryBookPage& page) {
    if (!layout || !progressPrefab) return;
    for (auto& [type, goal] : page.levelProgress) {
        if (!goal) continue;
        // Set before Create, which looks up the player's count with this very goal. The goal is
        // shared with the page, so the page sees the level too.
        goal->level = page.level;
        ProgressIndicator::Create(*progressPrefab, layout->object, goal);
    }
}

void HubSlotItem::OnStart() {
    if (friendButton) SetAsFriend();
}

void HubSlotItem::SetAsFriend() {
    friendButton = true;
    info = nullptr;  // or it would go with the friend whose page it was made from
    object.name = "Add a friend";
    avatar->object.SetActive(false);
    if (invitation) invitation->SetActive(true);
    titleText->term = "BookshelfMenu/AddFriend";
    auto opener = GetComponent<FriendMenuButton>();
    if (!opener) return;
    button->clicked.RemoveListeners();
    button->clicked.AddListener(opener, [opener](auto&) { opener->OnClick(); });
}

void HubSlotItem::ShowPictures() {
    auto* hub = dynamic_cast<PlayerPageInfo*>(info.get());
    auto* contents = dynamic_cast<ContentsWorldBookPage*>(parent.Get());
    // Hub colours need both a player's info and a world contents page as parent. SetInfo ends
    // here, so SetParent has to come before it.
    if (!hub || !contents) return SlotItem::ShowPictures();
    background->color = contents->GetBackgroundColor(hub->isRararadi);
    outline->color = contents->GetOutlineColor(hub->isRararadi);
    avatar->sprite = contents->GetAvatar(hub->isRararadi);
    if (comingSoon) comingSoon->SetActive(hub->isRararadi);
}
