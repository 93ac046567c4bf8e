/*
 * Imports small tables of terms and switches the language to see which texts follow. A text with a
 * term or a words function is rewritten at each switch, until plain words are given to it.
 */
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "tests/support/Screen.h"

using TermTest = Screen;

TEST_F(TermTest, ATextWithATermFollowsTheLanguageUntilItIsGivenWords) {
    Localization::Import("Term,English [en],German [de]\nMenu/Play,Play,Spielen\nMenu/Quit,Quit,Ende\n");
    auto button = Make<Button>("Play", {0, 0, 200, 80});
    button->SetTerm("Menu/Play");
    // The copy takes the term along, so it follows the language by itself.
    auto copy = SceneObject::Instantiate(button->object, &canvas->object)->GetComponentInChildren<Text>();
    EXPECT_EQ(button->Label(), "Play");

    Localization::SetLanguage("de");
    EXPECT_EQ(button->Label(), "Spielen");
    EXPECT_EQ(copy->text.Get(), "Spielen");
    // Takes effect at once, in the language already chosen.
    copy->term = "Menu/Quit";
    EXPECT_EQ(copy->text.Get(), "Ende");

    // Plain words end the bond to the term: the button keeps "Ada", while the copy still changes.
    button->SetLabel("Ada");
    Localization::SetLanguage("en");
    EXPECT_EQ(button->Label(), "Ada");
    EXPECT_EQ(copy->text.Get(), "Quit");
}

TEST_F(TermTest, WhatIsMadeOfSeveralTermsIsWrittenAnewInEveryLanguage) {
    Localization::Import(
        "Term,English [en],German [de]\nHint,Draw your {0},Male {0}\nHero,hero,den Helden\n");
    auto text = Make<Text>("Hint", {0, 0, 200, 80});
    text->term = "Hero";
    // Takes the place of the single term and is called anew at each switch, so both parts come out
    // in the same language.
    text->SetWords([] { return Format(Localization::Get("Hint"), Localization::Get("Hero")); });
    EXPECT_EQ(text->text.Get(), "Draw your hero");
    Localization::SetLanguage("de");
    EXPECT_EQ(text->text.Get(), "Male den Helden");
    text->text = "Ada";
    Localization::SetLanguage("en");
    EXPECT_EQ(text->text.Get(), "Ada");
}
