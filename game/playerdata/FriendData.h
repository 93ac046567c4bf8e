#pragma once

#include <memory>
#include <string>

class Sprite;
struct FriendInfo;

// A friend as the world book shows it, or the hero's own hub.
class FriendData {
public:
    std::string playerName;
    std::shared_ptr<Sprite> avatar, background;
    std::shared_ptr<FriendInfo> friendInfo;
    bool isRararadi = false;

    FriendData() = default;
    explicit FriendData(const std::shared_ptr<FriendInfo>& record);
    static FriendData Rararadi();
};
