#include "net/receive_rules.h"

#include <algorithm>

namespace kv {
namespace {

constexpr std::uint8_t ATTACK = 0x05, SKILL_USE = 0x48, SAY = 0x4A;

bool is_one_of(std::uint8_t op, std::initializer_list<std::uint8_t> ops) {
    return std::ranges::find(ops, op) != ops.end();
}

// The number at this place, or 0 when the packet ends before it.
std::uint32_t u32(ByteView packet, std::size_t at) {
    return at + 4 <= packet.size() ? load<std::uint32_t>(&packet[at]) : 0;
}

// Packets of one class about one object replace each other.
struct StateForm {
    std::uint8_t op;
    std::uint8_t kind;
    std::size_t object_at, min_size;
};
constexpr StateForm STATES[]{
    {0x01, 1, 1, 5},    // an actor moves,
    {0x47, 1, 1, 5},    // stops
    {0x60, 1, 1, 5},    // or follows another
    {0xCE, 3, 1, 21},   // relation
    {0x61, 4, 1, 5},    // place
    {0x03, 5, 17, 21},  // looks of another player
    {0x52, 6, 1, 5},    // member of the party
    {0x29, 9, 1, 5},    // target
};

std::uint64_t key(std::uint64_t kind, std::uint64_t extra, std::uint32_t obj) {
    return kind << 56 | extra << 32 | obj;
}

// A status replaces only one with the same attributes in the same order.
std::uint64_t status_key(ByteView packet) {
    constexpr std::uint32_t MOST = 32;
    const std::uint32_t count = u32(packet, 5);
    if (count < 1 || count > MOST || packet.size() < 9 + 8 * count) return 0;
    std::uint32_t hash = 17;
    for (std::uint32_t i = 0; i < count; ++i)
        hash = (hash * 31 + u32(packet, 9 + 8 * i)) & 0xFFFFFF;
    return key(2, hash, u32(packet, 1));
}

std::uint64_t state_key(ByteView packet) {
    if (packet[0] == 0x0E) return status_key(packet);
    if (packet[0] == 0x7F) return key(8, 0, 0);  // the player's own effects
    if (packet[0] == 0xEE)                       // a party member's
        return packet.size() < 13 ? 0 : key(7, packet[1], u32(packet, 5));
    const auto form = std::ranges::find(STATES, packet[0], &StateForm::op);
    if (form == std::end(STATES) || packet.size() < form->min_size) return 0;
    return key(form->kind, 0, u32(packet, form->object_at));
}

Lane lane_of(ByteView packet, std::uint32_t player) {
    constexpr std::uint8_t TELEPORT = 0x28;
    if (player == 0) return Lane::normal;
    if (is_one_of(packet[0], {0x25, 0x7F, 0xA6, 0x04, 0x64})) return Lane::fast;
    if (u32(packet, 1) != player) return Lane::normal;
    if (packet[0] == TELEPORT) return Lane::barrier;
    return is_one_of(packet[0],
                     {0x01, 0x47, 0x61, 0x29, 0x2A, 0x05, 0x48, 0x76, 0x49, 0x0E, 0x06, 0x07, 0x60})
               ? Lane::fast
               : Lane::normal;
}

bool concerns(ByteView packet, const OwnPlayer& player) {
    const bool by_target = player.target != 0 && u32(packet, 1) == player.target;
    const bool at_player =
        is_one_of(packet[0], {ATTACK, SKILL_USE}) && u32(packet, 5) == player.obj_id;
    return by_target || at_player;
}

}  // namespace

Place place_of(ByteView packet, std::uint32_t player) {
    if (packet.empty()) return {};
    Place place{.lane = lane_of(packet, player)};
    if (packet.size() < 5) return place;
    if (is_one_of(packet[0], {0x12, 0x28}))  // the object is gone, or elsewhere
        place.forget = u32(packet, 1);
    else
        place.key = state_key(packet);
    return place;
}

bool is_droppable(ByteView packet, std::uint32_t player) {
    if (packet.size() < 5 || u32(packet, 1) == player) return false;
    if (packet[0] == SAY) {
        const std::uint32_t type = u32(packet, 5);
        const bool public_talk = type == 0 || type == 1 || type == 8;
        return packet.size() >= 9 && u32(packet, 1) != 0 && public_talk;
    }
    return is_one_of(packet[0], {ATTACK, SKILL_USE, 0x76, 0x2D});
}

bool is_too_late(ByteView packet, const OwnPlayer& player, const Lag& lag) {
    constexpr std::int64_t CROWD_DELAY_MS = 300, MOST_MS = 2000, ATTACK_MS = 400;
    if (!is_droppable(packet, player.obj_id)) return false;
    if (lag.queue_delay_ms > CROWD_DELAY_MS && !concerns(packet, player)) return true;
    if (lag.packet_age_ms > MOST_MS) return true;
    if (packet[0] == SAY) return false;
    if (packet[0] == ATTACK) return lag.stale(ATTACK_MS);
    if (packet[0] == SKILL_USE) return lag.stale(static_cast<std::int32_t>(u32(packet, 17)));
    return lag.stale();
}

}  // namespace kv
