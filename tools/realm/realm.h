#pragma once

#include <filesystem>
#include <memory>

#include "engine/base/clock.h"
#include "realm/line.h"
#include "realm/scene.h"

namespace kv::realm {

// Four gateways, the login server and the game server on the loopback interface, for tests and for
// local play. They run on a thread of their own, by the time of the given clock.
//
//     realm::Realm realm(clock);
//     config.deployment = Deployment::read(files, realm.write_deployment(folder), true);
//     realm.disturb({.kind = realm::Fault::DROP, .after = 20, .where = "/game"});
class Realm {
public:
    // In the place of a realm that has ended, if one wrote its deployment into the folder: its
    // clients find their way back, but nobody there remembers them.
    explicit Realm(const Clock& clock, Scene scene = village(),
                   const std::filesystem::path& before = {});
    ~Realm();

    // What a client must know; answers the file's path.
    std::filesystem::path write_deployment(const std::filesystem::path& folder) const;

    // --- any thread ---

    void disturb(const Fault& fault);     // in place of the one before
    void tell_all(const Packet& packet);  // all players in the world

    int harmed() const;    // packets, by the present fault
    int received() const;  // packets, from all clients

private:
    struct State;
    const std::unique_ptr<State> state_;
};

}  // namespace kv::realm
