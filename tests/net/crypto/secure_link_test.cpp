/*
 * Checks the secure link against a server built here on OpenSSL. The client wraps a secret with
 * the server's public key and sends it as its request; both sides then derive four keys from it,
 * two for each direction. The request itself still goes out under the old game cipher, and what
 * follows is enciphered and tagged by the new streams. Streams keep their position and count from
 * packet to packet, so both sides must handle the packets in the same order.
 */
#include "net/crypto/secure_link.h"

#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <numeric>

#include "core/deployment.h"

namespace kv {
namespace {

constexpr SecureLink::Nonce NONCE{1, 2, 3, 4, 5, 6, 7, 8};
const Bytes KEY{1, 2, 3, 4, 5, 6, 7, 8};
// Tests work on copies of it, because a cipher changes its key as it goes.
const GameCipher CIPHER(*GameCipher::key_from(KEY, Deployment().game_key_tail));

// The server's side, with a key pair of its own.
class Server {
public:
    SecureLinkKeys keys() {
        BIO* text = BIO_new(BIO_s_mem());
        PEM_write_bio_PUBKEY(text, pair_);
        char* data = nullptr;
        const auto size = BIO_get_mem_data(text, &data);
        // BIO_get_mem_data points into the BIO's own memory, so the text is copied before the BIO
        // is freed.
        const std::string pem(data, size);
        BIO_free(text);
        return {pem, LABELS};
    }

    void take(ByteView request) {
        // Opcode and tag take 5 bytes. The wrapped secret behind them is 256 bytes, the size of a
        // 2048-bit key.
        const ByteView wrapped = request.subspan(5);
        EVP_PKEY_CTX* context = EVP_PKEY_CTX_new(pair_, nullptr);
        EVP_PKEY_decrypt_init(context);
        EVP_PKEY_CTX_set_rsa_padding(context, RSA_PKCS1_OAEP_PADDING);
        Bytes secret(256);
        // Goes in as the room there is and comes back as the length of the secret, to which the
        // buffer is then cut.
        std::size_t size = secret.size();
        EXPECT_EQ(EVP_PKEY_decrypt(context, secret.data(), &size, wrapped.data(), wrapped.size()),
                  1);
        EVP_PKEY_CTX_free(context);
        secret.resize(size);
        const auto key = [&](const std::string& label) {
            // The HMAC runs over label, nonce and game key in this order, with the secret as its
            // key. The label alone makes the four keys differ.
            Bytes data(label.begin(), label.end());
            data.insert(data.end(), NONCE.begin(), NONCE.end());
            data.insert(data.end(), KEY.begin(), KEY.end());
            return crypto::hmac_sha256(secret, data);
        };
        // Named from the server's side: the first two labels are for what the client sends, the
        // other two for what it receives.
        in.emplace(key(LABELS[0]), key(LABELS[1]));
        out.emplace(key(LABELS[2]), key(LABELS[3]));
    }

    Bytes encrypt(Bytes body) {
        out->apply(body);
        // The tag is taken over the enciphered body, so the receiver can check it before
        // deciphering.
        const auto tag = out->tag(body);
        body.insert(body.end(), tag.begin(), tag.end());
        return body;
    }

    ~Server() { EVP_PKEY_free(pair_); }

    std::optional<SecureStream> in, out;

private:
    const std::array<std::string, 4> LABELS{"to-encr", "to-auth", "of-encr", "of-auth"};
    EVP_PKEY* pair_ = EVP_RSA_gen(2048);
};

TEST(SecureStream, gives_the_bytes_of_other_programs) {
    crypto::Digest encryption, authentication;
    std::iota(encryption.begin(), encryption.end(), std::uint8_t{0});
    std::iota(authentication.begin(), authentication.end(), std::uint8_t{32});
    SecureStream stream(encryption, authentication);
    Bytes zeros(3000);
    // Cut at 5, in the middle of a block, to show that the second call goes on where the first
    // stopped. The hash is of all 3000 bytes.
    stream.apply(std::span(zeros).first(5));
    stream.apply(std::span(zeros).subspan(5));
    EXPECT_EQ(crypto::hex(crypto::sha256(zeros)),
              "25158aeafdc15cf1a74658bd02a41c7ad277f1a01da5f92341f4481c083dec55");
    const Bytes text{'a', 'b', 'c'};
    EXPECT_EQ(crypto::hex(stream.tag(text)), "5b008e18");
    // The same text gets another tag the second time, as the count of tags goes into it. A packet
    // sent twice would not pass.
    EXPECT_EQ(crypto::hex(stream.tag(text)), "b8663807");
}

TEST(SecureLink, starts_behind_the_request) {
    Server server;
    const auto opened = SecureLink::open(CIPHER, KEY, NONCE, server.keys());
    ASSERT_TRUE(opened);
    const Bytes& request = opened->request.data;
    ASSERT_EQ(request.size(), 5u + 256);
    server.take(request);

    Bytes sent, as_before;
    // The first packet through the link must look as it would without one: game cipher and no tag,
    // since the server has no keys until it has read it.
    opened->link->encrypt(request, sent);
    GameCipher(CIPHER).encrypt(request, as_before);
    EXPECT_EQ(sent, as_before);

    for (const std::size_t size : {5, 3000, 16}) {
        const Bytes body(size, 9);
        sent.clear();
        opened->link->encrypt(body, sent);
        ASSERT_EQ(sent.size(), size + 4);
        const std::span enciphered = std::span(sent).first(size);
        // The tag must be checked before apply, which deciphers the same bytes in place.
        EXPECT_TRUE(crypto::equal(server.in->tag(enciphered), ByteView(sent).last(4)));
        server.in->apply(enciphered);
        EXPECT_TRUE(crypto::equal(enciphered, body));

        Bytes received = server.encrypt(body);
        EXPECT_TRUE(crypto::equal(opened->link->decrypt(received), body));
    }

    // Both are made in order, but the second is handed over first. Its tag was made with a later
    // count, so it is refused with an empty result.
    Bytes skipped = server.encrypt({1, 2, 3}), out_of_turn = server.encrypt({1, 2, 3});
    EXPECT_TRUE(opened->link->decrypt(out_of_turn).empty());
    // Four bytes are no longer than the tag itself and leave no body.
    EXPECT_TRUE(opened->link->decrypt(std::span(skipped).first(4)).empty());
}

TEST(SecureLink, is_left_alone_without_a_usable_offer_or_key) {
    const auto offer = [](std::uint32_t magic, int version, int bytes) {
        const Packet packet = Packet(0).d(7).d(magic).d(version).b(Bytes(bytes, 3));
        PacketReader in(packet.data);
        return SecureLink::read_offer(in);
    };
    // Little-endian, so the bytes on the wire read Z, r, S, 1.
    constexpr std::uint32_t MAGIC = 'Z' | 'r' << 8 | 'S' << 16 | '1' << 24;
    EXPECT_EQ(offer(MAGIC, 1, 8), (SecureLink::Nonce{3, 3, 3, 3, 3, 3, 3, 3}));
    EXPECT_FALSE(offer(MAGIC, 2, 8));
    EXPECT_FALSE(offer(MAGIC + 1, 1, 8));
    EXPECT_FALSE(offer(MAGIC, 1, 7));
    EXPECT_FALSE(SecureLink::open(CIPHER, KEY, NONCE, {"", {}}));
}

}  // namespace
}  // namespace kv
