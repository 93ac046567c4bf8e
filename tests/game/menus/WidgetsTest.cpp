/*
 * Tries small widgets one at a time: a test builds the component on a bare screen, fills in the
 * fields that a scene would otherwise set, lets frames pass and reads the outcome from public
 * properties. Step counts in frames and Run in seconds. Layouts and start-up work need a frame or
 * two, so a value read straight after building would still be the old one.
 */
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "game/menus/motion/FloatingImages.h"
#include "game/menus/motion/Motions.h"
#include "game/menus/widgets/BackButton.h"
#include "game/menus/widgets/ButtonWithText.h"
#include "game/menus/widgets/HighlightUI.h"
#include "game/menus/widgets/LayoutSizeController.h"
#include "game/menus/widgets/LocalizedText.h"
#include "game/menus/widgets/ScrollWithArrows.h"
#include "game/menus/widgets/TextController.h"
#include "game/menus/widgets/VersusTabColorSwitcher.h"
#include "game/menus/widgets/WidthFollowers.h"
#include "tests/support/Screen.h"

class Widgets : public Screen {
public:
    static constexpr Rect BOX{0, 0, 300, 300};

    // Every page is 200 long, and the window shows 300.
    Ref<ScrollWithArrows> MakeList(ScrollWithArrows::ScrollDirection direction, int pages) {
        bool upright = direction == ScrollWithArrows::ScrollDirection::vertical;
        auto view = Make<ScrollView>("View", BOX);
        view->viewport = view->GetComponent<Rectangle>();
        view->content = Make<Rectangle>("Content", BOX, &view->object);
        // Anchor and pivot sit at the upper left corner, so the content starts there and grows to
        // the right or downwards.
        view->content->SetAnchor({0, 1});
        view->content->SetPivot({0, 1});
        view->content->SetAnchoredPosition({});
        view->content->SetSize(upright ? Vector2{300, 200.0f * pages} : Vector2{200.0f * pages, 300});
        for (int page = 0; page < pages; page++) SceneObject::Create("Page", &view->content->object);
        auto list = view->object.AddComponent<ScrollWithArrows>();
        list->scrollRect = view;
        list->scrollDirection = direction;
        list->topArrowContainer = SceneObject::Create("Back");
        list->bottomArrowContainer = SceneObject::Create("On");
        // The list starts up once its fields are filled, and the layout settles.
        Step(2);
        return list;
    }
};

TEST_F(Widgets, TheNewestBackButtonThatCanBePressedTakesTheBackAction) {
    auto handler = SceneObject::Create()->AddComponent<BackButtonHandler>();
    std::string pressed;
    std::vector<Ref<BackButton>> buttons;
    for (const char* name : {"A", "B", "C"}) {
        buttons.push_back(Make<BackButton>(name, BOX));
        buttons.back()->clicked.Subscribe([&pressed, name] { pressed += name; });
        // Each button gets a frame to start before the next is made, which fixes their order of
        // age.
        Step();
    }
    handler->HandleBackButton();
    // C is still there but hidden, so the second press passes it by and reaches B; once B is
    // destroyed, the third reaches A.
    buttons[2]->object.AddComponent<AnimatedElement>()->Hide();
    handler->HandleBackButton();
    buttons[1]->object.DestroyNow();
    handler->HandleBackButton();
    EXPECT_EQ(pressed, "CBA");

    buttons[0]->interactable = false;
    // With its last button blocked, the handler has to report that the key was not used.
    EXPECT_FALSE(handler->TryToConsume());
}

