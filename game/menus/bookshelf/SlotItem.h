#pragma once

#include <memory>

#include "game/foundation/ValidatedBehaviour.h"

class BookPage;
class ContentsBookPage;
class Image;
class LayoutSizeController;
class PageInfo;
class StoryBookPage;
class Template;
class Text;

// One entry of a book's contents. A tap turns the book to its page.
class SlotItem : public ValidatedBehaviour {
public:
    Ref<Image> background, outline, avatar;
    Ref<Text> titleText;
    Ref<Button> button;
    std::shared_ptr<PageInfo> info;

    virtual void SetInfo(Ref<BookPage> page);
    void SetInfo(std::shared_ptr<PageInfo> pageInfo);

protected:
    bool ValidateComponents(bool valid) override;
    virtual void ShowPictures();
};

// A level in the story book's contents, with what there is to find in it.
class LevelSlotItem : public SlotItem {
public:
    Ref<LayoutSizeController> layout;
    std::shared_ptr<Template> progressPrefab;

    using SlotItem::SetInfo;
    void SetInfo(Ref<BookPage> page) override;

protected:
    bool ValidateComponents(bool valid) override;
    void ShowPictures() override;

private:
    void SetupProgressIndicators(StoryBookPage& page);
};

// A hub in the world book's contents, or the invitation to add a friend.
class HubSlotItem : public SlotItem {
public:
    Ref<SceneObject> comingSoon;  // over the hero's hub
    Ref<SceneObject> invitation;  // in the avatar's place
    bool friendButton = false;

    void SetParent(Ref<ContentsBookPage> page) { parent = page; }
    void SetAsFriend();

    void OnStart() override;

protected:
    void ShowPictures() override;

private:
    Ref<ContentsBookPage> parent;
};
