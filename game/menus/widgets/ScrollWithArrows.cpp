/*
 * Pages through a scroll view with two arrows, and adds a view that reports the end of a drag and
 * a handle of fixed length. SetupComplete measures the list and counts its pages, so it must run
 * once the list is filled; SetPage does nothing before that. Arrows are refreshed when the view
 * reports a change and after a sideways turn.
 */
#include "game/menus/widgets/ScrollWithArrows.h"

#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/ui/Button.h"

REFLECT(ScrollRectControl) { BASE(ScrollView); }
REFLECT(ScrollbarFixedSize) { FIELD(size); }

REFLECT(ScrollWithArrows) {
    FIELD(scrollDirection);
    FIELD(scrollRect);
    FIELD(topArrowContainer);
    FIELD(bottomArrowContainer);
    FIELD(ArrowHideWhenDisable);
    OPERATION(OnArrowButton);
    OPERATION(SetPage);
}

void ScrollRectControl::OnEndDrag(const PointerEvent& event) {
    ScrollView::OnEndDrag(event);
    if (OnEndDragAction) OnEndDragAction();
}

void ScrollbarFixedSize::OnLateFrame() {
    auto view = GetComponent<ScrollView>();
    if (!view || !view->handle) return;
    // With a size of 0.1 the start runs from 0 to 0.9, so the handle stays within the bar.
    float start = view->Position().y * (1 - size);
    view->handle->SetAnchors({0, start}, {1, start + size});
}

void ScrollWithArrows::OnCreate() {
    EnableArrow(topArrowContainer, false);
    EnableArrow(bottomArrowContainer, false);
}

void ScrollWithArrows::OnStart() {
    if (!scrollRect) return;
    scrollRect->changed.Subscribe(this, [this] { ShowArrows(); });
    // Put off to the end of the frame, so that the list can be filled and laid out first.
    EveryFrameEnd().Once(this, [this] { SetupComplete(); });
}

void ScrollWithArrows::SetupComplete() {
    if (!scrollRect) return;
    // A list that fits switches the view off, and ShowArrows then leaves both arrows as OnCreate
    // set them.
    scrollRect->SetEnabled(CheckIfScrollIsFull());
    auto pages = scrollRect->Content().object.Children();
    childCount = int(std::ranges::count_if(pages, [](auto& page) { return page->IsActiveSelf(); }));
    ShowArrows();
    currentPage = currPosition;
}

bool ScrollWithArrows::CheckIfScrollIsFull() {
    if (!scrollRect || !scrollRect->content || !scrollRect->viewport) return false;
    // Once measured, the answer is read back from the view's own switch.
    if (measured) return scrollRect->IsEnabled();
    float length = Length(*scrollRect->content);
    measured = length != 0;
    // A length of 0 means not laid out yet: the view stays on and the next call measures again.
    return !measured || length > Length(*scrollRect->viewport);
}

// An upright list shows two pages at a time.
void ScrollWithArrows::OnArrowButton(int direction) {
    int lastPage = childCount - (IsVertical() ? 2 : 1);
    // Five upright children give 3 as the last page. A single one gives -1, which the outer max
    // turns into 0.
    SetPage(std::max(0, std::min(currPosition + direction, lastPage)));
}

void ScrollWithArrows::SetPage(int page) {
    if (page < 0 || childCount == 0) return;
    currPosition = page;
    currentPage = page;
    Ref<Rectangle> content = scrollRect->content;
    // A content 800 long with 4 children puts page 2 at 400. It moves up for an upright list and
    // left for a sideways one.
    float offset = Length(*content) / float(childCount) * float(page);
    turning.Cancel();
    if (IsVertical()) {
        auto place = [content](Vector2 position) { content->SetAnchoredPosition(position); };
        turning =
            Tween::Value(content, content->AnchoredPosition(), Vector2{0, offset}, 0.3f, place).OfInterface();
    } else {
        content->SetAnchoredPosition({-offset, 0});
        ShowArrows();
    }
}

void ScrollWithArrows::ShowArrows() {
    if (!scrollRect->IsEnabled()) return;
    float height = scrollRect->Position().y;
    // Upright, position 1 is the start of the list and 0 its end; sideways, the page number
    // decides.
    EnableArrow(topArrowContainer, IsVertical() ? height < 1 : currPosition > 0 && childCount > 0);
    EnableArrow(bottomArrowContainer, IsVertical() ? height > 0 : currPosition < childCount - 1);
}

void ScrollWithArrows::EnableArrow(const Ref<SceneObject>& arrow, bool on) const {
    if (!arrow) return;
    if (ArrowHideWhenDisable) return arrow->SetActive(on);
    if (auto button = arrow->GetComponent<Button>()) button->SetEnabled(on);
}
