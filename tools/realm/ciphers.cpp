/*
 * Implements the servers' half of the login and game ciphers and of the credentials exchange.
 * LoginCipher uses Blowfish with a checksum, and a fixed key for its first packet; GameCipher is
 * an XOR chain whose key changes with the traffic. Both carry state from packet to packet, so each
 * connection needs its own object, and packets must pass through it in the order of sending.
 */
#define OPENSSL_SUPPRESS_DEPRECATED  // Blowfish is
#include "realm/ciphers.h"

#include <openssl/blowfish.h>
#include <openssl/core_names.h>
#include <openssl/evp.h>
#include <openssl/rsa.h>

#include <array>
#include <utility>

#include "engine/base/crypto.h"

namespace kv::realm {
namespace {

constexpr std::size_t BLOCK = 128;  // of the RSA key

class Blowfish {
public:
    explicit Blowfish(const Bytes& key) {
        BF_set_key(&key_, static_cast<int>(key.size()), key.data());
    }
    void encrypt(Bytes& data) const { turn(data, BF_encrypt); }
    void decrypt(Bytes& data) const { turn(data, BF_decrypt); }

private:
    // Works in place on whole blocks of 8 bytes; a shorter rest stays as it is, which is why the
    // callers pad or check the size first.
    void turn(Bytes& data, void (*block)(BF_LONG*, const BF_KEY*)) const {
        for (std::size_t at = 0; at + 8 <= data.size(); at += 8) {
            std::array halves{load<BF_LONG>(&data[at]), load<BF_LONG>(&data[at + 4])};
            block(halves.data(), &key_);
            store(&data[at], halves);
        }
    }

    BF_KEY key_;
};

// XOR of all 32-bit words, so a packet that contains its own checksum comes to 0, which is what
// decrypt tests.
std::uint32_t checksum(const Bytes& data) {
    std::uint32_t sum = 0;
    for (std::size_t at = 0; at + 4 <= data.size(); at += 4) sum ^= load<std::uint32_t>(&data[at]);
    return sum;
}

class LoginCipher : public Cipher {
public:
    explicit LoginCipher(const Bytes& key) : session_(key) {}

    Bytes encrypt(Bytes packet) override {
        if (std::exchange(first_, false)) return encrypt_first(std::move(packet));
        // Makes room for the 4 bytes of the checksum and rounds up to whole blocks: 13 bytes
        // become 24.
        packet.resize((packet.size() + 4 + 7) / 8 * 8);
        // The last four bytes are still zero from the resize and do not affect the sum stored
        // there.
        store(&packet[packet.size() - 4], checksum(packet));
        session_.encrypt(packet);
        return packet;
    }

    Bytes decrypt(Bytes packet) override {
        if (packet.size() % 8 != 0) return {};
        session_.decrypt(packet);
        return checksum(packet) == 0 ? packet : Bytes{};
    }

private:
    static Bytes encrypt_first(Bytes packet) {
        // Adds at least 8 bytes, the first four of which take the final mask: 10 bytes become 24,
        // with the mask at 16.
        packet.resize((packet.size() + 8 + 7) / 8 * 8);
        const std::size_t end = packet.size() - 8;
        std::uint32_t mask = 0x1B5F29C7;  // anything will do
        // The first word stays unmasked. The mask grows by each plain word before it is applied,
        // so the receiver starts from the final mask and works backwards, subtracting each word he
        // recovers.
        for (std::size_t at = 4; at < end; at += 4) {
            const auto word = load<std::uint32_t>(&packet[at]);
            mask += word;
            store(&packet[at], word ^ mask);
        }
        store(&packet[end], mask);
        Blowfish({23, 211, 64, 150, 9, 77, 188, 31, 245, 120, 56, 199, 14, 92, 167, 3})
            .encrypt(packet);
        return packet;
    }

    const Blowfish session_;
    bool first_ = true;
};

class GameCipher : public Cipher {
public:
    explicit GameCipher(const Bytes& key) : out_(key), in_(key) {}

