/*
 * Runs the menu around the books: makes them from templates, waits until they are ready, then
 * shows the selected one and lifts the blackout. OnStart begins the login and calls MakeBooks,
 * whose wait on the frames ends in OpenBooks; a change of language takes the same path again. The
 * page buttons act on the book that the carousel shows. Titles flow the other way, through the
 * Property members into the labels that BindLabels connects.
 */
#include "game/menus/bookshelf/BookshelfUIControl.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/data/Localization.h"
#include "engine/render/Graphics.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TimeController.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Extensions.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/LoadingDialog.h"
#include "game/menus/bookshelf/BookCarousel.h"
#include "game/menus/bookshelf/BookshelfBook.h"
#include "game/menus/widgets/TextController.h"
#include "game/playerdata/PlayerData.h"

REFLECT(BookshelfUIControl) {
    FIELD(cameraUI);
    FIELD(bookCarousel);
    FIELD(bookTemplates);
    FIELD(selectedBook);
    FIELD(bottomButton);
    FIELD(leftPageButton);
    FIELD(rightPageButton);
    FIELD(blackout);
    FIELD(blackoutDelay);
    FIELD(mainTitleController);
    FIELD(mainTitlePages);
    FIELD(bottomLevelLabel);
    FIELD(bottomStageLabel);
    FIELD(bottomButtonLabel);
    FIELD(settingsButtonLabel);
    FIELD(leftUI);
    FIELD(rightUI);
    FIELD(contentContainers);
    OPERATION(OpenSketchbook);
    OPERATION(HardClose);
}

REFLECT(BookshelfHandler) { FIELD(canvasScaler); }

// OpenBooks counts blackoutDelay from this moment, so time spent on loading is part of the delay
// and not added to it.
void BookshelfUIControl::OnSingletonAwake() { timeStarted = float(Time::Now()); }

void BookshelfUIControl::OnEnable() {
    TimeController::ResumeTime("BookshelfUIControl:OnEnable");
    overlay = Overlays::Open({.name = "the bookshelf is open",
                              .on = &object,
                              .hidesDisplay = true,
                              .takesControl = true,
                              .back = [this] { HardClose(); }});
    // There may be no shown book yet, because the books are made in OnStart.
    if (auto book = bookCarousel->ShownBook()) book->OnSelection(this);  // the hero may be another
}

void BookshelfUIControl::OnStart() {
    PlayerData::Instance().StartDefaultLogin();
    MakeBooks();
    // Skip(1) passes over the first value, as the books have just been made for the current
    // language.
    Localization::LanguageChanged().Skip(1).Subscribe(this, [this] { MakeBooks(); });
    BindLabels();
    leftPageButton->clicked.Subscribe(this, [this] { DragLeft(); });
    rightPageButton->clicked.Subscribe(this, [this] { DragRight(); });
    SetupPointerEnterVisual(true);
    if (auto page = LoadingDialog::Instance()) page->Finish();
}

// Anew for another language, since pages and slots are given their titles when they are made.
void BookshelfUIControl::MakeBooks() {
    // Read before the books are destroyed, so that OpenBooks returns to the same one. Before the
    // first opening no book is shown, and the configured selectedBook stands.
    if (bookCarousel->ShownBook()) selectedBook = bookCarousel->selectedBook;
    // The exchange empties the list first, so the old books are no longer in it while they are
    // being destroyed.
    for (auto& book : std::exchange(books, {}))
        if (book) book->object.DestroyNow();
    for (auto& look : bookTemplates)
        books.push_back(look->Instantiate(&bookCarousel->carousel->object)->GetComponent<BookshelfBook>());
    // Ends a wait that is still running. If the language changes twice while books load, two waits
    // would otherwise each call OpenBooks.
    readySub.Dispose();
    readySub = EveryFrame().First([this] { return Ready(); }).Subscribe(this, [this] { OpenBooks(); });
}

void BookshelfUIControl::BindLabels() {
    const std::pair<Stream<std::string>, Ref<Text>> labels[] = {{bottomLevelTitle, bottomLevelLabel},
                                                                {bottomStageTitle, bottomStageLabel},
                                                                {bottomButtonText, bottomButtonLabel},
                                                                {settingsButtonText, settingsButtonLabel}};
    for (auto& [words, label] : labels)
        if (label) Extensions::SubscribeToText(words, label);
    // A change of either number writes the whole text anew, since both stand in one phrase.
    mainTitlePageNumber.Merge(mainTitlePageCount).Subscribe(this, [this] { ShowPageNumber(); });
    if (!mainTitleController) return;
    mainTitle.Subscribe(this, [this](auto& title) { mainTitleController->SetTitle(title); });
    mainTitleType.Subscribe(this,
                            [this](auto type) { mainTitleController->SetIcon(Constants::GetSprite(type)); });
}

