#pragma once

#include "engine/render/Texture.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Look.h"

ENUM(FillFrom, Left, Right, Bottom, Top)

// A picture, or a plain area without one. A sprite with a border keeps its corners and stretches between.
class Image : public Graphic {
public:
    Tracked<std::shared_ptr<Sprite>> sprite{this};
    Tracked<Look::Shape> look{this, Look::Shape::Plain};    // when there is no sprite
    Tracked<std::shared_ptr<Sprite>> overrideSprite{this};  // shown in its place, while there is one
    Tracked<std::shared_ptr<Material>> material{this};      // none: the usual one
    Tracked<float> fill{this, 1};                           // the share that shows, 0 to 1
    Tracked<FillFrom> fillFrom{this, FillFrom::Left};
    Tracked<bool> keepsAspect{this, false};
    Tracked<bool> covers{this, false};  // keeps its aspect by losing what sticks out of the rectangle

    std::shared_ptr<Sprite> Shown() const;
    void SetSpriteSize();  // its rectangle becomes as large as the sprite

    void Draw(Sketch& sketch) override;
};
