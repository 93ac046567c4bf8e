/*
 * Splits script lines into words and gathers the lines of a script, with those it includes, into
 * sittings. A ScriptLine is read from front to back: Take moves on only when the word matches,
 * while Word insists that there is one. ReadScriptFile handles include, from and start itself and
 * stores other lines whole, to be read later. It calls itself for each included file.
 */
#include "engine/walkthrough/Script.h"

#include <filesystem>
#include <fstream>

#include "engine/core/Error.h"
#include "engine/core/Text.h"

ScriptLine::ScriptLine(std::string_view line, std::string place) : place(std::move(place)) {
    bool inQuotes = false, inWord = false;
    size_t length = 0;
    for (char letter : line) {
        // Only between words does # begin a comment, so a#b stays one word.
        if (letter == '#' && !inQuotes && !inWord) break;
        length++;
        if (letter == ' ' && !inQuotes) {
            inWord = false;
            continue;
        }
        if (!inWord) words.emplace_back();
        inWord = true;
        // Quotes are dropped and join what touches them: ab" c" is one word with a blank inside.
        // The mark stays on the word, so Take won't match it as a keyword.
        if (letter == '"') {
            inQuotes = !inQuotes;
            words.back().quoted = true;
        } else {
            words.back().text += letter;
        }
    }
    text = Trim(line.substr(0, length));
    // The parameter of this name has been moved from, so the member is used.
    if (inQuotes) throw Error(this->place + ": a quote is not closed");
}

const std::string& ScriptLine::Peek() const {
    static const std::string NOTHING;
    return AtEnd() ? NOTHING : words[next].text;
}

std::string ScriptLine::Word() {
    if (AtEnd()) throw Error("the line ends too early");
    return words[next++].text;
}

float ScriptLine::Number() {
    auto number = TakeNumber();
    // A failed TakeNumber hasn't moved on, so Peek still gives the wrong word.
    if (!number) throw Error(Format("\"{0}\" is no number", Peek()));
    return *number;
}

bool ScriptLine::Take(std::string_view word) {
    if (AtEnd() || words[next].quoted || words[next].text != word) return false;
    next++;
    return true;
}

std::optional<float> ScriptLine::TakeNumber() {
    auto number = ParseNumber(Peek());
    if (!number) return {};
    next++;
    return float(*number);
}

std::vector<std::string> ScriptLine::Rest() {
    std::vector<std::string> rest;
    while (!AtEnd()) rest.push_back(Word());
    return rest;
}

ScriptLine ScriptLine::Cut(std::string_view upTo) {
    ScriptLine cut("", place);
    while (!AtEnd() && !Take(upTo)) cut.words.push_back(words[next++]);
    return cut;
}

void ScriptLine::ExpectEnd() const {
    if (!AtEnd()) throw Error(Format("\"{0}\" means nothing here", Peek()));
}

static std::optional<std::string> FileIncludedWithin(ScriptLine line) {
    // The line is a copy, so the caller's stays at its first word. In "if door is open then
    // include x", Cut drops everything through "then", which leaves the include.
    if (line.Take("if"))
        line.Cut("then");
    else if (line.Take("stroll"))
        line.Cut("else");
    else if (!line.Take("repeat"))
        return {};
    if (!line.Take("include")) return {};
    return line.Word();
}

static void ReadScriptFile(const std::filesystem::path& path, Script& script, int depth) {
    constexpr int DEEPEST = 8;
    std::ifstream file(path);
    if (!file) throw Error("cannot read " + path.string());
    // Files that include each other would never end: depth 8 is still read, 9 throws.
    if (depth > DEEPEST) throw Error(path.string() + " includes itself");

    int number = 0;
    for (std::string text; std::getline(file, text);) {
        ScriptLine line(text, Format("{0}:{1}", path.filename().string(), ++number));
        if (line.AtEnd()) continue;
        if (line.Take("include")) {
            // Goes into the same script, so a start in the included file also holds for the lines
            // after this one.
            ReadScriptFile(path.parent_path() / (line.Word() + ".txt"), script, depth + 1);
        } else if (line.Take("from")) {
            std::string earlier = line.Word();
            if (depth == 0) script.from = earlier;  // an included one goes on with the files as they are
        } else if (line.Take("start")) {
            script.sittings.push_back({line.Rest()});
        } else {
            if (auto name = FileIncludedWithin(line)) {
                // Begins with one sitting, so front() exists even if the file has no steps.
                Script part{.from = {}, .sittings = {Sitting{}}};
                ReadScriptFile(path.parent_path() / (*name + ".txt"), part, depth + 1);
                line.included = std::move(part.sittings.front().lines);
            }
            // Steps before any start get a sitting of their own.
            if (script.sittings.empty()) script.sittings.emplace_back();
            script.sittings.back().lines.push_back(std::move(line));
        }
    }
}

Script Script::Read(const std::string& path) {
    Script script;
    ReadScriptFile(path, script, 0);
    if (script.sittings.empty()) throw Error(path + " has no steps");
    return script;
}
