/*
 * Exercises the file layer on a real folder: plain reads and writes, paths that lead out of the
 * folder, spares that stand in for damaged files, groups of changes that take effect as one, and
 * saves in the background. Failures come from a full disk, a disk that refuses a chosen change, or
 * a process that is killed. Background work goes on between calls, so tests call WaitForSaves or
 * WaitForSpares before they rely on what lies on the disk. After an interruption, Claim brings a
 * half-made group back to one consistent state.
 */
#include "engine/data/Files.h"

#include <gtest/gtest.h>
#include <linux/capability.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <sys/resource.h>
#include <filesystem>
#include <fstream>
#include <semaphore>

#include "engine/core/Error.h"
#include "engine/data/Resource.h"
#include "tests/support/Complaints.h"
#include "tests/support/FailingDisk.h"
#include "tests/support/FullDisk.h"
#include "tests/support/KilledProcess.h"

namespace fs = std::filesystem;

TEST(Files, KeepWhatWasWritten) {
    ExpectedErrors expected{"Deep cannot be read"};
    // The length is given because the text holds a zero byte, where construction from a bare
    // literal would stop.
    std::string bytes("line\r\n\0\xFF end", 12);
    EXPECT_FALSE(Files::Read("Kept/Deep/Drawing.png"));
    ASSERT_TRUE(Files::Write("Kept/Deep/Drawing.png", "older and longer than what follows"));
    // This text is shorter than the first one, so leftovers of the older content would show at the
    // end of what is read.
    ASSERT_TRUE(Files::Write("Kept/Deep/Drawing.png", bytes));
    ASSERT_TRUE(Files::Write("Kept/b.json", ""));
    EXPECT_EQ(Files::Read("Kept/Deep/Drawing.png"), bytes);
    EXPECT_EQ(Files::Read(Files::Folder() + "/Kept/b.json"), "");
    EXPECT_FALSE(Files::Read("Kept/Deep"));
    EXPECT_EQ(Files::List("Kept"), (std::vector<std::string>{"Deep/", "b.json"}));

    // Each file set aside takes the next number, so the first broken copy is kept; the third call
    // finds no file and returns false.
    EXPECT_TRUE(Files::SetAside("Kept/b.json"));
    EXPECT_TRUE(Files::Write("Kept/b.json", "again"));
    EXPECT_TRUE(Files::SetAside("Kept/b.json"));
    EXPECT_FALSE(Files::SetAside("Kept/b.json"));
    EXPECT_EQ(Files::List("Kept"), (std::vector<std::string>{"Deep/", "b.json.broken-1", "b.json.broken-2"}));

    EXPECT_TRUE(Files::Delete("Kept"));
    EXPECT_FALSE(Files::Delete("Kept"));
    // An empty path names nothing that may be deleted: the call returns false and the folder
    // itself stays.
    EXPECT_FALSE(Files::Delete(""));
    EXPECT_TRUE(fs::exists(Files::Folder()));
}

TEST(Files, StayInTheirFolder) {
    fs::path outside = fs::path(Files::Folder()).parent_path();
    std::ofstream(outside / "secret.txt") << "secret";
    fs::create_directories(Files::Folder() + "/Inside");
    fs::create_directory_symlink(outside, Files::Folder() + "/way-out");
    // The target does not exist yet, so a write that followed this link would create a file
    // outside. That is why not-yet.txt must still be missing at the end.
    fs::create_symlink(outside / "not-yet.txt", Files::Folder() + "/Inside/nowhere");
    // A link that stays inside the folder is allowed: a write through way-in lands in Inside.
    fs::create_directory_symlink("Inside", Files::Folder() + "/way-in");

    // Begins with the same characters as the folder but lies beside it, so a comparison of the
    // leading text alone would let it through.
    std::string neighbour = Files::Folder() + "-other/file";
    // A path that leads out, or holds a backslash, zero byte or line break, throws Error, while a
    // file that is merely missing gives an empty result.
    for (std::string path :
         {std::string("../secret.txt"), std::string("Inside/../../secret.txt"), std::string(".."),
          std::string("/etc/passwd"), neighbour, Files::Folder() + "/../secret.txt",
          std::string("way-out/secret.txt"), std::string("way-in/nowhere"), std::string("Inside\\..\\x"),
          std::string("a\0b", 3), std::string("a\nb")}) {
        EXPECT_THROW(Files::Read(path), Error) << path;
        EXPECT_THROW((void)Files::Write(path, "changed"), Error) << path;
        EXPECT_THROW(Files::Delete(path), Error) << path;
    }
    EXPECT_TRUE(fs::exists(outside / "secret.txt"));
    EXPECT_FALSE(fs::exists(outside / "not-yet.txt"));
    EXPECT_TRUE(Files::Write("way-in/file.txt", "fine"));
    EXPECT_EQ(Files::Read("Inside/file.txt"), "fine");

    EXPECT_FALSE(Resources::LoadFile("../CMakeLists.txt"));
    EXPECT_FALSE(Resources::Exists(""));
}

