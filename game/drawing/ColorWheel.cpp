/*
 * Turns a touch on a picture into the colour of the pixel beneath it. A press or a drag goes
 * through PickColor, which also moves the indicator, and then SetColor, which tells the drawing
 * manager and the strip of colours if they exist. The indicator's own colour is the memory of the
 * last pick, which OnEnable compares with the brush.
 */
#include "game/drawing/ColorWheel.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Image.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/DrawingManager.h"

REFLECT(ColorWheel) {
    FIELD(ColorWheelWindow);
    FIELD(indicator);
    OPERATION(CloseColorWheelWindow);
}

// The brush may have got another colour elsewhere.
void ColorWheel::OnEnable() {
    auto manager = DrawingManager::instance;
    if (indicator) indicator->object.SetActive(manager && manager->selectedColor == indicator->color);
}

Color ColorWheel::PickColor(const PointerEvent& event) {
    auto wheel = GetComponent<Image>();
    auto sprite = wheel ? wheel->sprite.Get() : nullptr;
    auto point = wheel ? wheel->Area().FromScreen(event.position) : std::nullopt;
    if (!sprite || !point) return Color::Clear;

    const Texture& picture = *sprite->texture;
    Rect area = wheel->Area().Area();
    // In an area that starts at -100 and is 200 wide, x = 0 gives pixel 256 of 512; the right edge
    // gives 512, which the clamp brings back to 511.
    int x =
        std::clamp(int((point->x - area.x) / area.width * float(picture.Width())), 0, picture.Width() - 1);
    int y =
        std::clamp(int((point->y - area.y) / area.height * float(picture.Height())), 0, picture.Height() - 1);
    Color color = picture.GetPixel(x, y);
    if (indicator) {
        indicator->transform.SetPosition(transform.PointToWorld(*point));
        indicator->color = color;
        indicator->object.SetActive(true);
    }
    return color;
}

void ColorWheel::SetColor(Color color) {
    if (auto manager = DrawingManager::instance) manager->SetColor(color);
    if (auto picker = ColorPicker::instance) picker->ShowMix(color);
}

void ColorWheel::CloseColorWheelWindow() {
    if (ColorWheelWindow) ColorWheelWindow->SetActive(false);
}
