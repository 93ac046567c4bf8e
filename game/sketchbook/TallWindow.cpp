/*
 * Fits a scene to the window by comparing its height with its width on each frame. FittedScreen
 * scales the whole layout into its parent, while WhenTall and StandingWord change something only
 * when the window turns from one shape to the other. For these two a filled optional is both the
 * memory of the wide layout and the sign that the tall one is in use.
 */
#include "game/sketchbook/TallWindow.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/render/Graphics.h"
#include "engine/ui/Text.h"

REFLECT(FittedScreen) {}

REFLECT(WhenTall) {
    FIELD(position);
    FIELD(size);
    FIELD(turn);
    FIELD(scale);
}

REFLECT(StandingWord) {}

static bool IsWindowTall() { return Graphics::ScreenSize().y > Graphics::ScreenSize().x; }

void FittedScreen::OnFrame() {
    Vector2 needed = IsWindowTall() ? Vector2{1080, 1920} : Vector2{1920, 1080};
    Vector2 room = object.Parent()->GetComponent<Rectangle>()->Size();
    // The tighter side decides: a room of 1920 × 1200 gives min(1, 1.11) = 1 and leaves a margin
    // of 120 in height.
    float scale = std::min(room.x / needed.x, room.y / needed.y);
    if (scale > 0 && scale != transform.LocalScale().x) transform.SetLocalScale({scale, scale, 1});
}

void WhenTall::OnFrame() {
    bool tall = IsWindowTall();
    if (tall == widePosition.has_value()) return;
    auto area = GetComponent<Rectangle>();
    if (tall) {
        widePosition = area->AnchoredPosition();
        wideSize = area->RelativeSize();
        wideScale = transform.LocalScale();
        if (position) area->SetAnchoredPosition(*position);
    } else {
        if (position) area->SetAnchoredPosition(*widePosition);
        widePosition.reset();
    }
    if (size) area->SetRelativeSize(tall ? *size : wideSize);
    transform.SetLocalScale(wideScale * (tall ? scale : 1));
    transform.SetLocalRotation(Quaternion::Euler(0, 0, tall ? turn : 0));
}

void StandingWord::OnFrame() {
    bool stands = IsWindowTall() && Localization::Current().code.starts_with("zh");
    if (stands == lyingSize.has_value()) return;
    auto text = GetComponent<Text>();
    if (stands) {
        lyingSize = text->Area().Size();
        // Just wide enough for one character, so wrapping stacks them: at size 50 the area is 60
        // wide.
        text->Area().SetSize({text->size * 1.2f, lyingSize->x * 2});
    } else {
        text->Area().SetSize(*lyingSize);
        lyingSize.reset();
    }
    text->wraps = stands;
    transform.SetLocalRotation(Quaternion::Euler(0, 0, stands ? 90 : 0));
}
