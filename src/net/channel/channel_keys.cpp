/*
 * Makes the keys of one channel session and pads and enciphers its contents. The session's fields,
 * led by a label, go through HMAC-SHA256 under the master key and give either the hello's proof or
 * a root. Two more labels turn the root into the encryption and the authentication key. The AES
 * functions keep no state.
 */
#include "net/channel/channel_keys.h"

#include "net/packet.h"

namespace kv {
namespace {

constexpr std::size_t BLOCK = 16;

Packet session(const std::string& label, const ChannelHello& hello) {
    Packet data;
    data.b(bytes_of(label)).d(hello.session_id).d(hello.account_id).d(hello.server_flags);
    data.b(hello.server_nonce);
    return data;
}

std::optional<crypto::Digest> master_mac(const ChannelSecrets& secrets, const Packet& data) {
    // A master of any other length counts as no key, and both callers then return nothing.
    if (secrets.master.size() != 32) return {};
    return crypto::hmac_sha256(secrets.master, data.data);
}

}  // namespace

ChannelKeys::~ChannelKeys() {
    crypto::wipe(encryption);
    crypto::wipe(authentication);
}

std::optional<crypto::Digest> hello_mac(const ChannelSecrets& secrets, const ChannelHello& hello) {
    return master_mac(secrets, session(secrets.labels.hello, hello)
                                   .d(hello.client_build)
                                   .d(hello.capabilities)
                                   .b(hello.client_nonce));
}

std::optional<ChannelKeys> derive_keys(const ChannelSecrets& secrets, const ChannelHello& hello) {
    // The client's fields follow in another order than in hello_mac, with the nonce first. The
    // order is part of what the MAC covers.
    const auto root = master_mac(secrets, session(secrets.labels.derivation, hello)
                                              .b(hello.client_nonce)
                                              .d(hello.client_build)
                                              .d(hello.capabilities));
    if (!root) return {};
    return ChannelKeys{crypto::hmac_sha256(*root, bytes_of(secrets.labels.encryption)),
                       crypto::hmac_sha256(*root, bytes_of(secrets.labels.authentication))};
}

Bytes encrypt_padded(ByteView key, ByteView iv, ByteView plain) {
    // From 1 to 16, never 0: 408 bytes gain 8 and become 416, while 32 gain a whole block and
    // become 48.
    const std::size_t padding = BLOCK - plain.size() % BLOCK;
    Bytes blocks(plain.begin(), plain.end());
    blocks.resize(plain.size() + padding, static_cast<std::uint8_t>(padding));
    return crypto::aes256_cbc_encrypt(key, iv, blocks);
}

std::optional<Bytes> decrypt_padded(ByteView key, ByteView iv, ByteView cipher) {
    Bytes plain = crypto::aes256_cbc_decrypt(key, iv, cipher);
    if (plain.empty()) return {};
    const std::size_t padding = plain.back();
    if (padding < 1 || padding > BLOCK) return {};
    const std::size_t size = plain.size() - padding;
    // Every padding byte has to repeat the length, not just the last one. A block of nothing but
    // padding gives an empty text, which is not the same as none.
    if (!crypto::equal(ByteView(plain).subspan(size), Bytes(padding, plain.back()))) return {};
    plain.resize(size);
    return plain;
}

}  // namespace kv
