#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"

enum class PalloColor : int;

ENUM(ColorItemType, None = -1, Sky, Grass, Dirt, Road, Water, Flower)

std::string NameOf(ColorItemType type);  // for the player

// Something in the village that takes a colour: first on trial, then for good.
class IColorItem {
public:
    virtual ~IColorItem() = default;

    virtual ColorItemType Type() const = 0;
    virtual PalloColor DefaultColor() const = 0;
    virtual void SetPreviewColor(Color color) = 0;
    virtual void ConfirmColor() = 0;
    virtual void ResetColor() = 0;  // to the confirmed one
    virtual void ResetToDefaultColor() = 0;
    virtual void CenterCamera() = 0;
};

// Dyes the cutouts on its object and below it, which are drawn in white.
class ColorItemObject : public Component, public IColorItem {
public:
    ColorItemType colorType = ColorItemType::None;
    PalloColor defaultPalloColor{};

    ColorItemType Type() const override { return colorType; }
    PalloColor DefaultColor() const override { return defaultPalloColor; }
    PalloColor ShownColor() const;
    void SetPreviewColor(Color color) override;
    void ConfirmColor() override { currentColor = previewColor; }
    void ResetColor() override { SetPreviewColor(currentColor); }
    void ResetToDefaultColor() override;
    void CenterCamera() override;

    void OnCreate() override;
    void OnStart() override;

private:
    Color currentColor, previewColor;
};
