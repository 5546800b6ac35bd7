/*
 * Turns login and password into what the login server accepts. unscrambled restores the modulus as
 * it came from the server; encrypt_credentials puts both texts at fixed places in zeroed blocks
 * and raises each block to the public exponent on its own.
 */
#include "net/crypto/credentials.h"

#include <algorithm>
#include <utility>

#include "engine/base/crypto.h"
#include "engine/base/log.h"
#include "engine/base/text.h"

namespace kv {
namespace {

constexpr std::size_t BLOCK = std::tuple_size_v<Modulus>;
constexpr std::uint32_t EXPONENT = 65537;
constexpr std::size_t SHORT_LOGIN = 14;

// One byte a character, since the server knows ASCII only; cut or filled with zeros to the length.
std::string ascii(std::string_view text, std::size_t length) {
    std::string result;
    // A character beyond ASCII becomes a single '?', so the places agree with text::length, which
    // chooses the layout.
    for (const char32_t c : text::characters(text)) result += c < 128 ? static_cast<char>(c) : '?';
    result.resize(length);
    return result;
}

}  // namespace

Modulus unscrambled(Modulus m) {
    for (int i = 0; i < 64; ++i) m[64 + i] ^= m[i];
    // The order of the loops counts: m[13] has to take in m[52] before the next loop changes both.
    for (int i = 0; i < 4; ++i) m[13 + i] ^= m[52 + i];
    for (int i = 0; i < 64; ++i) m[i] ^= m[64 + i];
    for (int i = 0; i < 4; ++i) std::swap(m[i], m[77 + i]);
    return m;
}

Bytes encrypt_credentials(std::string_view login, std::string_view password,
                          const Modulus& modulus) {
    const bool one_block = text::length(login) <= SHORT_LOGIN;
    const std::string name = ascii(login, 64);
    std::string secret = ascii(password, 16);
    Bytes plain(one_block ? BLOCK : 2 * BLOCK);
    if (one_block) {
        std::copy_n(name.begin(), 14, &plain[94]);
        std::copy_n(secret.begin(), 16, &plain[108]);
    } else {
        // The first 50 characters fill block one to its end, 78 + 50 = 128; the other 14 and the
        // password go into block two. A login of 15 characters already takes this form.
        std::copy_n(name.begin(), 50, &plain[78]);
        std::copy_n(name.begin() + 50, 14, &plain[BLOCK + 78]);
        std::copy_n(secret.begin(), 16, &plain[BLOCK + 92]);
    }

    Bytes result;
    for (std::size_t at = 0; at < plain.size(); at += BLOCK) {
        const Bytes block =
            crypto::power_modulo(ByteView(plain).subspan(at, BLOCK), EXPONENT, modulus);
        result.insert(result.end(), block.begin(), block.end());
    }
    crypto::wipe(secret);
    const std::size_t whole = plain.size();
    crypto::wipe(plain);
    // A block that could not be enciphered leaves the result short.
    if (result.size() == whole) return result;
    log::error("ZrRsa: block >= modulus");
    return {};
}

}  // namespace kv
