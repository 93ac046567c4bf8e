#include <filesystem>

#include "engine/core/SceneFile.h"
#include "engine/core/Template.h"
#include "engine/data/Resource.h"
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

// Everything that scenes and templates name must exist: classes, fields, operations, objects and pictures.
struct ContentTest : World {
    Complaints complaints;

    static std::vector<std::string> Files(const std::string& folder) {
        std::vector<std::string> paths;
        std::filesystem::path content = Resources::Folder();
        if (!std::filesystem::exists(content / folder)) return paths;
        for (auto& entry : std::filesystem::recursive_directory_iterator(content / folder))
            if (entry.path().extension() == ".json")
                paths.push_back(
                    entry.path().lexically_relative(content).replace_extension().generic_string());
        std::ranges::sort(paths);
        return paths;
    }
};

TEST_F(ContentTest, ScenesNameOnlyWhatExists) {
    auto scenes = Files("scenes");
    EXPECT_FALSE(scenes.empty());
    for (auto& path : scenes) {
        auto text = Resources::LoadFile(path + ".json");
        auto content = Json::Parse(*text);
        ASSERT_TRUE(content) << path;
        Scenes::Define(path, [&] {
            SceneFile::Build(*content, path);
            auto roots = Find::Roots();
            for (SceneObject* root : roots) root->DestroyNow();  // it is only read, nothing in it starts
        });
        Scenes::Load(path);
        EXPECT_EQ(complaints.Take(), std::vector<std::string>{}) << path;
    }
}

TEST_F(ContentTest, TemplatesNameOnlyWhatExists) {
    for (std::string folder : {"Prefabs", "Interface"})
        for (auto& path : Files(folder)) {
            EXPECT_TRUE(Resources::Load<Template>(path)) << path;
            EXPECT_EQ(complaints.Take(), std::vector<std::string>{}) << path;
        }
}
