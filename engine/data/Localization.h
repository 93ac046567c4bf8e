#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Stream.h"

// The game's texts, from a table in CSV form: a line a term ("Category/Term" in the first column), a column
// a language ("English [en]"); columns without a code are notes. An empty field is no text, "" an empty one.
namespace Localization {
struct Language {
    std::string name, code;
};

bool Import(std::string_view csv);  // takes the place of the table before; false leaves that as it was
void Clear();                       // no table at all
const std::vector<Language>& Languages();
const Language& Current();  // at first the table's first
// By name or code. Without an exact match the region plays no part: "Chinese" finds "Chinese (Simplified)",
// "en-GB" finds "en".
bool SetLanguage(std::string_view nameOrCode);
Stream<std::string> LanguageChanged();  // the code: at once, with every change, and when a new table has come

// In the current language, or else in the table's first. Nothing, not "", when no text is known.
std::optional<std::string> Find(std::string_view term);
std::string Get(std::string_view term);  // the term itself when no text is known
}  // namespace Localization
