// Reads a body in the order that its first bytes ask for, by hand and as messages.

#include <cstdlib>

#include "net/fields.h"

namespace kv {
namespace {

// A message that uses many kinds of field at once. Since kind is read first and written first, the
// choices that depend on it fall the same way in both directions.
struct Everything {
    static constexpr Op op{0xFE, 1};
    struct Entry {
        std::string name;
        std::vector<std::int16_t> numbers;
        void fields(auto& io) { io(name).list(numbers, Width::c, 9); }
    };
    std::int32_t kind{};
    std::vector<Entry> entries;
    std::array<double, 2> doubles{};
    std::string text;
    std::optional<Entry> tail;
    Bytes rest;
    void fields(auto& io) {
        // An odd kind counts the entries in the narrower width. Its second bit decides whether the
        // doubles and the text are there at all: 3 has both, 1 has neither.
        io(kind).list(entries, kind & 1 ? Width::h : Width::d);
        if (kind & 2) io(doubles).text(text, kind);
        io(tail).rest(rest);
    }
};

// Each order byte picks a read by its remainder of 9 and may also serve as its length: 16 reads 16
// bytes.
void read_by_hand(ByteView orders, ByteView body) {
    PacketReader in(body, 0);
    for (const auto order : orders) {
        const auto before = in.pos();
        switch (order % 9) {
            case 0:
                in.rc();
                break;
            case 1:
                in.rh();
                break;
            case 2:
                in.rd();
                break;
            case 3:
                in.rq();
                break;
            case 4:
                in.rf();
                break;
            case 5:
                in.rs(order);
                break;
            case 6:
                in.rb(in.rd());
                break;
            case 7:
                in.rb(order);
                break;
            case 8:
                // The count that clamped lets through must fit into what remains at that many
                // bytes for each element.
                if (in.clamped(in.rd(), order, 65536) * std::max<int>(order, 1) > in.remaining())
                    std::abort();
                break;
        }
        // Reading past the end or with an odd length must not move the position back.
        if (in.pos() < before) std::abort();
    }
}

}  // namespace
}  // namespace kv

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const kv::ByteView input(data, size);
    // The first quarter gives the orders: 100 bytes are 25 orders and a body of 75.
    kv::read_by_hand(input.first(size / 4), input.subspan(size / 4));
    // What was read can be written, and reads as the same again.
    const auto first = kv::write(kv::read<kv::Everything>(input));
    if (kv::write(kv::read<kv::Everything>(first.data)).data != first.data) std::abort();
    return 0;
}
