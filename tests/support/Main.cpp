#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/data/Resource.h"
#include "engine/data/Settings.h"

// No test meets anything that an earlier one left.
class FreshStart : public testing::EmptyTestEventListener {
public:
    explicit FreshStart(std::string folder) : folder(std::move(folder)) {}

    void OnTestStart(const testing::TestInfo&) override {
        Files::SetFolder(Format("{0}/{1}", folder, ++started));
        Settings::Reload();
        Resources::SetFolder(CONTENT_FOLDER);
        Resources::Forget();
        Localization::Clear();
        Random::Seed(1);
    }

private:
    std::string folder;
    int started = 0;
};

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    char folder[] = "/tmp/tests-XXXXXX";
    if (!mkdtemp(folder)) return 1;
    testing::UnitTest::GetInstance()->listeners().Append(new FreshStart(folder));

    // A hook that throws is only logged, and would leave its test green. Complaints takes what is expected.
    Log::Listening listening([](LogLevel level, std::string_view line) {
        if (level == LogLevel::Error) ADD_FAILURE() << "An error was logged: " << line;
    });
    int result = RUN_ALL_TESTS();
    Files::WaitForSpares();
    std::filesystem::remove_all(folder);
    return result;
}
