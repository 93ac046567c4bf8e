/*
 * Wraps OpenSSL's random numbers, SHA-256 and PBKDF2, and gives hashes as lower-case hexadecimal
 * text. A failure that the library reports raises an Error, so a caller gets no half-made result.
 */
#include "engine/data/Cryptography.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/core/Error.h"

std::string Cryptography::RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), int(count)) != 1)
        throw Error("the system gives no random numbers");
    return bytes;
}

std::string Cryptography::ToHexadecimal(std::string_view bytes) {
    std::string text;
    // The high four bits come first: byte 0x3F becomes "3f". The text is twice as long as the
    // bytes.
    for (unsigned char byte : bytes) text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
    return text;
}

std::string Cryptography::RandomName(size_t bytes) { return ToHexadecimal(RandomBytes(bytes)); }

std::string Cryptography::Digest(std::string_view secret) {
    unsigned char hash[32];
    if (!EVP_Digest(secret.data(), secret.size(), hash, nullptr, EVP_sha256(), nullptr))
        throw Error("a digest cannot be made");
    return ToHexadecimal({reinterpret_cast<char*>(hash), sizeof hash});
}

std::string Cryptography::HashPassword(std::string_view password, std::string_view salt) {
    unsigned char hash[32];
    // The same password, salt and count of rounds give the same 64 digits, so the salt must be
    // kept beside the hash. With another count, no hash made before would match.
    if (!PKCS5_PBKDF2_HMAC(password.data(), int(password.size()),
                           reinterpret_cast<const unsigned char*>(salt.data()), int(salt.size()), 200'000,
                           EVP_sha256(), sizeof hash, hash))
        throw Error("a password cannot be hashed");
    return ToHexadecimal({reinterpret_cast<char*>(hash), sizeof hash});
}

bool Cryptography::AreEqual(std::string_view a, std::string_view b) {
    // The lengths come first, because CRYPTO_memcmp reads a.size() bytes from both.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}
