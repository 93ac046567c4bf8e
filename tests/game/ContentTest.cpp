/*
 * Reads the templates, machines and scenes in the content folder and fails on what is complained
 * of meanwhile. Files lists the paths, IsTemplate tells templates from other JSON by their
 * content, and the complaints are taken after each file, so that a failure names the file at
 * fault. Scenes are also run for a while and then searched for rewards that a player could not
 * get; the set of owned colours passes from scene to scene, so the order of the scenes decides
 * which one is blamed.
 */
#include <filesystem>
#include <regex>
#include <set>

#include "engine/audio/Audio.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneFile.h"
#include "engine/core/Template.h"
#include "engine/data/Resource.h"
#include "engine/machines/StateMachine.h"
#include "game/appflow/TransitionControl.h"
#include "game/audio/AudioConstants.h"
#include "game/level/collectibles/Chest.h"
#include "game/level/collectibles/CollectColorBuddy.h"
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

// Everything that scenes and templates name must exist: classes, fields, operations, objects and pictures.
struct ContentTest : World {
    Complaints complaints;

    static std::vector<std::string> Files(const std::string& folder, const std::string& extension = ".json") {
        // Paths are relative to the content folder and lose their extension, as the loading calls
        // expect: "scenes/Intro.json" becomes "scenes/Intro". An empty folder name searches the
        // whole content, and a missing folder gives an empty list.
        std::vector<std::string> paths;
        std::filesystem::path content = Resources::Folder();
        if (!std::filesystem::exists(content / folder)) return paths;
        for (auto& entry : std::filesystem::recursive_directory_iterator(content / folder))
            if (entry.path().extension() == extension)
                paths.push_back(
                    entry.path().lexically_relative(content).replace_extension().generic_string());
        // A directory is walked in no fixed order, so without sorting a colour found twice could
        // be blamed on a different scene from run to run.
        std::ranges::sort(paths);
        return paths;
    }

    static bool IsTemplate(const Json& content) {
        if (content.Find("template") || content.Find("children")) return true;
        // A component's name as a key marks a template, unless its value is mere text:
        // {"StateMachine": {}} counts, {"StateMachine": "x"} does not.
        return std::ranges::any_of(content.AsMembers(), [](const JsonMember& member) {
            const TypeInfo* type = TypeInfo::Find(member.key);
            return type && type->component && !member.value.IsText();
        });
    }
};

TEST_F(ContentTest, TemplatesNameOnlyWhatExists) {
    int templates = 0;
    for (auto& path : Files("")) {
        auto content = Json::Parse(*Resources::LoadFile(path + ".json"));
        ASSERT_TRUE(content) << path << " is no JSON";
        if (!IsTemplate(*content)) continue;
        templates++;
        EXPECT_TRUE(Resources::Load<Template>(path)) << path;
        EXPECT_EQ(complaints.Take(), std::vector<std::string>{}) << path;
    }
    // Without this the test would pass if no file were recognised as a template.
    EXPECT_GT(templates, 0);
}

TEST_F(ContentTest, MachineFilesNameOnlyWhatExists) {
    // What each is added to in play, whose operations it may call.
    const std::map<std::string, std::string> HOSTS = {
        {"FsmTemplates/BubbleWindEffectTemplate", "BubbleDrawing"},
        {"FsmTemplates/LodeBubbleEffectTemplate", "WorldDrawing"}};
    auto paths = Files("", ".machine");
    EXPECT_FALSE(paths.empty());
    for (auto& user : Files("")) {  // those that are part of a template are read with it
        std::string text = *Resources::LoadFile(user + ".json");
        // The path must stand in the text exactly so, with one space after the colon; a machine
        // named in another way stays in the list and is read by itself.
        std::erase_if(paths,
                      [&](auto& path) { return text.find("\"template\": \"" + path + '"') != text.npos; });
    }
    for (auto& path : paths) {
        // The machine is read as the single component of a bare object, to which its host is added
        // if its operations need one.
        Json host = Json::Object({{"StateMachine", Json::Object({{"template", path}})}});
        if (HOSTS.contains(path)) host[HOSTS.at(path)] = Json::Object();
        SceneFile::Read(host, path);
        EXPECT_EQ(complaints.Take(), std::vector<std::string>{}) << path;
    }
}

