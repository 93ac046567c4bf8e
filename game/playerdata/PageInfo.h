#pragma once

#include <memory>
#include <string>

class FriendData;
class LevelDetail;
class Sprite;
struct FriendInfo;

// What one page of a book on the shelf shows.
class PageInfo {
public:
    std::string title;
    std::shared_ptr<Sprite> avatar, background;

    virtual ~PageInfo() = default;
    virtual std::string Title() const { return title; }
    virtual std::string GetName() const { return ""; }
};

// A level, in the story book.
class LevelPageInfo : public PageInfo {
public:
    std::shared_ptr<LevelDetail> level;

    LevelPageInfo() = default;
    explicit LevelPageInfo(std::shared_ptr<LevelDetail> level);
    std::string GetName() const override;
};

// The hub of the player, of a friend or of the hero, in the world book.
class PlayerPageInfo : public PageInfo {
public:
    std::shared_ptr<FriendInfo> friendInfo;
    std::string playerName;
    bool isRararadi = false;

    PlayerPageInfo() = default;
    explicit PlayerPageInfo(const FriendData& friendData);
    explicit PlayerPageInfo(const std::shared_ptr<FriendInfo>& record);
    std::string GetName() const override { return playerName; }
};
