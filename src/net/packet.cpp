/*
 * Holds the longer parts of writing and reading packet fields. The reader moves its position on
 * even past the end, so a row of reads runs through and the caller can look at overrun() once
 * afterwards.
 */
#include "net/packet.h"

#include "engine/base/text.h"

namespace kv {

Packet& Packet::b(ByteView bytes) {
    data.insert(data.end(), bytes.begin(), bytes.end());
    return *this;
}

Packet& Packet::s(std::string_view utf8) { return b(text::to_utf16(utf8)).h(0); }

// From position 8 in a body of 10, a 4-byte read moves to 14. Counting from the end keeps a later,
// narrower read from picking up the bytes left over.
void PacketReader::skip_past_end(int width) {
    overrun_ = true;
    pos_ = std::max(pos_, size()) + width;
}

ByteView PacketReader::rb(std::int32_t count) {
    if (count <= 0) return {};
    const auto take = std::min<std::int64_t>(count, remaining());
    if (take < count) overrun_ = true;
    const ByteView bytes = take ? data_.subspan(pos_, take) : ByteView();
    pos_ += count;
    return bytes;
}

std::string PacketReader::rs(int max_units) {
    if (pos_ >= size()) {
        skip_past_end(2);
        return {};
    }
    const auto start = pos_;
    const auto limit = std::min(size(), start + 2 * std::clamp(max_units, 1, 262144) + 2);
    while (pos_ + 1 < limit && load<std::uint16_t>(&data_[pos_]) != 0) pos_ += 2;
    std::string result = text::from_utf16(data_.subspan(start, pos_ - start));
    if (pos_ + 1 >= size()) overrun_ = true;
    pos_ += 2;
    return result;
}

// With 10 bytes left and elements of at least 4, a count of 5 becomes 2. A negative count becomes
// 0; both set the overrun.
int PacketReader::clamped(std::int32_t count, int min_bytes, int max) {
    const auto fit = remaining() / std::max(1, min_bytes);
    const auto result = std::clamp<std::int64_t>(count, 0, std::min<std::int64_t>(max, fit));
    if (result != count) overrun_ = true;
    return static_cast<int>(result);
}

}  // namespace kv
