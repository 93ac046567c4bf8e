#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/data/Resource.h"

class Sprite;

// How a drawing of "Props/" behaves in a level, from "Props/Traits.json".
struct PropTraits {
    float sway = 0;       // in the wind, in hundredths of its height
    bool lies = false;    // flat on the ground
    bool floats = false;  // casts no shadow and hides nothing
    std::string glow;     // the colour with which it lights the ground,
    float reach = 0;      // and how far
    Vector2 blocks;       // the width and depth of its foot; only where a map places it
    std::string sheds;    // the template of what falls from it when it is shaken
    std::string says;     // the term of what whoever taps it or draws on it hears
};

// Where a theme strews a prop.
struct ScatterRule {
    std::string prop;
    std::string on;       // cells
    float margin = 0.5f;  // from their edge
    float every = 8;      // one try in so many units
    std::string near;     // cells whose edge it keeps to,
    float within = 3;     // this closely
    float clumps = 0;     // 0: all over; 0.8: in rare beds
    float size = 1;
    float lift = 0;
    bool inSky = false;  // on no cells, but above the far edge, where only a tall window looks
};

// The colours and the decoration of a place: "NAME.json" lists its rules, and "NAME.css" changes the colours
// of "Themes/Base.css".
class Theme : public Resource {
public:
    std::vector<ScatterRule> scatter;
    std::map<std::string, Color> palette;
    std::map<std::string, PropTraits> traits;

    Color Paint(const std::string& name) const;
    const PropTraits& TraitsOf(const std::string& prop) const;
    std::shared_ptr<Sprite> FindDrawing(const std::string& prop) const;  // loads it only the first time
    std::shared_ptr<Sprite> Drawing(const std::string& prop) const;      // raises an Error for none

private:
    mutable std::map<std::string, std::shared_ptr<Sprite>> drawings;
};
