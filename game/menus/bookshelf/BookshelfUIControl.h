#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/ui/Overlays.h"
#include "game/foundation/Singleton.h"

class AnimatedElement;
class BookCarousel;
class BookPage;
class BookshelfBook;
class Canvas;
class Template;
class Text;
class TextController;

ENUM(SketchbookBookType, WorldBook, StoryBook)

// The menu from which stages are chosen. It makes its books when it is first opened, and lifts its blackout
// once they are ready. The open page writes into its titles.
class BookshelfUIControl : public Singleton<BookshelfUIControl> {
public:
    Ref<SceneObject> cameraUI;  // all of the menu
    Ref<BookCarousel> bookCarousel;
    std::vector<std::shared_ptr<Template>> bookTemplates;
    int selectedBook = 0;  // that is opened first
    Ref<Button> bottomButton, leftPageButton, rightPageButton;
    Ref<AnimatedElement> blackout;
    float blackoutDelay = 0;  // seconds for which it stays at least

    // The menu may lack any of these.
    Ref<TextController> mainTitleController;
    Ref<Text> mainTitlePages, bottomLevelLabel, bottomStageLabel, bottomButtonLabel, settingsButtonLabel;
    Ref<AnimatedElement> leftUI;
    Ref<SceneObject> rightUI;
    std::vector<Ref<AnimatedElement>> contentContainers;  // shown once the books are ready

    Property<std::string> mainTitle, bottomLevelTitle, bottomStageTitle, bottomButtonText, settingsButtonText;
    Property<SketchbookBookType> mainTitleType{SketchbookBookType::WorldBook};
    Property<int> mainTitlePageCount{0}, mainTitlePageNumber{0};
    Subscription pageNumberDisposable;  // the open book's
    Property<bool> carouselSetup{false};

    bool Ready() const;
    void Select(Ref<BookPage> page);
    void SetPageCount();
    bool DragLeft();  // false: there is no page to turn to
    bool DragRight();
    void HideBookshelfDialog();  // a stage is about to start
    void OpenSketchbook();
    void HardClose();

    void OnEnable() override;
    void OnDisable() override { overlay.Close(); }
    void OnStart() override;

protected:
    void OnSingletonAwake() override;

private:
    void MakeBooks();
    void BindLabels();
    void ShowPageNumber();
    void OpenBooks();
    void ShowBlackout(bool shown);

    std::vector<Ref<BookshelfBook>> books;
    float timeStarted = 0;
    Overlays::Hold overlay;
    Subscription readySub, dispTryingToLoad;
};

// Fits the bookshelf's camera and canvas to a wide or a tall window.
class BookshelfHandler : public Component {
public:
    Ref<Canvas> canvasScaler;

    void OnEnable() override { OnFrame(); }
    void OnFrame() override;
};
