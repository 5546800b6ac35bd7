/*
 * Wraps OpenSSL for random bytes, hashes, AES, modular powers and RSA, and does base64 and hex by
 * hand. OpenSSL's objects sit in owning pointers, so an early return frees them too. The AES
 * functions share one routine and differ in cipher, direction and initial vector. The base64
 * encoders share another, which leaves the padding to its caller, while one decoder reads both
 * alphabets.
 */
#include "engine/base/crypto.h"

#include <openssl/bn.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/rsa.h>
#include <openssl/sha.h>

#include <climits>

namespace kv::crypto {
namespace {

// The freeing function is part of the type, so the deleter has nothing to store. unique_ptr does
// not call it for null.
template <auto release>
struct Release {
    template <class T>
    void operator()(T* object) const {
        release(object);
    }
};
template <class T, auto release>
using Owned = std::unique_ptr<T, Release<release>>;

using Number = Owned<BIGNUM, BN_clear_free>;

// The most significant byte comes first, and empty input reads as zero. The owner clears the
// number's memory when it frees it.
Number number(ByteView big_endian) {
    return Number(BN_bin2bn(big_endian.data(), static_cast<int>(big_endian.size()), nullptr));
}

Bytes run_cipher(const EVP_CIPHER* cipher, bool encrypt, ByteView key, ByteView iv, ByteView in) {
    const auto length_of = [](int length) { return static_cast<std::size_t>(length); };
    // OpenSSL gets bare pointers for key and vector and reads as much as the cipher needs, so the
    // lengths must be right beforehand. ECB has a vector length of 0, which is why its caller
    // passes an empty one.
    if (key.size() != length_of(EVP_CIPHER_get_key_length(cipher)) ||
        iv.size() != length_of(EVP_CIPHER_get_iv_length(cipher)) || in.size() % 16 != 0 ||
        in.size() > INT_MAX)
        return {};
    const Owned<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> context(EVP_CIPHER_CTX_new());
    Bytes out(in.size());
    int written = 0;
    // Without padding, whole blocks come out as long as they went in. Nothing is held back, so no
    // final call is needed and `out` has the exact size.
    const bool done =
        EVP_CipherInit_ex(context.get(), cipher, nullptr, key.data(), iv.data(), encrypt) == 1 &&
        EVP_CIPHER_CTX_set_padding(context.get(), 0) == 1 &&
        EVP_CipherUpdate(context.get(), out.data(), &written, in.data(),
                         static_cast<int>(in.size())) == 1;
    // Empty input gives an empty result as well, just like a failure.
    return done && length_of(written) == in.size() ? out : Bytes{};
}

constexpr std::string_view STANDARD_ALPHABET =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::string_view URL_ALPHABET =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_";

std::string encode_base64(ByteView data, std::string_view alphabet) {
    std::string text;
    // Room for the padded length, so that base64() can add its signs without growing the text.
    text.reserve((data.size() + 2) / 3 * 4);
    std::uint32_t bits = 0;
    int count = 0;
    for (const std::uint8_t byte : data) {
        bits = bits << 8 | byte;
        // Bits already written stay above the ones in use; the mask removes them, and in time they
        // fall out at the top. The byte 0x4d gives 77 >> 2 = 19, so "T", and leaves two bits.
        for (count += 8; count >= 6; count -= 6) text += alphabet[bits >> (count - 6) & 63];
    }
    // The remaining bits are filled up with zeros on the right: the two bits 01 of 0x4d become 16,
    // so "Q".
    if (count > 0) text += alphabet[bits << (6 - count) & 63];
    return text;
}

// -1 for a character that stands for no digit.
int base64_digit(char c) {
    if (c >= 'A' && c <= 'Z') return c - 'A';
    if (c >= 'a' && c <= 'z') return c - 'a' + 26;
    if (c >= '0' && c <= '9') return c - '0' + 52;
    // Both alphabets are accepted, even mixed within one text.
    if (c == '+' || c == '-') return 62;
    return c == '/' || c == '_' ? 63 : -1;
}

int hex_digit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    return c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
}

}  // namespace

Bytes random_bytes(std::size_t count) {
    Bytes bytes(count);
    // On failure nothing is returned rather than a buffer that is not random.
    return RAND_bytes(bytes.data(), static_cast<int>(count)) == 1 ? bytes : Bytes{};
}

Digest sha256(ByteView data) {
    Digest digest;
    SHA256(data.data(), data.size(), digest.data());
    return digest;
}

Digest hmac_sha256(ByteView key, ByteView data) {
    Digest digest;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), data.data(), data.size(),
         digest.data(), nullptr);
    return digest;
}

struct Sha256::State {
    Owned<EVP_MD_CTX, EVP_MD_CTX_free> context{EVP_MD_CTX_new()};
};

Sha256::Sha256() : state_(std::make_unique<State>()) {
    EVP_DigestInit_ex(state_->context.get(), EVP_sha256(), nullptr);
}

// Defined here because unique_ptr needs the complete State to delete it.
Sha256::~Sha256() = default;

void Sha256::add(ByteView data) {
    EVP_DigestUpdate(state_->context.get(), data.data(), data.size());
}

// To be called once, after the last add(): the context takes no more data afterwards, and nothing
// here starts it anew.
Digest Sha256::finish() {
    Digest digest;
    EVP_DigestFinal_ex(state_->context.get(), digest.data(), nullptr);
    return digest;
}

