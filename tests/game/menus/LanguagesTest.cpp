#include <gtest/gtest.h>

#include <regex>
#include <set>
#include <sstream>

#include "engine/data/Localization.h"
#include "engine/data/Resource.h"
#include "game/foundation/Validation.h"
#include "tests/support/DialogsDevice.h"

struct Languages : DialogsDevice {
    static std::set<std::string> PlaceholdersOf(const std::string& text) {
        static const std::regex PLACEHOLDER(R"(\{\d+\})");
        return {std::sregex_token_iterator(text.begin(), text.end(), PLACEHOLDER), {}};
    }
    static std::string In(const char* language, const std::string& term) {
        EXPECT_TRUE(Localization::SetLanguage(language));
        return Localization::Get(term);
    }
    ~Languages() { Localization::SetLanguage("en"); }
};

// A missing text would fall back on the English one unnoticed, so the lines themselves are read.
TEST_F(Languages, EveryTermStandsOnceAndInBoth) {
    const std::regex LINE(R"(([^,]+),("([^"]|"")+"|[^,"]+),("([^"]|"")+"|[^,"]+))");
    std::istringstream table(*Resources::LoadFile("Localization.csv"));
    std::set<std::string> terms;
    for (std::string line; std::getline(table, line);) {
        std::string term = line.substr(0, line.find(','));
        EXPECT_TRUE(terms.insert(term).second) << "doubled: " << term;
        EXPECT_TRUE(std::regex_match(line, LINE)) << "needs an English and a Chinese text: " << line;
        EXPECT_EQ(PlaceholdersOf(In("zh-CN", term)), PlaceholdersOf(In("en", term))) << term;
    }
    EXPECT_GT(terms.size(), 1u);
}

TEST_F(Languages, TheNamesThatTheGameSuggestsAreAllowed) {
    for (auto language : {"en", "zh-CN"})
        for (auto term :
             {"Drawing/DefaultName", "Drawing/Placeholder_MyRararadi", "Drawing/Placeholder_MyAxe"})
            EXPECT_EQ(Validation::VerifyDrawingName(In(language, term)), In(language, term));
}
