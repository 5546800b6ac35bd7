/*
 * Looks at raw packets by their first byte and picks out the few that bear on the connection
 * itself. `filter` returns true only for a server ping that it has answered; the others it merely
 * notes. `drop` and `place` judge by the player's object id and whether the player is in the
 * world.
 */
#include "net/game_policy.h"

#include <fmt/format.h>

#include "engine/base/log.h"
#include "net/game_messages.h"
#include "net/receive_rules.h"

namespace kv {
namespace {

constexpr std::uint8_t SERVER_PING = 0xD3, SERVER_PING_ANSWER = 0xA8;
constexpr std::uint8_t SERVER_CLOSE = 0x26, LEAVE_WORLD = 0x7E;

}  // namespace

bool GamePolicy::filter(ByteView packet, Wire& wire) {
    if (!started || packet.empty()) return false;
    switch (packet[0]) {
        case PingAnswer::op.code:
            pings.answered(clock_.ms());
            return false;
        case SERVER_CLOSE:
            expect_close("ServerClose 0x26",
                         "сервер завершил сессию (ServerClose: вход с этого аккаунта в другом "
                         "месте или кик)");
            return false;
        case LEAVE_WORLD:
            expect_close("LeaveWorld 0x7E", "сервер отключил персонажа (LeaveWorld)");
            return false;
        case CharSelectionInfo::op.code:
            server_close = nullptr;  // it has only ended the stay in the world
            return false;
        case SERVER_PING:
            // The code and the four bytes that are sent back need 5 bytes; a shorter ping would be
            // read past its end.
            if (packet.size() < 5) return false;
            wire.send(
                Packet(SERVER_PING_ANSWER).d(load<std::uint32_t>(&packet[1])).d(60).d(2000).data);
            pings_in_background += in_background;
            return true;
        default:
            return false;
    }
}

void GamePolicy::expect_close(const char* name, const char* reason) {
    // Only the pointer is kept, so `reason` has to outlive the policy; the callers pass string
    // literals.
    server_close = reason;
    log::print("[net] {} получен в {}", name, clock_.time_of_day());
    note_(fmt::format("сеть: от сервера {}", name));
}

bool GamePolicy::drop(ByteView packet) { return in_world && is_droppable(packet, player_obj_id); }

// On the way into the world nobody is known yet, also not who was there before.
Place GamePolicy::place(ByteView packet) {
    return started ? place_of(packet, in_world ? player_obj_id.load() : 0) : Place{};
}

}  // namespace kv
