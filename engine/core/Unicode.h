#pragma once

#include <string_view>
#include <vector>

// What takes a dictionary to know about texts.

// Below, at or above 0, as a reader looks names up: Äpfel, apple, Zebra; 2 before 10; Chinese by sound.
int CompareNames(std::string_view a, std::string_view b);

// For each character whether a word begins there, also where no spaces stand between words.
std::vector<bool> WordStarts(std::u32string_view text);

// Whether a reader would see a name at all. Direction marks, joiners and lone flags show nothing.
bool IsReadable(std::string_view text);
