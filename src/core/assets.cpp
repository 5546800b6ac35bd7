/*
 * Reads content files and takes off their wrapping. `bytes` does the real work: it opens a sealed
 * file, then unpacks what is packed, and the text, JSON and image readers all build on it. A file
 * that can't be read, opened or unpacked comes out as empty bytes, and each reader turns those
 * into its own empty result.
 */
#include "core/assets.h"

#include "engine/base/compress.h"
#include "engine/base/crypto.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/image_codec.h"

namespace kv {
namespace {

// 256 MiB. It bounds the unpacked size too, so a small packed file can't grow without end.
constexpr std::size_t LARGEST = 256 << 20;  // bytes of a file, packed or not
constexpr std::size_t MARK = 4, VECTOR = 16, PROOF = sizeof(crypto::Digest), BLOCK = 16;

bool begins_with(ByteView file, std::string_view mark) { return text_of(file).starts_with(mark); }

}  // namespace

bool Assets::exists(std::string_view path) const { return files_.exists(path); }

Bytes Assets::bytes(std::string_view path) const {
    Bytes file = files_.read(path, LARGEST).value_or(Bytes{});
    // This order matters: an opened file may itself begin with "ZrZ1" and is then unpacked below.
    // A refused one is empty, bears no mark and is returned as it is.
    if (begins_with(file, "ZrZ2")) file = unsealed(file, path);
    if (!begins_with(file, "ZrZ1")) return file;
    auto plain = decompress(ByteView(file).subspan(MARK), LARGEST);
    if (!plain) log::warn("{} is damaged", path);
    return std::move(plain).value_or(Bytes{});
}

std::string Assets::text(std::string_view path) const {
    return text::repaired(text_of(bytes(path)));
}

Value Assets::json(std::string_view path) const {
    const std::string text = this->text(path);
    return text.empty() ? Value() : parse_json(text, path);
}

Bytes Assets::unsealed(ByteView file, std::string_view path) const {
    const auto refuse = [&] {
        log::warn("запечатанный файл не открыт: {}", path);
        return Bytes{};
    };
    // The shortest sealed file has 4 + 16 + 32 + 16 = 68 bytes, as even empty content is padded to
    // one block.
    if (key_.size() != 32 || file.size() < MARK + VECTOR + PROOF + BLOCK) return refuse();
    const ByteView vector = file.subspan(MARK, VECTOR), proof = file.subspan(MARK + VECTOR, PROOF),
                   blocks = file.subspan(MARK + VECTOR + PROOF);
    // The proof covers the vector and the blocks, and is compared before anything is decrypted.
    Bytes proven(vector.begin(), vector.end());
    proven.insert(proven.end(), blocks.begin(), blocks.end());
    if (!crypto::equal(proof, crypto::hmac_sha256(key_, proven))) return refuse();
    Bytes plain = crypto::aes256_cbc_decrypt(key_, vector, blocks);
    // The last byte tells how much padding to cut: content of 20 bytes gets 12 more, ends in 12
    // and is cut from 32 back to 20.
    if (plain.empty() || plain.back() == 0 || plain.back() > BLOCK) return refuse();
    plain.resize(plain.size() - plain.back());
    return plain;
}

TextureImage Assets::texture_image(std::string_view path, int most_edge) const {
    // "a/b.png" looks for "a/b.zrt" first. `found` may point into `container`, which therefore has
    // to live as long.
    const std::string container = std::string(path.substr(0, path.rfind('.'))) + ".zrt";
    const std::string_view found = files_.exists(container) ? container : path;
    const Bytes file = bytes(found);
    if (file.empty()) return {};
    // The content decides, not the ending: what is no block file goes to the ordinary image
    // reader.
    TextureImage image = decode_block_file(file);
    if (image.empty()) {
        Image whole = read_image(file, found);
        if (!whole.empty()) image.emplace_back(std::move(whole));
    }
    limit(image, most_edge);
    return image;
}

Image Assets::image(std::string_view path, int most_edge) const {
    TextureImage image = texture_image(path, most_edge);
    // Blocks must become pixels first, or `std::get<Image>` would throw.
    unpack(image);
    return image.empty() ? Image() : std::get<Image>(std::move(image[0]));
}

}  // namespace kv
