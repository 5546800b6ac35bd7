#pragma once

#include <array>
#include <optional>

#include "engine/base/crypto.h"
#include "engine/platform/process.h"

namespace kv {

// Proves to the game server that sessions come from the same installation.
class Identity {
public:
    using Signature = std::array<std::uint8_t, 64>;  // r, then s

    // Slow the first time. Without a store: none on this platform.
    static Result<Identity> open(KeyStore* store);

    Result<Signature> sign(const crypto::Digest& digest) const;

    // What the server is told; the signature goes into its end.
    static constexpr std::size_t PAYLOAD_SIZE = 408;
    Bytes unsigned_payload() const;

private:
    Identity(KeyStore& store, const Bytes& public_blob)
        : store_(&store), public_blob_(public_blob) {}

    KeyStore* store_;
    Bytes public_blob_;
};

// None when the signature is not strictly well formed.
std::optional<Identity::Signature> der_to_raw(ByteView der);

}  // namespace kv
