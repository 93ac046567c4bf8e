/*
 * Checks that the texts of the table, the content and the code come in both English and Chinese.
 * The fixture gathers the material (terms of the table, source files of the repository, members
 * and texts of a parsed JSON tree), and the tests pass it to shared checks for leftover English,
 * equal placeholders and characters that the fonts have. The chosen language is global state: a
 * lookup through the fixture switches it and leaves it switched until the destructor goes back to
 * English. Failures inside the loops are expectations with a path or a term as their message, so
 * one run lists the bad entries together.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

#include "engine/data/Localization.h"
#include "engine/data/Resource.h"
#include "engine/render/TextLayout.h"
#include "game/foundation/Validation.h"
#include "game/menus/account/ConnectDialog.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/RararadiProDraws.h"
#include "tests/support/DialogsDevice.h"

struct Languages : DialogsDevice {
    // Gives the marks as a set, so a translation may reorder or repeat them: "{1} of {0}, {0}" and
    // "{0}: {1}" both give {0} and {1}.
    static std::set<std::string> PlaceholdersOf(const std::string& text) {
        static const std::regex PLACEHOLDER(R"(\{\d+\})");
        return {std::sregex_token_iterator(text.begin(), text.end(), PLACEHOLDER), {}};
    }
    // The switch outlasts the lookup. The text is returned by value, so two calls with different
    // languages can stand in one comparison, in whichever order they are evaluated.
    static std::string In(const char* language, const std::string& term) {
        EXPECT_TRUE(Localization::SetLanguage(language));
        return Localization::Get(term);
    }
    // Brands and addresses are the same everywhere, and a friend is found by the name as it is typed.
    static bool HasEnglish(const std::string& text) {
        // The two raw strings join into one pattern, and the first ends in a bar so that iOS and
        // Kongregate stay separate alternatives. Tags and paths are cut out too, since their
        // letters are not words that a player reads.
        static const std::regex NO_WORDS(R"(<[^>]*>|Pages/\S+|~/\S+|Facebook|Android|Game Center|Google|iOS|)"
                                         R"(Kongregate|Steam|Twitch|Xbox|名字 Pip)");
        // Two Latin letters in a row count as English. A single one passes, so "按 A" is fine while
        // "按 OK" is not.
        static const std::regex WORD("[A-Za-z]{2}");
        return std::regex_search(std::regex_replace(text, NO_WORDS, ""), WORD);
    }
    static std::vector<std::string> Terms() {
        std::vector<std::string> terms;
        std::istringstream table(*Resources::LoadFile("Localization.csv"));
        // Cutting at the first comma relies on terms that are never quoted and hold no comma
        // themselves.
        for (std::string line; std::getline(table, line);) terms.push_back(line.substr(0, line.find(',')));
        // The first line holds the headings of the columns, not a term.
        terms.erase(terms.begin());
        return terms;
    }
    // The files below a folder of the repository, by their paths.
    static std::map<std::string, std::string> Sources(const char* folder, const char* extension) {
        // The folder is sought two levels above the resources: with resources in a/b/c, "game"
        // becomes a/game.
        auto root = (std::filesystem::path(Resources::Folder()) / "../.." / folder).lexically_normal();
        std::map<std::string, std::string> files;
        // Reading up to a null character takes a whole text file in one go. The keys are relative
        // to the given folder, as in "scenes/Controls.json" for "content".
        for (auto& entry : std::filesystem::recursive_directory_iterator(root))
            if (entry.path().extension() == extension)
                std::getline(std::ifstream(entry.path()), files[entry.path().lexically_relative(root)], '\0');
        // Without a single file, the loops of the callers would pass having checked nothing.
        EXPECT_FALSE(files.empty());
        return files;
    }
    // Visits a member before it descends into its value, so nested members are visited as well.
    // Items of an array have no key and are merely walked through.
    static void ForEachMember(const Json& json, const std::function<void(const JsonMember&)>& visit) {
        if (json.IsArray())
            for (auto& item : json.AsItems()) ForEachMember(item, visit);
        if (!json.IsObject()) return;
        for (auto& member : json.AsMembers()) {
            visit(member);
            ForEachMember(member.value, visit);
        }
    }
    // Hands over the values that are texts, at whatever depth, but not the keys of the members.
    static void ForEachText(const Json& json, const std::function<void(const std::string&)>& visit) {
        if (json.IsText()) visit(json.AsText());
        if (json.IsArray())
            for (auto& item : json.AsItems()) ForEachText(item, visit);
        if (json.IsObject())
            for (auto& member : json.AsMembers()) ForEachText(member.value, visit);
    }
    // A character that no font has is painted as the same box as one that nobody has assigned.
    static void ExpectGoodChinese(const std::string& text, const std::string& where) {
        // An empty text holds no English either, so a caller to whom emptiness matters has to
        // check that itself.
        EXPECT_FALSE(HasEnglish(text)) << where << ": " << text;
        // The page and the corner on it together tell which picture is drawn. Comparing the corner
        // alone would confuse letters that lie at the same spot of different pages.
        auto box = TextLayout("\U000F0000", {}).Quads().at(0);
        for (auto& letter : TextLayout(text, {}).Quads())
            EXPECT_FALSE(letter.page == box.page && letter.uv.x == box.uv.x && letter.uv.y == box.uv.y)
                << where << " has a character that the fonts lack: " << text;
    }
    // The language would otherwise leak into whichever test runs next in this process.
    ~Languages() { Localization::SetLanguage("en"); }
};

// A missing text would fall back on the English one unnoticed, so the lines themselves are read.
TEST_F(Languages, EveryTermStandsOnceAndInBoth) {
    // Three fields, each at least one character long. A text is either plain, without commas and
    // quotes, or quoted with inner quotes doubled. So A/B,"Hi, you",你好 matches, while A/B,Hi, does
    // not, as its last field is empty. The match must cover the whole line, so a fourth column
    // fails too.
    const std::regex LINE(R"(([^,]+),("([^"]|"")+"|[^,"]+),("([^"]|"")+"|[^,"]+))");
    std::istringstream table(*Resources::LoadFile("Localization.csv"));
    std::set<std::string> terms;
    for (std::string line; std::getline(table, line);) {
        std::string term = line.substr(0, line.find(','));
        // Inserting reports false for a term that is already in the set.
        EXPECT_TRUE(terms.insert(term).second) << "doubled: " << term;
        EXPECT_TRUE(std::regex_match(line, LINE)) << "needs an English and a Chinese text: " << line;
        EXPECT_EQ(PlaceholdersOf(In("zh-CN", term)), PlaceholdersOf(In("en", term))) << term;
    }
    // The line of headings was counted as well, hence more than one.
    EXPECT_GT(terms.size(), 1u);
}

// The check hands back the name to use, so getting the same text back means that nothing in it was
// refused or replaced.
TEST_F(Languages, TheNamesThatTheGameSuggestsAreAllowed) {
    for (auto language : {"en", "zh-CN"})
        for (auto term :
             {"Drawing/DefaultName", "Drawing/Placeholder_MyRararadi", "Drawing/Placeholder_MyAxe"})
            EXPECT_EQ(Validation::VerifyDrawingName(In(language, term)), In(language, term));
}

TEST_F(Languages, TheChineseColumnIsChineseAndTheFontsHaveIt) {
    for (auto& term : Terms()) ExpectGoodChinese(In("zh-CN", term), term);
}

TEST_F(Languages, QuestsAchievementsAndNewsComeInBoth) {
    // Counts the texts found, so that a changed shape of the files cannot turn this into a test
    // that looks at nothing.
    int texts = 0;
    for (auto& [path, file] : Sources("content/Json", ".json"))
        ForEachMember(*Json::Parse(file), [&](const JsonMember& member) {
            // An object with an "en" member is taken for one text in several languages, whatever
            // the key above it is called.
            if (!member.value.IsObject() || !member.value.Find("en")) return;
            texts++;
            std::string english = member.value["en"].AsText(), chinese = member.value["zh-CN"].AsText();
            // Either both are filled or both are empty; a text that is left blank on purpose has
            // to be blank in both.
            EXPECT_EQ(chinese.empty(), english.empty()) << path << ": " << english;
            EXPECT_EQ(PlaceholdersOf(chinese), PlaceholdersOf(english)) << path << ": " << english;
            ExpectGoodChinese(chinese, path);
        });
    EXPECT_GT(texts, 0);

    // The news have another shape, a list with one page for each language, so the walk above does
    // not recognise them.
    Json news = *Json::Parse(*Resources::LoadFile("Service/News.json"));
    for (auto& item : news.AsItems()) {
        std::map<std::string, std::string> pages;
        // The parts of a page are joined, so one of them may be empty as long as the page says
        // something. Asking the map for a language that has no page yields an empty text, which
        // then fails below.
        for (auto& page : item["Body"]["Message"].AsItems())
            pages[page["Language"].AsText()] =
                page["Title"].AsText() + page["SubHeading"].AsText() + page["MessageBody"].AsText();
        EXPECT_FALSE(pages["en"].empty() || pages["zh-CN"].empty()) << item["NewsId"].AsText();
        ExpectGoodChinese(pages["zh-CN"], item["NewsId"].AsText());
    }
}

// The texts of these terms are themselves paths of resources, and each language may name its own
// file.
TEST_F(Languages, TheTermsAndTheHelpShipInBoth) {
    for (auto language : {"en", "zh-CN"})
        for (auto term : {"Tos/URL", "SettingsPanel/SupportURL"})
            EXPECT_TRUE(Resources::Exists(In(language, term))) << language << " " << term;
}

TEST_F(Languages, WhatTheGameHasNamedIsTranslatedButNotWhatThePlayerHas) {
    Localization::SetLanguage("zh-CN");
    auto& catalog = CatalogData::Instance();
    ASSERT_FALSE(catalog.catalog.empty());
    for (auto& item : catalog.catalog) {
        // The gift is read only after the lookup has returned true, which the order of the
        // conditions ensures.
        std::shared_ptr<DrawingData> gift;
        if (item->ItemClass == "PremiumDrawing" &&
            catalog.GetDrawingFromCatalogItem(SketchbookDrawingType::Tree, item, gift))
            ExpectGoodChinese(gift->ShownName(), item->ItemId);
        if (item->ItemClass != "Enhancement") continue;
        // An enhancement has two terms, its name and its description, both made from its ItemId:
        // "Enhancements/" + ItemId, with or without "_Description".
        for (auto ending : {"", "_Description"})
            ExpectGoodChinese(Localization::Get("Enhancements/" + item->ItemId + ending), item->ItemId);
    }
    // One drawing is used for both halves. With the same name, the type alone decides whether
    // ShownName translates it or returns it as it stands.
    DrawingData hero;
    for (auto& ready : Resources::Load<RararadiProDraws>("RararadiProDraws")->newDraws) {
        hero.name = ready.name;
        hero.type = DrawingType::RararadiPro;
        ExpectGoodChinese(hero.ShownName(), ready.itemInstanceId);
        hero.type = DrawingType::Rararadi;
        EXPECT_EQ(hero.ShownName(), ready.name);
    }
}

TEST_F(Languages, TheServicesRefusalsAreTranslated) {
    // Going through the whole enum means that a newly added code is tested without a change here.
    // The answer of Explain is treated as a term and looked up.
    for (auto error : EnumValues<ServiceErrorCode>()) {
        Localization::SetLanguage("zh-CN");
        std::string message = ConnectDialog::Explain(ConnectResultCode::COMMON_FAILED, "Not so", error);
        ExpectGoodChinese(Localization::Get(message), ToText(error));
    }
}

TEST_F(Languages, ScenesAndPicturesHoldNoWordsOfTheirOwn) {
    const std::set<std::string> SHOWING = {"Text", "Button", "Toggle", "InputField", "Dropdown"};
    for (auto& [path, file] : Sources("content", ".json")) {
        if (path == "scenes/Controls.json") continue;  // the engine's specimen, to which no way leads
        ForEachMember(*Json::Parse(file), [&](const JsonMember& member) {
            // Other components may use fields of the same names for things that nobody reads, so
            // they are passed over.
            if (!SHOWING.contains(member.key) || !member.value.IsObject()) return;
            for (auto field : {"text", "label", "hintText", "options"})
                if (auto words = member.value.Find(field)) {
                    // Writing the value back as JSON lets one check serve both a single text and a
                    // list of options.
                    EXPECT_FALSE(HasEnglish(words->Write())) << path << ": " << words->Write();
                }
            // An empty term is allowed and means that the label has none; any other must be in the
            // table.
            if (auto term = member.value.Find("term")) {
                EXPECT_TRUE(term->AsText().empty() || Localization::Find(term->AsText()))
                    << path << ": " << term->AsText();
            }
        });
    }
    // Words inside a picture could not follow the language.
    for (auto& [path, file] : Sources("content", ".svg")) EXPECT_EQ(file.find("<text"), file.npos) << path;
}

// Whatever looks like "River/Welcome" is a term, a file or the path of an object.
TEST_F(Languages, WhatContentSaysStandsInTheTable) {
    std::set<std::string> files, objects;
    std::filesystem::path folder = Resources::Folder();
    // Paths lose their extension because content names resources without it: Service/News.json is
    // kept as "Service/News".
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder))
        files.insert(entry.path().lexically_relative(folder).replace_extension().generic_string());

    // The parsed files are kept for two passes, since a text may name an object that is defined in
    // a file read later.
    std::map<std::string, Json> sources;
    for (auto extension : {".json", ".machine"})
        for (auto& [path, file] : Sources("content", extension)) sources[path] = *Json::Parse(file);
    for (auto& [path, source] : sources)
        ForEachMember(source, [&](const JsonMember& member) {
            if (member.key == "name" || member.key == "at") objects.insert(member.value.AsText());
        });

    // The whole text must be two words around one slash. "River/Welcome" fits, but
    // "Interface/Panels/News" and a sentence with a slash in it do not.
    const std::regex TERM(R"((\w+)/(\w+))");
    for (auto& [path, source] : sources)
        ForEachText(source, [&](const std::string& text) {
            std::smatch parts;
            if (!std::regex_match(text, parts, TERM) || files.contains(text)) return;
            // Both halves must be names of objects somewhere in the content; whether one lies
            // below the other is not checked.
            if (objects.contains(parts[1]) && objects.contains(parts[2])) return;
            EXPECT_TRUE(Localization::Find(text)) << path << ": " << text;
        });
}

// It sees a literal that goes straight onto a label, not one that travels there in a variable.
TEST_F(Languages, CodeNamesTermsAndNotWords) {
    // Finds a letter inside the literal, skipping whole {...} groups. X and x do not count,
    // because they stand for "times": "x{}" and "{name}: " pass, "Level {}" is reported.
    const std::regex WORDS(
        R"re((->text = |SetLabel\(|SetTitle\(|ShowAlert\()(Format\()?"([^"{]|\{[^}]*\})*[A-WYZa-wyz])re");
    // The bracket or semicolon after the quote makes sure that the literal is the whole term. A
    // term put together from pieces, such as "Enhancements/" + id, is not matched, as its first
    // piece would never be in the table.
    const std::regex TERM(R"re((Localization::Get\(|->term = )"([^"]+)"[);])re");
    for (auto& [path, file] : Sources("game", ".cpp")) {
        std::istringstream lines(file);
        for (std::string line; std::getline(lines, line);) {
            // Both patterns need a quote, so lines without one are spared the slow matching.
            if (line.find('"') == line.npos || line.find("debugField") != line.npos) continue;
            std::smatch found;
            if (std::regex_search(line, found, TERM)) {
                EXPECT_TRUE(Localization::Find(found.str(2))) << path << ":" << line;
            }
            EXPECT_FALSE(std::regex_search(line, WORDS)) << path << ":" << line;
        }
    }
}