// However a write ends, the file holds what was written before or what was to be written, whole.
TEST(Files, SurviveAKillInTheMiddleOfAWrite) {
    // A page is 300000 copies of one letter, so a short file or a mixture of two writes shows at
    // once.
    auto page = [](int number) { return std::string(300000, char('a' + number % 26)); };
    ASSERT_TRUE(Files::Write("page.txt", page(0)));
    std::string unfinished = Files::Folder() + "/page.txt.writing";
    int cutOff = 0;
    for (int round = 0; round < 40; round++) {
        // A leftover of the previous round must go first, or the condition for the kill would hold
        // before the new write has begun.
        fs::remove(unfinished);
        // Writes without end until the kill; odd rounds go through Write, even ones through
        // WriteQuickly.
        auto writeOn = [&] {
            for (int number = round;; number++)
                (round % 2 ? Files::Write : Files::WriteQuickly)("page.txt", page(number));
        };
        KillOnce([&] { return fs::exists(unfinished); }, writeOn);
        cutOff += fs::exists(unfinished);
        auto content = Files::Read("page.txt");
        ASSERT_TRUE(content && content->size() == 300000);
        ASSERT_EQ(content->find_first_not_of(content->front()), std::string::npos);
    }
    EXPECT_GT(cutOff, 0) << "no write was caught in the middle: the test shows nothing";
    // A temporary file that the last kill left behind must not turn up in a listing.
    for (auto& name : Files::List()) EXPECT_NE(name, "page.txt.writing");
    EXPECT_TRUE(Files::Write("page.txt", "after"));
    EXPECT_EQ(Files::Read("page.txt"), "after");
}

// The callback returns false for content that is no number, which lets Load go on to the spare.
// The number is assigned only after the check, so "none" means that no content was accepted.
static std::string LoadNumber(const std::string& path) {
    std::string number = "none";
    Files::Load(path, [&](std::string_view content) {
        if (!ParseInteger(content)) return false;
        number = content;
        return true;
    });
    return number;
}

TEST(Files, ASavedFileComesBackFromItsSpare) {
    ExpectedErrors expected{"cannot be written"};
    std::string name = Files::Folder() + "/Saved/ink";
    std::pair<const char*, std::function<void()>> damages[] = {
        {"empty after a power cut", [&] { std::ofstream emptied(name); }},
        {"noise", [&] { std::ofstream(name) << "noise"; }},
        {"gone", [&] { fs::remove(name); }},
        {"a folder",
         [&] {
             fs::remove(name);
             fs::create_directories(name + "/deep");
         }},
        {"a link to the outside",
         [&] {
             fs::remove(name);
             fs::create_symlink("/etc/passwd", name);
         }},
        {"a later save was refused",
         [&] {
             // The refused save must leave the earlier number in place, so the loop below still
             // expects ink and not 0.
             FullDisk full;
             EXPECT_FALSE(Files::Save("Saved/ink", "0"));
         }},
    };
    int ink = 0;
    for (auto& [what, damage] : damages) {
        // Three saves for each damage, so the numbers expected after the six damages are 3, 6, 9,
        // 12, 15 and 18.
        for (int i = 0; i < 3; i++) ASSERT_TRUE(Files::Save("Saved/ink", ToText(++ink)));
        // Spares are made in the background; damage done too early could meet a spare that is
        // missing or holds an older number.
        Files::WaitForSpares();
        damage();
        EXPECT_EQ(LoadNumber("Saved/ink"), ToText(ink)) << what;
        EXPECT_EQ(Files::Read("Saved/ink"), ToText(ink)) << what;
    }
    // The noise is the second file to be set aside, after the empty one.
    EXPECT_EQ(Files::Read("Saved/ink.broken-2"), "noise");

    ASSERT_TRUE(Files::Move("Saved/ink", "Saved/Away/ink"));
    EXPECT_EQ(LoadNumber("Saved/ink"), "none") << "the spare goes along";
    // The spare has to go with the file, or the load below would bring back 18.
    Files::Delete("Saved/Away/ink");
    EXPECT_EQ(LoadNumber("Saved/Away/ink"), "none");
}

