#pragma once

#include <memory>

#include "engine/core/SceneObject.h"

class Template;
struct Pool;

// Lets a thing that stands in a pool of the terrain change all of it. Each change takes some seconds; none,
// when the stage only remembers it.
class PoolMagic : public Component {
public:
    std::shared_ptr<Template> effect;  // particles that are strewn over the pool while it changes

    void Freeze(float seconds);   // water turns into ice to walk on
    void Cleanse(float seconds);  // blight fades into grass, and is gone with its stain
    void Sprinkle(const std::shared_ptr<Template>& particles, float seconds);

private:
    const Pool* FindPool() const;
};
