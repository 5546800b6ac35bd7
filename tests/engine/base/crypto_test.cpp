/*
 * Checks the crypto helpers against fixed expected values, and in the RSA test against OpenSSL
 * called directly. Binary inputs are mostly written as hexadecimal text, turned into bytes before
 * the call, and digests and blocks are turned back into text so that a failure prints readably.
 * Refusal takes two forms here: the ciphers, the modular power and the RSA call answer bad input
 * with empty bytes, while the two text decoders return a result that tests as false.
 */
#include "engine/base/crypto.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

namespace kv {
namespace {

Bytes bytes(std::string_view text) { return {text.begin(), text.end()}; }
// The value() call throws if a constant is mistyped, so the test stops there instead of going on
// with an empty key.
Bytes from_hex(std::string_view text) { return crypto::from_hex(text).value(); }

TEST(Crypto, sha256_gives_the_published_digests_whole_and_in_pieces) {
    // These 56 bytes leave no room in a 64-byte block for the end mark and the 8-byte length, so
    // the padding spills into a second block.
    const Bytes text = bytes("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq");
    const auto digest = "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1";
    EXPECT_EQ(crypto::hex(crypto::sha256(text)), digest);
    EXPECT_EQ(crypto::hex(crypto::sha256({})),
              "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    crypto::Sha256 running;
    // The first 10 bytes don't fill a block, so the running state has to hold them until the other
    // 46 arrive.
    running.add(ByteView(text).first(10));
    running.add(ByteView(text).subspan(10));
    EXPECT_EQ(crypto::hex(running.finish()), digest);
}

TEST(Crypto, hmac_gives_the_published_codes) {
    EXPECT_EQ(
        crypto::hex(crypto::hmac_sha256(bytes("Jefe"), bytes("what do ya want for nothing?"))),
        "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
}

TEST(Crypto, aes_gives_the_published_blocks_and_takes_whole_ones_only) {
    const Bytes short_key = from_hex("000102030405060708090a0b0c0d0e0f");
    // The same 16 bytes twice. The expected output repeats too, because each block is encrypted on
    // its own, and 32 bytes in give 32 out, with no padding added.
    const Bytes plain =
        from_hex("00112233445566778899aabbccddeeff00112233445566778899aabbccddeeff");
    const Bytes sealed = crypto::aes128_encrypt_blocks(short_key, plain);
    EXPECT_EQ(crypto::hex(sealed),
              "69c4e0d86a7b0430d8cdb78070b4c55a69c4e0d86a7b0430d8cdb78070b4c55a");

    const Bytes key = from_hex("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4");
    const Bytes two = from_hex("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51");
    // The 16-byte short_key serves here as the initial vector. The key proper has 32 bytes.
    const Bytes chained = crypto::aes256_cbc_encrypt(key, short_key, two);
    EXPECT_EQ(crypto::hex(chained),
              "f58c4c04d6e5f1ba779eabfb5f7bfbd69cfc4e967edb808d679f777bc6702c7d");
    EXPECT_EQ(crypto::aes256_cbc_decrypt(key, short_key, chained), two);

    // One wrong size at a time: 17 bytes are no multiple of 16, then a 16-byte key stands where 32
    // are needed, then a vector has 8 bytes instead of 16.
    EXPECT_TRUE(crypto::aes256_cbc_encrypt(key, short_key, ByteView(two).first(17)).empty());
    EXPECT_TRUE(crypto::aes256_cbc_encrypt(short_key, short_key, two).empty());
    EXPECT_TRUE(crypto::aes256_cbc_decrypt(key, ByteView(short_key).first(8), two).empty());
}

TEST(Crypto, modular_powers_keep_the_length_of_the_modulus_and_refuse_bad_ones) {
    // 4 to the 13th is 67108864, which leaves 445 (01bd) when divided by 497 (01f1). The modulus
    // is written in four bytes, so the answer keeps two leading zero bytes.
    EXPECT_EQ(crypto::power_modulo(from_hex("04"), 13, from_hex("000001f1")), from_hex("000001bd"));
    EXPECT_TRUE(crypto::power_modulo(from_hex("04"), 13, from_hex("01f2")).empty()) << "even";
    EXPECT_TRUE(crypto::power_modulo(from_hex("00"), 13, from_hex("0000")).empty()) << "zero";
    // The base must be smaller than the modulus: 497 against 497 is already refused.
    EXPECT_TRUE(crypto::power_modulo(from_hex("01f1"), 13, from_hex("01f1")).empty())
        << "not below";
}

TEST(Crypto, what_a_public_key_seals_its_private_key_opens) {
    const auto key =
        std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>(EVP_RSA_gen(1024), EVP_PKEY_free);
    const auto memory =
        std::unique_ptr<BIO, decltype(&BIO_free_all)>(BIO_new(BIO_s_mem()), BIO_free_all);
    PEM_write_bio_PUBKEY(memory.get(), key.get());
    char* pem = nullptr;
    // The pointer leads into the buffer of the BIO, which has no terminating zero. The length must
    // go along with it, and memory must live until the encryption below is over.
    const auto length = BIO_get_mem_data(memory.get(), &pem);

    const Bytes secret = bytes("a secret of the client");
    const Bytes sealed = crypto::rsa_encrypt_pem({pem, static_cast<std::size_t>(length)}, secret);
    // A 1024-bit modulus makes a sealed text of 128 bytes, however short the secret is. ASSERT
    // stops the test here, since the decryption needs a text of that size.
    ASSERT_EQ(sealed.size(), 128u);

    const auto context = std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)>(
        EVP_PKEY_CTX_new(key.get(), nullptr), EVP_PKEY_CTX_free);
    EVP_PKEY_decrypt_init(context.get());
    // The padding can be set only after the init call, and it must be the one used for sealing, or
    // the decryption fails.
    EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING);
    Bytes opened(sealed.size());
    // Goes in as the room available, 128 bytes, and comes back as the length of the opened text,
    // 22. Without the resize below the comparison would include the unused tail.
    std::size_t size = opened.size();
    ASSERT_EQ(EVP_PKEY_decrypt(context.get(), opened.data(), &size, sealed.data(), sealed.size()),
              1);
    opened.resize(size);
    EXPECT_EQ(opened, secret);

    EXPECT_TRUE(crypto::rsa_encrypt_pem("no key", secret).empty());
}

TEST(Crypto, base64_follows_its_standard_and_reports_bad_input) {
    // Lengths 0 to 4 cover each remainder of division by three, and so each amount of padding:
    // none, two signs and one.
    const std::pair<const char*, const char*> known[]{
        {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}};
    for (const auto& [plain, text] : known) {
        EXPECT_EQ(crypto::base64(bytes(plain)), text);
        EXPECT_EQ(crypto::from_base64(text), bytes(plain));
    }
    // The URL form writes - and _ for + and /, and leaves out the padding. The decoder takes
    // either alphabet, with or without padding.
    EXPECT_EQ(crypto::base64_url(from_hex("fbffbf00")), "-_-_AA");
    EXPECT_EQ(crypto::from_base64("-_-_AA"), crypto::from_base64("+/+/AA=="));
    // Padding may be missing but not half there, nothing may follow it, and blanks or line ends
    // are not skipped. A lone character carries just 6 bits, less than a byte.
    for (const char* bad : {"Z", "Zg=", "Z===", "Zg==Zg==", "Zm 9v", "Zm9\n"})
        EXPECT_FALSE(crypto::from_base64(bad)) << bad;
}

TEST(Crypto, hexadecimal_text_is_read_in_both_cases) {
    EXPECT_EQ(crypto::from_hex("00fFA1"), (Bytes{0, 255, 161}));
    for (const char* bad : {"0", "0g", " 0"}) EXPECT_FALSE(crypto::from_hex(bad)) << bad;
}

TEST(Crypto, secrets_are_compared_whole_and_can_be_wiped) {
    EXPECT_TRUE(crypto::equal({}, {}));
    EXPECT_FALSE(crypto::equal(Bytes(31), Bytes(32)));
    // Two honest draws of 16 bytes agree once in 2 to the 128th, so a failure here means that the
    // bytes aren't random.
    EXPECT_NE(crypto::random_bytes(16), crypto::random_bytes(16));
    // Long enough not to fit inside the string object itself, so place points to a heap buffer
    // that can still be looked at when the string is empty.
    std::string password = "a long enough password to live on the heap";
    const char* place = password.data();
    crypto::wipe(password);
    EXPECT_TRUE(password.empty());
    // Looks at the second byte, because emptying a string already writes a zero over the first
    // one. The check relies on wipe keeping the buffer allocated.
    EXPECT_EQ(place[1], '\0');
}

}  // namespace
}  // namespace kv
