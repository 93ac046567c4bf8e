#pragma once

#include <optional>

#include "engine/audio/Audio.h"
#include "engine/core/Component.h"

class TexturePainter;

// The pencil's scratch, or the eraser's rub, for as long as the painter on its object moves over the paper.
class PainterSound : public Component {
public:
    void OnCreate() override;
    void OnLateFrame() override;
    void OnDisable() override { FallSilent(); }

private:
    void FallSilent();

    Ref<TexturePainter> painter;
    EventInstance scratch;
    std::optional<Vector2> lastPlace;
    float stillSeconds = 0;
};
