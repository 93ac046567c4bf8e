/*
 * Appends a random identifier in hexadecimal groups of 8, 4, 4, 4 and 12 digits to the item's id.
 */
#include "game/playerdata/NewInstanceId.h"

#include <random>

std::string NewInstanceId(const std::string& itemId) {
    static constexpr char DIGITS[] = "0123456789abcdef";
    std::random_device random;
    std::string id = itemId;
    for (int digit = 0; digit < 32; digit++) {
        if (digit == 8 || digit == 12 || digit == 16 || digit == 20) id += '-';
        // The version and the variant of a random identifier.
        unsigned value = digit == 12 ? 4 : digit == 16 ? 8 | (random() & 3) : random() & 15;
        // Digit 16 runs from 8 to b, since 8 | 3 is 11.
        id += DIGITS[value];
    }
    return id;
}
