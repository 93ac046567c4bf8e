#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Sketch.h"
#include "engine/ui/Tracked.h"

// Something visible on a canvas: an image or a text.
class Graphic : public Component, public Tracker {
public:
    Tracked<Color> color{this, Color::White};
    Tracked<bool> catchesPointer{this, true};  // what lies behind it is out of reach
    bool takesRoom = true;                     // on the screen: nothing else should lie there

    Rectangle& Area() const;  // its rectangle, added when there was none

    // Comes on top of the colour: how a control shows its state.
    void SetTint(Color tint);
    Color Tint() const { return tint; }

    virtual void Draw(Sketch& sketch) = 0;  // as triangles, in its rectangle's space

    void OnCreate() override { Area(); }
    void OnEnable() override;
    void OnDisable() override;
    void FieldChanged() override { changed = true; }

private:
    friend class Canvas;
    bool changed = true;  // the sketch is no longer right
    Sketch sketch;
    Vector2 sketchedSize;
    Color tint = Color::White;
    mutable Ref<Rectangle> area;
};

// Fades, deadens or lets through everything below it.
class GraphicGroup : public Component, public Tracker {
public:
    Tracked<float> alpha{this, 1};
    Tracked<bool> interactable{this, true};
    Tracked<bool> catchesPointer{this, true};
    Tracked<bool> ignoresParents{this, false};  // groups above it no longer count
    Tracked<bool> hidden{this, false};          // nothing below shows
    bool leaving = false;                       // on its way out: nothing below reacts, though it looks alive

    void FieldChanged() override;
    void OnEnable() override { FieldChanged(); }
    void OnDisable() override { FieldChanged(); }

    // Of everything above and on the object.
    static bool IsInteractable(const SceneObject& object);
    static bool IsLeaving(const SceneObject& object);

private:
    bool letInteract = true;  // when the controls last heard of it
};