void BookshelfUIControl::ShowPageNumber() {
    if (mainTitlePages)
        mainTitlePages->text = Format(Localization::Get("BookshelfMenu/BookshelfPageNumber"),
                                      mainTitlePageNumber.Get(), mainTitlePageCount.Get());
}

bool BookshelfUIControl::Ready() const {
    // A null entry keeps this false and the blackout down, whereas an empty list counts as ready
    // at once.
    return IsActiveAndEnabled() &&
           std::ranges::all_of(books, [](auto& book) { return book && book->Ready(); });
}

void BookshelfUIControl::OpenBooks() {
    bookCarousel->Show(selectedBook);
    // Needed even if neither number has changed: after a change of language the phrase around them
    // is another.
    ShowPageNumber();
    for (auto& container : contentContainers) container->Show();
    // With a delay of 2 seconds and books ready after 0.5, the blackout stays 1.5 more; ready
    // after 3, the difference is -1 and max makes it 0.
    float remaining = std::max(0.0f, blackoutDelay - (float(Time::Now()) - timeStarted));
    After(remaining, ClockKind::Real).Subscribe(this, [this] { ShowBlackout(false); });
    // OpenBooks runs again after a change of language, so the earlier subscription goes first and
    // only one is left to bring the blackout back when a load begins.
    dispTryingToLoad.Dispose();
    if (auto screen = GameScreen::Instance())
        dispTryingToLoad = screen->tryingToLoad.Skip(1).OnceTrue(this, [this] { ShowBlackout(true); });
}

void BookshelfUIControl::ShowBlackout(bool shown) {
    shown ? blackout->Show(true) : blackout->Hide();
    // Markers go opposite to the blackout. The entries are used without a test, so the list must
    // have passed Ready before this is called.
    for (auto& book : books) book->ShowMarker(!shown);
}

void BookshelfUIControl::Select(Ref<BookPage> page) { bookCarousel->Select(page); }

void BookshelfUIControl::SetPageCount() {
    mainTitlePageCount = bookCarousel->GetSelectedBookActivePageCount();
}

bool BookshelfUIControl::DragLeft() {
    auto book = bookCarousel->ShownBook();
    // The button's interactable flag is the one test for whether a page lies that way, and it
    // holds for direct callers as well as for clicks. A refused turn makes no sound.
    if (!book || !leftPageButton->interactable) return false;
    book->PageLeft();
    PlaySound(AudioReference::UI_TurnPage);
    return true;
}

bool BookshelfUIControl::DragRight() {
    auto book = bookCarousel->ShownBook();
    if (!book || !rightPageButton->interactable) return false;
    book->PageRight();
    PlaySound(AudioReference::UI_TurnPage);
    return true;
}

void BookshelfUIControl::HideBookshelfDialog() {
    // Dropped before the dialog closes, so that a load that follows no longer brings this menu's
    // blackout back.
    dispTryingToLoad.Dispose();
    if (auto dialogs = DialogController::GetInstance())
        dialogs->CloseDialog(DialogController::DialogType::BookshelfDialog);
}

void BookshelfUIControl::OpenSketchbook() {
    if (auto screen = GameScreen::Instance(); screen && !screen->tryingToLoad) screen->ShowSketchbook(true);
}

// Does nothing while a scene is loading. In the bookshelf's own scene it loads the player's hub;
// elsewhere, or without a GameScreen, it only switches off cameraUI.
void BookshelfUIControl::HardClose() {
    auto screen = GameScreen::Instance();
    if (screen && screen->tryingToLoad) return;
    if (screen && Constants::GetActiveSceneName() == Constants::Scene_Bookshelf_Menu)  // nothing lies behind
        return screen->LoadSceneByDefaults(Constants::Scene_PlayerHub);

    cameraUI->SetActive(false);
}

void BookshelfHandler::OnFrame() {
    Vector2 screen = Graphics::ScreenSize();
    // The limit lies below a square, so a nearly square window counts as tall: 1000 by 950 is
    // tall, as 950 exceeds 900, while 1920 by 1080 is wide, as 1080 is less than 1728. It is
    // worked out each frame, so resizing takes effect by itself.
    bool tall = screen.y > 0.9f * screen.x;
    GetComponent<Camera>()->size = tall ? 55 : 30;
    canvasScaler->matchHeight = tall ? 0.33f : 1;
}
