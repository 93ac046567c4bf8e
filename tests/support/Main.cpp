#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>

#include "engine/data/Files.h"
#include "engine/data/Resource.h"

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    Resources::SetFolder(CONTENT_FOLDER);

    // The files of all tests lie together in a folder that goes with them.
    char folder[] = "/tmp/tests-XXXXXX";
    if (!mkdtemp(folder)) return 1;
    Files::SetFolder(std::string(folder) + "/data");
    int result = RUN_ALL_TESTS();
    Files::WaitForSpares();
    std::filesystem::remove_all(folder);
    return result;
}
