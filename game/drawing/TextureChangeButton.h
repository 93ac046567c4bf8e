/*
 * Ties one button to one index in the painter's list of patterns; the painter is found at the
 * start.
 */
#pragma once

#include "engine/core/Component.h"

class Button;
class TexturePainter;

// Chooses one of the painter's patterns.
class TextureChangeButton : public Component {
public:
    int textureId = 0;

    void OnStart() override;
    void OnDestroy() override;
    void ChangeTexture(int index);

private:
    Ref<Button> button;
    Ref<TexturePainter> texturePainter;
};
