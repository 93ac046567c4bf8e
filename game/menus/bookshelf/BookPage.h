#pragma once

#include <map>
#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/foundation/Enumerations.h"

class PageInfo;
class Sprite;
struct LevelProgress;

// A page of a book on the shelf. No scene has one yet.
class BookPage : public Component {
public:
    std::shared_ptr<PageInfo> info;

    virtual void Select() = 0;  // the book turns to it
};

// The page of one level.
class StoryBookPage : public BookPage {
public:
    int level = 0;
    Value<bool> initialized;  // its stages are there
    std::map<ProgressType, std::shared_ptr<LevelProgress>> levelProgress;
};

// A page with a slot for each of the pages that follow.
class ContentsBookPage : public BookPage {};

// The contents of the world book: the hero's hub looks different from those of players.
class ContentsWorldBookPage : public ContentsBookPage {
public:
    virtual Color GetBackgroundColor(bool isRararadi) const = 0;
    virtual Color GetOutlineColor(bool isRararadi) const = 0;
    virtual std::shared_ptr<Sprite> GetAvatar(bool isRararadi) const = 0;
};
