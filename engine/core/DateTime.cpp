/*
 * Keeps a moment as one count of ticks and converts it to and from calendar parts, local time and
 * text. Split and the constructor from Parts are the two directions between ticks and calendar.
 * Write and Read share WalkPattern, which cuts a pattern into fields and plain characters, so both
 * understand the same patterns apart from the zone, which Read refuses.
 */
#include "engine/core/DateTime.h"

#include <algorithm>
#include <chrono>
#include <ctime>

using namespace std::chrono;

static constexpr int64_t SECOND = 10'000'000, DAY = 86400 * SECOND;
static constexpr sys_days FIRST_DAY = year(1) / 1 / 1;
static constexpr int64_t LAST = (sys_days(year(10000) / 1 / 1) - FIRST_DAY).count() * DAY - 1;

const DateTime DateTime::Min;
// Far beyond the range on purpose: PlusSeconds cuts it down to LAST.
const DateTime DateTime::Max = DateTime().PlusSeconds(1e18);

DateTime::DateTime(const Parts& p) {
    sys_days day = year(p.year) / p.month / p.day;
    ticks = (day - FIRST_DAY).count() * DAY + ((p.hour * 60 + p.minute) * 60LL + p.second) * SECOND +
            p.millisecond * (SECOND / 1000);
}

DateTime DateTime::Now() {
    DateTime now;
    using Ticks = duration<int64_t, std::ratio<1, SECOND>>;  // nanoseconds would not reach back that far
    // The system clock counts from 1970, so the days since the year 1 are added by subtracting
    // FIRST_DAY.
    now.ticks = (floor<Ticks>(system_clock::now()) - FIRST_DAY).count();
    return now;
}

static int SecondsAheadOfUtc(DateTime moment) {
    // The moment has to be UTC. The offset is the one in force at that moment, so summer and
    // winter dates can differ.
    auto time = std::time_t(moment.SecondsSince(DateTime({1970, 1, 1})));
    std::tm local{};
    // localtime_r need not look at the zone setting by itself.
    tzset();
    return localtime_r(&time, &local) ? int(local.tm_gmtoff) : 0;
}

DateTime DateTime::ToLocal() const { return PlusSeconds(SecondsAheadOfUtc(*this)); }

DateTime DateTime::Date() const {
    DateTime midnight;
    // Tick 0 is a midnight, so the remainder is the time since the last one: 48,600 seconds at
    // 13:30.
    midnight.ticks = ticks - ticks % DAY;
    return midnight;
}

DateTime::Parts DateTime::Split() const {
    year_month_day date = FIRST_DAY + days(ticks / DAY);
    int64_t rest = ticks % DAY;
    return {int(date.year()),
            int(unsigned(date.month())),
            int(unsigned(date.day())),
            int(rest / (3600 * SECOND)),
            int(rest / (60 * SECOND) % 60),
            int(rest / SECOND % 60),
            int(rest / (SECOND / 1000) % 1000)};
}

DateTime DateTime::PlusSeconds(double seconds) const {
    DateTime result;
    double exact = double(ticks) + seconds * SECOND;
    // The double only decides about the limits, which also keeps huge values from the integer
    // cast. The sum is made in integers, because a double near today's ticks moves in steps of
    // 128.
    result.ticks = exact <= 0 ? 0 : exact >= double(LAST) ? LAST : ticks + int64_t(seconds * SECOND);
    return result;
}

namespace {
// Calls visit(letter, count) for every field and visit(0, character) for every other character.
template <class F>
bool WalkPattern(std::string_view pattern, const F& visit) {
    bool quoted = false;
    for (size_t i = 0; i < pattern.size();) {
        char c = pattern[i];
        if (c == '\'') {
            quoted = !quoted;
            i++;
        } else if (!quoted && std::string_view("yMdHhmsfz").find(c) != std::string_view::npos) {
            // "yyyy-MM" is visited as ('y', 4), (0, '-'), ('M', 2). A run that reaches the end
            // gives npos, cut to the size.
            size_t end = std::min(pattern.find_first_not_of(c, i), pattern.size());
            if (!visit(c, int(end - i))) return false;
            i = end;
        } else if (!visit('\0', c)) {
            return false;
        } else {
            i++;
        }
    }
    return true;
}

int* PartFor(char letter, DateTime::Parts& p) {
    switch (letter) {
        case 'y': return &p.year;
        case 'M': return &p.month;
        case 'd': return &p.day;
        case 'h':
        case 'H': return &p.hour;
        case 'm': return &p.minute;
        case 's': return &p.second;
        // Only f is left, as both callers deal with z before they come here.
        default: return &p.millisecond;
    }
}
}  // namespace

std::string DateTime::Write(std::string_view pattern) const {
    Parts parts = Split();
    std::string text;
    auto add = [&](int number, int count) {
        std::string digits = std::to_string(number);
        // Pads but never shortens: 7 for "fff" becomes 007, while 2024 for "yy" stays 2024.
        text.append(std::max(0, count - int(digits.size())), '0');
        text += digits;
    };
    WalkPattern(pattern, [&](char letter, int count) {
        if (!letter) {
            text += char(count);
        } else if (letter == 'z') {
            int ahead = SecondsAheadOfUtc(*this) / 60;
            // The sign is written apart, since 30 minutes behind would lose it in the division:
            // -30 / 60 is 0.
            text += ahead < 0 ? '-' : '+';
            add(std::abs(ahead) / 60, 2);
            text += ':';
            add(std::abs(ahead) % 60, 2);
        } else {
            // On the twelve-hour clock hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives 24 % 12 +
            // 1 = 1.
            add(letter == 'h' ? (parts.hour + 11) % 12 + 1 : *PartFor(letter, parts), count);
        }
        return true;
    });
    return text;
}

std::optional<DateTime> DateTime::Read(std::string_view text, std::string_view pattern) {
    // Fields the pattern lacks keep their defaults, so "HH:mm" yields a time on the first day of
    // the year 1.
    Parts parts;
    size_t at = 0;
    bool matches = WalkPattern(pattern, [&](char letter, int count) {
        if (!letter) return at < text.size() && text[at++] == char(count);
        if (letter == 'z') return false;
        // A single letter takes one or two digits, several letters take exactly as many.
        int value = 0, digits = 0, most = std::max(count, 2);
        for (; digits < most && at < text.size() && text[at] >= '0' && text[at] <= '9'; digits++)
            value = value * 10 + (text[at++] - '0');
        *PartFor(letter, parts) = letter == 'h' && value == 12 ? 0 : value;  // without a mark: before noon
        return digits >= count;
    });
    year_month_day date = year(parts.year) / parts.month / parts.day;
    // The day is checked before a DateTime is made, because the constructor would carry 30
    // February over into March. Text left over after the pattern also fails.
    bool valid = matches && at == text.size() && date.ok() && parts.year >= 1 && parts.year <= 9999 &&
                 parts.hour < 24 && parts.minute < 60 && parts.second < 60;
    return valid ? std::optional(DateTime(parts)) : std::nullopt;
}