// A machine's sound is neither silent nor, as nobody stops it, endless.
TEST_F(ContentTest, WhatAMachinePlaysIsHeardAndEnds) {
    const std::regex SOUND(R"re("(?:AudioToolkitPlay|reference|sound|hitSound)": "(\w+)")re");
    for (std::string extension : {".json", ".machine"})
        for (auto& path : Files("", extension)) {
            std::string text = *Resources::LoadFile(path + extension);
            for (std::sregex_iterator use(text.begin(), text.end(), SOUND), end; use != end; ++use) {
                std::string name = (*use)[1];
                EventInstance sound = Audio::Create(AudioConstants::TryGetEventPath(name).value_or(""));
                EXPECT_TRUE(sound.IsValid() && !sound.IsEndless()) << name << " in " << path;
                sound.Release();
            }
        }
}

// What is remembered under one name is found only once. A colour that no palette has cannot be picked, and
// one that the player has already takes its buddy away.
static void ExpectNoRewardToBeLost(const std::string& scene, std::set<PalloColor>& owned) {
    // Names and keys need to differ only within a scene, so these sets start empty, while owned
    // keeps what earlier scenes gave.
    std::set<std::string> things, chests;
    for (auto& machine : Find::All<StateMachine>(true)) {
        bool remembers =
            machine->HasVariable("saved") && !machine->Get<std::vector<std::string>>("saved").empty();
        if (!remembers && !machine->GetComponent<Chest>()) continue;
        EXPECT_TRUE(things.insert(machine->object.name).second)
            << scene << " has two " << machine->object.name;
    }
    std::string drops = *Resources::LoadFile("Json/DropData.json");
    for (auto& chest : Find::All<Chest>(true)) {
        EXPECT_TRUE(chests.insert(chest->chestKey).second) << scene << " has two keys " << chest->chestKey;
        // The kind is the name up to its first space, so "Chest (1)" gives "Chest"; a name without
        // a space is kept whole.
        std::string kind = chest->object.name.substr(0, chest->object.name.find(' '));
        EXPECT_TRUE(chest->rewardCollectiblePrefab || drops.find('"' + kind + '"') != drops.npos)
            << scene << " has no drops for " << chest->object.name;
    }
    for (auto& buddy : Find::All<CollectColorBuddy>(true)) {
        auto hasIt = [&](auto& palette) { return std::ranges::count(palette.colors, buddy->buddyColor) > 0; };
        EXPECT_TRUE(std::ranges::any_of(PalloColors::palettes, hasIt))
            << scene << ": " << ToText(buddy->buddyColor);
        EXPECT_TRUE(owned.insert(buddy->buddyColor).second) << scene << ": " << ToText(buddy->buddyColor);
    }
}

TEST(Scenes, EveryOneRunsWithoutComplaint) {
    auto scenes = ContentTest::Files("scenes");
    EXPECT_FALSE(scenes.empty());
    NextScene::Clear();  // else "Transition" goes on to where an earlier test was going
    // The starting colours count as owned from the beginning, so a buddy that offers one of them
    // fails too.
    std::set colours(PalloColors::StartingColors.begin(), PalloColors::StartingColors.end());
    for (auto& path : scenes) {
        Complaints complaints;
        {
            Loop loop;
            Scenes::Load(path.substr(path.find('/') + 1));
            // Ninety frames of a thirtieth of a second make three seconds of play.
            for (int frame = 0; frame < 90; frame++) loop.Step(1 / 30.0f);
            ExpectNoRewardToBeLost(path, colours);
        }
        EXPECT_EQ(complaints.Take(), std::vector<std::string>{}) << path;
    }
}
