/*
 * Answers questions about names and words with the tables of ICU. The collator and the word
 * breaker are each opened on first use and kept until the program ends. If one cannot be opened,
 * the failure is logged and a plain substitute takes over: byte order for names, and a word start
 * at every character.
 */
#include "engine/core/Unicode.h"

#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/ucol.h>

#include <algorithm>
#include <memory>
#include <string>

#include "engine/core/Log.h"

// Latin letters follow the same order in every language of the game, so one collator does for all.
static UCollator* OpenCollator() {
    UErrorCode error = U_ZERO_ERROR;
    auto* collator = ucol_open("zh", &error);
    // Compares runs of digits by their value, which puts 2 before 10.
    if (U_SUCCESS(error)) ucol_setAttribute(collator, UCOL_NUMERIC_COLLATION, UCOL_ON, &error);
    if (U_FAILURE(error)) LOG_ERROR("Names cannot be sorted: {0}", u_errorName(error));
    return collator;
}

int CompareNames(std::string_view a, std::string_view b) {
    static const std::unique_ptr<UCollator, decltype(&ucol_close)> collator(OpenCollator(), ucol_close);
    if (!collator) return a.compare(b);
    UErrorCode error = U_ZERO_ERROR;
    return ucol_strcollUTF8(collator.get(), a.data(), int32_t(a.size()), b.data(), int32_t(b.size()), &error);
}

static UBreakIterator* OpenBreaker() {
    UErrorCode error = U_ZERO_ERROR;
    auto* breaker = ubrk_open(UBRK_WORD, "zh", nullptr, 0, &error);
    if (U_FAILURE(error)) LOG_ERROR("Words cannot be told apart: {0}", u_errorName(error));
    return breaker;
}

std::vector<bool> WordStarts(std::u32string_view text) {
    static const std::unique_ptr<UBreakIterator, decltype(&ubrk_close)> breaker(OpenBreaker(), ubrk_close);
    std::vector<bool> starts(text.size(), !breaker);
    if (!breaker) return starts;

    // ICU counts in UTF-16, where some characters take two places.
    std::u16string units;
    // For each UTF-16 unit, the index of its character. An "A", an emoji and a "B" make four units
    // with the indices 0, 1, 1, 2.
    std::vector<size_t> characters;
    for (size_t i = 0; i < text.size(); i++) {
        UChar pair[U16_MAX_LENGTH];
        int32_t length = 0;
        U16_APPEND_UNSAFE(pair, length, text[i]);
        units.append(pair, size_t(length));
        characters.resize(units.size(), i);
    }
    UErrorCode error = U_ZERO_ERROR;
    ubrk_setText(breaker.get(), units.data(), int32_t(units.size()), &error);
    for (int32_t at = ubrk_first(breaker.get()); at != UBRK_DONE; at = ubrk_next(breaker.get()))
        if (size_t(at) < characters.size()) starts[characters[size_t(at)]] = true;
    return starts;
}

bool IsReadable(std::string_view text) {
    auto isSeen = [](char32_t c) { return u_isalnum(UChar32(c)) || u_ispunct(UChar32(c)); };
    return std::ranges::any_of(ToCharacters(text), isSeen);
}
