#include "game/menus/bookshelf/BookCarousel.h"

#include "engine/render/Graphics.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "game/audio/FMODController.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/hud/HideableButton.h"
#include "game/menus/bookshelf/BookshelfBook.h"
#include "game/menus/bookshelf/BookshelfUIControl.h"

REFLECT(BookCarousel) {
    FIELD(bookshelfUI);
    FIELD(carousel);
    FIELD(leftBookButton);
    FIELD(rightBookButton);
    FIELD(selectedBook);
    OPERATION(ShiftLeft);
    OPERATION(ShiftRight);
}

static void Report(LogSeverity severity, const char* line) {
    ChannelLogger::LogChannel("info", severity, line);
}

void BookCarousel::Show(int position) {
    if (!carousel) return Report(LogSeverity::Error, "No carousel set");
    selectedBook = position;
    SetCarouselChildSize();
    OnCarouselSelection();
    Setupbuttons();
}

Ref<BookshelfBook> BookCarousel::ShownBook() const {
    if (selectedBook < 0 || selectedBook >= int(carouselBooks.size())) return {};
    return carouselBooks[selectedBook];
}

// In the strip's own measure.
float BookCarousel::WindowWidth() const {
    auto left = carousel->FromScreen({}), right = carousel->FromScreen({Graphics::ScreenSize().x, 0});
    return left && right ? right->x - left->x : 0;
}

void BookCarousel::SetCarouselChildSize() {
    carouselBooks = carousel->object.GetComponentsInChildren<BookshelfBook>();
    if (carouselBooks.empty()) Report(LogSeverity::Warning, "BookCarousel has no books");
    Vector2 size{std::min(2 * carousel->Height(), carousel->Width()), carousel->Height()};
    KeepBooksApart(size.x);
    for (auto& book : carouselBooks) {
        book->GetComponent<Rectangle>()->SetSize(size);
        book->SetBookShelfUI(bookshelfUI);
    }
    bookshelfUI->carouselSetup = true;
}

// The books beside the shown one lie outside the window.
void BookCarousel::KeepBooksApart(float bookWidth) {
    auto row = carousel->GetComponent<HorizontalLayout>();
    if (row) row->spacing = std::max(row->spacing.Get(), (WindowWidth() - bookWidth) / 2);
    width = bookWidth + (row ? row->spacing.Get() : 0);
    carousel->transform.SetLocalPosition({-width * float(selectedBook), 0, 0});
}

// The window may be widened while the shelf is open.
void BookCarousel::OnLateFrame() {
    if (!ShownBook() || slide.Running()) return;
    float bookWidth = ShownBook()->GetComponent<Rectangle>()->Width();
    if (WindowWidth() > 2 * width - bookWidth + 1) KeepBooksApart(bookWidth);
}

void BookCarousel::OnCarouselSelection() {
    if (auto book = ShownBook()) return book->OnSelection(bookshelfUI);
    bool isInside = selectedBook >= 0 && selectedBook < int(carouselBooks.size());
    Report(LogSeverity::Error, isInside ? "BookshelfBook is not set on BookCarousel"
                                        : "OnCarouselSelection position is out of bounds");
}

void BookCarousel::Setupbuttons() {
    selectedBook > 0 ? leftBookButton->Show() : leftBookButton->Hide();
    selectedBook + 1 < int(carouselBooks.size()) ? rightBookButton->Show() : rightBookButton->Hide();
}

int BookCarousel::GetSelectedBookActivePageCount() const {
    auto book = ShownBook();
    return book ? book->GetActiveBookPageCount() : 0;
}

void BookCarousel::Select(Ref<BookPage> page) {
    if (auto shown = ShownBook(); shown && shown->Select(page)) return;
    for (int i = 0; i < int(carouselBooks.size()); i++) {
        if (!carouselBooks[i]->Select(page)) continue;
        selectedBook = i;
        return MoveCarouselToSelected();
    }
}

void BookCarousel::Shift(int step) {
    int index = selectedBook + step;
    if (index < 0 || index >= int(carouselBooks.size())) return PlaySound(AudioReference::UI_TurnPage);
    selectedBook = index;
    MoveCarouselToSelected();
}

// The side panel and the page buttons belong to no book meanwhile.
void BookCarousel::MoveCarouselToSelected() {
    Setupbuttons();
    if (bookshelfUI->leftUI) bookshelfUI->leftUI->Hide(true);
    bookshelfUI->leftPageButton->interactable = false;
    bookshelfUI->rightPageButton->interactable = false;
    slide.Cancel();
    slide = Tween::MoveLocal(&carousel->object, Tween::Axis::X, -width * float(selectedBook), 1);
    slide.OfInterface()
        .OnStep([this] { ShiftRightUpdate(carousel->transform.LocalPosition().x); })
        .OnDone([this] { OnCarouselSelection(); });
}

// Shows a developer how the strip slides.
void BookCarousel::ShiftRightUpdate(float val) const {
    ChannelLogger::LogChannel("info", LogSeverity::Message, "float: {0}", val);
}

void BookCarousel::OnEndDrag(const PointerEvent& event) {
    auto from = carousel->FromScreen(event.pressPosition), to = carousel->FromScreen(event.position);
    if (!from || !to || !ShownBook() || std::abs(to->x - from->x) < width / 4) return;
    to->x < from->x ? DragRight() : DragLeft();
}

void BookCarousel::DragLeft() {
    if (!bookshelfUI->DragLeft()) ShiftLeft();
}

void BookCarousel::DragRight() {
    if (!bookshelfUI->DragRight()) ShiftRight();
}
