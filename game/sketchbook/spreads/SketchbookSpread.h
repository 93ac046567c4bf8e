#pragma once

#include <map>

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"
#include "game/foundation/SketchbookTypes.h"

class Image;

// One double page of the book. It is inactive until the book turns to it.
class SketchbookSpread : public Component {
public:
    SketchbookTabType tabType = SketchbookTabType::Paused;

    virtual void SetupPages() {}  // once, while the book is built
    virtual void Refresh() {}     // whenever the book opens at it
    void Select();

    virtual void OnClickSettingsTab();
    void OnClick_ExitMenu();
    void OnClick_Restart();
};

// Blank paper that fades over a page while the book turns.
class SketchbookSpreadCover : public Component {
public:
    void Fade(bool fadeIn, float time);  // in real seconds

    void OnCreate() override;

private:
    void Show(float newShare);

    std::map<Ref<Image>, float> imageAlphaDict;  // when it covers
    float share = 0;
    Tween fade;
};
