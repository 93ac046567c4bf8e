#pragma once

#include <string>

#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/ui/Graphic.h"

// How an element comes or goes. What it does not name stays as it is.
struct ElementMotion {
    float seconds = 0.3f, delay = 0;
    Ease ease = Ease::OutCubic;
    bool fades = true;
    Vector3 scale{1, 1, 1};  // of its own scale, at the hidden end
    Vector2 move;            // away from its place, at the hidden end
};

// A panel that the game shows and hides. Everything runs in real time, and cancelling the game's tweens
// does not touch it.
class AnimatedElement : public Component {
public:
    std::string category, elementName;  // others show and hide it by these
    ElementMotion showing, hiding;
    bool startsHidden = false;
    bool sleepsHidden = false;  // the object is inactive while it is hidden
    float hidesAfter = 0;       // by itself, so many seconds after it has been shown; 0: never

    Event<> showStarted, showFinished, hideStarted, hideFinished;  // hiding at once raises no hideFinished

    // Both work on an inactive object, too.
    void Show(bool atOnce = false);
    void Hide(bool atOnce = false);
    bool IsVisible() const;  // flips when showing or hiding is asked for
    bool IsMoving() const { return motion.Running(); }

    static void Show(std::string_view category, std::string_view name, bool atOnce = false);
    static void Hide(std::string_view category, std::string_view name, bool atOnce = false);

    // Whoever taps where something is just coming to rest means it: then it is there at once.
    static void ComeUnder(Vector2 finger);

    void OnCreate() override;
    void OnStart() override;

private:
    void Prepare();
    void Apply(const ElementMotion& way, float share);
    void Start(const ElementMotion& way, float from, bool atOnce);
    void Finish();
    void RestHidden();

    Tween motion;
    Subscription hideTimer;
    Ref<GraphicGroup> group;
    Ref<Rectangle> area;
    Vector3 ownScale{1, 1, 1};
    Vector2 ownPosition;
    float ownAlpha = 1;
    float hidden = 0;  // how far on the way out
    bool visible = true;
    bool begun = false;  // was shown or hidden before
};
