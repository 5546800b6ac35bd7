#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/bytes.h"

// Cryptography on top of the system's library. An empty result is a failure, and every caller tests
// it. Any thread.
namespace kv::crypto {

using Digest = std::array<std::uint8_t, 32>;

Bytes random_bytes(std::size_t count);  // from the system's secure source

Digest sha256(ByteView data);
Digest hmac_sha256(ByteView key, ByteView data);

class Sha256 {  // of data that comes in pieces
public:
    Sha256();
    ~Sha256();
    void add(ByteView data);
    Digest finish();

private:
    struct State;
    std::unique_ptr<State> state_;
};

bool equal(ByteView a, ByteView b);  // in constant time
void wipe(Bytes& secret);
void wipe(std::string& secret);
void wipe(Digest& secret);

// Whole blocks of 16 bytes, without padding.
Bytes aes128_encrypt_blocks(ByteView key, ByteView blocks);
Bytes aes256_cbc_encrypt(ByteView key, ByteView iv, ByteView blocks);
Bytes aes256_cbc_decrypt(ByteView key, ByteView iv, ByteView blocks);

// base ^ exponent mod modulus, big-endian, as long as the modulus. Empty for an even or zero
// modulus, or a base that is not below it.
Bytes power_modulo(ByteView base, std::uint32_t exponent, ByteView modulus);

Bytes rsa_encrypt_pem(std::string_view public_key_pem, ByteView message);  // OAEP with SHA-1

std::string base64(ByteView data);
std::string base64_url(ByteView data);                    // without padding
std::optional<Bytes> from_base64(std::string_view text);  // either form
std::string hex(ByteView data);                           // lower case
std::optional<Bytes> from_hex(std::string_view text);

}  // namespace kv::crypto
