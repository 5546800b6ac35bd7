/*
 * Checks the store of clan and alliance crests and names, which gives what it has at once and asks
 * the server for what it lacks. The fixture passes packets on to the store, and asked counts the
 * requests of one kind. Memory, disk and repeated questions are checked in turn, as is the signal
 * that tells of an arrival.
 */
#include "kit/crests.h"

#include <gtest/gtest.h>

#include "net/crest_messages.h"
#include "support/test_session.h"

namespace kv {
namespace {

class CrestsTest : public testing::Test {
protected:
    // The store hears packets through this connection; without it the answers said by the tests
    // would not reach it.
    CrestsTest() {
        session.enter_world();
        session.net.packet.connect(crests, [this](ByteView body) { crests.body_received(body); });
    }

    static Bytes picture(CrestOf whose = CrestOf::clan) {
        const auto [width, height] = crest_size(whose);
        return encode_crest_dds(Image(width, height, WHITE), whose);
    }
    // Counts the requests since the last call, as heard takes them away; a second 1 therefore
    // means a new request.
    template <class Request>
    std::size_t asked() {
        return session.heard<Request>().size();
    }

    TestSession session;
    Crests& crests = session.kit.crests;
};

TEST_F(CrestsTest, a_missing_crest_is_asked_for_every_30_seconds_at_most) {
    for (int i = 0; i < 20; ++i) {
        EXPECT_EQ(crests.tex(5), nullptr);
        session.frame(1000);
    }
    EXPECT_EQ(asked<ClanCrestRequest>(), 1u);
    // 20 seconds in the loop and these 11 make 31, so the next call may ask again. Id 0 stands for
    // no clan and adds no request.
    session.frame(11'000);
    crests.tex(5);
    EXPECT_EQ(crests.tex(0), nullptr);
    session.frame();
    EXPECT_EQ(asked<ClanCrestRequest>(), 1u);
}

TEST_F(CrestsTest, clans_and_alliances_have_crests_of_their_own) {
    // Both kinds use the id 5 here, so a store that mixed them up would give the alliance's crest
    // for the clan and never ask.
    session.say(AllyCrest{{5, picture(CrestOf::alliance)}});
    EXPECT_EQ(crests.tex(5, CrestOf::alliance)->size(), Vec2(32, 48));
    EXPECT_EQ(crests.tex(5), nullptr);
    session.frame();
    EXPECT_EQ(asked<ClanCrestRequest>(), 1u);
    session.say(ClanCrest{5, picture()});
    EXPECT_EQ(crests.tex(5)->size(), Vec2(64, 48));
}

TEST_F(CrestsTest, a_crest_is_on_the_disk_the_next_time) {
    session.say(ClanCrest{5, picture()});
    // The save has to be finished before the reset, or the crest might be gone from memory and not
    // yet on the disk.
    crests.wait_crest_saves();
    crests.reset();
    ASSERT_NE(crests.tex(5), nullptr);
    session.frame();
    EXPECT_EQ(asked<ClanCrestRequest>(), 0u);
}

TEST_F(CrestsTest, a_crest_without_a_picture_is_not_asked_for_again) {
    int told = 0;
    crests.arrived.connect(crests, [&](Crests::News what, std::int32_t id) {
        EXPECT_EQ(what, Crests::News::clan_crest);
        // Adding up the ids shows the number of calls as well: one gives 5, two would give 10.
        told += id;
    });
    session.say(Packet(0x6C).d(5));  // cut short: as if it had not come
    EXPECT_EQ(told, 0);
    // An empty picture is an answer too: tex still gives nothing, but the store knows it and stops
    // asking.
    session.say(ClanCrest{5, {}});
    EXPECT_EQ(told, 5);
    EXPECT_EQ(crests.tex(5), nullptr);
    session.frame();
    EXPECT_EQ(asked<ClanCrestRequest>(), 0u);
}

TEST_F(CrestsTest, an_answer_may_change_who_listens) {
    std::string heard;
    const auto listen = [&](const Object& owner, char name) {
        return crests.arrived.connect(owner, [&heard, name](auto...) { heard += name; });
    };
    auto gone = std::make_unique<Node>();
    const Node stays, late;
    Connection cut;
    // The first listener changes the list while it is being told: it cuts b, destroys the owner of
    // x and adds d. So the first round gives "ac". It runs only once, and d joins from the next
    // round, which adds "cd".
    crests.arrived.connect(
        stays,
        [&](auto...) {
            heard += 'a';
            cut.cut();
            gone.reset();
            listen(late, 'd');
        },
        Once::yes);
    cut = listen(stays, 'b');
    listen(*gone, 'x');
    listen(stays, 'c');
    session.say(ClanCrest{5, {}});
    EXPECT_EQ(heard, "ac");
    session.say(ClanCrest{6, {}});
    EXPECT_EQ(heard, "accd");
}

TEST_F(CrestsTest, an_old_name_serves_until_the_new_one_comes) {
    EXPECT_EQ(crests.clan_name(7), "");
    session.say(ClanName{7, "Сойки"});
    EXPECT_EQ(crests.clan_name(7), "Сойки");
    EXPECT_EQ(crests.ally_name(7), "");
    EXPECT_EQ(asked<ClanNameRequest>(), 1u);
    // After 11 minutes the name has grown old. It is still given out, and the two calls together
    // send a single request.
    session.frame(11 * 60'000);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(crests.clan_name(7), "Сойки");
    session.frame();
    EXPECT_EQ(asked<ClanNameRequest>(), 1u);
    session.say(ClanName{7, "Совы", "Птицы"});
    EXPECT_EQ(crests.clan_name(7) + crests.ally_name(7), "СовыПтицы");
}

}  // namespace
}  // namespace kv
