/*
 * Checks Blowfish against published vectors, in both directions and with keys from 1 to 16 bytes.
 * The cipher reads each half of a block with its lowest byte first, where the vectors have the
 * highest first, so blocks are turned round on the way in and the way out.
 */
#include "net/crypto/blowfish.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/crypto.h"

namespace kv {
namespace {

// The published vectors hold with the bytes of each half reversed.
Bytes reversed_halves(Bytes block) {
    // fedcba98 76543210 becomes 98badcfe 10325476: the halves keep their places.
    std::reverse(block.begin(), block.begin() + 4);
    std::reverse(block.begin() + 4, block.end());
    return block;
}

TEST(Blowfish, gives_the_published_results) {
    const struct {
        const char *key, *plain, *cipher;
    } cases[]{
        {"0000000000000000", "0000000000000000", "4ef997456198dd78"},
        {"ffffffffffffffff", "ffffffffffffffff", "51866fd5b85ecb8a"},
        {"0123456789abcdef", "1111111111111111", "61f9c3802281b096"},
        {"f0", "fedcba9876543210", "f9ad597c49db005e"},
        {"f0e1d2c3b4a5968778695a4b3c2d1e0f", "fedcba9876543210", "93142887ee3be15c"},
    };
    for (const auto& [key, plain, cipher] : cases) {
        const Blowfish blowfish(*crypto::from_hex(key));
        const Bytes block = reversed_halves(*crypto::from_hex(plain));
        Bytes data = block;
        // The same block stands there twice and the second is compared. It must come out as if it
        // were alone, which shows that blocks are not chained and that the cipher goes on past the
        // first.
        data.insert(data.end(), block.begin(), block.end());
        blowfish.encrypt(data);
        const Bytes second(data.begin() + 8, data.end());
        EXPECT_EQ(crypto::hex(reversed_halves(second)), cipher) << key;
        blowfish.decrypt(data);
        EXPECT_EQ(Bytes(data.begin() + 8, data.end()), block) << key;
    }
}

}  // namespace
}  // namespace kv
