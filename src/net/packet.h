#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "engine/base/bytes.h"

namespace kv {

// A packet to be sent: the opcode, then fields appended in a chain of calls. Numbers are cut to
// their width: c is 1 byte, h 2, d 4, q 8, f a double, s UTF-16 with a zero unit at its end.
class Packet {
public:
    Packet() = default;  // for a part of a packet
    explicit Packet(std::uint8_t op) : data{op} {}

    Packet& c(std::uint32_t value) { return put(static_cast<std::uint8_t>(value)); }
    Packet& h(std::uint32_t value) { return put(static_cast<std::uint16_t>(value)); }
    Packet& d(std::uint32_t value) { return put(value); }
    Packet& q(std::int64_t value) { return put(value); }
    Packet& f(double value) { return put(value); }
    Packet& b(ByteView bytes);
    Packet& s(std::string_view utf8);

    template <class T>
    Packet& put(T number) {
        data.resize(data.size() + sizeof number);
        store(data.data() + data.size() - sizeof number, number);
        return *this;
    }

    Bytes data;
    bool no_mods = false;  // sent as it is, whatever modifiers the player holds
};

// Reads the fields of a received body, which it does not own. Never fails: past the end come zeros
// and empty values, and `overrun` stays set.
class PacketReader {
public:
    static constexpr int MAX_STR = 32768;  // UTF-16 units

    // The usual place to start is behind the opcode.
    explicit PacketReader(ByteView body, std::int64_t pos = 1) : data_(body), pos_(pos) {}

    std::uint8_t rc() { return get<std::uint8_t>(); }
    std::uint16_t rh() { return get<std::uint16_t>(); }
    std::int32_t rd() { return get<std::int32_t>(); }
    std::int64_t rq() { return get<std::int64_t>(); }
    double rf() { return get<double>(); }
    ByteView rb(std::int32_t count);
    std::string rs(int max_units = MAX_STR);

    template <class T>
    T get() {
        constexpr int WIDTH = sizeof(T);
        if (pos_ + WIDTH > size()) {
            skip_past_end(WIDTH);
            return {};
        }
        pos_ += WIDTH;
        return load<T>(data_.data() + pos_ - WIDTH);
    }

    // A count of elements that take at least `min_bytes` each: no more than the body can hold.
    int clamped(std::int32_t count, int min_bytes, int max);

    std::int64_t remaining() const { return std::max<std::int64_t>(0, size() - pos_); }
    std::int64_t pos() const { return pos_; }  // runs on behind the end
    bool overrun() const { return overrun_; }

private:
    std::int64_t size() const { return static_cast<std::int64_t>(data_.size()); }
    void skip_past_end(int width);

    ByteView data_;
    std::int64_t pos_;
    bool overrun_ = false;
};

}  // namespace kv
