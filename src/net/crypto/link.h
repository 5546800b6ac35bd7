#pragma once

#include "engine/base/bytes.h"

namespace kv {

// What a connection does to the packets on their way. Each direction has a state of its own, which
// moves on with every packet; the two may be used by two threads.
class Link {
public:
    virtual ~Link() = default;

    virtual std::size_t encrypted_size(std::size_t size) const { return size; }

    // Appends the enciphered packet.
    virtual void encrypt(ByteView plain, Bytes& out) = 0;

    // Deciphers in place. Empty: the packet fails its check.
    virtual std::span<std::uint8_t> decrypt(std::span<std::uint8_t> packet) = 0;
};

}  // namespace kv
