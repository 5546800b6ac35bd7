#pragma once

#include "engine/base/signal.h"
#include "net/fields.h"

namespace kv {

// Puts together the NPC pages that are too long for one packet.
class NpcHtmlAssembler {
public:
    // Whether the packet was a piece of a page; a bad one is taken too, and drops its page.
    bool handle(ByteView packet, std::int64_t now_ms);

    void reset();  // for a new connection: its pages are counted from anew

    Signal<ByteView> completed;  // the whole page, as an ordinary NpcPage

private:
    struct Chunk {
        static constexpr Op op{0x8D};
        std::uint32_t channel{}, version{}, type{};
        std::uint32_t id{}, length{}, offset{}, count{};  // in UTF-16 units
        std::int32_t obj{}, item{};
        std::uint32_t hash{};  // of the whole page
        void fields(auto& io) {
            io(channel, version, type, id, length, offset, count, obj, item, hash);
        }
        bool operator==(const Chunk&) const = default;
    };
    void add(const Chunk& chunk, ByteView text, std::int64_t now_ms);
    void drop() { page_.clear(); }
    void complete();

    Chunk first_;
    std::int64_t started_ms_ = 0;
    std::uint32_t last_id_ = 0;
    Bytes page_;  // the packet so far; empty between pages
};

}  // namespace kv
