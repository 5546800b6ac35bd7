/*
 * Runs each packing there and back, with a limit on the unpacked size that the caller sets. The
 * limit is a refusal and not a cut: data one byte too long gives no result at all.
 */
#include "engine/base/compress.h"

#include <gtest/gtest.h>

#include "engine/base/crypto.h"

namespace kv {
namespace {

class Compression : public testing::TestWithParam<Packing> {};

TEST_P(Compression, gives_back_what_it_took_and_never_more_than_allowed) {
    Bytes data(16384);
    // Rises slowly at first and ever faster, so it is regular enough to shrink.
    for (std::size_t i = 0; i < data.size(); ++i) data[i] = static_cast<std::uint8_t>(i * i >> 9);
    const Bytes packed = compress(data, GetParam(), 6);
    EXPECT_LT(packed.size(), data.size());
    EXPECT_EQ(decompress(packed, data.size()), data);
    EXPECT_EQ(decompress(packed, 1 << 20), data);
    EXPECT_FALSE(decompress(packed, data.size() - 1));
    EXPECT_FALSE(decompress(ByteView(packed).first(packed.size() - 1), data.size())) << "cut";

    // 1 MiB of data under a limit of 256 MiB may take 4 MiB at most, so the buffer has to grow
    // with the data.
    const auto zeros = decompress(compress(Bytes(1 << 20), GetParam(), 6), 256 << 20);
    ASSERT_EQ(zeros, Bytes(1 << 20));
    EXPECT_LE(zeros->capacity(), 4u << 20) << "the limit is no reason to take so much";

    // Noise can't be made smaller, but it must still come back whole.
    const Bytes noise = crypto::random_bytes(1000);
    EXPECT_EQ(decompress(compress(noise, GetParam(), 1), 1000), noise);
    EXPECT_EQ(decompress(compress({}, GetParam(), 1), 1000), Bytes{});
}

INSTANTIATE_TEST_SUITE_P(Every, Compression,
                         testing::Values(Packing::zlib, Packing::gzip, Packing::zstd));

TEST(Compression, reads_what_other_programs_wrote) {
    const auto read = [](const char* hex) { return decompress(*crypto::from_hex(hex), 3000); };
    const Bytes text{'m', 'a', 'p', '\n'};
    EXPECT_EQ(read("1f8b0800000000000003cb4d2ce002003dc1f76e04000000"), text);
    EXPECT_EQ(read("28b52ffd04582100006d61700a60c697bc"), text);
    // Exactly as long as the limit of 3000, which is still allowed.
    EXPECT_EQ(read("28b52ffd04584d00001000000100b3f30116bddbcb4f"), Bytes(3000));
    EXPECT_FALSE(read(""));
    EXPECT_FALSE(read("00"));
}

}  // namespace
}  // namespace kv
