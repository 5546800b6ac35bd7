#pragma once

#include <array>
#include <optional>
#include <string>

#include "core/deployment.h"
#include "engine/base/crypto.h"

// The cryptography of the security channel inside the game connection.
namespace kv {

// What the two hellos of a session hold.
struct ChannelHello {
    using Nonce = std::array<std::uint8_t, 16>;
    std::uint32_t session_id{}, account_id{}, server_flags{};
    Nonce server_nonce{};
    std::uint32_t client_build{}, capabilities{};
    Nonce client_nonce{};
};

struct ChannelKeys {
    crypto::Digest encryption, authentication;
    ~ChannelKeys();  // wipes them
};

// None without a master key.
std::optional<crypto::Digest> hello_mac(const ChannelSecrets& secrets, const ChannelHello& hello);
std::optional<ChannelKeys> derive_keys(const ChannelSecrets& secrets, const ChannelHello& hello);

// AES-256 in CBC mode, padded by PKCS#7 to whole blocks.
Bytes encrypt_padded(ByteView key, ByteView iv, ByteView plain);
std::optional<Bytes> decrypt_padded(ByteView key, ByteView iv, ByteView cipher);

}  // namespace kv
