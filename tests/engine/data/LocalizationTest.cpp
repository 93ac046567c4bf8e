/*
 * Follows a table of texts from import to replacement: quoted cells and language columns are
 * parsed, texts looked up, languages switched with a notification, and a second table takes over.
 * The steps share the current table and language, so their order matters.
 */
#include "engine/data/Localization.h"
#include "tests/support/Complaints.h"

#include <gtest/gtest.h>

TEST(Localization, FindsTheTextsOfATable) {
    ExpectedErrors expected{"The table of texts cannot be read"};
    ASSERT_TRUE(Localization::Import(
        "\xEF\xBB\xBFTerm,Note,English [en],Chinese (Simplified) [zh-CN],Chinese (Traditional) [zh-TW]\r\n"
        "Menu/Play,a button,Play,玩,\r\n"
        "Menu/Quote,,\"She said \"\"draw\"\",\r\nand left\",\"\",x\r\n"
        "\r\n"
        "Menu/Short,,Short\r\n"
        "Menu/None,,,,"));
    ASSERT_EQ(Localization::Languages().size(), 3u);
    EXPECT_EQ(Localization::Current().name, "English");
    EXPECT_EQ(Localization::Get("Menu/Quote"), "She said \"draw\",\r\nand left");
    EXPECT_EQ(Localization::Find("Menu/None"), std::nullopt);
    EXPECT_EQ(Localization::Get("Menu/None"), "Menu/None");
    EXPECT_EQ(Localization::Get("Menu/Unknown"), "Menu/Unknown");

    std::vector<std::string> heard;
    Subscriptions subscriptions;
    subscriptions += Localization::LanguageChanged().Subscribe([&](auto& code) { heard.push_back(code); });
    EXPECT_TRUE(Localization::SetLanguage("Chinese"));
    EXPECT_EQ(Localization::Get("Menu/Play"), "玩");
    // A quoted empty cell is a text in its own right and gives "". Menu/Short has no Chinese cell
    // at all and falls back to English.
    EXPECT_EQ(Localization::Find("Menu/Quote"), "");
    EXPECT_EQ(Localization::Get("Menu/Short"), "Short");
    EXPECT_TRUE(Localization::SetLanguage("chinese (traditional)"));
    EXPECT_EQ(Localization::Current().code, "zh-TW");
    EXPECT_FALSE(Localization::SetLanguage("Klingon"));
    EXPECT_FALSE(Localization::SetLanguage(""));
    // No column is called en_GB, so the en column is chosen, as the list of heard codes shows.
    EXPECT_TRUE(Localization::SetLanguage("en_GB"));
    EXPECT_TRUE(Localization::SetLanguage("zh-TW"));

    // A table that arrives later takes the place of the old one; one that was cut off does not.
    EXPECT_TRUE(Localization::Import("Term,English [en],Chinese (Traditional) [zh-TW]\nMenu/Play,Go,去"));
    EXPECT_EQ(Localization::Get("Menu/Play"), "去");
    EXPECT_EQ(Localization::Find("Menu/Short"), std::nullopt);
    for (auto broken : {"", "Term,English", "Term,English [en]\nMenu/Play,\"Go"})
        EXPECT_FALSE(Localization::Import(broken)) << broken;
    EXPECT_EQ(Localization::Get("Menu/Play"), "去");
    // The first en arrives on subscribing and the last zh-TW with the second table, although the
    // language stays the same. Refused languages and tables add nothing.
    EXPECT_EQ(heard, (std::vector<std::string>{"en", "zh-CN", "zh-TW", "en", "zh-TW", "zh-TW"}));
}
