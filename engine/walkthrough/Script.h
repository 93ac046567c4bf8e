#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// One line of a walkthrough, read word by word. What is asked for and is not there raises an Error.
class ScriptLine {
public:
    // "#" starts a comment, and quotes keep several words together.
    ScriptLine(std::string_view text, std::string place);

    const std::string& Text() const { return text; }
    const std::string& Place() const { return place; }  // "Meadow.txt:12"

    bool AtEnd() const { return next == words.size(); }
    const std::string& Peek() const;  // empty at the end
    std::string Word();
    float Number();
    bool Take(std::string_view word);  // when it is the next one and stands without quotes
    std::optional<float> TakeNumber();
    std::vector<std::string> Rest();
    ScriptLine Cut(std::string_view upTo = {});  // the words before that one, or all, as a line of their own
    void ExpectEnd() const;

    std::vector<ScriptLine> included;  // by the "include FILE" that is a part of this step

private:
    struct Token {
        std::string text;
        bool quoted = false;
    };
    std::string text, place;
    std::vector<Token> words;
    size_t next = 0;
};

// What happens between one start of the program and its end.
struct Sitting {
    std::vector<std::string> switches;  // for the program
    std::vector<ScriptLine> lines;
};

// A walkthrough's file. Walkthrough::HELP says what may stand in it.
struct Script {
    std::string from;  // the walkthrough whose player's files it begins with
    std::vector<Sitting> sittings;

    static Script Read(const std::string& path);  // raises an Error when it cannot be read
};
