/*
 * Builds packed and encrypted containers by hand and checks that Assets opens them like plain
 * files. Packing comes first and sealing goes around it, so a reader has to undo them in reverse.
 * Whatever fails to open must come back empty and be counted as a warning of the test engine.
 * Pictures follow the same rules, with a size limit on top.
 */
#include "core/assets.h"

#include "engine/base/compress.h"
#include "engine/base/crypto.h"
#include "engine/files/image_codec.h"
#include "support/test_engine.h"
#include "support/world_files.h"

namespace kv {
namespace {

// AES-256 needs exactly 32 bytes of key.
const Bytes KEY(32, 7);

// The views may point at temporaries in the caller's list: these live until the call is over, and
// the bytes are copied here.
Bytes joined(std::string_view mark, std::initializer_list<ByteView> parts) {
    Bytes all(mark.begin(), mark.end());
    for (const ByteView part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

Bytes packed(std::string_view text) {
    return joined("ZrZ1", {compress(bytes_of(text), Packing::zstd, 3)});
}

Bytes sealed(Bytes file) {
    const Bytes vector(16, 3);
    // Between 1 and 16 bytes are added, each holding their count. A file of 32 bytes gets a whole
    // block of 16 more, so the last byte tells the padding in any case.
    const auto padding = static_cast<std::uint8_t>(16 - file.size() % 16);
    file.insert(file.end(), padding, padding);
    const Bytes blocks = crypto::aes256_cbc_encrypt(KEY, vector, file);
    // The layout is 4 bytes of mark, 16 of vector, 32 of HMAC, then the blocks. The HMAC covers
    // vector and blocks, so a change in either is noticed.
    return joined("ZrZ2", {vector, crypto::hmac_sha256(KEY, joined("", {vector, blocks})), blocks});
}

struct Shelf {
    TestEngine engine;
    WorldFiles files{engine.files};

    void write(const std::string& name, const Bytes& file) { files.write(name, text_of(file)); }
    std::string read(const std::string& name, const Bytes& key = KEY) const {
        // A new Assets for each read, so nothing kept from an earlier read can answer.
        return Assets(engine.files, key).text("world:/" + name);
    }
};

TEST(Assets, plain_packed_and_sealed_files_read_alike) {
    Shelf shelf;
    shelf.files.write("plain", "Привет");
    shelf.write("packed", packed("Привет"));
    shelf.write("sealed", sealed(packed("Привет")));
    for (const char* name : {"plain", "packed", "sealed"})
        EXPECT_EQ(shelf.read(name), "Привет") << name;
    EXPECT_EQ(shelf.read("missing"), "");
}

TEST(Assets, what_cannot_be_opened_is_empty_with_a_warning) {
    Shelf shelf;
    Bytes changed = sealed(packed("secret"));
    shelf.write("sealed", changed);
    // The blocks begin at 4 + 16 + 32 = 52, so byte 60 lies in the first of them and the HMAC no
    // longer matches.
    changed[60] ^= 1;
    shelf.write("changed", changed);
    shelf.write("short", joined("ZrZ2", {}));
    Bytes damaged = packed("text");
    damaged.resize(damaged.size() - 3);
    shelf.write("damaged", damaged);

    EXPECT_EQ(shelf.read("sealed", {}), "");
    for (const char* name : {"changed", "short", "damaged"})
        EXPECT_EQ(shelf.read(name), "") << name;
    // One warning each for the missing key, the changed block, the bare mark and the cut stream.
    shelf.engine.expected_warnings = 4;
}

TEST(Assets, pictures_come_from_the_container_beside_them_and_fit) {
    Shelf shelf;
    const auto picture = [](Colour colour) { return encode_png(Image(64, 32, colour), 1); };
    shelf.write("a.png", picture(WHITE));
    shelf.write("a.zrt", joined("ZrZ1", {compress(picture(BLACK), Packing::zlib, 1)}));
    shelf.write("b.png", picture(WHITE));
    const Assets assets(shelf.engine.files, KEY);
    // The container is black and the picture beside it white, so the colour tells which was read.
    // This one is packed with zlib under the same mark as the zstd files.
    EXPECT_EQ(assets.image("world:/a.png", 64).at(0, 0), BLACK);
    EXPECT_EQ(assets.image("world:/b.png", 16), Image(16, 8, WHITE));
    EXPECT_TRUE(assets.image("world:/c.png", 16).empty());

    Bytes blocks = encode_block_file(Image(64, 32, WHITE));
    shelf.write("c.zrt", blocks);
    // The same Assets found nothing under this name a moment ago; that must not be remembered. The
    // 64 by 32 picture keeps its proportions when it is fitted into 16.
    EXPECT_EQ(assets.image("world:/c.png", 16), Image(16, 8, WHITE));
    blocks.pop_back();
    shelf.write("c.zrt", blocks);
    EXPECT_TRUE(assets.image("world:/c.png", 16).empty());
    shelf.engine.expected_warnings = 1;
}

}  // namespace
}  // namespace kv
