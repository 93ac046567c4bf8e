#pragma once

#include <compare>
#include <string>
#include <string_view>

#ifdef NDEBUG
inline constexpr bool FOR_DEVELOPERS = false;
#else
inline constexpr bool FOR_DEVELOPERS = true;
#endif

// A version of the game. The commit it was built from plays no part in comparisons.
class AppVersion {
public:
    int Major = 0, Minor = 0, Patch = 0;
    std::string Commit;

    AppVersion(int major, int minor, int patch, std::string_view commit = "");
    // From "1.2.3"; 0 for what is no number.
    explicit AppVersion(std::string_view version, std::string_view commit = "");
    static const AppVersion& CurrentVersion();

    std::string Primary() const;  // "1.2.3"
    std::string Full() const;     // "1.2.3.commit"

    friend std::strong_ordering operator<=>(const AppVersion& a, const AppVersion& b);
    friend bool operator==(const AppVersion& a, const AppVersion& b) { return a <=> b == 0; }
};
