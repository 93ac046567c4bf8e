/*
 * Checks calls put off to the next frame, the lasting device id, the choice of the data folder and
 * the opening of links. The last two change environment variables, which belong to the whole
 * process, so the tests set HOME and PATH back at their end. Links go to a small script instead of
 * a browser, and the script's file tells what arrived.
 */
#include "engine/services/Application.h"

#include <sched.h>
#include <stdlib.h>
#include <sys/stat.h>

#include "engine/core/Error.h"
#include "engine/data/Files.h"
#include "engine/data/Resource.h"
#include "engine/data/Settings.h"
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

using ApplicationTest = World;

TEST_F(ApplicationTest, GivesAnswersInOrder) {
    ExpectedErrors expected{"an answer's own"};
    std::string told;
    // The error thrown here must not keep "b" from running. The call added from inside waits for
    // the following step, so "c" is missing after the first.
    Application::Later([&] {
        told += "a";
        Application::Later([&] { told += "c"; });
        throw Error("an answer's own");
    });
    Application::Later([&] { told += "b"; });
    EXPECT_EQ(told, "");
    Step();
    EXPECT_EQ(told, "ab");
    Step();
    EXPECT_EQ(told, "abc");
}

TEST_F(ApplicationTest, KeepsTheDeviceId) {
    std::string id = Application::DeviceId();
    EXPECT_EQ(id.size(), 32u);
    // The id must outlast a reload of the settings and not be drawn afresh.
    Settings::Reload();
    EXPECT_EQ(Application::DeviceId(), id);
}

TEST_F(ApplicationTest, KeepsThePlayersFilesAtHomeUnlessAWholePathIsGiven) {
    std::string home = getenv("HOME");
    setenv("HOME", Files::Folder().c_str(), 1);
    // A value that is not a whole path is passed over, and the folder under HOME is used.
    for (auto given : {"", "relative"}) {
        setenv("XDG_DATA_HOME", given, 1);
        EXPECT_EQ(Application::UsualDataFolder("Game"), Files::Folder() + "/.local/share/Game/") << given;
    }
    setenv("XDG_DATA_HOME", (Files::Folder() + "/chosen").c_str(), 1);
    EXPECT_EQ(Application::UsualDataFolder("Game"), Files::Folder() + "/chosen/Game/");
    unsetenv("XDG_DATA_HOME");
    setenv("HOME", home.c_str(), 1);
}

TEST_F(ApplicationTest, OpensLinksWithoutAShell) {
    // A stand-in for the system's opener writes down what it was given.
    EXPECT_TRUE(Files::Write(
        "bin/xdg-open", "#!/bin/sh\nprintf '%s' \"$#:$1\" >\"$0.part\" && mv \"$0.part\" \"$0.link\"\n"));
    chmod((Files::Folder() + "/bin/xdg-open").c_str(), 0700);
    std::string path = getenv("PATH");
    setenv("PATH", (Files::Folder() + "/bin:" + path).c_str(), 1);

    for (auto refused :
         {"", "file:///etc/passwd", "javascript:alert(1)", "https://", "http:///x", "--help", "https://a b",
          "https://a\nb", " https://a", "Pages/None.html", "Pages/../Localization.csv"})
        EXPECT_FALSE(Application::OpenLink(refused)) << refused;
    auto given = [](const std::string& address) {
        // An answer left from the link before would end the wait below too early.
        Files::Delete("bin/xdg-open.link");
        EXPECT_TRUE(Application::OpenLink(address));
        while (!Files::Exists("bin/xdg-open.link")) sched_yield();
        return Files::Read("bin/xdg-open.link");
    };
    // Full of characters a shell would act on. The "1:" in front is the number of arguments, so
    // the link arrived in one piece and unchanged.
    std::string link = "HTTPS://example.com/$(id);`id`&'\"?a=1";
    EXPECT_EQ(given(link), "1:" + link);
    EXPECT_EQ(given("Pages/Help.en.html"), "1:" + Resources::Folder() + "/Pages/Help.en.html");

    // Without an opener on the path even a good link is answered with false.
    setenv("PATH", (Files::Folder() + "/nothing").c_str(), 1);
    EXPECT_FALSE(Application::OpenLink(link));
    setenv("PATH", path.c_str(), 1);
}
