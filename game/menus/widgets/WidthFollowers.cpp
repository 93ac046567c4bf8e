/*
 * Watches the screen's width and hands the reference rectangle's width to a virtual Follow, which
 * either resizes the object's own rectangle or pads its row.
 */
#include "game/menus/widgets/WidthFollowers.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Graphics.h"
#include "engine/ui/LayoutGroup.h"

REFLECT(RectDynamicWidth) { FIELD(referenceRectTransform); }
REFLECT(CenterChallengesPrizesVersus) { BASE(RectDynamicWidth); }

void RectDynamicWidth::OnStart() {
    Watch([] { return Graphics::ScreenSize().x; }).Subscribe(this, [this] {
        if (referenceRectTransform) Follow(referenceRectTransform->Width());
    });
}

void RectDynamicWidth::Follow(float width) {
    auto area = object.GetOrAddComponent<Rectangle>();
    area->SetRelativeSize({width, area->RelativeSize().y});
}

void CenterChallengesPrizesVersus::Follow(float width) {
    auto row = GetComponent<HorizontalLayout>();
    if (!row) return;
    // Rounds down to whole units: a width of 101 gives 50 at each end.
    row->left = std::floor(width / 2);
    row->right = std::floor(width / 2);
}
