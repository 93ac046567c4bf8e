/*
 * Checks the rules for user names, passwords, mail addresses and drawing names, and how versions
 * are read and compared. The name and password checks return a verdict and also fill a list of
 * messages.
 */
#include "game/foundation/Validation.h"

#include <gtest/gtest.h>

#include "game/foundation/AppVersion.h"

TEST(ValidationTest, NamesAndPasswordsCountCharacters) {
    struct Case {
        bool (*verify)(std::string_view, Validation::Errors&);
        std::string text, message;
    };
    // Lengths count characters, not bytes: "éé" takes four bytes but is too short. Both limits are
    // inclusive, and direction marks or flag letters alone leave a blank name.
    for (auto& c : std::vector<Case>{
             {Validation::VerifyUsername, "", "Username is blank"},
             {Validation::VerifyUsername, "\u200E\u200F\u2067\U0001F1E9", "Username is blank"},
             {Validation::VerifyUsername, "éé", "Username does not meet minimum requirements (3)."},
             {Validation::VerifyUsername, "ééé", ""},
             {Validation::VerifyUsername, std::string(30, 'a'), ""},
             {Validation::VerifyUsername, std::string(31, 'a'), "Username is too long, max length is 30."},
             {Validation::VerifyPassword, "12345", "Password does not meet minimum requirements (6)."},
             {Validation::VerifyPassword, "123456", ""},
             {Validation::VerifyPassword, std::string(101, '*'),
              "Password is too long, max length is 100."}}) {
        Validation::Errors errors;
        EXPECT_EQ(c.verify(c.text, errors), c.message.empty()) << c.text;
        // Exactly one message is expected, so a blank name is not also reported as too short.
        EXPECT_EQ(errors, c.message.empty() ? Validation::Errors{} : Validation::Errors{c.message});
    }
}

TEST(ValidationTest, MailAddresses) {
    // A quoted first part may hold spaces, an @ and an escaped quote, which are refused without
    // the quotes.
    for (const char* good : {"a@bc.de", "First.Last+ink@mail-1.example.co.uk", R"("a b@c\"d"@ex.am)",
                             "x@1ü_a1.com", "{o}@ab.cd"})
        EXPECT_TRUE(Validation::VerifyEmail(good)) << good;
    for (const char* bad :
         {"", "a", "@bc.de", "a@b.de", "a@bc.d", "a@bc.d1", "a..b@cd.ef", ".a@bc.de", "a.@bc.de", "a b@cd.ef",
          "a@b@cd.ef", "a@-bc.de", "a@bc-.de", "a@bc.de.", R"("a"b"@cd.ef)", R"("a\"@cd.ef)", R"("@cd.ef)"})
        EXPECT_FALSE(Validation::VerifyEmail(bad)) << bad;
    // A very long text has to be refused without exhausting the stack, as a deeply recursive
    // matcher might.
    EXPECT_FALSE(Validation::VerifyEmail(std::string(1'000'000, 'a') + "!"));
}

TEST(ValidationTest, ADrawingsNameKeepsLettersOfEveryScript) {
    // Spaces, marks and both slashes are dropped, while dots stay.
    EXPECT_EQ(Validation::VerifyDrawingName("My sword!/..\\"), "Mysword..");
    EXPECT_EQ(Validation::VerifyDrawingName("Été_剑-меч.2"), "Été_剑-меч.2");
    EXPECT_EQ(Validation::VerifyDrawingName("\xF0\x9F\x98\x80\n"), "");
}

TEST(AppVersionTest, NumbersDecideAndTheCommitDoesNot) {
    // Compared as text, "10" would come before "9"; the parts have to be compared as numbers.
    EXPECT_GT(AppVersion("1.10.0"), AppVersion("1.9.9"));
    EXPECT_EQ(AppVersion("2.0.0", "abc"), AppVersion(2, 0, 0, "def"));
    // Reading stops at the part that is no number, so the 9 behind it counts as 0 too.
    EXPECT_EQ(AppVersion("4.x.9"), AppVersion(4, 0, 0));
    EXPECT_EQ(AppVersion("2.7", "abc").Full(), "2.7.0.abc");
    // A commit of blanks counts as none and leaves no dot at the end.
    EXPECT_EQ(AppVersion("", "  ").Full(), "0.0.0");
}

TEST(AppVersionTest, TheRunningGameKnowsItsVersion) {
    // A version that could not be read would come out as 0.0.0 and fail here.
    EXPECT_GT(AppVersion::CurrentVersion(), AppVersion(0, 0, 0));
    EXPECT_NE(AppVersion::CurrentVersion().Commit, "");
}
