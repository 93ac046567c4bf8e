/*
 * Gathers the colours that the player owns, sorts them and paints them side by side into a new
 * texture, which becomes the sprite of the Image on the same object. This happens anew each time
 * the component is enabled.
 */
#include "game/drawing/PaintBox.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/render/Texture.h"
#include "engine/ui/Image.h"
#include "game/foundation/Collections.h"
#include "game/foundation/PalloColors.h"
#include "game/level/collectibles/CollectColorBuddy.h"

REFLECT(PaintBox) {}

// Along the rainbow, and the greys after it.
static float PlaceInPaintBox(Color paint) {
    Hsv hsv = ToHsv(paint);
    // A paint of saturation 0.2 and value 0.5 is sorted at 1.5, so dark greys come before light
    // ones.
    return hsv.saturation < 0.3f ? 1 + hsv.value : hsv.hue;
}

static std::vector<Color> OwnedPaints() {
    std::vector<PalloColor> owned;
    for (auto& palette : PalloColors::palettes)
        for (PalloColor color : palette.colors)
            if (CollectColorBuddy::DoesPlayerHave(color)) owned.push_back(color);
    std::vector<Color> paints;
    // Palettes may share a colour, which still gets a single stripe.
    for (PalloColor color : Quenlo::RemoveDuplicates(owned))
        paints.push_back(PalloColors::GetColorFromEnum(color));
    std::ranges::sort(paints, {}, PlaceInPaintBox);
    return paints;
}

void PaintBox::OnEnable() {
    constexpr int WIDTH = 512, HEIGHT = 64;
    constexpr float THINNEST = 0.75f, DARKEST = 0.6f;  // never white, which erases
    auto paints = OwnedPaints();
    if (paints.empty()) return;
    auto picture = std::make_shared<Texture>(WIDTH, HEIGHT);
    for (int y = 0; y < HEIGHT; y++) {
        // Runs from -1 at y = 0 to 1 at y = 63: black's share is 0.6 at one end, white's 0.75 at
        // the other.
        float light = 2 * float(y) / (HEIGHT - 1) - 1;
        Color towards = light > 0 ? Color::White : Color::Black;
        float share = light > 0 ? light * THINNEST : -light * DARKEST;
        // With 3 paints, x = 170 still picks 510 / 512 = 0 and x = 171 picks 513 / 512 = 1.
        for (int x = 0; x < WIDTH; x++)
            picture->SetPixel(x, y, Lerp(paints[x * paints.size() / WIDTH], towards, share));
    }
    GetComponent<Image>()->sprite = Sprite::Create(picture);
}
