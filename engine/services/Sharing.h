#pragma once

#include <string_view>

// Hands one of the player's files to other people, by message or mail, as the device does it. This device has
// no such way: it tells where the file lies.
namespace Sharing {
void Offer(std::string_view file, std::string_view subject, std::string_view text);
}
