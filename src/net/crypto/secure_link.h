#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "core/deployment.h"
#include "engine/base/crypto.h"
#include "net/crypto/game_cipher.h"
#include "net/packet.h"

namespace kv {

// One direction: AES in counter mode, and tags that count the packets.
class SecureStream {
public:
    SecureStream(const crypto::Digest& encryption, const crypto::Digest& authentication)
        : encryption_(encryption), authentication_(authentication) {}

    void apply(std::span<std::uint8_t> data);  // enciphers and deciphers
    std::array<std::uint8_t, 4> tag(ByteView enciphered);

private:
    void refill(std::size_t bytes);

    crypto::Digest encryption_, authentication_;
    std::uint64_t block_ = 0, packet_ = 0;
    Bytes key_stream_;
    std::size_t used_ = 0;
};

// Takes the place of the game's own cipher when the server offers it.
class SecureLink : public Link {
public:
    using Nonce = std::array<std::uint8_t, 8>;

    // From behind the key in the server's KeyPacket.
    static std::optional<Nonce> read_offer(PacketReader& in);

    struct Opened {
        Packet request;  // the first packet to send: it still goes through the old link
        std::unique_ptr<Link> link;
    };
    // `key` is what the KeyPacket carried. None when the keys are of no use.
    static std::optional<Opened> open(const GameCipher& old, ByteView key, const Nonce& nonce,
                                      const SecureLinkKeys& keys);

    std::size_t encrypted_size(std::size_t size) const override;
    void encrypt(ByteView plain, Bytes& out) override;
    std::span<std::uint8_t> decrypt(std::span<std::uint8_t> packet) override;

private:
    SecureLink(const GameCipher& old, SecureStream out, SecureStream in)
        : old_(old), out_(std::move(out)), in_(std::move(in)) {}

    std::optional<GameCipher> old_;  // until the request has been sent
    SecureStream out_, in_;
};

}  // namespace kv
