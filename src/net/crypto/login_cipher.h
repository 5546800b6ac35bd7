#pragma once

#include <optional>

#include "net/crypto/blowfish.h"
#include "net/crypto/credentials.h"
#include "net/crypto/link.h"
#include "net/fields.h"

namespace kv {

// The login server's traffic after Init: Blowfish under the session key, with a checksum.
class LoginCipher : public Link {
public:
    explicit LoginCipher(ByteView session_key) : blowfish_(session_key) {}

    std::size_t encrypted_size(std::size_t size) const override { return (size + 7) / 8 * 8 + 16; }
    void encrypt(ByteView plain, Bytes& out) override;
    std::span<std::uint8_t> decrypt(std::span<std::uint8_t> packet) override;  // only warns

private:
    Blowfish blowfish_;
};

// The login server's first packet.
struct LoginInit {
    static constexpr Op op{0x00};
    std::int32_t session_id{};
    Modulus modulus{};  // on the wire scrambled
    std::array<std::uint8_t, 16> blowfish_key{};
    void fields(auto& io) { io(session_id).skip(4)(modulus).skip(16)(blowfish_key); }
};

// None when the packet is no Init, or its modulus is of no use.
std::optional<LoginInit> read_init(Bytes packet, ByteView key);

}  // namespace kv
