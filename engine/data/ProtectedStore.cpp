/*
 * Stores named secrets as one JSON object, encrypted with AES-256-GCM, with the random key in a
 * file of its own. Every call reads and decrypts the whole store anew, and a change encrypts and
 * writes all of it again; nothing is kept in memory between calls. Two overlapping changes would
 * each write back their own reading, so calls must take turns. A store that cannot be opened is
 * set aside and counts as empty.
 */
#include "engine/data/ProtectedStore.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <sys/stat.h>
#include <unistd.h>

#include <memory>
#include <optional>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/data/Cryptography.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"

// The file: a mark, the nonce, the tag, then an encrypted JSON object of texts.
static constexpr std::string_view FILE_NAME = "Protected.dat";
static constexpr std::string_view MARK = "INK1";
// 32 bytes are the key of AES-256; 12 is the nonce length OpenSSL assumes for GCM when no other is
// set.
static constexpr size_t KEY_SIZE = 32, NONCE_SIZE = 12, TAG_SIZE = 16;

static auto* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
static auto* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

static std::optional<std::string> ReadKey(const std::string& name) {
    // O_NOFOLLOW makes this fail when the key's name is a symbolic link.
    int file = open(name.c_str(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC);
    if (file < 0) return {};
    std::string key(KEY_SIZE, '\0');
    bool whole = read(file, key.data(), KEY_SIZE) == ssize_t(KEY_SIZE);
    close(file);
    return whole ? std::optional(key) : std::nullopt;
}

// Nothing was ever encrypted with a key whose file is missing or cut off, so a new one takes its place.
static std::optional<std::string> MakeKey(const std::string& name) {
    // O_EXCL below refuses an existing name, and the mode 0600 applies only to a file newly
    // created.
    unlink(name.c_str());
    int file = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0) return {};
    std::string key = Cryptography::RandomBytes(KEY_SIZE);
    // The key must have reached the disk before anything is encrypted with it, or a crash could
    // leave a store without its key.
    bool whole = write(file, key.data(), KEY_SIZE) == ssize_t(KEY_SIZE) && fsync(file) == 0;
    close(file);
    return whole ? std::optional(key) : std::nullopt;
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

static std::string Encrypt(std::string_view plain, const std::string& key) {
    Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    // GCM must not use a nonce twice with one key, so every encryption draws a new one. It adds no
    // padding either: the hidden text is as long as the plain one.
    std::string nonce = Cryptography::RandomBytes(NONCE_SIZE), tag(TAG_SIZE, '\0'),
                hidden(plain.size(), '\0');
    int length = 0;
    bool done = EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce)) &&
                EVP_EncryptUpdate(cipher.get(), Bytes(hidden), &length, Bytes(plain), int(plain.size())) &&
                EVP_EncryptFinal_ex(cipher.get(), Bytes(hidden) + length, &length) &&
                EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TAG_SIZE, tag.data());
    if (!done) throw Error("a secret cannot be encrypted");
    // Decrypt cuts by the same order: 4 + 12 + 16 = 32 bytes come before the hidden text.
    return std::string(MARK) + nonce + tag + hidden;
}

static std::optional<std::string> Decrypt(std::string_view content, const std::string& key) {
    // The length is checked first because substr throws when it starts past the end.
    if (!content.starts_with(MARK) || content.size() < MARK.size() + NONCE_SIZE + TAG_SIZE) return {};
    content.remove_prefix(MARK.size());
    std::string_view nonce = content.substr(0, NONCE_SIZE), hidden = content.substr(NONCE_SIZE + TAG_SIZE);
    std::string tag(content.substr(NONCE_SIZE, TAG_SIZE)), plain(hidden.size(), '\0');
    Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int length = 0;
    // The plain text is already filled in before the tag is compared; only the last call tells
    // whether it is genuine, so nothing is returned before that.
    bool genuine =
        EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce)) &&
        EVP_DecryptUpdate(cipher.get(), Bytes(plain), &length, Bytes(hidden), int(hidden.size())) &&
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TAG_SIZE, tag.data()) &&
        EVP_DecryptFinal_ex(cipher.get(), Bytes(plain) + length, &length) > 0;
    return genuine ? std::optional(plain) : std::nullopt;
}

static std::string KeyName() { return Files::Folder() + ".key"; }

static Json ReadAll() {
    auto content = Files::ReadOrSetAside(FILE_NAME);
    if (!content) return {};
    auto key = ReadKey(KeyName());
    // A missing key, a tag that does not match and unreadable JSON all end in the same way, below.
    auto plain = key ? Decrypt(*content, *key) : std::nullopt;
    auto secrets = plain ? Json::Parse(*plain) : std::nullopt;
    if (secrets) return *secrets;
    LOG_WARNING("The protected store cannot be opened");
    Files::SetAside(FILE_NAME);
    return {};
}

static bool WriteAll(const Json& secrets) {
    auto key = ReadKey(KeyName());
    // The key is made at the first write, not when reading.
    if (!key) key = MakeKey(KeyName());
    if (!key) {
        LOG_ERROR("The key of the protected store cannot be written");
        return false;
    }
    // Encryption that fails throws an Error instead of giving false.
    return Files::Write(FILE_NAME, Encrypt(secrets.Write(), *key));
}

// A missing name gives an empty text; indexing adds it only to the temporary tree, which is not
// written.
std::string ProtectedStore::Get(std::string_view key) { return ReadAll()[key].AsText(); }

bool ProtectedStore::Set(std::string_view key, std::string_view secret) {
    Json secrets = ReadAll();
    // The test for a text is needed because a missing name also reads as empty: without it,
    // storing an empty secret under a new name would be skipped.
    if (secrets[key].IsText() && secrets[key].AsText() == secret) return true;
    secrets[key] = secret;
    return WriteAll(secrets);
}

void ProtectedStore::Remove(std::string_view key) {
    Json secrets = ReadAll();
    // The file is written again only if something was removed.
    if (secrets.Remove(key)) WriteAll(secrets);
}
