#pragma once

#include <functional>

#include "engine/animation/Tween.h"
#include "engine/ui/ScrollView.h"

// A scroll view that tells when the finger has let go.
class ScrollRectControl : public ScrollView {
public:
    std::function<void()> OnEndDragAction;

    void OnEndDrag(const PointerEvent& event) override;
};

// Keeps the handle of the scroll view on its object at one length, however long the list is.
class ScrollbarFixedSize : public Component {
public:
    static constexpr int ORDER = 1;  // after the view has sized it

    float size = 0.1f;  // of the whole bar

    void OnLateFrame() override;
};

// Pages through a list, a child of its content at a time. An arrow shows where there is more to see.
class ScrollWithArrows : public Component {
public:
    CLASS_ENUM(ScrollDirection, vertical, horizontal)

    ScrollDirection scrollDirection = ScrollDirection::vertical;
    Ref<ScrollView> scrollRect;
    Ref<SceneObject> topArrowContainer, bottomArrowContainer;  // to the start, to the end
    bool ArrowHideWhenDisable = true;                          // else it only stops answering
    Value<int> currentPage{-1};

    void SetupComplete();  // after the list was filled
    void OnArrowButton(int direction);
    void SetPage(int page);
    virtual bool CheckIfScrollIsFull();  // measured once, as soon as the content has a size

    void OnCreate() override;
    void OnStart() override;

private:
    bool IsVertical() const { return scrollDirection == ScrollDirection::vertical; }
    float Length(const Rectangle& area) const { return IsVertical() ? area.Height() : area.Width(); }
    void ShowArrows();
    void EnableArrow(const Ref<SceneObject>& arrow, bool on) const;

    bool measured = false;
    int childCount = 0, currPosition = 0;
    Tween turning;
};
