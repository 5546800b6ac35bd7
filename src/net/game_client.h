#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "net/budget_report.h"
#include "net/channel/security_channel.h"
#include "net/crypto/game_cipher.h"
#include "net/game_messages.h"
#include "net/game_policy.h"
#include "net/game_session.h"
#include "net/npc_html_assembler.h"
#include "net/server_client.h"
#include "net/traffic_report.h"

namespace kv {

class Config;
class GatewayRoutes;

// A session with the game server: finds a gateway that leads there, signs in, hands out the
// characters, enters the world with one of them, and passes on what the server says.
class GameClient : public ServerClient {
public:
    GameClient(Tree& tree, Dialler& dialler, GatewayRoutes& routes, GameSession granted);

    void start();
    void stop() override;  // logs out

    const GameSession session;
    bool route_failed = false;  // no gateway has led to a game server

    // --- the characters ---

    Signal<const std::vector<CharacterSummary>&> characters;  // again after every change
    void create_character(const CharacterCreate& character);
    bool lets_in() const { return selected_.has_value(); }  // the server has taken the choice
    void select_character(int slot);

    // What has come since then, for the case that the world does not open.
    std::string select_summary() const;
    std::int64_t select_quiet_ms() const;  // since the last packet; -1: none

    // --- the world ---

    Signal<const Me&> entered;
    Signal<ByteView> packet;          // with its opcode; not those that only the client needs
    Signal<const std::string&> lost;  // before `failed`, when there have been characters

    std::int32_t player_obj_id() const { return static_cast<std::int32_t>(policy_->player_obj_id); }
    bool in_world() const { return policy_->in_world; }
    bool sent_away() const { return sent_away_ || policy_->server_close; }  // by the server

    void send(const Packet& packet);
    void move_to(Vec3i target, Vec3i origin, bool by_click = true);

    // While no frames are drawn the network thread keeps the connection alive.
    void on_app_paused();
    void on_app_resumed();

    // --- how it goes ---

    void ping_sent();  // with each PingRequest
    PingMeter& pings() { return policy_->pings; }
    std::vector<std::string> op_report(int top = 8);

private:
    // What is being waited for.
    enum Phase { TCP, KEY, CHARACTERS, NOTHING };

    std::optional<std::size_t> next_route(std::size_t from) const;
    void connect_route(std::size_t route);
    bool switch_route(const std::string& reason);
    void save_route() const;

    void connected() override;
    void disconnected(const EndReason& reason) override;
    void check_time() override;
    void authorise(const KeyPacket& answer);
    const char* open_link(const GameCipher& cipher, ByteView key, PacketReader rest);

    void received(ByteView body) override;
    void dispatch(ByteView body);
    void track_target(ByteView body);
    void count(ByteView body);
    bool consume(ByteView body);
    void take_refusal(int code);
    void answer_teleport(std::int32_t obj_id);
    void take_user_info(Me me);
    bool leave_world();
    void set_in_world(bool in_world);
    void check_life();

    const Config& config_;
    GatewayRoutes& routes_;
    std::size_t route_ = 0;
    Phase phase_ = TCP;
    std::int64_t phase_ms_ = 0;  // its start
    bool sent_away_ = false;
    std::optional<std::int32_t> selected_;  // who enters the world, or has
    std::uint32_t target_ = 0;              // of the player
    std::int64_t paused_ms_ = 0;

    const std::shared_ptr<GamePolicy> policy_;
    NpcHtmlAssembler pages_;
    SecurityChannel channel_;
    BudgetReport budget_;
    TrafficReport traffic_;
    EntryReport entry_;
    std::set<int> known_keys_;  // of packets that have come
};

}  // namespace kv
