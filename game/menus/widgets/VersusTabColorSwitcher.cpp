/*
 * Colours a pair of tabs and a pair of pills so that the chosen one of each stands out. Clicks
 * lead to the Select methods; Choose records a choice and repaints both pairs from the stored
 * state. Any of the buttons and images may be absent.
 */
#include "game/menus/widgets/VersusTabColorSwitcher.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

REFLECT(VersusTabColorSwitcher) {
    FIELD(leftButton);
    FIELD(rightButton);
    FIELD(leftPillButton);
    FIELD(rightPillButton);
    FIELD(leftButtonImage);
    FIELD(rightButtonImage);
    FIELD(leftPillButtonImage);
    FIELD(rightPillButtonImage);
    FIELD(selectedColor);
    FIELD(selectedPillColor);
    FIELD(unselectedColor);
}

void VersusTabColorSwitcher::OnStart() {
    if (leftButton) leftButton->clicked.Subscribe(this, [this] { SelectLeft(); });
    if (rightButton) rightButton->clicked.Subscribe(this, [this] { SelectRight(); });
    if (leftPillButton) leftPillButton->clicked.Subscribe(this, [this] { SelectLeftPill(); });
    if (rightPillButton) rightPillButton->clicked.Subscribe(this, [this] { SelectRightPill(); });
}

void VersusTabColorSwitcher::OnDisable() {
    // Set before SelectLeft, so that whatever it paints already goes by this value.
    challengesLeft = true;
    SelectLeft();
}

void VersusTabColorSwitcher::Choose(bool& side, bool left) {
    // Written before the painting, which reads the state that side may refer to.
    side = left;
    auto paint = [this](const Ref<Image>& image, bool chosen, Color color) {
        if (image) image->color = chosen ? color : unselectedColor;
    };
    // Each pair is painted from one condition and its opposite, so exactly one of the two counts
    // as chosen.
    paint(leftButtonImage, inChallenges, selectedColor);
    paint(rightButtonImage, !inChallenges, selectedColor);
    paint(leftPillButtonImage, PillIsLeft(), selectedPillColor);
    paint(rightPillButtonImage, !PillIsLeft(), selectedPillColor);
}
