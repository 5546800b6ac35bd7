/*
 * Checks both halves of the login connection: the cipher for packets with its padding and
 * checksum, and the first packet of the server with the session, modulus and key. What the cipher
 * sends is opened with bare Blowfish, so padding and checksum can be seen. The init packets are
 * built by a helper as the server would build them and then read back.
 */
#include "net/crypto/login_cipher.h"

#include <gtest/gtest.h>

#include "core/deployment.h"
#include "support/login_init.h"
#include "support/test_engine.h"

namespace kv {
namespace {

const Bytes KEY{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16};

Modulus modulus() {
    Modulus bytes;
    // Runs from 255 down to 1, so the number has its top bit set and is odd.
    for (int i = 0; i < 128; ++i) bytes[i] = static_cast<std::uint8_t>(255 - 2 * i);
    return bytes;
}

TEST(LoginCipher, pads_and_signs_what_it_sends) {
    // The size is rounded up to 8 and 16 are added: 9 becomes 16 + 16 = 32.
    const struct { int plain, sent; } cases[]{{0, 16}, {8, 24}, {9, 32}, {11, 32}};
    for (const auto& [plain, sent] : cases) {
        Bytes out{7, 7};
        LoginCipher(KEY).encrypt(Bytes(plain, 0x5A), out);
        ASSERT_EQ(out.size(), 2u + sent);
        EXPECT_EQ(LoginCipher(KEY).encrypted_size(plain), static_cast<std::size_t>(sent));
        out.erase(out.begin(), out.begin() + 2);
        Blowfish(KEY).decrypt(out);
        std::uint32_t sum = 0;
        // The checksum is the XOR of the other words, so all words together give 0.
        for (int at = 0; at < sent; at += 4) sum ^= load<std::uint32_t>(&out[at]);
        EXPECT_EQ(sum, 0u) << plain;
        EXPECT_EQ(Bytes(out.begin(), out.begin() + plain), Bytes(plain, 0x5A));
    }
}

TEST(LoginCipher, warns_of_a_wrong_checksum_and_hands_the_packet_on) {
    TestEngine engine;
    LoginCipher cipher(KEY);
    Bytes good;
    cipher.encrypt(Bytes{1, 2, 3}, good);
    Bytes received = good;
    EXPECT_EQ(cipher.decrypt(received)[2], 3);

    engine.expected_warnings = 2;
    Bytes damaged = good;
    // Blocks are enciphered one by one, so this spoils the last 8 bytes and the checksum, while
    // the third byte still comes out as 3.
    damaged.back() ^= 1;
    EXPECT_EQ(cipher.decrypt(damaged)[2], 3);
    // 12 bytes are no whole number of blocks. They come back at their full length, with a warning.
    EXPECT_EQ(cipher.decrypt(std::span(good).first(12)).size(), 12u);
}

TEST(LoginInit, is_read_as_the_server_made_it) {
    LoginInit sent{-77, scrambled(modulus()), {5, 6, 7}};
    const auto init = read_init(init_packet(sent), Deployment().login_key);
    ASSERT_TRUE(init);
    EXPECT_EQ(init->session_id, -77);
    EXPECT_EQ(init->modulus, modulus());
    EXPECT_EQ(init->blowfish_key, sent.blowfish_key);
}

TEST(LoginInit, is_refused_when_it_is_of_no_use) {
    Modulus even = modulus();
    // A last byte of 0 makes the number even, which a product of two large primes cannot be.
    even.back() = 0;
    EXPECT_FALSE(read_init(init_packet({1, scrambled(even), {}}), Deployment().login_key));
    EXPECT_FALSE(read_init(init_packet({1, {}, {}}), Deployment().login_key));  // a modulus of zero

    const Bytes good = init_packet({1, scrambled(modulus()), {}}, 192);
    EXPECT_TRUE(read_init(good, Deployment().login_key));
    // 176 is a whole number of blocks and 188 is not; both are refused.
    for (const int size : {0, 8, 176, 188})
        EXPECT_FALSE(read_init({good.begin(), good.begin() + size}, Deployment().login_key));
}

}  // namespace
}  // namespace kv
