/*
 * Moves a game connection from the rolling XOR to AES-128 in counter mode with a short HMAC tag on
 * each packet. read_offer takes the server's nonce; open draws a secret, wraps it with the RSA
 * public key and derives the keys of both directions from it. The reply still has to leave under
 * the old cipher, so encrypt uses that once and then drops it, while decrypt uses the new keys
 * from the start. Both streams move on with each packet, so order matters.
 */
#include "net/crypto/secure_link.h"

#include <algorithm>

namespace kv {
namespace {

constexpr std::uint32_t MAGIC = 0x3153725A;  // "ZrS1"
constexpr std::int32_t VERSION = 1;
constexpr std::uint16_t REQUEST = 0x70;
constexpr std::size_t SECRET = 32, MIN_WRAPPED = 256, TAG = 4, BLOCK = 16, MIN_REFILL = 64 * BLOCK;

}  // namespace

void SecureStream::apply(std::span<std::uint8_t> data) {
    while (!data.empty()) {
        // What is left of the key stream serves the next packet; a refill comes only when all of
        // it is used.
        if (used_ == key_stream_.size()) refill(data.size());
        const std::size_t count = std::min(data.size(), key_stream_.size() - used_);
        const std::uint8_t* key = &key_stream_[used_];
        for (std::size_t i = 0; i < count; ++i) data[i] ^= key[i];
        used_ += count;
        data = data.subspan(count);
    }
}

void SecureStream::refill(std::size_t bytes) {
    // At least 1024 bytes at a time, rounded up to whole blocks: 1030 become 1040.
    Bytes counters((std::max(bytes, MIN_REFILL) + BLOCK - 1) / BLOCK * BLOCK);
    // The block's number stands big-endian in the last five bytes, the rest being zero: block 258
    // ends in 01 02.
    for (std::size_t at = 0; at < counters.size(); at += BLOCK, ++block_)
        for (int i = 0; i < 5; ++i)
            counters[at + BLOCK - 1 - i] = static_cast<std::uint8_t>(block_ >> 8 * i);
    key_stream_ = crypto::aes128_encrypt_blocks(ByteView(encryption_).first(16), counters);
    used_ = 0;
}

std::array<std::uint8_t, 4> SecureStream::tag(ByteView enciphered) {
    Bytes signed_part(sizeof packet_);
    // The packet's number is covered by the tag but not sent, so a repeated or missing packet
    // makes the check fail.
    store(signed_part.data(), packet_++);
    signed_part.insert(signed_part.end(), enciphered.begin(), enciphered.end());
    const auto digest = crypto::hmac_sha256(authentication_, signed_part);
    return {digest[0], digest[1], digest[2], digest[3]};
}

std::optional<SecureLink::Nonce> SecureLink::read_offer(PacketReader& in) {
    if (in.remaining() < 20) return {};
    in.rd();
    const bool known = in.get<std::uint32_t>() == MAGIC;
    if (in.rd() != VERSION || !known) return {};
    return in.get<Nonce>();
}

std::optional<SecureLink::Opened> SecureLink::open(const GameCipher& old, ByteView key,
                                                   const Nonce& nonce, const SecureLinkKeys& keys) {
    Bytes secret = crypto::random_bytes(SECRET);
    const Bytes wrapped = crypto::rsa_encrypt_pem(keys.public_key_pem, secret);
    if (secret.empty() || wrapped.size() < MIN_WRAPPED) return {};

    // Label, nonce and up to 16 bytes of the old key go in, so the four labels give four different
    // keys from one secret.
    const auto derive = [&](const std::string& label) {
        Bytes data(label.begin(), label.end());
        data.insert(data.end(), nonce.begin(), nonce.end());
        data.insert(data.end(), key.begin(), key.begin() + std::min<std::size_t>(key.size(), 16));
        return crypto::hmac_sha256(secret, data);
    };
    SecureStream out(derive(keys.labels[0]), derive(keys.labels[1]));
    SecureStream in(derive(keys.labels[2]), derive(keys.labels[3]));
    crypto::wipe(secret);
    return Opened{Packet(0xD0).h(REQUEST).c(VERSION).c(0).b(wrapped),
                  std::unique_ptr<Link>(new SecureLink(old, std::move(out), std::move(in)))};
}

std::size_t SecureLink::encrypted_size(std::size_t size) const {
    // Follows the same choice as encrypt, so the size has to be asked for before the packet is
    // enciphered.
    return old_ ? old_->encrypted_size(size) : size + TAG;
}

void SecureLink::encrypt(ByteView plain, Bytes& out) {
    if (old_) {
        old_->encrypt(plain, out);
        old_.reset();
        return;
    }
    const std::size_t start = out.size();
    out.insert(out.end(), plain.begin(), plain.end());
    const std::span packet = std::span(out).subspan(start);
    // Enciphered first, then tagged, since the other side checks the tag before it deciphers.
    out_.apply(packet);
    const auto tag = out_.tag(packet);
    out.insert(out.end(), tag.begin(), tag.end());
}

std::span<std::uint8_t> SecureLink::decrypt(std::span<std::uint8_t> packet) {
    if (packet.size() <= TAG) return {};
    const auto body = packet.first(packet.size() - TAG);
    // tag counts the packet even if the check fails, while the key stream stays where it was;
    // after a failure the two no longer match.
    if (!crypto::equal(in_.tag(body), packet.last(TAG))) return {};
    in_.apply(body);
    return body;
}

}  // namespace kv
