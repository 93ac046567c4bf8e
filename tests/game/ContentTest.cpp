#include <filesystem>

#include "engine/core/Reflection.h"
#include "engine/core/SceneFile.h"
#include "engine/core/Template.h"
#include "engine/data/Resource.h"
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

// Everything that scenes and templates name must exist: classes, fields, operations, objects and pictures.
struct ContentTest : World {
    Complaints complaints;

    static std::vector<std::string> Files(const std::string& folder, const std::string& extension = ".json") {
        std::vector<std::string> paths;
        std::filesystem::path content = Resources::Folder();
        if (!std::filesystem::exists(content / folder)) return paths;
        for (auto& entry : std::filesystem::recursive_directory_iterator(content / folder))
            if (entry.path().extension() == extension)
                paths.push_back(
                    entry.path().lexically_relative(content).replace_extension().generic_string());
        std::ranges::sort(paths);
        return paths;
    }

    static bool IsTemplate(const Json& content) {
        if (content.Find("template") || content.Find("children")) return true;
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
    EXPECT_GT(templates, 0);
}

TEST_F(ContentTest, MachineFilesNameOnlyWhatExists) {
    // What each is added to in play, whose operations it may call.
    const std::map<std::string, std::string> HOSTS = {
        {"FsmTemplates/BubbleWindEffectTemplate", "BubbleDrawing"},
        {"FsmTemplates/LodeBubbleEffectTemplate", "WorldDrawing"}};
    auto paths = Files("", ".machine");
    EXPECT_FALSE(paths.empty());
    std::erase(paths, "Creatures/Behaviour");  // is part of templates, and read with them
    for (auto& path : paths) {
        Json host = Json::Object({{"StateMachine", Json::Object({{"template", path}})}});
        if (HOSTS.contains(path)) host[HOSTS.at(path)] = Json::Object();
        SceneFile::Read(host, path);
        EXPECT_EQ(complaints.Take(), std::vector<std::string>{}) << path;
    }
}

TEST(Scenes, EveryOneRunsWithoutComplaint) {
    auto scenes = ContentTest::Files("scenes");
    EXPECT_FALSE(scenes.empty());
    for (auto& path : scenes) {
        Complaints complaints;
        {
            Loop loop;
            Scenes::Load(path.substr(path.find('/') + 1));
            for (int frame = 0; frame < 90; frame++) loop.Step(1 / 30.0f);
        }
        EXPECT_EQ(complaints.Take(), std::vector<std::string>{}) << path;
    }
}
