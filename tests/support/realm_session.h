#pragma once

#include <deque>

#include "kit/module.h"
#include "net/game_client.h"
#include "net/login_client.h"
#include "net/net.h"
#include "realm/realm.h"
#include "support/loopback_server.h"
#include "support/test_client.h"

namespace kv {

// The client, a realm to play in, and the real way between them. Both live by the clock that the
// test moves, but what travels takes real time: `until` and `hears` wait for it. A feature is
// tested in a scene of its own: `RealmSession(realm::with("gate"))`.
class RealmSession : public TestClient {
public:
    explicit RealmSession(realm::Scene scene = realm::village());
    explicit RealmSession(realm::Realm& others);  // where somebody else plays, too
    ~RealmSession() { leave(); }

private:
    std::unique_ptr<realm::Realm> own_realm_;

public:
    realm::Realm& realm;
    Net& net = make_net();
    std::vector<std::string> failures;  // as the player was told

    // Draws frames until it is so; false: it never was.
    bool until(const std::function<bool()>& test, double frame_ms = 1) {
        return eventually([&] {
            frame(frame_ms);
            return test();
        });
    }

    bool reach_characters(const std::string& login = "anna",
                          const std::string& password = "lantern");
    bool enter_world(int slot = 0);
    // With windows, which hear all that the realm says on entry:
    // `enter_world(modules_of<ShopWindow, InventoryWindow>())`.
    bool enter_world(const Modules& interface);

    // The next such message that fits; what came before it is forgotten.
    template <class Message>
    std::optional<Message> hears(const std::function<bool(const Message&)>& fits,
                                 double frame_ms = 1) {
        std::optional<Message> found;
        until(
            [&] {
                for (; !found && !heard_.empty(); heard_.pop_front())
                    if (is<Message>(heard_.front())) {
                        found = read<Message>(heard_.front());
                        if (!fits(*found)) found.reset();
                    }
                return found.has_value();
            },
            frame_ms);
        return found;
    }

private:
    Net& make_net();
    void listen();
    bool select(int slot);

    std::deque<Bytes> heard_;
};

}  // namespace kv
