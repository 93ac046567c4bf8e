#pragma once

#include "engine/core/Event.h"
#include "game/foundation/PointerEnterSettable.h"

class AnimatedElement;
class Rectangle;

// A panel of the level's display that comes and goes as a whole. Its element does the moving.
class HideableUI : public PointerEnterSettable {
public:
    Ref<AnimatedElement> uiElement;  // else the first one here or below
    bool instantTransition = false;
    Property<bool> hasInitialized;  // from its first frame on

    virtual void Show();
    virtual void Hide();
    virtual void Toggle();
    void ShowInstant();
    void HideInstant();
    bool Hiding() const;  // it has something to show, and does not

    virtual void Refresh() {}
    virtual void Refresh(bool totalRefresh) {}

    // The end of each animation.
    Stream<Nothing> onShow() const;
    Stream<Nothing> onHide() const;

    void OnCreate() override { BindUIElement(); }
    void OnStart() override { MarkInitialized(); }

protected:
    void BindUIElement();
    void MarkInitialized() { hasInitialized = true; }

    Subscription hideDisposable, showDisposable;  // planned by a subclass; the opposite wish cancels them
};

// A drawer with a tab, whose arrow turns round when it has opened or closed.
class TabbedHideableUI : public HideableUI {
public:
    Ref<Rectangle> tabIconRT;

    void Show() override;
    void Hide() override;
    void Open() { Show(); }
    void Close() { Hide(); }
    void FlipTabIcon();

private:
    void FlipTabIconAfter(const Stream<Nothing>& animationEnd);

    Subscription flip;
};
