#include <gtest/gtest.h>

#include "engine/data/Resource.h"

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    Resources::SetFolder(CONTENT_FOLDER);
    return RUN_ALL_TESTS();
}
