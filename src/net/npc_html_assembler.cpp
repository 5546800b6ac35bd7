/*
 * Collects the chunks of one long page, in order, into a ready NpcPage packet. handle() checks
 * each chunk alone, add() compares it with the first chunk and appends its text, and complete()
 * checks the whole text before emitting it. One page is under way at a time; an empty page_ means
 * none is.
 */
#include "net/npc_html_assembler.h"

#include <utility>

#include "engine/base/log.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr std::uint32_t CHANNEL = 0x4955564B;  // "KVUI"
constexpr std::uint32_t VERSION = 1, NPC_HTML_CHUNK = 26;
constexpr std::uint32_t MAX_UNITS = 262144, MAX_CHUNK_UNITS = 3500;
constexpr std::int64_t TIME_LIMIT_MS = 15000;
// The chunk head is the opcode and ten fields of 4 bytes, 1 + 40 = 41; the page head is the opcode
// and the object, 1 + 4 = 5.
constexpr std::size_t CHUNK_HEAD = 41, PAGE_HEAD = 5;  // bytes before the text

std::uint32_t fnv1a(ByteView data) {
    std::uint32_t hash = 0x811C9DC5;
    for (const std::uint8_t byte : data) hash = (hash ^ byte) * 0x01000193;
    return hash;
}

// Without zero units and with surrogates in pairs only.
bool is_sound(ByteView utf16) {
    bool high = false;  // the unit before was the first of a pair
    for (std::size_t at = 0; at < utf16.size(); at += 2) {
        const auto unit = load<std::uint16_t>(&utf16[at]);
        const bool low = unit >= 0xDC00 && unit < 0xE000;
        if (unit == 0 || low != high) return false;
        high = unit >= 0xD800 && unit < 0xDC00;
    }
    return !high;
}

}  // namespace

void NpcHtmlAssembler::reset() {
    drop();
    last_id_ = 0;
}

bool NpcHtmlAssembler::handle(ByteView packet, std::int64_t now_ms) {
    const auto chunk = read<Chunk>(packet);
    if (!is<Chunk>(packet) || chunk.channel != CHANNEL || chunk.type != NPC_HTML_CHUNK)
        return false;
    if (now_ms - started_ms_ > TIME_LIMIT_MS) drop();
    // The offset is checked before it is subtracted, or length - offset could wrap round to a huge
    // number.
    const bool valid = chunk.version == VERSION && chunk.id != 0 && chunk.length <= MAX_UNITS &&
                       chunk.count >= 1 && chunk.count <= MAX_CHUNK_UNITS &&
                       chunk.offset <= chunk.length && chunk.count <= chunk.length - chunk.offset &&
                       packet.size() == CHUNK_HEAD + 2 * chunk.count;
    if (valid) add(chunk, packet.subspan(CHUNK_HEAD), now_ms);
    return true;
}

void NpcHtmlAssembler::add(const Chunk& chunk, ByteView text, std::int64_t now_ms) {
    if (chunk.offset == 0) {
        // The signed difference keeps the order when ids wrap: from 0xFFFFFFFF to 1 is a step of
        // 2. A repeated first chunk has step 0 and leaves the page under way alone.
        const auto step = static_cast<std::int32_t>(chunk.id - last_id_);
        if (last_id_ != 0 && step <= 0) return;
        last_id_ = chunk.id;
        first_ = chunk;
        started_ms_ = now_ms;
        page_ = Packet(NpcPage::op.code).d(chunk.obj).data;
    }
    if (page_.empty() || chunk.id != first_.id) return;
    Chunk expected = first_;
    expected.offset = static_cast<std::uint32_t>(page_.size() - PAGE_HEAD) / 2;
    expected.count = chunk.count;
    // The offset must be where the text ends now: with 7005 bytes held, (7005 - 5) / 2 = 3500. A
    // gap or a repeat drops the page.
    if (chunk != expected) return drop();
    page_.insert(page_.end(), text.begin(), text.end());
    if (chunk.offset + chunk.count == chunk.length) complete();
}

void NpcHtmlAssembler::complete() {
    Packet page(0);
    // Emptying page_ first makes room for the next page whether or not the checks below pass.
    page.data = std::exchange(page_, {});
    const ByteView text = ByteView(page.data).subspan(PAGE_HEAD);
    if (fnv1a(text) != first_.hash || !is_sound(text)) return;
    log::print("[KV HTML] Documento completo: {} caracteres", first_.length);
    completed.emit(page.h(0).d(first_.item).data);
}

}  // namespace kv
