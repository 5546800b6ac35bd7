/*
 * Turns passwords into base64 texts and back with AES-256 in CBC mode. The keys come from the
 * machine's id or, where that is empty, from a secret kept in a user file; the first key encrypts,
 * and decryption tries them in order. A text holds a random start block, then the encrypted
 * marker, password and padding. Both directions return an empty string on failure.
 */
#include "login/password_cipher.h"

#include <fmt/format.h>

#include "engine/base/text.h"
#include "engine/engine.h"

namespace kv {
namespace {

// Is hashed into every key, so changing it makes texts saved earlier unreadable.
constexpr std::string_view ACCOUNTS_KEY_LABEL = "korvane saved accounts v1";
constexpr std::string_view MARKER = "KVP1";  // before each password, to know it again
constexpr std::size_t BLOCK = 16;

crypto::Digest key_for(std::string_view device) {
    return crypto::sha256(bytes_of(fmt::format("{}|{}", ACCOUNTS_KEY_LABEL, device)));
}

// Stands for the device where the system does not tell one from the other.
std::string own_secret(Files& files) {
    constexpr auto PATH = "user:/device.key";
    std::string secret = files.read_text(PATH, 1024);
    if (!secret.empty()) return secret;
    secret = crypto::hex(crypto::random_bytes(32));
    const auto keep_first = [secret](std::string_view now) {  // of two games that start at once
        return now.empty() ? secret : std::string(now);
    };
    // The queued edit must be finished before the file is read back: if another game wrote first,
    // its secret stays and both derive the same key.
    files.edit_soon(PATH, keep_first, Files::Access::owner);
    files.finish_writing();
    const std::string kept = files.read_text(PATH, 1024);
    return kept.empty() ? secret : kept;
}

// The text between the marker and the padding.
std::string unwrapped(const Bytes& plain) {
    // The last byte gives the padding's length. Noise from a wrong key passes this test about once
    // in 16 times, so the marker has to decide.
    const std::size_t padding = plain.empty() ? 0 : plain.back();
    if (padding < 1 || padding > BLOCK) return {};
    const std::string_view text = text_of({plain.data(), plain.size() - padding});
    return text.starts_with(MARKER) ? text::repaired(text.substr(MARKER.size())) : "";
}

}  // namespace

PasswordCipher::PasswordCipher(Engine& engine) {
    const std::string& device = engine.process->machine().unique_id;
    if (!device.empty()) {
        keys_ = {key_for(device)};
    } else {
        keys_ = {key_for(own_secret(engine.files)), key_for("no-device-id")};
    }
}

std::string PasswordCipher::encrypt_password(std::string_view password) const {
    std::string plain = std::string(MARKER).append(password);
    // Runs from 1 to 16, never 0: an 8-byte password with the marker makes 12 and gets 4, while a
    // 12-byte one fills the block and gets 16 more.
    const std::size_t padding = BLOCK - plain.size() % BLOCK;
    plain.append(padding, static_cast<char>(padding));
    Bytes text = crypto::random_bytes(BLOCK);
    const Bytes blocks = crypto::aes256_cbc_encrypt(keys_.front(), text, bytes_of(plain));
    crypto::wipe(plain);
    if (text.empty() || blocks.empty()) return {};
    text.insert(text.end(), blocks.begin(), blocks.end());
    return crypto::base64(text);
}

std::string PasswordCipher::decrypt_password(std::string_view text) const {
    const Bytes data = crypto::from_base64(text).value_or(Bytes{});
    if (data.size() < 2 * BLOCK || data.size() % BLOCK != 0) return {};
    const ByteView iv(data.data(), BLOCK), blocks(data.data() + BLOCK, data.size() - BLOCK);
    for (const crypto::Digest& key : keys_)
        if (std::string found = unwrapped(crypto::aes256_cbc_decrypt(key, iv, blocks));
            !found.empty())
            return found;
    return {};
}

}  // namespace kv
