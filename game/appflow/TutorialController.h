#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/Overlays.h"
#include "game/foundation/Singleton.h"

class AnimatedElement;
class Button;
class Canvas;
class Template;
class Text;
class TopTitlePanel;
class TutorialPage;

// A few pages that show the player how something works, while the world waits. Used once, then destroyed.
class TutorialController : public Singleton<TutorialController> {
public:
    using TutorialCompleteAction = std::function<void(Ref<TutorialController>)>;

    std::vector<std::shared_ptr<Template>> pageTemplates;
    Ref<Button> cancelButton, confirmButton;
    Ref<SceneObject> breadcrumbLayout, pageLayout;
    Ref<Button> previousPageButton, nextPageButton;
    Ref<Text> pageNumberText;
    std::shared_ptr<Template> breadcrumb;
    std::vector<Ref<AnimatedElement>> uiElements;  // show and hide together
    Ref<TopTitlePanel> topTitlePanel;
    std::string defaultTitle;  // a term
    bool showOnStart = false;
    bool pauseTimeOnShow = true;

    Subject<bool> onCloseAction, onConfirmAction, onCancelAction;
    Property<bool> showConfirmButton{false};  // from when the reader has reached the last page
    Property<int> selectedPage{0};

    static bool AnyTutorialsOpen();
    // Made, but not yet shown.
    static Ref<TutorialController> ShowTutorial(const std::shared_ptr<Template>& tutorial,
                                                Ref<Canvas> canvas);
    // Hands it to onceFound, or else shows it.
    static void ShowTutorialOnGameScreen(std::shared_ptr<Template> tutorial,
                                         TutorialCompleteAction onceFound);
    static void ShowTutorialOnGameScreen(std::shared_ptr<Template> tutorial);  // once for each player

    void Show();  // as soon as the pages are built
    void ShowNow();
    bool Select(Ref<TutorialPage> page);
    void PreviousPage() { TurnPage(-1); }
    void NextPage() { TurnPage(1); }
    void Cancel();
    void Confirm();
    void Close();

    virtual void ShowSelected();
    virtual void SetPageButtons();
    void SetPageNumber(int pageNum);
    void ShowTitle();

    void OnStart() override;
    void OnFrame() override;

protected:
    void OnSingletonAwake() override;

private:
    void AddPage(const Template& source);
    void TurnPage(int by);
    void End();

    std::vector<Ref<TutorialPage>> pages;
    Property<bool> setup{false};
    Overlays::Hold overlay;
};
