#pragma once

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Button;
class Image;

// Colours the two tabs of the prize page, challenges and prizes, and the two-way switch that each of them
// remembers.
class VersusTabColorSwitcher : public Component {
public:
    Ref<Button> leftButton, rightButton, leftPillButton, rightPillButton;
    Ref<Image> leftButtonImage, rightButtonImage, leftPillButtonImage, rightPillButtonImage;
    Color selectedColor, selectedPillColor, unselectedColor;

    void SelectLeft() { Choose(inChallenges, true); }
    void SelectRight() { Choose(inChallenges, false); }
    void SelectLeftPill() { Choose(PillIsLeft(), true); }
    void SelectRightPill() { Choose(PillIsLeft(), false); }

    void OnStart() override;
    void OnDisable() override;

private:
    bool& PillIsLeft() { return inChallenges ? challengesLeft : prizesLeft; }
    void Choose(bool& side, bool left);

    bool inChallenges = true, challengesLeft = true, prizesLeft = true;
};
