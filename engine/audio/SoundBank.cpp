/*
 * Reads a bank's text into rules and puts events together from them. A line is a list of patterns,
 * parted by commas, and then words: one with an equals sign is a setting, any other names a sound.
 * Find goes through the rules in order and applies the words of each that fits to the same event,
 * so later lines build on earlier ones or override them. Loading tries each word with the same
 * ApplyWord that Find uses, and keeps only those it accepts.
 */
#include "engine/audio/SoundBank.h"

#include <fnmatch.h>

#include <algorithm>
#include <cctype>

#include "engine/core/Log.h"
#include "engine/core/Maths.h"

static std::shared_ptr<Resource> ReadBankAsset(const std::string& bytes, const std::string& path) {
    auto asset = std::make_shared<BankAsset>();
    asset->name = Split(path, '/').back();
    asset->bytes = bytes;
    return asset;
}

static const ResourceLoader<BankAsset> BANK_ASSETS(".bank", &ReadBankAsset);

float SoundEvent::Layer::GainAt(float value) const {
    if (parameter.empty()) return 1;
    // How far the value has come from one point to the next. The points may also fall: with 30:10,
    // a value of 25 gives -5 / -20 = 0.25.
    auto share = [&](size_t first) {
        return Clamp01((value - points[first]) / (points[first + 1] - points[first]));
    };
    // Two points fade the layer in; four fade it in and out again. With 0:10:20:30, a value of 25
    // gives 1 * (1 - 0.5) = 0.5.
    return points.size() == 2 ? share(0) : share(0) * (1 - share(2));
}

// The numbers after a name: "Intensity:10:30". None when one of them is no number.
static std::vector<float> NumbersAfterName(const std::vector<std::string>& parts) {
    std::vector<float> numbers;
    for (size_t i = 1; i < parts.size(); i++) {
        auto number = ParseNumber(parts[i]);
        if (!number) return {};
        numbers.push_back(float(*number));
    }
    return numbers;
}

static bool ApplyLayer(std::string_view word, SoundEvent& event) {
    // A plain name replaces the layers so far and a plus adds one: "a +b" gives two, and a later
    // "c" leaves only c.
    if (word.starts_with('+'))
        word.remove_prefix(1);
    else
        event.layers.clear();
    // Leaves the event without layers, yet it counts as naming a sound, so Find still returns the
    // event.
    if (word == "silence") return true;

    // "wind@Intensity:10:30" is the sample wind, the parameter Intensity and the points 10 and 30.
    auto sides = Split(word, '@');
    SoundEvent::Layer layer{sides[0]};
    if (sides.size() > 1) {
        auto parts = Split(sides[1], ':');
        layer.parameter = parts[0];
        auto& points = layer.points = NumbersAfterName(parts);
        // Also catches a part that is no number, since the list is then empty.
        if (points.size() != 2 && points.size() != 4) return false;
        // Equal neighbours would make GainAt divide by 0. With two points both tests look at the
        // same pair.
        if (points[0] == points[1] || points[points.size() - 2] == points.back()) return false;
    }
    event.layers.push_back(std::move(layer));
    return true;
}

static bool ApplyDuck(std::string_view value, SoundEvent& event) {
    auto parts = Split(value, ',');
    // Skips the first part, which is the name, so exactly two numbers must follow it.
    auto numbers = NumbersAfterName(parts);
    if (numbers.size() != 2) return false;
    event.ducks.push_back({parts[0], numbers[0], Clamp01(numbers[1])});
    return true;
}

