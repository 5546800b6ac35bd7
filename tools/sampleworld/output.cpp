#include "sampleworld/output.h"

#include <fstream>

namespace kv::sample {

void write_file(const std::filesystem::path& path, ByteView contents) {
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file;
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file.open(path, std::ios::binary);
    file << text_of(contents);
}

void write_json(const std::filesystem::path& path, const Value& value) {
    write_file(path, bytes_of(to_text(value, Notation::json)));
}

}  // namespace kv::sample
