#pragma once

#include <string>
#include <string_view>

// What nobody may guess, and what nobody may read back.
namespace Cryptography {
std::string RandomBytes(size_t count);
std::string RandomName(size_t bytes);  // in hexadecimal digits: fits into addresses and file names
std::string ToHexadecimal(std::string_view bytes);
std::string Digest(std::string_view secret);  // tells secrets apart without giving them away
std::string HashPassword(std::string_view password, std::string_view salt);  // slow on purpose
bool AreEqual(std::string_view a, std::string_view b);  // takes as long for a near miss as for any other
}  // namespace Cryptography