static bool ApplySetting(std::string_view key, std::string_view value, SoundEvent& event) {
    static constexpr std::pair<std::string_view, std::string SoundEvent::*> TEXTS[] = {
        {"folder", &SoundEvent::folder}, {"bus", &SoundEvent::bus}, {"vca", &SoundEvent::vca}};
    static constexpr struct {
        std::string_view key;
        float SoundEvent::*member;
        bool addsUp = false;
    } NUMBERS[] = {{"pitch", &SoundEvent::pitch, true}, {"db", &SoundEvent::decibels, true},
                   {"vary", &SoundEvent::vary},         {"reach", &SoundEvent::reach},
                   {"every", &SoundEvent::every},       {"lasts", &SoundEvent::lasts},
                   {"fade", &SoundEvent::fade}};

    if (key == "duck") return ApplyDuck(value, event);
    for (auto& [name, member] : TEXTS) {
        if (name != key) continue;
        event.*member = value;
        return true;
    }
    auto number = ParseNumber(value);
    for (auto& [name, member, addsUp] : NUMBERS) {
        // A known key with an unreadable number finds no entry either, and so is reported as not
        // understood.
        if (name != key || !number) continue;
        // Pitch and db add up over the rules, so db=-3 and a later db=-2 lower by 5 together; for
        // the others the last one counts.
        event.*member = float(*number) + (addsUp ? event.*member : 0);
        return true;
    }
    return false;
}

static bool NamesSound(std::string_view word) { return word.find('=') == word.npos; }

static bool ApplyWord(std::string_view word, SoundEvent& event) {
    if (NamesSound(word)) return ApplyLayer(word, event);
    size_t equals = word.find('=');
    return ApplySetting(word.substr(0, equals), word.substr(equals + 1), event);
}

SoundBank::SoundBank(std::string_view name, std::string_view text) {
    int number = 0;
    for (std::string_view line : Split(text, '\n')) {
        // Empty lines and comments count too, so that the number in a message matches the text.
        number++;
        auto words = Split(Trim(line.substr(0, line.find('#'))), ' ');
        // Several spaces in a row leave empty words behind.
        std::erase(words, "");
        if (words.empty()) continue;

        Rule& rule = rules.emplace_back(Rule{Split(words[0], ',')});
        for (size_t i = 1; i < words.size(); i++) {
            // Thrown away after the test: a bad word is reported once, at loading, and the rest of
            // its line still holds.
            SoundEvent trial;
            if (ApplyWord(words[i], trial))
                rule.words.push_back(words[i]);
            else
                LOG_ERROR("Bank {0}, line {1}: cannot understand {2}", name, number, words[i]);
        }
    }
}

// Most of the hundreds of patterns fail at their first or their last letter.
static bool Fits(const std::string& name, const std::string& pattern) {
    // Only a letter or digit in the pattern can rule a name out here; a wildcard or bracket might
    // fit anything and is left to fnmatch. "*_Play" is tested by its y alone.
    auto differ = [](char letter, char wanted) { return letter != wanted && std::isalnum(uint8_t(wanted)); };
    if (name.empty() || pattern.empty()) return false;
    if (differ(name.front(), pattern.front()) || differ(name.back(), pattern.back())) return false;
    return fnmatch(pattern.c_str(), name.c_str(), 0) == 0;
}

std::optional<SoundEvent> SoundBank::Find(std::string_view path) const {
    constexpr std::string_view EVENT = "event:/";
    if (path.starts_with(EVENT))
        path.remove_prefix(EVENT.size());
    else if (!path.starts_with("snapshot:/"))
        return {};

    std::string whole(path), last = Split(path, '/').back();
    auto fits = [&](const std::string& pattern) {
        return Fits(pattern.find('/') == pattern.npos ? last : whole, pattern);
    };
    SoundEvent event;
    bool exists = false;
    for (const Rule& rule : rules) {
        if (std::ranges::none_of(rule.patterns, fits)) continue;
        for (auto& word : rule.words) ApplyWord(word, event);
        // Settings alone make no event: a rule that only sets db for "*" fits every path, but some
        // fitting rule must also name a sound.
        exists |= std::ranges::any_of(rule.words, NamesSound);
    }
    return exists ? std::optional(event) : std::nullopt;
}
