/*
 * Checks the encrypted login and password by size and by hash, and that a useless modulus gives
 * nothing to send. Hashes can be compared because the same input gives the same bytes: no random
 * padding is mixed in.
 */
#include "net/crypto/credentials.h"

#include <gtest/gtest.h>

#include "engine/base/crypto.h"
#include "support/test_engine.h"

namespace kv {
namespace {

// The hashes were made with another program, under a modulus of 1024 set bits.
TEST(Credentials, are_laid_out_and_encrypted_as_the_server_wants_them) {
    const struct {
        std::string login, password;
        // A login of 14 letters still fits the form of one RSA block, 128 bytes. With 15 it takes
        // the form of two, 256.
        std::size_t size;
        const char* sha256;
    } cases[]{
        {"anna", "secret", 128, "d9ef992791fbe835ebae917d91361c2c91875484b970e250610e8457aec1b0c9"},
        {std::string(14, 'a'), "0123456789abcdef and no more", 128,
         "cee62b8163083427c4d02aa17359a0ab0e2742b8f020f54619f5e18082ad47f2"},
        {std::string(15, 'a'), "0123456789abcdef and no more", 256,
         "869533636ec36c4ec6619ebbb31a7505e0b9ec2f8f4456b19390f8a875793a69"},
        {"abcdefghabcdefghabcdefghabcdefghabcdefghabcdefghabcdefghabcdefgh and no more", "x", 256,
         "c832f8e602553d9d708d23d2201f876d86be93f98726ccd717671e3194e27c84"},
        {"анна", "paжж", 128, "28442d922254748e2d5a7584c0b0679f104bf208e90162a4248dec00a7304fd5"},
    };
    Modulus modulus;
    modulus.fill(0xFF);
    for (const auto& [login, password, size, sha256] : cases) {
        const Bytes sent = encrypt_credentials(login, password, modulus);
        EXPECT_EQ(sent.size(), size) << login;
        EXPECT_EQ(crypto::hex(crypto::sha256(sent)), sha256) << login;
    }
}

TEST(Credentials, are_not_sent_under_a_modulus_that_is_too_small) {
    TestEngine engine;
    // The refusal is also logged, and the engine is told beforehand to expect that one warning.
    engine.expected_warnings = 1;
    Modulus small{};
    // The last byte is the lowest, so this modulus is the number 3.
    small.back() = 3;
    EXPECT_TRUE(encrypt_credentials("anna", "secret", small).empty());
}

}  // namespace
}  // namespace kv
