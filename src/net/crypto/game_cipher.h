#pragma once

#include <array>
#include <optional>

#include "net/crypto/link.h"

namespace kv {

// The game server's rolling XOR cipher. The key's bytes 8 to 11 count the bytes that have passed.
class GameCipher : public Link {
public:
    using Key = std::array<std::uint8_t, 16>;

    // From what the server sent: 8 bytes, which the 8 of `tail` complete, or at least 16.
    static std::optional<Key> key_from(ByteView sent, ByteView tail);

    explicit GameCipher(const Key& key) : out_key_(key), in_key_(key) {}

    void encrypt(ByteView plain, Bytes& out) override;
    std::span<std::uint8_t> decrypt(std::span<std::uint8_t> packet) override;

private:
    Key out_key_, in_key_;
};

}  // namespace kv
