#pragma once

#include <vector>

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"
#include "engine/ui/Pointer.h"

class BookPage;
class BookshelfBook;
class BookshelfUIControl;
class HideableButton;
class Rectangle;

// The books side by side, of which one is seen. A swipe turns its pages, and moves on where they end.
class BookCarousel : public Component, public PointerDrag {
public:
    Ref<BookshelfUIControl> bookshelfUI;
    Ref<Rectangle> carousel;  // the strip that slides
    Ref<HideableButton> leftBookButton, rightBookButton;
    int selectedBook = 0;

    void Show(int position);  // once, when the books are ready
    Ref<BookshelfBook> ShownBook() const;
    void Select(Ref<BookPage> page);  // in whichever book has it
    void ShiftLeft() { Shift(-1); }
    void ShiftRight() { Shift(1); }
    void DragLeft();
    void DragRight();
    int GetSelectedBookActivePageCount() const;

    void OnEndDrag(const PointerEvent& event) override;
    void OnLateFrame() override;

private:
    void SetCarouselChildSize();
    void KeepBooksApart(float bookWidth);
    float WindowWidth() const;
    void Shift(int step);
    void MoveCarouselToSelected();
    void ShiftRightUpdate(float val) const;
    void OnCarouselSelection();
    void Setupbuttons();

    std::vector<Ref<BookshelfBook>> carouselBooks;
    float width = 0;  // from one book to the next
    Tween slide;
};
