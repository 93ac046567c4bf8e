/*
 * Sets up a canvas on which a test places graphics by pixel and then works them with a finger,
 * keys or text. Each input is fed to Input and followed by at least one frame, so its effect can
 * be checked right after the call. The loop comes from World, a base class, and therefore exists
 * before the canvas is made.
 */
#pragma once

#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Image.h"
#include "tests/support/World.h"

// A canvas as large as the screen, 1280 by 720, with units of a pixel, and a finger on it.
class Screen : public World {
public:
    Ref<Canvas> canvas = MakeCanvas();

    static Ref<Canvas> MakeCanvas() {
        auto canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
        canvas->referenceSize = Graphics::ScreenSize();
        return canvas;
    }
    // With its lower left corner there.
    static Rectangle& Put(Ref<SceneObject> object, Rect place) {
        Rectangle& area = *object->GetOrAddComponent<Rectangle>();
        // With both anchors in the lower left corner, the offsets are plain distances from there
        // and the size does not depend on the parent's.
        area.SetAnchors({0, 0}, {0, 0});
        area.SetOffsets(place.Min(), place.Max());
        return area;
    }
    template <class T>
    Ref<T> Make(const char* name, Rect place, Ref<SceneObject> parent = {}) {
        // Without a parent the object goes directly under the canvas.
        auto made = SceneObject::Create(name, parent ? parent : &canvas->object)->AddComponent<T>();
        Put(&made->object, place);
        return made;
    }

    void Press(Vector2 at, int finger = Input::MOUSE_FINGER) {
        Touch(Input::Happening::TouchDown, at, finger);
    }
    void Move(Vector2 to, int finger = Input::MOUSE_FINGER) {
        Touch(Input::Happening::TouchMove, to, finger);
    }
    void Release(Vector2 at, int finger = Input::MOUSE_FINGER) {
        Touch(Input::Happening::TouchUp, at, finger);
    }
    // Press and release each get a frame of their own.
    void Click(Vector2 at) { Press(at), Release(at); }
    void Key(const char* name) {
        Input::Feed({Input::Happening::KeyDown, 0, {}, name});
        // Unlike a click, the key goes down and up before any frame passes.
        Input::Feed({Input::Happening::KeyUp, 0, {}, name});
        Step(2);
    }
    void Write(const char* text) {
        Input::Feed({Input::Happening::Text, 0, {}, text});
        Step();
    }

private:
    void Touch(Input::Happening::Kind kind, Vector2 at, int finger) {
        Input::Feed({kind, finger, at});
        Step();
    }
};
