#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

// Lies in the player's folder while several files are saved together, with what each held before. Who finds
// it there later puts them back.
class UndoFile {
public:
    using Contents = std::map<std::string, std::optional<std::string>>;  // by path; none: it was missing
    static constexpr const char* NAME = "Undo.dat";

    bool Note(const std::string& wholeName);  // false when there is nothing new to note
    bool IsEmpty() const { return noted.empty(); }
    void Write() const;  // when this fails, saving still matters
    static void Remove();

    static std::optional<Contents> Parse(std::string_view text);  // none when it is damaged

private:
    Contents noted;
};
