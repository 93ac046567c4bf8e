#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "tests/support/Screen.h"

using TermTest = Screen;

TEST_F(TermTest, ATextWithATermFollowsTheLanguageUntilItIsGivenWords) {
    Localization::Import("Term,English [en],German [de]\nMenu/Play,Play,Spielen\nMenu/Quit,Quit,Ende\n");
    auto button = Make<Button>("Play", {0, 0, 200, 80});
    button->SetTerm("Menu/Play");
    auto copy = SceneObject::Instantiate(button->object, &canvas->object)->GetComponentInChildren<Text>();
    EXPECT_EQ(button->Label(), "Play");

    Localization::SetLanguage("de");
    EXPECT_EQ(button->Label(), "Spielen");
    EXPECT_EQ(copy->text.Get(), "Spielen");
    copy->term = "Menu/Quit";
    EXPECT_EQ(copy->text.Get(), "Ende");

    button->SetLabel("Ada");
    Localization::SetLanguage("en");
    EXPECT_EQ(button->Label(), "Ada");
    EXPECT_EQ(copy->text.Get(), "Quit");
}
