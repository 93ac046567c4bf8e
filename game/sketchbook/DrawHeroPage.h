#pragma once

#include "engine/ui/AnimatedElement.h"
#include "game/sketchbook/SketchbookController.h"

class Button;
class DrawingData;
class DrawingManager;
class Image;
class InputField;
class RararadiDrawing;
class Text;
class ThicknessSlider;

// The first thing that a player does: draws a hero, names it, and sees it come alive.
class DrawHeroPage : public SketchbookController {
public:
    static constexpr int ORDER = -20;  // the player's data are there before the page's controls ask for them

    Ref<AnimatedElement> page, nameCard, outside;  // outside is where the hero lives
    Ref<Image> picture;                            // shows what is drawn
    Ref<SceneObject> sheet;                        // follows the picture: what the finger paints on
    Ref<SceneObject> heroPlace;
    Ref<InputField> nameField;
    Ref<Text> sign;
    Ref<SceneObject> hint, glitterMark;
    Ref<Button> back, keep, undo;
    Ref<ThicknessSlider> thickness;

    void DrawNewHero() { NewSketchbookDrawing(SketchbookDrawingType::Rararadi); }
    void ChangeHero();
    void StartOver();
    void GoBack();
    void Undo();
    void ToggleGlitter() { EnableGlitterDrawing(!GlitterDrawingEnabled); }
    void SetThickness(float value);
    void AskName();
    void GoOnDrawing();
    void Keep();
    void Cheer();

    bool IsVisible() const override { return page->IsVisible(); }
    bool IsAllowedToDraw() const override { return page->IsVisible() && !nameCard->IsVisible(); }
    Ref<Rectangle> DrawCanvasRT() const override;
    void NewSketchbookDrawing(SketchbookDrawingType type) override;
    void EnableGlitterDrawing(bool enabled) override;

    void OnStart() override;
    void OnFrame() override;

private:
    void OpenPage(std::shared_ptr<DrawingData> stored);
    void ShowHero(std::shared_ptr<DrawingData> stored);
    void LetPaint();
    void FitScreen();

    std::shared_ptr<DrawingData> heroData;
    Ref<RararadiDrawing> hero;
};
