/*
 * Decides how received packets are queued and which are no longer worth handling. place_of() gives
 * the lane and either a key, under which a newer packet replaces a waiting one, or an object to
 * forget. is_too_late() weighs delay and age, but only for packets that is_droppable() lets go.
 * The functions keep no state and read raw bytes at fixed offsets, so they depend on the field
 * order of the messages.
 */
#include "net/receive_rules.h"

#include <algorithm>

#include "net/actor_info.h"
#include "net/effect_messages.h"
#include "net/game_messages.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr Op PARTY_MEMBER{0x52};  // how somebody of the party is

template <class... Messages>
bool is_one_of(ByteView packet) {
    return (is<Messages>(packet) || ...);
}

// The number at this place, or 0 when the packet ends before it.
std::uint32_t u32(ByteView packet, std::size_t at) {
    return at + 4 <= packet.size() ? load<std::uint32_t>(&packet[at]) : 0;
}

// Packets of one class about one object replace each other.
struct StateForm {
    Op op;
    std::uint8_t kind;
    std::size_t object_at = 1, min_size = 5;
};
// The three movement packets share kind 1, so a stop replaces a waiting move of the same object.
// PlayerInfo has its object at byte 17 and so needs 17 + 4 = 21 bytes.
constexpr StateForm STATES[]{
    {MoveToLocation::op, 1},   {StopMove::op, 1},
    {MoveToPawn::op, 1},       {RelationChanged::op, 3, 1, 21},
    {ValidateLocation::op, 4}, {PlayerInfo::op, 5, 17, 21},
    {PARTY_MEMBER, 6},         {ActorTargetSelected::op, 9},
};

std::uint64_t key(std::uint64_t kind, std::uint64_t extra, std::uint32_t obj) {
    // Kind 1 for object 5 gives 0x0100000000000005. The extra has the 24 bits below the kind; a
    // larger one would run into it.
    return kind << 56 | extra << 32 | obj;
}

// A status replaces only one with the same attributes in the same order.
std::uint64_t status_key(ByteView packet) {
    constexpr std::uint32_t MOST = 32;
    const std::uint32_t count = u32(packet, 5);
    // Two attributes need 9 + 8 * 2 = 25 bytes. A result of 0 means that the packet replaces
    // nothing.
    if (count < 1 || count > MOST || packet.size() < 9 + 8 * count) return 0;
    std::uint32_t hash = 17;
    // Only the first 4 of each 8 bytes are hashed, so a changed value leaves the key the same. A
    // single attribute numbered 9 gives 17 * 31 + 9 = 536.
    for (std::uint32_t i = 0; i < count; ++i)
        hash = (hash * 31 + u32(packet, 9 + 8 * i)) & 0xFFFFFF;
    return key(2, hash, u32(packet, 1));
}

std::uint64_t state_key(ByteView packet) {
    if (is<StatusUpdate>(packet)) return status_key(packet);
    // There is no object in this key, so a new one replaces whichever waits.
    if (is<AbnormalStatusUpdate>(packet)) return key(8, 0, 0);
    if (is<PartySpelled>(packet)) return packet.size() < 13 ? 0 : key(7, packet[1], u32(packet, 5));
    const auto form =
        std::ranges::find(STATES, packet[0], [](auto& state) { return state.op.code; });
    if (form == std::end(STATES) || packet.size() < form->min_size) return 0;
    return key(form->kind, 0, u32(packet, form->object_at));
}

Lane lane_of(ByteView packet, std::uint32_t player) {
    if (player == 0) return Lane::normal;
    if (is_one_of<ActionRefused, AbnormalStatusUpdate, TargetSelected, UserInfo, MessageNumber>(
            packet))
        return Lane::fast;
    // The packets above go fast whatever they are about; those below only when the object at byte
    // 1 is the player.
    if (u32(packet, 1) != player) return Lane::normal;
    if (is<TeleportNotice>(packet)) return Lane::barrier;
    return is_one_of<MoveToLocation, MoveToPawn, StopMove, ValidateLocation, ActorTargetSelected,
                     TargetCleared, AttackHits, MagicSkillUse, MagicSkillLaunched,
                     SkillCastCancelled, StatusUpdate, Die, Revived>(packet)
               ? Lane::fast
               : Lane::normal;
}

bool concerns(ByteView packet, const OwnPlayer& player) {
    const bool by_target = player.target != 0 && u32(packet, 1) == player.target;
    const bool at_player =
        is_one_of<AttackHits, MagicSkillUse>(packet) && u32(packet, 5) == player.obj_id;
    return by_target || at_player;
}

}  // namespace

Place place_of(ByteView packet, std::uint32_t player) {
    if (packet.empty()) return {};
    Place place{.lane = lane_of(packet, player)};
    if (packet.size() < 5) return place;
    // Later packets about the object must queue behind these. Otherwise a new PlayerInfo could
    // overwrite one waiting ahead of a DeleteObject, and the deletion would then come after it.
    if (is_one_of<DeleteObject, TeleportNotice, TargetCleared>(packet))
        place.forget = u32(packet, 1);
    else if (is<UserInfo>(packet))
        place.forget = u32(packet, 17);  // or a later status would come before it
    else
        place.key = state_key(packet);
    return place;
}

bool is_droppable(ByteView packet, std::uint32_t player) {
    if (packet.size() < 5 || u32(packet, 1) == player) return false;
    if (is<CreatureSay>(packet)) {
        const std::uint32_t type = u32(packet, 5);
        const bool public_talk = type == 0 || type == 1 || type == 8;
        // Talk that is cut short or names no speaking object is kept.
        return packet.size() >= 9 && u32(packet, 1) != 0 && public_talk;
    }
    return is_one_of<AttackHits, MagicSkillUse, MagicSkillLaunched, SocialAction>(packet);
}

bool is_too_late(ByteView packet, const OwnPlayer& player, const Lag& lag) {
    constexpr std::int64_t CROWD_DELAY_MS = 300, MOST_MS = 2000, ATTACK_MS = 400;
    if (!is_droppable(packet, player.obj_id)) return false;
    // With a queue delay of 350, an attack that involves neither the player nor the target is too
    // late at once, while one on the player goes on to the checks below.
    if (lag.queue_delay_ms > CROWD_DELAY_MS && !concerns(packet, player)) return true;
    if (lag.packet_age_ms > MOST_MS) return true;
    // Talk has no limit beyond the two above.
    if (is<CreatureSay>(packet)) return false;
    if (is<AttackHits>(packet)) return lag.stale(ATTACK_MS);
    if (is<MagicSkillUse>(packet)) return lag.stale(static_cast<std::int32_t>(u32(packet, 17)));
    return lag.stale();
}

}  // namespace kv
