/*
 * Compares the hello MAC and the derived keys with digests worked out elsewhere, then checks the
 * padding of encrypted content. The fixture gives its tests one fixed set of secrets and one fixed
 * hello, so a changed byte order or label order shows as another digest. The padding tests need no
 * fixture: they encrypt under constant keys and take the result apart again.
 */
#include "net/channel/channel_keys.h"

#include <gtest/gtest.h>

#include <numeric>

namespace kv {
namespace {

class ChannelKeysTest : public testing::Test {
protected:
    ChannelKeysTest() {
        // The master key becomes the bytes 0 to 31. Its 32 bytes must exist before this, as iota
        // fills a range and does not lengthen it.
        std::iota(secrets_.master.begin(), secrets_.master.end(), std::uint8_t{0});
        hello_.server_nonce.fill(1);
        hello_.client_nonce.fill(2);
    }
    ChannelSecrets secrets_{Bytes(32), {"hello", "derive", "encrypt", "sign", ""}};
    ChannelHello hello_{10, 20, 30, {}, 40, 50, {}};
};

// The expected values were made with another program.
TEST_F(ChannelKeysTest, are_those_of_the_server) {
    EXPECT_EQ(crypto::hex(hello_mac(secrets_, hello_).value()),
              "d193e2a0d778f62077961218e05f2ef295a2b31b969b7b0cb2a718ec0de0b116");
    const ChannelKeys keys = derive_keys(secrets_, hello_).value();
    EXPECT_EQ(crypto::hex(keys.encryption),
              "1c2f9811d7b65b68cc7bfb7a5a3d156a4b9f3af256469030ecb25f38a3ba4e2c");
    EXPECT_EQ(crypto::hex(keys.authentication),
              "1cc045dfca60d860cf9707fb7af711b779f0665d5bcd6cf574f6ab0691593d40");
}

TEST_F(ChannelKeysTest, need_the_master_key) {
    secrets_.master.clear();
    EXPECT_FALSE(hello_mac(secrets_, hello_));
    EXPECT_FALSE(derive_keys(secrets_, hello_));
}

TEST(Padding, fills_whole_blocks_and_comes_off_again) {
    const Bytes key(32, 1), iv(16, 2);
    // Whole blocks still gain a block, so 16 bytes become 32. 408 is 25 blocks and 8 bytes, which
    // 8 bytes of padding bring to 416.
    for (const auto& [plain, cipher] : {std::pair{0, 16}, {15, 16}, {16, 32}, {408, 416}}) {
        const Bytes sent = encrypt_padded(key, iv, Bytes(plain, 7));
        EXPECT_EQ(sent.size(), static_cast<std::size_t>(cipher));
        EXPECT_EQ(decrypt_padded(key, iv, sent), Bytes(plain, 7));
    }
}

TEST(Padding, is_refused_when_it_is_wrong) {
    const Bytes key(32, 1), iv(16, 2);
    const auto sent = [&](Bytes end) {
        Bytes block(16, 9);
        // Only the end is replaced: {1, 2} leaves fourteen nines, then 1 and 2. The block is
        // encrypted without added padding, so the decrypting side takes these bytes for the
        // padding.
        std::copy(end.begin(), end.end(), block.end() - end.size());
        return crypto::aes256_cbc_encrypt(key, iv, block);
    };
    EXPECT_TRUE(decrypt_padded(key, iv, sent({2, 2})));
    // The last byte promises two bytes of 2, but the one before it is 1.
    EXPECT_FALSE(decrypt_padded(key, iv, sent({1, 2})));
    EXPECT_FALSE(decrypt_padded(key, iv, sent({0})));
    EXPECT_FALSE(decrypt_padded(key, iv, sent({17})));
    EXPECT_FALSE(decrypt_padded(key, iv, {}));
    EXPECT_FALSE(decrypt_padded(key, iv, Bytes(15)));
    // The padding is right here. The key is what is refused, being 16 bytes where AES-256 needs
    // 32.
    EXPECT_FALSE(decrypt_padded(Bytes(16), iv, sent({1})));
}

}  // namespace
}  // namespace kv
