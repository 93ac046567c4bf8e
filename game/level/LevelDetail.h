#pragma once

#include <memory>
#include <string>

class Sprite;

// A level as the story book presents it.
class LevelDetail {
public:
    std::string name, title;
    int number = 0;
    std::shared_ptr<Sprite> avatar, avatar_gray;
};
