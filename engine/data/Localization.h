#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Stream.h"

// The game's texts, from a table: a line a term ("Category/Term"), a column a language ("English [en]").
namespace Localization {
struct Language {
    std::string name, code;
};

bool Import(std::string_view csv);  // adds to and replaces what is there; false leaves everything as it was
std::vector<Language> Languages();
const Language& Current();
bool SetLanguage(std::string_view nameOrCode);
Stream<std::string> LanguageChanged();  // the new code, at once and on every change

std::optional<std::string> Find(std::string_view term);  // nothing, not "", when no text is known
std::string Get(std::string_view term);                  // the term itself when no text is known
}  // namespace Localization
