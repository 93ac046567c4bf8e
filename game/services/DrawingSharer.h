#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/foundation/DrawingTypes.h"

class DrawingData;
class Image;
class RenderTexture;
class Text;

// Lays one of the player's drawings on a card, photographs that, offers the picture for sharing, and goes.
// Its template is "Prefabs/DrawingSharer".
class DrawingSharer : public Component {
public:
    Ref<Image> DrawingImage;
    Ref<Text> Title, Subtitle;
    std::shared_ptr<RenderTexture> RT;  // that the card's camera fills
    ::DrawingType DrawingType = ::DrawingType::None;

    void ShareDrawing(::DrawingType type, std::shared_ptr<DrawingData> data);  // none: the hero

    void OnCreate() override;

private:
    void LayOut(std::shared_ptr<DrawingData> data, bool takeHeroType);
    Routine Photograph();
};