TEST_F(Widgets, TermsFollowTheLanguage) {
    // A small table of its own, so the test does not depend on the real texts. The code in
    // brackets is what selects a column.
    Localization::Import("Term,English [en],German [de]\nA/Pond,Pond,Teich\nA/Pond_Description,Wet,Nass\n");
    auto title = Make<TextController>("Title", BOX);
    title->text = Make<Text>("Words", BOX);
    title->description = Make<Text>("Description", BOX);
    title->defaultLocalizationString = "A/Pond";
    auto label = Make<Text>("Label", BOX);
    label->text = "As given";
    label->object.AddComponent<DynamicLocalizedText>()->LocalizationKey = "A/Pond";
    auto sign = Make<Text>("Sign", BOX)->object.AddComponent<LocalizedText>();
    sign->defaultLocalizationString = "A/Pond";
    Step();
    EXPECT_EQ(sign->text->text.Get(), "Pond");
    EXPECT_EQ(title->text->text.Get(), "Pond");
    // This kind of label keeps what it was given until the language changes, and only then turns
    // to its term.
    EXPECT_EQ(label->text.Get(), "As given");

    // A title set by hand lasts just as long: the change of language brings back the text of the
    // default term.
    title->SetTitle("My pond");
    Localization::SetLanguage("de");
    EXPECT_EQ(title->text->text.Get(), "Teich");
    EXPECT_EQ(title->description->text.Get(), "Nass");
    EXPECT_EQ(label->text.Get(), "Teich");
    // A term that the table lacks is shown as it is.
    for (auto [term, shown] : {std::pair{"A/Pond_Description", "Nass"}, {"A/Unknown", "A/Unknown"}}) {
        sign->SetText(term);
        EXPECT_EQ(sign->text->text.Get(), shown);
    }
}

TEST_F(Widgets, AHighlightEndsHoweverOftenItBegan) {
    auto text = Make<Text>("Hint", BOX);
    auto highlight = text->object.AddComponent<HighlightUI>();
    highlight->text = text;
    highlight->Highlight(true);
    // Beginning twice must not need ending twice, nor leave a second fading behind that keeps
    // changing the colour.
    highlight->Highlight(true);
    Run(0.5f);
    EXPECT_LT(text->color.Get().a, 0.6f);
    highlight->Highlight(false);
    Run(0.3f);
    EXPECT_EQ(text->color.Get().a, 1);
}

TEST_F(Widgets, ArrowsPageWithinTheList) {
    using enum ScrollWithArrows::ScrollDirection;
    struct Case {
        ScrollWithArrows::ScrollDirection direction;
        int pages, last;
    };
    // The last page depends on the direction. Four upright pages are 800 long in a window of 300,
    // which leaves 500 to scroll, or two and a half pages, so the list ends at page 2. Sideways it
    // goes on to the last page, 3. A single page that fits, and a list without pages, stay at 0.
    for (auto [direction, pages, last] :
         {Case{horizontal, 4, 3}, {vertical, 4, 2}, {vertical, 1, 0}, {horizontal, 0, 0}}) {
        auto list = MakeList(direction, pages);
        // Five presses are more than any of these lists has pages, so the excess must be ignored
        // at both ends.
        for (int press = 0; press < 5; press++) list->OnArrowButton(1);
        EXPECT_EQ(list->currentPage.Get(), last) << pages;
        Run(0.5f);
        for (int press = 0; press < 5; press++) list->OnArrowButton(-1);
        EXPECT_EQ(list->currentPage.Get(), 0);
    }
    auto list = MakeList(horizontal, 4);
    // At either end, the arrow that would lead beyond it is hidden.
    EXPECT_FALSE(list->topArrowContainer->IsActive());
    list->SetPage(3);
    EXPECT_TRUE(list->topArrowContainer->IsActive());
    EXPECT_FALSE(list->bottomArrowContainer->IsActive());
}

TEST_F(Widgets, CellsFillTheirGrid) {
    auto grid = Make<GridLayout>("Grid", {0, 0, 300, 130});
    grid->count = GridCount::Columns;
    grid->lines = 3;
    auto sizer = grid->object.AddComponent<LayoutSizeController>();
    sizer->layout = grid;
    sizer->CalculateGridSize();
    // With three columns, 260 of the 300 in width is left for cells, which are square: 86.7 each
    // way.
    EXPECT_EQ(grid->cellSize.Get(), (Vector2{260 / 3.0f, 260 / 3.0f}));
    sizer->rows = 2;
    sizer->CalculateGridSize();
    // Two rows make the height count as well: 100 of the 130 is left, so 50 for each. That is less
    // than the width allows, and the smaller measure wins.
    EXPECT_EQ(grid->cellSize.Get(), (Vector2{50, 50}));
}

