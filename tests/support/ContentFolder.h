#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "engine/data/Resource.h"

// A content folder of the test's own, for as long as this lives. It begins with the game's shaders
// and tables, which nearly everything asks for.
class ContentFolder {
public:
    ContentFolder() {
        std::string name = std::filesystem::temp_directory_path() / "content-XXXXXX";
        folder = mkdtemp(name.data());
        for (std::string shared : {"/Shaders", "/Json", "/Fonts"})
            std::filesystem::copy(before + shared, folder + shared, std::filesystem::copy_options::recursive);
        Resources::SetFolder(folder);
    }
    ~ContentFolder() {
        Resources::Forget();
        Resources::SetFolder(before);
        std::filesystem::remove_all(folder);
    }
    void Write(const std::string& path, const std::string& text) const {
        std::filesystem::create_directories(std::filesystem::path(folder + "/" + path).parent_path());
        std::ofstream(folder + "/" + path) << text;
    }

private:
    std::string before = Resources::Folder(), folder;
};