bool equal(ByteView a, ByteView b) {
    // CRYPTO_memcmp takes one length for both, so the sizes must match first. Its time does not
    // tell where the contents differ.
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

void wipe(Bytes& secret) {
    // A plain memset before clear() could be optimised away, since nobody reads the zeros; this
    // call is not.
    OPENSSL_cleanse(secret.data(), secret.size());
    secret.clear();
}

void wipe(std::string& secret) {
    OPENSSL_cleanse(secret.data(), secret.size());
    secret.clear();
}

// An array cannot be emptied, so the digest stays 32 bytes long.
void wipe(Digest& secret) { OPENSSL_cleanse(secret.data(), secret.size()); }

Bytes aes128_encrypt_blocks(ByteView key, ByteView blocks) {
    return run_cipher(EVP_aes_128_ecb(), true, key, {}, blocks);
}

Bytes aes256_cbc_encrypt(ByteView key, ByteView iv, ByteView blocks) {
    return run_cipher(EVP_aes_256_cbc(), true, key, iv, blocks);
}

Bytes aes256_cbc_decrypt(ByteView key, ByteView iv, ByteView blocks) {
    return run_cipher(EVP_aes_256_cbc(), false, key, iv, blocks);
}

Bytes power_modulo(ByteView base, std::uint32_t exponent, ByteView modulus) {
    const Number b = number(base), m = number(modulus), e(BN_new()), result(BN_new());
    // Zero is even, so the first test refuses it too, and with it an empty modulus.
    if (!BN_is_odd(m.get()) || BN_ucmp(b.get(), m.get()) >= 0) return {};
    const Owned<BN_CTX, BN_CTX_free> context(BN_CTX_new());
    Bytes out(modulus.size());
    // The exponent must be set before the power is taken. The last step pads with leading zeros: a
    // result of 5 under a modulus of three bytes gives 00 00 05.
    const bool done = BN_set_word(e.get(), exponent) == 1 &&
                      BN_mod_exp(result.get(), b.get(), e.get(), m.get(), context.get()) == 1 &&
                      BN_bn2binpad(result.get(), out.data(), static_cast<int>(out.size())) >= 0;
    return done ? out : Bytes{};
}

Bytes rsa_encrypt_pem(std::string_view public_key_pem, ByteView message) {
    // Reads the caller's text in place, without a copy.
    const Owned<BIO, BIO_free_all> text(
        BIO_new_mem_buf(public_key_pem.data(), static_cast<int>(public_key_pem.size())));
    const Owned<EVP_PKEY, EVP_PKEY_free> key(
        PEM_read_bio_PUBKEY(text.get(), nullptr, nullptr, nullptr));
    // Null when the text holds no readable public key.
    if (!key) return {};
    const Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new(key.get(), nullptr));
    Bytes out(static_cast<std::size_t>(EVP_PKEY_get_size(key.get())));
    // Goes in as the room available and comes back as the length used.
    std::size_t written = out.size();
    // OAEP takes up part of the block, so a message that is too long for the key fails in the last
    // step.
    const bool done =
        EVP_PKEY_encrypt_init(context.get()) == 1 &&
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) == 1 &&
        EVP_PKEY_encrypt(context.get(), out.data(), &written, message.data(), message.size()) == 1;
    out.resize(done ? written : 0);
    return out;
}

std::string base64(ByteView data) {
    std::string text = encode_base64(data, STANDARD_ALPHABET);
    // Rounds up to whole groups of four: "TQ" becomes "TQ==".
    text.resize((text.size() + 3) / 4 * 4, '=');
    return text;
}

std::string base64_url(ByteView data) { return encode_base64(data, URL_ALPHABET); }

std::optional<Bytes> from_base64(std::string_view text) {
    // Padding is optional, but it counts only where it completes a group of four. Any "=" left
    // over is no digit and fails below.
    if (text.size() % 4 == 0)
        for (int padding = 0; padding < 2 && text.ends_with('='); ++padding) text.remove_suffix(1);
    // A single digit left over has 6 bits, too few for a byte.
    if (text.size() % 4 == 1) return {};
    Bytes data;
    data.reserve(text.size() * 3 / 4);
    std::uint32_t bits = 0;
    int count = 0;
    for (const char c : text) {
        const int digit = base64_digit(c);
        if (digit < 0) return {};
        bits = bits << 6 | static_cast<std::uint32_t>(digit);
        count += 6;
        if (count < 8) continue;
        count -= 8;
        // For "TQ", 19 << 6 | 16 is 1232; shifted right by the 4 bits left over, it gives 77, or
        // 0x4d. Bits that remain at the end are dropped.
        data.push_back(static_cast<std::uint8_t>(bits >> count));
    }
    return data;
}

std::string hex(ByteView data) {
    std::string text;
    text.reserve(data.size() * 2);
    for (const std::uint8_t byte : data) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::optional<Bytes> from_hex(std::string_view text) {
    if (text.size() % 2 != 0) return {};
    Bytes data;
    data.reserve(text.size() / 2);
    for (std::size_t i = 0; i < text.size(); i += 2) {
        const int high = hex_digit(text[i]), low = hex_digit(text[i + 1]);
        // Tested before the digits are joined, since -1 would spoil the byte. "4d" gives 4 << 4 |
        // 13 = 77.
        if (high < 0 || low < 0) return {};
        data.push_back(static_cast<std::uint8_t>(high << 4 | low));
    }
    return data;
}

}  // namespace kv::crypto
