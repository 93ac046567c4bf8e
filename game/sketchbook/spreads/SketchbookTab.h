#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/foundation/DrawingTypes.h"
#include "game/foundation/SketchbookTypes.h"

class Button;
class Image;
class Sprite;
class Text;

// A slip of paper at the book's edge.
class SketchbookTabBase : public Component {
public:
    Ref<Text> text;
    Ref<Button> button;
    Ref<Image> bgImage, bgInsertImage;
    Ref<Image> image;  // the icon
    Color imageDefaultColor = Color::White;
    Color activeTabDefaultColor = Color::White, inactiveTabDefaultColor = Color::White;
    float inactiveColorAlpha = 0.75f;
    std::vector<std::shared_ptr<Sprite>> insertSprites, backgroundSprites;  // one of each for every look
    int bgIndex = 0;                                                        // its look
    int index = 0;                                                          // among its siblings
    bool isTabActive = false;

    virtual void TabPressed() {}
    virtual void Refresh();
    virtual void SetActive(bool active);
    virtual Color GetBackgroundColor() const { return Color::White; }
    void SetLookBasedOnTab(Ref<SketchbookTabBase> tab);  // none: any look
    void SetTabColours();
    void SetImageIndex(int imageIndex);
    int RandomizeSprite() const;
    void SetSprite(std::shared_ptr<Sprite> sprite);
    std::shared_ptr<Sprite> GetSprite() const;
    void FlipHorizontal();
    void FlipReset();
};

// Turns the book to a spread.
class SketchbookTab : public SketchbookTabBase {
public:
    SketchbookTabType type = SketchbookTabType::Paused;
    Ref<SceneObject> glowBackground;  // while its spread is open

    virtual void SetType(SketchbookTabType newType, int newIndex, Ref<SketchbookTabBase> looksLike);
    void TabPressed() override;
    void SetActive(bool active) override;
    Color GetBackgroundColor() const override;
};

// Keeps a tab's place in a column while the tab lies in another.
class SketchbookTabPlaceholder : public SketchbookTab {
public:
    void SetType(SketchbookTabType newType, int newIndex, Ref<SketchbookTabBase> looksLike) override;
    void Refresh() override;
};

// The tab of a group of drawings.
class SketchbookTabBlueprint : public SketchbookTabBase {
public:
    BlueprintType type = BlueprintType::None;

    void SetType(BlueprintType newType, int newIndex);
};

// One column of tabs.
class SketchbookSectionTabs : public Component {};

// Chooses which kind of drawing the spread of sketches shows.
class SketchTabs : public Component {
public:
    BlueprintType type = BlueprintType::None;
    SketchbookDrawingType sketchDrawingType = SketchbookDrawingType::None;
    Ref<SceneObject> bgSelect, bgDeselect, messageAlert;
    Ref<Text> text;

    void SetSelected(bool isSelected);

    void OnCreate() override;
};
