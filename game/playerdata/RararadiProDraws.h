#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Resource.h"

class Sprite;
class Texture;

// A hero that the game brings along, with the picture that it can always go back to.
struct RararadiProDraw {
    std::string name;
    std::shared_ptr<Sprite> guideImage;  // to trace
    std::shared_ptr<Texture> image;
    std::string itemInstanceId;  // under which the player owns it
};

// The ready-made heroes, from the resource "RararadiProDraws".
class RararadiProDraws : public Resource {
public:
    std::vector<RararadiProDraw> newDraws;

    const RararadiProDraw* GetRararadiByIInstanceId(std::string_view instanceId) const;
};