TEST_F(Widgets, EachPrizeTabRemembersItsSwitch) {
    auto tabs = Make<VersusTabColorSwitcher>("Tabs", BOX);
    tabs->rightPillButtonImage = Make<Image>("Right", BOX);
    tabs->selectedPillColor = Color::Green;
    auto rightIsChosen = [&] { return tabs->rightPillButtonImage->color.Get() == Color::Green; };
    // Left and right are tabs, and each has a pair of pills. The right pill is chosen on the right
    // tab, so the left tab must not show it, and returning must. Switching the object off forgets
    // the choice.
    tabs->SelectRight();
    tabs->SelectRightPill();
    tabs->SelectLeft();
    EXPECT_FALSE(rightIsChosen());
    tabs->SelectRight();
    EXPECT_TRUE(rightIsChosen());
    tabs->object.SetActive(false);
    EXPECT_FALSE(rightIsChosen());
}

TEST_F(Widgets, PicturesDriftOnlyOverAVisiblePanel) {
    auto sample = Make<FloatingImage>("Star", BOX);
    sample->image = sample->object.AddComponent<Image>();
    auto panel = Make<AnimatedElement>("Panel", BOX);
    auto sky = Make<FloatingImages>("Sky", BOX, &panel->object);
    sky->imagePrefab = Template::Of(&sample->object);
    sky->sprites = {nullptr, Resources::Load<Sprite>("Interface/Kit/Icons/Star")};
    // Ten frames give time for more than five pictures, so the count shows that the limit holds.
    sky->maxNumberAtOnce = 5;
    Step(10);
    EXPECT_EQ(sky->object.ChildCount(), 5u);
    panel->Hide();
    // Hiding stops new pictures, while those on their way may finish; eleven seconds outlast them.
    Run(11);
    EXPECT_EQ(sky->object.ChildCount(), 0u);
}

TEST_F(Widgets, AMarkerBobsAroundWhereItBegan) {
    auto marker = SceneObject::Create()->AddComponent<UpDownLoop>();
    float highest = 0;
    for (int frame = 0; frame < 200; frame++) {
        // Played anew in each frame, the marker would climb without end if it took its present
        // place as the new middle. It must stay within 3 of its start.
        marker->Play();
        Step();
        highest = std::max(highest, marker->transform.Position().y);
    }
    EXPECT_NEAR(highest, 3, 0.05f);
}

TEST_F(Widgets, ASharedPictureSlidesOnlyWhileSomethingSlidesIt) {
    auto water = std::make_shared<Material>();
    auto slider = SceneObject::Create()->AddComponent<ScrollTex>();
    slider->scollableMaterial = water;
    slider->direction = {0, 2};
    slider->isSine = true;
    Run(0.4f);
    // A speed of 2 for 0.4 seconds makes 0.8.
    EXPECT_NEAR(water->textureOffset.y, 0.8f, 0.1f);
    EXPECT_GT(water->textureOffset.x, 0.1f) << "it sways across its way";
    slider->object.DestroyNow();
    // The material is shared and outlives the slider, so the offset has to be put back or others
    // would go on showing it.
    EXPECT_EQ(water->textureOffset, Vector2{});
}

TEST_F(Widgets, ACloudThatHasDriftedOffComesInAgainAtTheTop) {
    auto cloud = Make<IntroCloudControl>("Cloud", BOX)->GetComponent<Rectangle>();
    // Positions count from the middle of the screen, so this is 5 above the lower edge, close
    // enough to drift out within half a second.
    cloud->SetAnchoredPosition({0, 5 - Graphics::ScreenSize().y / 2});
    Run(0.5f);
    EXPECT_GT(cloud->AnchoredPosition().y, Graphics::ScreenSize().y / 2);
}

