// Feeds the assembler a row of packets: half of them as they come, half with the fields that would
// otherwise hardly ever fit.

#include <cstdlib>

#include "net/npc_html_assembler.h"

namespace {

std::uint32_t fnv1a(kv::ByteView data) {
    std::uint32_t hash = 0x811C9DC5;
    for (const auto byte : data) hash = (hash ^ byte) * 0x01000193;
    return hash;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    using namespace kv;
    static Object owner;
    NpcHtmlAssembler assembler;
    assembler.completed.connect(owner, [](ByteView page) {
        if (page.size() < 13 || page.size() > 2 * 262144 + 11) std::abort();
    });
    std::int64_t now = 0;
    std::uint32_t id = 1;
    PacketReader in(ByteView(data, size), 0);
    while (in.remaining() > 0) {
        const int kind = in.rc();
        now += in.rc() * 100;
        if (kind & 1) {
            assembler.handle(in.rb(in.rc()), now);
            continue;
        }
        // A whole page in up to 15 pieces, a byte of which may be wrong.
        const ByteView text = in.rb(in.rc() * 2);
        const std::uint32_t units = text.size() / 2, step = 1 + units / (1 + (kind >> 4));
        ++id;
        for (std::uint32_t at = 0; at < units; at += step) {
            const std::uint32_t count = std::min(step, units - at);
            Packet piece(0x8D);
            piece.b(Bytes{'K', 'V', 'U', 'I'}).d(1).d(26).d(id).d(units).d(at).d(count);
            piece.d(7).d(9).d(fnv1a(text)).b(text.subspan(at * 2, count * 2));
            if (kind & 2) piece.data[in.rc() % piece.data.size()] = in.rc();
            assembler.handle(piece.data, now);
        }
    }
    return 0;
}
