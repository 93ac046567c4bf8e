#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// A moment in UTC, from the year 1 to the year 9999, exact to 100 nanoseconds.
class DateTime {
public:
    struct Parts {
        int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
    };

    DateTime() = default;  // the earliest
    explicit DateTime(const Parts& parts);
    static DateTime Now();
    static const DateTime Min, Max;

    // What the device's clock on the wall shows. Compare it only with other local times.
    static DateTime LocalNow() { return Now().ToLocal(); }
    DateTime ToLocal() const;

    Parts Split() const;
    DateTime Date() const;  // the midnight before
    double SecondsSince(DateTime earlier) const { return double(ticks - earlier.ticks) / 1e7; }
    DateTime PlusSeconds(double seconds) const;  // stays within Min and Max
    int64_t Ticks() const { return ticks; }

    // Patterns are made of yyyy, MM or M, dd or d, HH or H, hh or h (1 to 12), mm or m, ss or s, fff, and
    // text that stands for itself, in '' where it has such letters. Write also knows zzz, the device's zone:
    // "+01:00". The device's language plays no part.
    std::string Write(std::string_view pattern) const;
    static std::optional<DateTime> Read(std::string_view text, std::string_view pattern);

    friend auto operator<=>(DateTime, DateTime) = default;

private:
    int64_t ticks = 0;  // of 100 nanoseconds since the beginning of the year 1
};
