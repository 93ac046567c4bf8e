/*
 * Keeps one table of translated texts and answers lookups in the current language. Import parses
 * the CSV into a separate table and swaps it in only when all of it was readable. The texts of a
 * term stand in the order of the languages, so one index picks both the language and its text.
 * Import, Clear and a real change of language update the shared state first and publish the code
 * afterwards. Nothing here locks, so calls must not overlap.
 */
#include "engine/data/Localization.h"

#include <unordered_map>

#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace {
using Texts = std::vector<std::optional<std::string>>;  // one a language

// Together with equal_to<> this lets a term be looked up by string_view without building a string.
struct ByText : std::hash<std::string_view> {
    using is_transparent = void;
};
struct Table {
    std::vector<Localization::Language> languages;
    // Each entry has exactly as many texts as there are languages; Find indexes it without a
    // check.
    std::unordered_map<std::string, Texts, ByText, std::equal_to<>> terms;
};

struct State {
    Table table;
    size_t current = 0;
    Value<std::string> code;
};
State& TheState() {
    // Allocated once and not destroyed, so it can still be used while other statics are torn down
    // at exit.
    static State& state = *new State;
    return state;
}

// Takes the fields of a line off the text, quoted ones with their line breaks. False for an open quote.
bool TakeLine(std::string_view& csv, Texts& fields) {
    fields.clear();
    while (true) {
        std::string field;
        bool quoted = csv.starts_with('"');
        if (quoted) {
            while (true) {
                size_t end = csv.find('"', 1);
                if (end == csv.npos) return false;
                field += csv.substr(1, end - 1);
                csv.remove_prefix(end + 1);
                if (!csv.starts_with('"')) break;
                // A doubled quote stands for one. The second of the pair stays in the text and
                // serves as the opening quote of the next round, so "a ""b""" gives a "b".
                field += '"';
            }
        }
        size_t end = std::min(csv.find_first_of(",\r\n"), csv.size());
        field += csv.substr(0, end);
        fields.push_back(quoted || !field.empty() ? std::optional(std::move(field)) : std::nullopt);
        csv.remove_prefix(end);
        bool more = csv.starts_with(',');
        // Of a pair of line end characters the first goes here and the second below, so it counts
        // as one line end.
        if (csv.starts_with("\r\n")) csv.remove_prefix(1);
        if (!csv.empty()) csv.remove_prefix(1);
        if (!more) return true;
    }
}

std::string_view WithoutRegion(std::string_view nameOrCode) {
    return Trim(nameOrCode.substr(0, nameOrCode.find_first_of("(-_")));
}

std::optional<size_t> FindLanguage(const Table& table, std::string_view wanted) {
    auto find = [&](auto&& same) -> std::optional<size_t> {
        for (size_t i = 0; i < table.languages.size(); i++)
            if (same(table.languages[i].name) || same(table.languages[i].code)) return i;
        return {};
    };
    // All languages are tried for an exact match first, so "en-GB" gets its own column even when
    // "en" comes before it.
    auto exact = find([&](auto& text) { return EqualsIgnoringCase(text, wanted); });
    // With nothing left to compare, the looser search would match any language whose own remainder
    // is empty.
    if (exact || WithoutRegion(wanted).empty()) return exact;
    return find([&](auto& text) { return EqualsIgnoringCase(WithoutRegion(text), WithoutRegion(wanted)); });
}

std::optional<Table> ReadTable(std::string_view csv) {
    if (csv.starts_with("\xEF\xBB\xBF")) csv.remove_prefix(3);
    Table table;
    Texts fields;
    if (!TakeLine(csv, fields)) return {};
    std::vector<size_t> columns;
    for (size_t i = 1; i < fields.size(); i++) {
        std::string_view title = fields[i] ? Trim(*fields[i]) : "";
        // In "English [en]" the bracket is at 8 of 12 characters, so the code is the 12 - 8 - 2 =
        // 2 characters after it.
        size_t bracket = title.rfind('[');
        if (bracket == title.npos || !title.ends_with(']')) continue;
        columns.push_back(i);
        table.languages.push_back({std::string(Trim(title.substr(0, bracket))),
                                   std::string(title.substr(bracket + 1, title.size() - bracket - 2))});
    }
    // An imported table thus has at least one language, which makes index 0 valid for its terms.
    if (columns.empty()) return {};
    while (!csv.empty()) {
        if (!TakeLine(csv, fields)) return {};
        if (!fields[0]) continue;
        Texts& texts = table.terms[*fields[0]];
        // A later line with the same term replaces the earlier one entirely.
        texts.clear();
        // Lines shorter than the header are filled up with missing texts.
        for (size_t column : columns)
            texts.push_back(column < fields.size() ? std::move(fields[column]) : std::nullopt);
    }
    return table;
}
}  // namespace

bool Localization::Import(std::string_view csv) {
    auto table = ReadTable(csv);
    if (!table) {
        LOG_ERROR("The table of texts cannot be read");
        return false;
    }
    auto& state = TheState();
    // A copy, because the name lives in the table that is about to be replaced. The same language
    // is then sought in the new table, whose order may differ.
    std::string before = Current().name;
    state.table = std::move(*table);
    state.current = FindLanguage(state.table, before).value_or(0);
    state.code.Set(Current().code);
    return true;
}

void Localization::Clear() {
    auto& state = TheState();
    state.table = {};
    state.current = 0;
    state.code.Set("");
}

const std::vector<Localization::Language>& Localization::Languages() { return TheState().table.languages; }

const Localization::Language& Localization::Current() {
    static const Language NONE;
    auto& state = TheState();
    return state.table.languages.empty() ? NONE : state.table.languages[state.current];
}

bool Localization::SetLanguage(std::string_view nameOrCode) {
    auto& state = TheState();
    auto found = FindLanguage(state.table, nameOrCode);
    if (!found) return false;
    if (*found == state.current) return true;
    state.current = *found;
    state.code.Set(Current().code);
    return true;
}

Stream<std::string> Localization::LanguageChanged() { return TheState().code; }

std::optional<std::string> Localization::Find(std::string_view term) {
    auto& state = TheState();
    auto found = state.table.terms.find(term);
    if (found == state.table.terms.end()) return {};
    auto& texts = found->second;
    // An empty text counts as found; only a missing one falls back to the first language, which
    // may lack it too.
    return texts[state.current] ? texts[state.current] : texts[0];
}

std::string Localization::Get(std::string_view term) {
    auto text = Find(term);
    return text ? *text : std::string(term);
}
