/*
 * Checks the payload by which a device makes its key known, the errors when the key store cannot
 * serve, and the change of a DER signature into 64 raw bytes. The identity tests put a test key
 * store behind Identity::open and read the payload at fixed offsets. The signature test builds DER
 * by hand, so that its malformed cases differ from a good signature in a chosen spot.
 */
#include "net/channel/identity.h"

#include <gtest/gtest.h>

#include "support/test_key_store.h"

namespace kv {
namespace {

Bytes concat(std::initializer_list<Bytes> parts) {
    Bytes all;
    for (const Bytes& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

TEST(Identity, tells_its_key_and_signs) {
    TestKeyStore store;
    const auto identity = Identity::open(&store);
    ASSERT_TRUE(identity);
    const Bytes payload = identity->unsigned_payload();
    ASSERT_EQ(payload.size(), 408u);
    EXPECT_EQ(load<std::uint32_t>(&payload[0]), 2u);
    // The blob is a header of 8 bytes and two coordinates of 32, hence 72. The 32 in the header is
    // the little-endian length of one coordinate.
    const ByteView blob = ByteView(payload).subspan(272, 72);
    EXPECT_TRUE(crypto::equal(blob.first(8), Bytes{'E', 'C', 'S', '1', 32, 0, 0, 0}));
    // Bytes 16 to 47 of the payload hold the SHA-256 of the blob, header included.
    EXPECT_TRUE(crypto::equal(ByteView(payload).subspan(16, 32), crypto::sha256(blob)));
    EXPECT_TRUE(identity->sign(crypto::sha256(payload)));
}

TEST(Identity, is_not_there_without_a_sound_key_store) {
    EXPECT_EQ(Identity::open(nullptr).error(),
              "La identidad KV requiere AndroidKeyStore; ejecutá el APK en Android.");
    TestKeyStore store;
    store.refuses = true;
    EXPECT_EQ(Identity::open(&store).error(),
              "La comprobación de firma P-256 de AndroidKeyStore falló.");
    // The store still refuses, yet its own trouble is the error that comes back, so that must be
    // looked at before the signature is judged.
    store.trouble = "La API Android falló en load";
    EXPECT_EQ(Identity::open(&store).error(), store.trouble);
}

TEST(DerSignature, converts_only_when_strictly_well_formed) {
    const Bytes high(32, 0x80), low(32, 0x7F), one{2, 1, 1};
    // One byte is enough for the length: the longest pair here that is meant to pass has 35 + 3 =
    // 38 bytes.
    const auto der = [](const Bytes& r, const Bytes& s) {
        return concat({{0x30, static_cast<std::uint8_t>(r.size() + s.size())}, r, s});
    };
    // 0x80 has its top bit set, so DER wants a zero before it to keep the number positive: 33
    // bytes for a number of 32.
    const Bytes padded = concat({{2, 33, 0}, high});
    const auto raw = der_to_raw(der(padded, one));
    ASSERT_TRUE(raw);
    // The zero goes and the short number is filled up from the left: 1 becomes 31 zeros and a 1,
    // which gives 64 bytes in all.
    EXPECT_EQ(Bytes(raw->begin(), raw->end()), concat({high, Bytes(31), {1}}));
    EXPECT_TRUE(der_to_raw(der({2, 1, 0}, concat({{2, 32}, low}))));

    const Bytes refused[]{
        {},
        der(concat({{2, 33, 0}, low}), one),      // a needless zero
        der(concat({{2, 32}, high}), one),        // a negative number
        der(concat({{2, 33, 1}, high}), one),     // too large
        der({2, 0}, concat({{2, 32}, low})),      // no number
        der({3, 1, 1}, concat({{2, 32}, low})),   // another type
        der(padded, {2, 9, 1}),                   // past the end
        concat({der(padded, one), {0}}),          // more behind
        concat({{0x30, 0x81, 39}, padded, one}),  // the long form of a length
        concat({{0x30, 39}, padded, one, {0}}),   // more inside
    };
    for (const Bytes& signature : refused)
        EXPECT_FALSE(der_to_raw(signature)) << crypto::hex(signature);
}

}  // namespace
}  // namespace kv