    Bytes encrypt(Bytes packet) override {
        std::uint8_t last = 0;
        for (std::size_t i = 0; i < packet.size(); ++i) last = packet[i] ^= out_[i % 16] ^ last;
        advance(out_, packet.size());
        return packet;
    }

    Bytes decrypt(Bytes packet) override {
        std::uint8_t last = 0;
        // The right side is evaluated first, so exchange keeps the encrypted byte for the next
        // round before it is overwritten, and hands back the previous one.
        for (std::size_t i = 0; i < packet.size(); ++i)
            packet[i] ^= in_[i % 16] ^ std::exchange(last, packet[i]);
        advance(in_, packet.size());
        return packet;
    }

private:
    static void advance(Bytes& key, std::size_t by) {
        // Bytes 8 to 11 of the key count the bytes sent and wrap at 32 bits. The cast keeps store
        // from writing more than these four.
        store(&key[8], static_cast<std::uint32_t>(load<std::uint32_t>(&key[8]) + by));
    }

    // Equal at first, but each moves on with the traffic of its own direction.
    Bytes out_, in_;
};

std::string text_at(const Bytes& block, std::size_t from, std::size_t size) {
    const std::string field(block.begin() + from, block.begin() + from + size);
    return field.c_str();  // up to its end
}

}  // namespace

std::unique_ptr<Cipher> login_cipher(const Bytes& key) {
    return std::make_unique<LoginCipher>(key);
}
Bytes new_game_key() {
    Bytes key = crypto::random_bytes(8);
    for (const std::uint8_t byte : {17, 240, 96, 3, 188, 71, 205, 42}) key.push_back(byte);
    return key;
}
std::unique_ptr<Cipher> game_cipher(const Bytes& key) { return std::make_unique<GameCipher>(key); }

CredentialsKey::CredentialsKey() : key_(EVP_RSA_gen(8 * BLOCK), EVP_PKEY_free) {}

Bytes CredentialsKey::scrambled_modulus() const {
    BIGNUM* number = nullptr;
    EVP_PKEY_get_bn_param(key_.get(), OSSL_PKEY_PARAM_RSA_N, &number);
    Bytes m(BLOCK);
    // Padded to the full length, so the fixed offsets below hold.
    BN_bn2binpad(number, m.data(), BLOCK);
    BN_free(number);

    // Each step works on the results of those before, so the client has to undo them in reverse
    // order.
    for (int i = 0; i < 4; ++i) std::swap(m[i], m[77 + i]);
    for (int i = 0; i < 64; ++i) m[i] ^= m[64 + i];
    for (int i = 0; i < 4; ++i) m[13 + i] ^= m[52 + i];
    for (int i = 0; i < 64; ++i) m[64 + i] ^= m[i];
    return m;
}

CredentialsKey::Credentials CredentialsKey::open(ByteView blocks) const {
    const Bytes first = open_block(blocks.first(BLOCK));
    // One block holds a login of up to 14 bytes and the password. With two, the login runs on from
    // the end of the first into the second, up to 64 bytes.
    if (blocks.size() < 2 * BLOCK) return {text_at(first, 94, 14), text_at(first, 108, 16)};
    const Bytes second = open_block(blocks.subspan(BLOCK, BLOCK));
    return {text_at(first, 78, 50) + text_at(second, 78, 14), text_at(second, 92, 16)};
}

Bytes CredentialsKey::open_block(ByteView block) const {
    const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(
        EVP_PKEY_CTX_new(key_.get(), nullptr), EVP_PKEY_CTX_free);
    Bytes opened(BLOCK);
    std::size_t size = BLOCK;
    EVP_PKEY_decrypt_init(context.get());
    // Without padding the whole block comes back, in which the credentials lie at fixed places.
    EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_NO_PADDING);
    EVP_PKEY_decrypt(context.get(), opened.data(), &size, block.data(), block.size());
    return opened;
}

}  // namespace kv::realm
