#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "game/foundation/DrawingTypes.h"
#include "game/foundation/Singleton.h"
#include "game/foundation/SketchbookTypes.h"

class AnimatedElement;
class BlueprintGridEntry;
class BlueprintSketchbookGridPage;
class BlueprintTabController;
class Button;
class DrawingData;
class Image;
class SketchTabs;
class SketchbookSectionTabs;
class SketchbookSpread;
class SketchbookSpreadBlueprintBeta;
class SketchbookSpreadCover;
class SketchbookTab;
class SketchbookTabBase;
class Sprite;
class Template;
class Text;
class TextController;
class TopTitlePanel;
class TurningPage;

// The book with everything that the player has drawn: spreads, of which one is open, and tabs that turn to
// them. The game screen opens and closes it. Its pages turn in real time.
class SketchbookMenu : public WaitForSingleton<SketchbookMenu> {
public:
    using DrawingCompleted = std::function<void(const std::shared_ptr<DrawingData>&)>;
    struct TabInfo {
        SketchbookTabType type = SketchbookTabType::Paused;
        Vector3 position;  // in the tabs' container
    };
    static constexpr const char *pageTurnRightTrigger = "PageRight", *pageTurnLeftTrigger = "PageLeft";

    Ref<AnimatedElement> uiElement;
    Ref<TextController> titleText;
    Ref<TopTitlePanel> topTitlePanel;
    bool HasSettings = false;  // the pause spread offers them

    std::vector<std::shared_ptr<Template>> spreadTemplates;  // in the book's order
    std::vector<SketchbookTabType> includedTabTypes;         // a spread of another type is left out
    std::vector<BlueprintType> includedBlueprintTypes;       // each gets a spread with enhancements
    Ref<SceneObject> spreadContainer;
    Ref<SketchbookSpreadCover> spreadCoverLeft, spreadCoverRight;
    Ref<TurningPage> pageTurnAnimator;
    std::vector<Ref<SketchbookSpread>> spreads;

    std::shared_ptr<Template> menuTab, menuTabPlaceholder;
    std::vector<TabInfo> includedTabInfo;
    Ref<SceneObject> TabsContainer;
    Ref<SketchbookSectionTabs> leftTabs, rightTabsInactive, rightTabsActive;  // for tabs in columns
    Ref<BlueprintTabController> blueprintTabController;

    Ref<SceneObject> sketchControls;  // holds all of the following; seen with the spread of sketches
    std::vector<Ref<SketchTabs>> uibSketchTabs;
    Ref<SceneObject> previousPageButton, nextPageButton;
    Ref<Button> editSketchButton, copySketchButton, eraseSketchButton;
    Ref<Image> copySketchButtonNormal, copySketchButtonCopy;
    Ref<Image> focusedPicture;
    std::shared_ptr<Sprite> noPicture;  // in its place while none is focused
    Ref<Text> focusedName;

    Ref<BlueprintGridEntry> activeGridEntry;   // for which drawing mode was opened last
    Ref<BlueprintGridEntry> focusedGridEntry;  // what the buttons edit, copy and delete
    bool isCopyMode = false;

    bool isSketchbookActive() const;
    bool isSketchbookClosing() const { return sketchbookClosing; }  // from its opening until it is closed
    void ToggleActive(bool active);
    void ToggleMenu();
    void CloseSketchbook();  // and the game goes on
    static void ShowPauseMenu(bool showSketchbookButton, bool justPauseGame);

    // Spreads and tabs.
    Ref<SketchbookSpread> ActiveSpread() const { return activeSpread; }
    Ref<SketchbookSpreadBlueprintBeta> SketchesSpread() const;  // whichever is open
    void NextPage();
    void PreviousPage();
    void TurnPage(int pageIndex);
    void TabToPage(SketchbookTabType tabType);
    void TabToPage(BlueprintType type);
    bool TabToEnhancements(BlueprintType type);  // false: the book has no such spreads
    void SetPageTurnTrigger(bool turnRight);
    // The pages fade to blank paper, a leaf turns over, and what is shown meanwhile fades in.
    void TurnLeaf(bool right, Owner owner, std::function<void()> hide, std::function<void()> show);
    void RefreshSketchbookUI();
    bool HasTab(SketchbookTabType type) const { return includedTabs.contains(type); }
    void SetTabActive(SketchbookTabType tabType);
    void SetTabActive(Ref<SketchbookTab> tab);  // and turns to its spread
    void SetTabActiveBySketchbookDrawingType(SketchbookDrawingType type);
    void SetupTab(SketchbookTabType type);  // one in the columns
    void SetTabLocationBasedOnActive(SketchbookTabType type);

    // Drawings. The first two give false when the book has no place for it.
    static bool AddNewDrawing(SketchbookDrawingType type, bool allowCancel, bool addToLoadout,
                              DrawingCompleted drawingCompleteAction);  // opens drawing mode
    static bool AddDrawing(std::shared_ptr<DrawingData> drawing);       // one that the player has got
    void RefreshDrawing(std::shared_ptr<DrawingData> drawing);
    void RefreshSketchbook(std::shared_ptr<DrawingData> drawing);  // what drawing mode has kept
    Ref<BlueprintGridEntry> GetBlueprintGridEntry(SketchbookDrawingType type) const;  // the first empty one
    void OpenDrawingMode(Ref<BlueprintGridEntry> entry, bool allowCancel, bool addToLoadout);
    void Delete(Ref<BlueprintGridEntry> entry);  // its drawing has gone

    void SelectedSketch(Ref<BlueprintGridEntry> entry);  // the player has tapped it
    void Focus(Ref<BlueprintGridEntry> entry);           // or none
    void OnClickEditSketchButton();
    void OnClickDeleteSketchButton();
    void OnClickCopySketchButton();
    void ConfirmedPasteSketch(Ref<BlueprintGridEntry> entryDest);
    void CopyDrawingTo(Ref<BlueprintGridEntry> entry, SketchbookDrawingType type);  // None: its own
    void OnClickSketchButton(Ref<SketchTabs> clickedTab);
    void NextScroll();
    void PreviousScroll();

    void OnStart() override;
    void OnLateFrame() override;

protected:
    void OnSingletonAwake() override;

private:
    void ListenToPlayerData();
    void SetupSpreadTemplates(const Template& spreadTemplate);
    Ref<SketchbookSpread> CreateNewSpread(const Template& spreadTemplate);
    Ref<SketchbookTab> CreateTab(SketchbookTabType type, int index, Ref<SceneObject> parent);
    void SetPlaceholder(int index, Ref<SketchbookTabBase> tab, SceneObject& column);
    int ActiveSpreadIndex() const;
    void TurnTo(Ref<SketchbookSpread> spread);
    void HideOtherSpreads();
    void ShowActiveSpread();
    void SetTitleDetails();
    void ShowSketchTabs();
    void ShowSketches(SketchbookDrawingType type);
    Ref<BlueprintSketchbookGridPage> PageOf(SketchbookDrawingType type) const;
    Ref<BlueprintSketchbookGridPage> CurrentPage() const;
    void SetCopyMode(bool on);
    void PasteOnto(Ref<BlueprintGridEntry> entry);

    std::map<SketchbookTabType, Ref<SketchbookTab>> includedTabs;
    Ref<SketchbookSpread> activeSpread;
    bool turnRight = true, sketchbookClosing = false;
    bool disablePauseTemp = false;  // the next ToggleMenu flips the display's button instead of pausing
};
