/*
 * Packs a value into bytes and reads it back. Each value starts with a `Kind` byte, followed by
 * its content; lists and maps write a count and then their items by recursion, and map keys are
 * bare texts without a kind. `Reader` walks the same layout with one pointer and knows no end, so
 * it needs the whole output of `Writer`.
 */
#include "engine/base/binary.h"

#include <cassert>

namespace kv {
namespace {

enum Kind : std::uint8_t { NONE, NO, YES, WHOLE, REAL, TEXT, POINT, LIST, MAP };

class Writer {
public:
    void write(const Value& value) {
        if (value.is_null()) out.push_back(NONE);
        if (value.is_bool()) out.push_back(value.as_bool() ? YES : NO);
        if (value.is_int()) {
            const std::int64_t number = value.as_int();
            // The sign moves to the lowest bit: 0, -1, 1, -2 become 0, 1, 2, 3. Without that a
            // small negative number would take ten bytes.
            start(WHOLE,
                  static_cast<std::uint64_t>(number) << 1 ^ number >> 63);  // small stay short
        }
        if (value.is_real()) write_raw(REAL, value.as_real());
        if (value.is_point()) write_raw(POINT, value.as_point());
        if (value.is_text()) {
            out.push_back(TEXT);
            write_text(value.text());
        }
        if (value.is_list()) {
            start(LIST, value.list().size());
            for (const Value& item : value.list()) write(item);
        }
        if (value.is_map()) {
            start(MAP, value.map().size());
            for (const auto& [key, entry] : value.map()) {
                write_text(key);
                write(entry);
            }
        }
    }

    Bytes out;

private:
    void start(Kind kind, std::uint64_t number) {
        out.push_back(kind);
        write_number(number);
    }
    // 300 becomes 0xAC 0x02: the low seven bits, 44, with the high bit set, then 300 >> 7, which
    // is 2.
    void write_number(std::uint64_t number) {  // seven bits a byte, the last one below 128
        for (; number >= 0x80; number >>= 7)
            out.push_back(static_cast<std::uint8_t>(number | 0x80));
        out.push_back(static_cast<std::uint8_t>(number));
    }
    template <class T>
    void write_raw(Kind kind, T value) {
        out.push_back(kind);
        out.resize(out.size() + sizeof value);
        // The address is taken after `resize`, which may move the buffer.
        store(out.data() + out.size() - sizeof value, value);
    }
    void write_text(std::string_view text) {
        write_number(text.size());
        out.insert(out.end(), text.begin(), text.end());
    }
};

class Reader {
public:
    explicit Reader(ByteView data) : at_(data.data()) {}

    Value read() {
        switch (*at_++) {
            case NO:
                return false;
            case YES:
                return true;
            case WHOLE: {
                const std::uint64_t number = read_number();
                // Brings the sign back: 5 gives 2 ^ all ones, which is -3.
                return static_cast<std::int64_t>(number >> 1 ^ (0 - (number & 1)));
            }
            case REAL:
                return read_raw<double>();
            case POINT:
                return read_raw<Vec2>();
            case TEXT:
                return read_text();
            case LIST: {
                Value::List items(read_number());
                for (Value& item : items) item = read();
                return items;
            }
            case MAP: {
                Value::Map entries;
                for (auto count = read_number(); count > 0; --count) {
                    // The key needs a statement of its own: it stands first in the data, and the
                    // order in which arguments are evaluated is not fixed.
                    const std::string_view key = read_text();
                    entries.set(key, read());
                }
                return entries;
            }
        }
        return {};
    }

private:
    // The lowest seven bits come first: 0xAC 0x02 gives 44 + (2 << 7) = 300.
    std::uint64_t read_number() {
        std::uint64_t number = 0;
        for (int shift = 0;; shift += 7) {
            const std::uint8_t byte = *at_++;
            number |= std::uint64_t{byte & 0x7Fu} << shift;
            if (byte < 0x80) return number;
        }
    }
    template <class T>
    T read_raw() {
        at_ += sizeof(T);
        return load<T>(at_ - sizeof(T));
    }
    // The view points into the data and holds only as long as that does.
    std::string_view read_text() {
        const std::size_t size = read_number();
        at_ += size;
        return {reinterpret_cast<const char*>(at_ - size), size};
    }

    const std::uint8_t* at_;
};

}  // namespace

Bytes to_binary(const Value& value) {
    Writer writer;
    writer.write(value);
    writer.out.shrink_to_fit();
    // A plain return would copy a member, so it is moved out by hand.
    return std::move(writer.out);
}

Value from_binary(ByteView data) { return Reader(data).read(); }

}  // namespace kv
