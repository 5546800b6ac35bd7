#pragma once

#include <optional>

#include "realm/accounts.h"
#include "realm/session.h"
#include "realm/world.h"

namespace kv::realm {

// Shows an account its characters and lets them into the world.
class GameServer : public Session {
public:
    GameServer(Line line, std::vector<Account>& accounts, World& world, const Clock& clock)
        : Session(std::move(line)), accounts_(accounts), world_(world), clock_(clock) {}
    ~GameServer() override;

    void receive(ByteView packet) override;
    void tick() override;  // drops a client that no longer answers pings

private:
    void greet(const ProtocolVersion& version);
    void sign_in(const AuthLogin& proof);
    void receive_from_lobby(ByteView packet);
    void receive_from_world(ByteView packet);

    CharacterSummary* character(int slot);  // null: there is none
    int seconds_since_count() const;
    void count_down();
    void list_characters();
    void create(const CharacterCreate& wanted);
    void mark_for_deletion(int slot, int seconds);
    void select(int slot);
    void enter_world();
    void leave_world();
    void turn_out();

    std::vector<Account>& accounts_;
    World& world_;
    const Clock& clock_;
    Account* account_ = nullptr;  // once it has signed in
    std::optional<CharacterSummary> chosen_;
    Actor* player_ = nullptr;  // once it is in the world
    std::int64_t next_ping_ms_ = 0;
    int pings_unanswered_ = 0;
};

}  // namespace kv::realm
