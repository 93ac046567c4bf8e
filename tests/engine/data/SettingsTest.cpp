/*
 * Checks that settings and secrets outlast the process's memory, and that a damaged file costs as
 * little as possible. The settings test saves, changes the values in memory and reloads, so what
 * it reads afterwards can only come from disk. The secrets test goes through ProtectedStore and
 * reads the same file raw through Files, to see what lies open in it and to damage it.
 */
#include "engine/data/Settings.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>

#include "engine/data/Files.h"
#include "engine/data/ProtectedStore.h"

TEST(Settings, LastOnceTheyWereSaved) {
    Settings::SetText("name", "Ink \"the\" \n Wood");
    Settings::SetInteger("stage", -7);
    Settings::SetNumber("volume", 0.1f);
    Settings::SetNumber("whole", 2);
    EXPECT_TRUE(Settings::Save());
    // Neither this nor the removal is saved, so Reload has to undo both.
    Settings::SetText("name", "not saved");
    Settings::Remove("stage");
    EXPECT_FALSE(Settings::Has("stage"));

    Settings::Reload();
    EXPECT_EQ(Settings::GetText("name"), "Ink \"the\" \n Wood");
    EXPECT_EQ(Settings::GetInteger("stage"), -7);
    EXPECT_EQ(Settings::GetNumber("volume"), 0.1f);
    EXPECT_EQ(Settings::GetNumber("whole"), 2);
    // The name holds text, so asking for a whole number gives the fallback 5.
    EXPECT_EQ(Settings::GetInteger("name", 5), 5);
    EXPECT_EQ(Settings::GetText("missing", "otherwise"), "otherwise");

    // A file of noise is kept for whoever can mend it, and the last good one takes its place.
    EXPECT_TRUE(Files::Write("Settings.json", "{\"name\": \"cut o"));
    Settings::Reload();
    EXPECT_EQ(Settings::GetInteger("stage"), -7);
    EXPECT_EQ(Files::Read("Settings.json.broken-1"), "{\"name\": \"cut o");
}

TEST(ProtectedStore, KeepsSecretsFromOthers) {
    std::string file = Files::Folder() + "/Protected.dat", key = Files::Folder() + ".key";
    EXPECT_EQ(ProtectedStore::Get("password"), "");
    ASSERT_TRUE(ProtectedStore::Set("password", "correct horse"));
    ASSERT_TRUE(ProtectedStore::Set("token", "battery staple"));
    EXPECT_EQ(ProtectedStore::Get("password"), "correct horse");
    for (auto& path : {file, key}) {
        struct stat info;
        ASSERT_EQ(stat(path.c_str(), &info), 0);
        // The mask leaves the nine permission bits, and 0600 lets only the owner read and write.
        EXPECT_EQ(info.st_mode & 0777, 0600u) << path;
    }
    std::string hidden = *Files::Read("Protected.dat");
    EXPECT_EQ(hidden.find("horse"), std::string::npos);
    EXPECT_EQ(hidden.find("password"), std::string::npos);
    ProtectedStore::Remove("password");
    EXPECT_EQ(ProtectedStore::Get("password"), "");
    EXPECT_EQ(ProtectedStore::Get("token"), "battery staple");

    // Changed by a single bit, cut off, or opened without the key: nothing comes out, and the file is kept.
    hidden = *Files::Read("Protected.dat");
    std::string changed = hidden;
    changed.back() ^= 1;
    int aside = 0;
    // Each Get must leave the bad content under the next number, so the three rounds end with
    // broken-3.
    for (std::string content : {changed, hidden.substr(0, 20), std::string()}) {
        EXPECT_TRUE(Files::Write("Protected.dat", content));
        EXPECT_EQ(ProtectedStore::Get("token"), "");
        EXPECT_EQ(Files::Read("Protected.dat.broken-" + std::to_string(++aside)), content);
    }
    // The intact bytes return first, so the empty answer below comes from the missing key alone.
    EXPECT_TRUE(Files::Write("Protected.dat", hidden));
    std::filesystem::remove(key);
    EXPECT_EQ(ProtectedStore::Get("token"), "");
    EXPECT_TRUE(ProtectedStore::Set("token", "new"));
    EXPECT_EQ(ProtectedStore::Get("token"), "new");
}
