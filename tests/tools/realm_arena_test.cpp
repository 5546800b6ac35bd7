/*
 * Lets Rosa fight Orsolya in the arena, on a clock that is held and moves by hand. The ring puts
 * Rosa into the world and asks for the fight; the tests then send attacks, advance the clock and
 * tick the world, in that order. The line takes the winner's name out of the server's messages,
 * and the health of both is read from the actors.
 */
#include <gtest/gtest.h>

#include "kit/server_message.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/accounts.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

struct Listener : Line {
    explicit Listener(const Clock& clock) : Line({}, "", clock, none_) {}
    void send(const Packet& packet) override {
        constexpr std::int32_t WINNER = 1497;
        // Other messages may have no arguments, so `at(0)` waits until the id is known.
        if (!is<ServerMessage>(packet.data)) return;
        const auto text = read<ServerMessage>(packet.data);
        if (text.id == WINNER) winner = text.arguments.at(0).text;
    }
    std::string winner;

private:
    Fault none_;
};

// Rosa has asked for a fight.
struct Ring {
    // The clock stops before the request, so the wait for the start is counted from a fixed time.
    Ring() {
        clock.hold();
        world.receive(rosa, write(BypassRequest{"arena fight"}).data);
    }
    // The clock comes first, as the world and the line are built with it; Rosa needs both.
    Clock clock;
    World world{with("arena"), clock};
    Listener line{clock};
    Actor& rosa = world.enter(make_character({.name = "Rosa"}), line);
    Actor& orsolya() { return *world.find("Orsolya"); }
};

TEST(RealmArena, whoever_is_nearly_beaten_has_lost_and_nobody_dies) {
    for (const bool wins : {true, false}) {
        Ring ring;
        Actor &rosa = ring.rosa, &orsolya = ring.orsolya();
        Actor& weaker = wins ? orsolya : rosa;
        // At 30 of 100 health, say, a few blows are enough to bring the end near.
        const int hp = weaker.info.hp = weaker.info.max_hp * 3 / 10;
        for (int ms = 0; ms < 30'000 && ring.line.winner.empty(); ms += 250) {
            ring.world.receive(rosa, write(AttackRequest{{orsolya.obj_id}}).data);
            ring.clock.advance(250);
            ring.world.tick();
            // The step at 9000 ends at 9250 ms, and until then no blow may land.
            EXPECT_TRUE(ms > 9000 || weaker.info.hp == hp) << "nobody strikes before the start";
            EXPECT_GT(weaker.info.hp, 0);
        }
        EXPECT_EQ(ring.line.winner, wins ? "Rosa" : "Orsolya");
        // Both get the same low health, and ten more seconds of attacks must not change it.
        rosa.info.hp = orsolya.info.hp = 50;
        for (int ms = 0; ms < 10'000; ms += 250) {
            ring.world.receive(rosa, write(AttackRequest{{orsolya.obj_id}}).data);
            ring.clock.advance(250);
            ring.world.tick();
        }
        EXPECT_EQ(std::pair(rosa.info.hp, orsolya.info.hp), std::pair(50, 50)) << "it is over";
    }
}

TEST(RealmArena, the_start_chooses_the_opponent) {
    Ring ring;
    ring.clock.advance(10'100);
    ring.world.tick();
    EXPECT_EQ(ring.rosa.target, ring.orsolya().obj_id);
}

}  // namespace
}  // namespace kv::realm
