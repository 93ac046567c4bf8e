#pragma once

#include <memory>
#include <string>
#include <string_view>

struct zip;

// Content that comes later than the game: a ZIP archive of baked files, by their paths below the content
// folder. For as long as one is open, Resources finds its files, before those that ship with the game.
// Nothing is ever unpacked to the disk.
class Bundle {
public:
    static std::unique_ptr<Bundle> Open(const std::string& file);  // none when it is missing or damaged
    ~Bundle();

    bool Holds(std::string_view path) const;
    bool HoldsScenes() const;
    std::shared_ptr<const std::string> Read(std::string_view path) const;  // none when missing or damaged

    static const Bundle* Holding(std::string_view path);  // the first open one; or none

private:
    explicit Bundle(zip* archive);
    Bundle(const Bundle&) = delete;

    zip* archive;
};