TEST_F(Widgets, ARowIsPaddedByHalfOfTheWidthThatItFollows) {
    auto row = Make<HorizontalLayout>("Row", BOX);
    row->object.AddComponent<CenterChallengesPrizesVersus>()->referenceRectTransform =
        Make<Rectangle>("Page", {0, 0, 301, 100});
    Step(2);
    // Padding is a whole number: half of 301 is 150.5, cut to 150.
    EXPECT_EQ(row->left.Get(), 150);
    EXPECT_EQ(row->right.Get(), 150);
}

TEST_F(Widgets, ADraggedListTellsOfTheReleaseAndKeepsTheLengthOfItsHandle) {
    auto view = Make<ScrollRectControl>("View", BOX);
    // Twice as long as the window, so there is something to scroll.
    Make<Image>("Long page", {0, 0, 200, 600}, &view->object);
    view->object.AddComponent<ScrollbarFixedSize>();
    int releases = 0;
    view->OnEndDragAction = [&] { releases++; };
    Step(2);
    Press({150, 20});
    // The last move ends at 660, where the button is let go. Until then no release may be told,
    // however far the drag goes.
    for (float y = 60; y < 700; y += 40) Move({150, y});
    EXPECT_EQ(releases, 0);
    Release({150, 660});
    EXPECT_EQ(releases, 1);

    EXPECT_EQ(view->Position().y, 0);
    auto bar = view->handle->object.Parent()->GetComponent<Rectangle>();
    // Half of the page is visible, which would normally make the handle half as long as its bar;
    // the fixed size keeps it at a tenth.
    EXPECT_NEAR(view->handle->Height(), bar->Height() / 10, 0.5f);
}

TEST_F(Widgets, ADuplicatePressesItsButtonForAsLongAsThereIsOne) {
    auto original = Make<Button>("Original", BOX);
    int presses = 0;
    original->clicked.Subscribe([&] { presses++; });
    auto second = Make<Button>("Second", BOX);
    second->object.SetActive(false);
    auto duplicate = second->object.AddComponent<ButtonDuplicate>();
    duplicate->thisButton = second;
    duplicate->buttonParent = original;
    second->object.SetActive(true);
    second->Click();
    EXPECT_EQ(presses, 1);
    original->object.DestroyNow();
    // The duplicate outlives its original, and a click on it must then do nothing.
    second->Click();
    EXPECT_EQ(presses, 1);
}

TEST_F(Widgets, ABackgroundShakesOnlyWhileItBlinksAndComesToRestWhereItWas) {
    auto background = Make<BlinkingBackground>("Background", BOX);
    Step();
    // Taken after the first frame, when the layout has put the background in its place.
    Vector3 rest = background->transform.Position();
    // Measures while time goes on, so the three calls below are consecutive stretches: 12 seconds
    // of rest, 10 of blinking and 5 after it.
    auto farthestWithin = [&](float seconds) {
        float farthest = 0;
        for (float time = 0; time < seconds; time += FRAME) {
            Step();
            farthest = std::max(farthest, Distance(background->transform.Position(), rest));
        }
        return farthest;
    };
    EXPECT_EQ(farthestWithin(12), 0);
    background->isBlinking = true;
    EXPECT_THAT(farthestWithin(10), testing::AllOf(testing::Gt(1), testing::Le(6)));
    // Nobody switches the blinking off here; it has to end by itself and return to the starting
    // point.
    EXPECT_LT(farthestWithin(5), 0.01f);
}

TEST_F(Widgets, PlantsOfOneMaterialSwayAtPacesOfTheirOwn) {
    auto leaves = std::make_shared<Material>();
    auto paceOfANewPlant = [&] {
        auto plant = SceneObject::Create()->AddComponent<MeshRenderer>();
        plant->material = leaves;
        plant->object.AddComponent<RandomizeSwayMaterial>();
        Step();
        // By now the plant carries a material of its own, so this reads its own pace and not a
        // shared one.
        return plant->material->GetNumber("_Speed");
    };
    EXPECT_NE(paceOfANewPlant(), paceOfANewPlant());
    // The common material must stay untouched, or each new plant would change the pace of those
    // before it.
    EXPECT_EQ(leaves->GetNumber("_Speed"), 0);
}