// A file that nobody has read before it is written.
TEST(Files, AFolderInPlaceOfAFileMakesRoomAndTheOtherWayRound) {
    ASSERT_TRUE(Files::Write("Friends.json/deep", "a folder"));
    ASSERT_TRUE(Files::Write("wire", "a file"));
    ASSERT_TRUE(Files::Write("Players", "a file"));
    // What stands in the way is renamed with a .broken number and kept, whether it is a folder
    // where a file is wanted or a file where a folder is wanted.
    EXPECT_TRUE(Files::Save("Friends.json", "[]"));
    EXPECT_TRUE(Files::WriteQuickly("wire/first", "wire"));
    EXPECT_TRUE(Files::Move("wire/first", "Players/anna/wire"));
    EXPECT_EQ(Files::Read("Players/anna/wire"), "wire");
    EXPECT_EQ(Files::Read("Friends.json.broken-1/deep"), "a folder");
    EXPECT_EQ(Files::Read("wire.broken-1"), "a file");
}

TEST(Files, OneReadErrorDestroysNothing) {
    ASSERT_TRUE(Files::Write("intact.txt", "hours of play"));
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    // With a soft limit of zero no file can be opened, though the file itself is intact; a rename
    // needs no descriptor and still works. The hard limit stays, so that the old soft limit can be
    // restored.
    rlimit none{0, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    // The unread file is moved aside, so the write that follows cannot replace the only copy of
    // its content.
    auto content = Files::ReadOrSetAside("intact.txt");
    setrlimit(RLIMIT_NOFILE, &before);

    EXPECT_FALSE(content);
    ASSERT_TRUE(Files::Write("intact.txt", "a new game"));
    EXPECT_EQ(Files::Read("intact.txt.broken-1"), "hours of play");
}

// Shows the three files in one text: "100 none 1" before the group of changes, "0 1 none" after
// it.
static std::string Village() {
    return LoadNumber("purse") + " " + LoadNumber("village/house") + " " + LoadNumber("village/ruin");
}

// The disk refuses one change, or the program is killed there: for each change in turn.
TEST(Files, ChangedTogetherAreAllAsBeforeOrAllAsAfter) {
    std::string folder = Files::Folder();
    // Grows to the number of disk changes seen while the loop runs, so each of them gets its turn
    // without a fixed count.
    int changes = 1;
    for (auto refuses : {FailingDisk::Refuses::One, FailingDisk::Refuses::AllFromThere}) {
        bool killed = refuses == FailingDisk::Refuses::AllFromThere;
        for (int at = 1; at <= changes; at++) {
            SCOPED_TRACE(Format("change {0}, killed {1}", at, killed));
            Files::Delete("village");
            ASSERT_TRUE(Files::Save("purse", "100") && Files::Save("village/ruin", "1"));
            {
                FailingDisk disk(at, refuses);
                Files::Together([&] {
                    Files::SaveInBackground("purse", "60");
                    // The inner group is part of the outer one, and its 0 comes after the 60 that
                    // may still wait in the background, so purse ends at 0.
                    Files::Together([] { EXPECT_TRUE(Files::Save("purse", "0")); });
                    EXPECT_TRUE(Files::Write("village/house", "1"));
                    EXPECT_TRUE(Files::Delete("village/ruin"));
                    EXPECT_EQ(Village(), "0 1 none") << "who reads sees what is saved so far";
                    EXPECT_EQ(Files::List("village"), std::vector<std::string>{"house"});
                });
                Files::WaitForSaves();
                changes = std::max(changes, disk.Changes());
                // Setting the folder again stands for a restart: Claim then has to work from what
                // is on the disk.
                if (killed) Files::SetFolder(folder);
            }
            {
                FullDisk full;  // putting back needs no room
                Files::Claim();
            }
            EXPECT_TRUE(Files::WaitForSaves());
            std::string now = Village();
            // After a single refusal the group must still be complete. Only a kill may undo it,
            // and then all three files have to be as before.
            EXPECT_TRUE(now == "0 1 none" || (killed && now == "100 none 1")) << now;
        }
    }
    // Claim has to get past an undo list that it cannot use, such as one naming a path outside the
    // folder, and remove it.
    for (std::string damaged : {" purse", "purse\nend", " ../x\nend"}) {
        ASSERT_TRUE(Files::Write("Undo.dat", damaged));
        Files::Claim();
        EXPECT_FALSE(Files::Exists("Undo.dat"));
    }
}

TEST(Files, ReadingWhatIsNotSavedYetLeavesNoSpareOfIt) {
    std::string folder = Files::Folder();
    Files::Together([&] {
        EXPECT_TRUE(Files::Write("house", "1"));
        // If this load made a spare of the unfinished content, the last load would bring back 1
        // although the group never ended.
        EXPECT_EQ(LoadNumber("house"), "1");
        Files::SetFolder(folder);  // as if the program was killed
    });
    EXPECT_EQ(LoadNumber("house"), "none");
}

TEST(Files, SavesThatWaitForASlowDiskBecomeOne) {
    // Spares still being made for an earlier test would be counted as changes here.
    Files::WaitForSpares();
    std::atomic<int> changes = 0;
    std::binary_semaphore isAwake{0};
    // The hook holds up the first disk change until isAwake is released, so that the other saves
    // pile up behind it.
    Disk::mayChange = [&] {
        if (changes++ == 0) isAwake.acquire();
        return true;
    };
    for (int ink = 0; ink <= 100; ink++) Files::SaveInBackground("ink", ToText(ink));
    isAwake.release();
    EXPECT_TRUE(Files::WaitForSaves());
    // One by one, the 101 saves would need at least 101 changes; fewer than ten means that waiting
    // saves were merged and the newest text won.
    EXPECT_LT(changes, 10);
    // The hook refers to local variables, so background work must be finished and the hook removed
    // before the test returns.
    Files::WaitForSpares();
    Disk::mayChange = {};
    EXPECT_EQ(LoadNumber("ink"), "100");
}

TEST(Files, WhatTheDiskRefusesWaitsWithAllThatFollows) {
    ExpectedErrors expected{"cannot be written"};
    ASSERT_TRUE(Files::Save("pencil", "0") && Files::Save("stage", "1"));
    // Reads past the Files layer. Files::Read answers with the save that is waiting, so it gives 2
    // while the disk still holds 1.
    auto onDisk = [](const char* name) { return Disk::Read(Files::Folder() + "/" + name); };
    {
        FullDisk full(10);
        Files::SaveInBackground("pencil", "larger than the disk");
        EXPECT_FALSE(Files::WaitForSaves());
        // A text this small would fit, as the write of "small" below shows; it is held back by the
        // older save, not by its size.
        Files::SaveInBackground("stage", "2");
        EXPECT_FALSE(Files::WaitForSaves());
        EXPECT_EQ(onDisk("stage"), "1") << "no stage without its pencil";
        EXPECT_EQ(Files::Read("stage"), "2");
        EXPECT_FALSE(Files::Save("stage", "3")) << "the older one has to come first";
        EXPECT_TRUE(Files::Write("else", "small")) << "has nothing to do with it";
        EXPECT_FALSE(Files::Move("stage", "Players/stage"));
    }
    // With room on the disk again, waiting is enough to carry out both saves; neither has to be
    // requested anew.
    EXPECT_TRUE(Files::WaitForSaves());
    EXPECT_EQ(onDisk("pencil"), "larger than the disk");
    EXPECT_EQ(onDisk("stage"), "2");
}

TEST(Files, SavesInTheBackgroundKeepTheirPlaceAmongAllElse) {
    for (int ink = 0; ink < 30; ink++) {
        std::string text = ToText(ink);
        Files::SaveInBackground("Order/ink", "older");
        Files::SaveInBackground("Order/ink", text);
        ASSERT_EQ(LoadNumber("Order/ink"), text);

        Files::SaveInBackground("Order/ink", "older");
        // The older save may still be waiting at this point; it must not land later and replace
        // the direct write.
        ASSERT_TRUE(Files::WriteQuickly("Order/ink", text));
        Files::WaitForSaves();
        ASSERT_EQ(Files::Read("Order/ink"), text);

        Files::Together([&] {
            Files::SaveInBackground("Order/page", text);
            EXPECT_EQ(Files::List("Order"), (std::vector<std::string>{"ink", "page"}));
            Files::SaveInBackground("Order/ink", "last");
        });
        ASSERT_EQ(Files::Read("Order/ink"), "last");

        Files::SaveInBackground("Order/ink", text);
        // Delete must cover the save that is still waiting too, or the file would come back.
        // Waiting for the spares gives a late one the chance to show up.
        ASSERT_TRUE(Files::Delete("Order"));
        Files::WaitForSpares();
        ASSERT_EQ(LoadNumber("Order/ink"), "none");
    }
    EXPECT_TRUE(Files::WaitForSaves());
}

TEST(Files, AFolderGoesInTheBackgroundAsOftenAsOneLikes) {
    for (int time = 0; time < 30; time++) {
        EXPECT_TRUE(Files::Write("wires/first", "a wire"));
        Files::SaveInBackground("wires/second", "another");
        // The second deletion finds no folder and still has to count as a success.
        for (int again = 0; again < 2; again++) {
            Files::DeleteInBackground("wires");
            // The listing is empty at once, even if the deletion has not reached the disk yet.
            EXPECT_EQ(Files::List("wires"), std::vector<std::string>());
            EXPECT_TRUE(Files::WaitForSaves());
        }
        EXPECT_EQ(Files::List("wires"), std::vector<std::string>());
    }
}

TEST(Files, SavedTogetherSurviveAKillAllOrNone) {
    auto nameOf = [](int file) { return Format("Deal/{0}", file); };
    constexpr int FILES = 30;
    auto save = [&](int number) {
        Files::Together([&] {
            for (int file = 0; file < FILES; file++) Files::SaveInBackground(nameOf(file), ToText(number));
        });
        Files::WaitForSaves();
    };
    save(0);
    int cutOff = 0;
    // The kill moves through changes 1, 4, 7 and so on up to 118, so it falls into different
    // stages of saving the 30 files.
    for (int change = 1; change <= 4 * FILES; change += 3) {
        KillAtChange(change, [&] {
            for (int number = 1;; number++) save(number);
        });
        // First and last file differ here when the kill cut a group in two; after Claim all 30
        // must hold the same number.
        cutOff += Files::Read(nameOf(0)) != Files::Read(nameOf(FILES - 1));
        Files::Claim();
        for (int file = 1; file < FILES; file++) ASSERT_EQ(LoadNumber(nameOf(file)), LoadNumber(nameOf(0)));
    }
    EXPECT_GT(cutOff, 0) << "no save was caught in the middle: the test shows nothing";
}

TEST(Files, BelongToOneProgramAtATime) {
    Files::Claim();
    pid_t second = fork();
    if (second == 0) {
        // The child starts with a copy of the parent's memory, claim included. Setting the folder
        // anew makes it ask like a separate program.
        Files::SetFolder(Files::Folder());
        try {
            Files::Claim();
        } catch (const Error&) {
            // Here 1 means refused and 0 claimed. _exit keeps the child from going on with the
            // tests and from running exit handlers.
            _exit(1);
        }
        _exit(0);
    }
    int status = 0;
    waitpid(second, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 1);
}

// A copy that root has put back, say. What may not be read would be taken for broken, and replaced.
TEST(Files, AreNotClaimedWhileTheyBelongToAnotherUser) {
    // Tries the claim in a child without capabilities. The exit codes are the reverse of the test
    // above: 1 means claimed, 0 refused, and 2 that the capabilities could not be dropped.
    auto isClaimed = [] {
        pid_t player = fork();
        if (player == 0) {
            __user_cap_header_struct self{_LINUX_CAPABILITY_VERSION_3, 0};
            __user_cap_data_struct none[_LINUX_CAPABILITY_U32S_3]{};  // else root may read everything
            if (syscall(SYS_capset, &self, none) != 0) _exit(2);
            try {
                Files::Claim();
            } catch (const Error&) {
                _exit(0);
            }
            _exit(1);
        }
        int status = 0;
        waitpid(player, &status, 0);
        EXPECT_NE(WEXITSTATUS(status), 2);
        return WEXITSTATUS(status) == 1;
    };
    ASSERT_TRUE(Files::Write("Drawings/hero", "hours of work"));
    // None of these may stop a claim, although they cannot be read or followed: a lost+found
    // folder as some file systems keep it, the rest of an unfinished write, and a link to nothing.
    std::string diskFolder = Files::Folder() + "/lost+found", cutOff = Files::Folder() + "/hero.writing";
    fs::create_directory(diskFolder);
    fs::create_symlink(diskFolder + "/there", Files::Folder() + "/link");
    std::ofstream(cutOff) << "half";
    for (auto& locked : {diskFolder, cutOff}) chmod(locked.c_str(), 0);
    EXPECT_TRUE(isClaimed()) << "none of these is the player's";
    // A saved file that cannot be read does block the claim, until it is set aside under another
    // name.
    chmod((Files::Folder() + "/Drawings/hero").c_str(), 0);
    EXPECT_FALSE(isClaimed());
    EXPECT_TRUE(Files::SetAside("Drawings/hero"));
    EXPECT_TRUE(isClaimed()) << "nobody reads it any more";
}
