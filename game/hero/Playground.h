#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/DrawingTypes.h"

class DrawingData;
class Texture;

// Lets a scene be played straight away, without the title screen and an empty sketchbook: it loads the
// player and lends the drawings of which the player has none.
class Playground : public Component {
public:
    static constexpr int ORDER = -5000;  // before the hero is made

    struct Loan {
        DrawingType type = DrawingType::Rararadi;
        std::string name;
        std::shared_ptr<Texture> picture;
    };
    std::vector<Loan> drawings;

    static std::shared_ptr<DrawingData> Lend(const Loan& loan);  // kept and selected

    void OnCreate() override;
};
