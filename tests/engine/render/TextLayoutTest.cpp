#include "engine/render/TextLayout.h"

#include <gtest/gtest.h>

#include "engine/core/Text.h"

// The text as it stands on its lines.
static std::vector<std::string> Lines(const std::string& text, float widthInLetters,
                                      TextAlignment alignment = TextAlignment::Left) {
    TextLayout layout(text, {.size = 20, .alignment = alignment, .tags = false}, widthInLetters * 20);
    std::vector<std::string> lines(size_t(layout.LineCount()));
    auto characters = ToCharacters(text);
    for (int i = 0; i < layout.CharacterCount(); i++) {
        // The caret stands at the lower end of its line.
        size_t line = size_t(std::lround(-layout.Caret(i).y / layout.Size().y * layout.LineCount())) - 1;
        lines.at(line) += FromCharacters(std::u32string(1, characters[size_t(i)]));
    }
    return lines;
}
using Texts = std::vector<std::string>;

TEST(TextLayoutTest, LinesBreakWhereAReaderExpectsIt) {
    EXPECT_EQ(Lines("the quick fox", 3), (Texts{"the ", "quick ", "fox"}));
    EXPECT_EQ(Lines("a\n\nb", 3), (Texts{"a\n", "\n", "b"}));
    EXPECT_EQ(TextLayout("a<br>b", {}).LineCount(), 2);
    // No Chinese word is cut, and its particles stay with it: "look at", "our", "pencils".
    EXPECT_EQ(Lines("看看我们的铅笔吧", 3.1f), (Texts{"看看", "我们的", "铅笔吧"}));
    // No line begins with a full stop or ends with an opening bracket.
    EXPECT_EQ(Lines("我们找铅笔。好", 5.1f), (Texts{"我们找", "铅笔。好"}));
    EXPECT_EQ(Lines("我们去（家）", 4.1f), (Texts{"我们去", "（家）"}));
    EXPECT_EQ(Lines("一二ab三四", 3.2f), (Texts{"一二ab", "三四"}));
    EXPECT_GT(Lines("Unbreakablelongword", 3).size(), 2u);
}

TEST(TextLayoutTest, CentredLinesLeaveNoWordAloneAndKeepClausesWhole) {
    auto centred = [](const char* text, float width) { return Lines(text, width, TextAlignment::Center); };
    EXPECT_EQ(centred("我们去找铅笔", 5.1f), (Texts{"我们去", "找铅笔"}));
    EXPECT_EQ(centred("好，我们找铅笔", 5.1f), (Texts{"好，", "我们找铅笔"}));
    EXPECT_EQ(centred("找蓝色的铅笔", 5.1f), (Texts{"找蓝色的", "铅笔"}));
    EXPECT_EQ(centred("找\u200b蓝色的铅笔", 5.1f), (Texts{"找\u200b", "蓝色的铅笔"}))
        << "where the writer says so";
    EXPECT_EQ(centred("Oh no. we we we", 5.5f), (Texts{"Oh no. ", "we we we"}));
    // Never at the price of one more line, or of a word that is cut.
    EXPECT_EQ(centred("快来，我们去，好吗", 5.1f), (Texts{"快来，我们", "去，好吗"}));
    EXPECT_EQ(centred("Unbreakable a", 6), (Texts{"Unbreakable ", "a"}));
}

TEST(TextLayoutTest, TagsColourSizeAndLink) {
    TextLayout layout(
        "a <color=#ff000080>b</color> <link=https://a.b/c>there</link> <size=200%>c</size> x<y </b>",
        {.size = 20, .color = Color::Black});
    EXPECT_EQ(layout.CharacterCount(), int(std::string("a b there c x<y </b>").size()));
    for (auto& quad : layout.Quads())
        EXPECT_EQ(quad.color, quad.character == 2 ? Color32(255, 0, 0, 128) : Color32(0, 0, 0))
            << quad.character;
    float line = layout.Size().y;
    EXPECT_NEAR(line, TextLayout("c", {.size = 40}).Size().y, 0.01f);
    Vector2 there = layout.Caret(5) + Vector2{1, 5};
    EXPECT_EQ(layout.LinkAt(there), "https://a.b/c");
    EXPECT_EQ(layout.LinkAt(layout.Caret(2) + Vector2{1, 5}), std::nullopt);
    EXPECT_EQ(layout.CharacterAt(there), 5);
}

TEST(TextLayoutTest, MeasuresWithKerningAndAligns) {
    auto width = [](const char* text) { return TextLayout(text, {.size = 100}).Size().x; };
    EXPECT_LT(width("AV"), width("A") + width("V") - 1);
    TextStyle right{.size = 20, .alignment = TextAlignment::Right};
    TextLayout layout("ab \nabc", right, 300);
    EXPECT_NEAR(layout.Caret(2).x, 300, 0.01f);  // the space behind it hangs over
    EXPECT_NEAR(layout.Caret(7).x, 300, 0.01f);
    EXPECT_EQ(layout.CharacterAt({1000, -1000}), 7);

    TextLayout nothing("", right, 300);
    EXPECT_EQ(nothing.Caret(0).x, 300);
    EXPECT_GT(nothing.Size().y, 20);
    EXPECT_TRUE(nothing.Quads().empty());
}

TEST(TextLayoutTest, EveryCharacterFindsALetter) {
    // Latin, Chinese, Cyrillic and an arrow, from whichever font has them; broken bytes do no harm.
    TextLayout layout("a画Я→", {});
    auto quads = layout.Quads();
    ASSERT_EQ(quads.size(), 4u);
    for (auto& quad : quads) {
        auto& page = *Font::Page(quad.page);
        int painted = 0;
        for (float x = 0; x < 1; x += 0.02f)
            for (float y = 0; y < 1; y += 0.02f)
                painted += page.Sample(quad.uv.Min() + quad.uv.Size() * Vector2{x, y}).a > 0.5f;
        EXPECT_GT(painted, 50) << quad.character;
    }
    EXPECT_EQ(TextLayout("\xff\xfe<", {}).CharacterCount(), 3);

    // A font whose file is nowhere is stood in for by one that has the character.
    auto lost = std::make_shared<Font>();
    lost->regular = "Nowhere.ttf";
    lost->character = "画";
    EXPECT_GT(TextLayout("画", {.font = lost, .size = 20}).Size().x, 15);
}
