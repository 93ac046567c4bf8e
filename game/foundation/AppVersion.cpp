/*
 * Builds, prints and orders version numbers; the running game's version is put together once, at
 * the first request, and then shared.
 */
#include "game/foundation/AppVersion.h"

#include <tuple>

#include "engine/core/Text.h"
#include "engine/services/Application.h"
#include "game/foundation/Utilities.h"
#include "game/playerdata/PersistentData.h"

// A commit of nothing but blanks becomes empty, so Full adds no dot for it.
AppVersion::AppVersion(int major, int minor, int patch, std::string_view commit)
    : Major(major), Minor(minor), Patch(patch), Commit(Trim(commit).empty() ? "" : commit) {}

AppVersion::AppVersion(std::string_view version, std::string_view commit) : AppVersion(0, 0, 0, commit) {
    Utilities::GetVersionInNumber(version, Major, Minor, Patch);
}

const AppVersion& AppVersion::CurrentVersion() {
    static const AppVersion current = [] {
        std::string text = StreamingDataUtilities::ReadTextDataSync("BuildCommit.txt", "dev");
        // Only the first line counts; without a line break, find_first_of gives npos and the whole
        // text stays.
        return AppVersion(Application::Version(), Trim(text.substr(0, text.find_first_of("\r\n"))));
    }();
    return current;
}

std::string AppVersion::Primary() const { return Format("{0}.{1}.{2}", Major, Minor, Patch); }

std::string AppVersion::Full() const { return Commit.empty() ? Primary() : Primary() + "." + Commit; }

// Compares numbers, not text: 1.10.0 is above 1.9.5.
std::strong_ordering operator<=>(const AppVersion& a, const AppVersion& b) {
    return std::tie(a.Major, a.Minor, a.Patch) <=> std::tie(b.Major, b.Minor, b.Patch);
}
