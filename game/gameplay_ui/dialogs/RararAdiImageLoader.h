#pragma once

#include "engine/core/Component.h"

class Image;

// Puts the player's own hero into an image. Without one the image stays as it is.
class RararAdiImageLoader : public Component {
public:
    Ref<Image> iconImage;

    void OnStart() override;
};
