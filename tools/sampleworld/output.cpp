/*
 * Writes bytes or JSON to a file, plain or as a four-letter mark followed by zstd data.
 */
#include "sampleworld/output.h"

#include <fstream>

#include "engine/base/compress.h"

namespace kv::sample {

void write_file(const std::filesystem::path& path, ByteView contents, Form form) {
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file;
    // Set before opening, so that a failed open throws, too, and not only a failed write.
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file.open(path, std::ios::binary);
    if (form == Form::plain)
        file << text_of(contents);
    else
        file << "ZrZ1" << text_of(compress(contents, Packing::zstd, 9));
}

void write_json(const std::filesystem::path& path, const Value& value, Form form) {
    write_file(path, bytes_of(to_text(value, Notation::json)), form);
}

}  // namespace kv::sample
