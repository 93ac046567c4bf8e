#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

// Lies in the player's folder while several files change together, and names them. What they held before
// stays beside them until then, so putting them back needs no room on the disk. Whoever finds it there later
// puts them back.
class UndoFile {
public:
    static constexpr const char* NAME = "Undo.dat";
    static std::string FormerOf(const std::string& name);
    static bool IsFormer(std::string_view name);

    bool IsEmpty() const { return files.empty(); }
    // All of these are false when the disk refuses; errno tells why. Names are whole names.
    bool Open(const std::vector<std::string>& names);  // these are about to change
    bool KeepFormer(const std::string& name);          // before this one does
    bool Close();                                      // from here on the changes stay
    bool Undo();                                       // all is as it was; else it has to be tried again

    // As a killed program has left it. False when it is damaged.
    bool Read(std::string_view text);
    std::vector<std::string> Paths() const;

private:
    std::map<std::string, bool> files;  // by path; whether it is a new one
};
