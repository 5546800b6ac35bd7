/*
 * Feeds "#TI_META" lines to the item timer and checks the two texts it makes of them, a long line
 * and a short label. What was told is kept by object number and looked up again through an
 * ItemRecord. The fixture's clock is moved by hand, so a countdown runs out without waiting; the
 * test with a whole session checks when the stored times are dropped.
 */
#include "kit/item_time.h"

#include <gtest/gtest.h>

#include "kit/bag_messages.h"
#include "support/test_session.h"

namespace kv {
namespace {

class ItemTimeTest : public testing::Test {
protected:
    void expect(const ItemRecord& item, const char* line, const char* label) {
        EXPECT_EQ(times.line(item), line);
        EXPECT_EQ(times.label(item), label);
    }

    TestClient client;
    ItemTime& times = client.kit.item_time;
};

TEST_F(ItemTimeTest, runs_out) {
    // The doubled blank and the pieces that are no known pair do not keep the rest from being
    // read.
    EXPECT_TRUE(times.take("#TI_META objectId=5  leftSec=90 =1 x"));
    expect({.obj = 5}, "Исчезнет через: 1 мин 30 с", "1м");
    EXPECT_TRUE(times.take("#TI_META objectId=5 leftSec=0"));
    client.clock.advance(30'500);
    // The later leftSec=0 has not ended the countdown: 59.5 of the 90 seconds remain and are
    // rounded up to 60.
    expect({.obj = 5}, "Исчезнет через: 1 мин 00 с", "1м");
    client.clock.advance(1'000);
    expect({.obj = 5}, "Исчезнет через: 59 с", "<1м");
    EXPECT_TRUE(times.any() && times.has_time_left(5));
    client.clock.advance(60'000);
    expect({.obj = 5}, "Срок предмета истёк", "<1м");
    // Expired time is no time left, but its text stays until forget().
    EXPECT_FALSE(times.any() || times.has_time_left(5));
    times.forget(5);
    expect({.obj = 5}, "", "");
}

TEST(ItemTimes, outlast_the_way_to_the_characters_and_back) {
    TestSession session;
    session.enter_world();
    const ItemRecord sword{.obj = 12, .id = 1};
    session.say(ItemList{{sword}});
    ItemTime& times = session.kit.item_time;
    times.take("#TI_META objectId=12 leftKills=3");
    session.net.entered.emit(session.net.me);
    session.say(ItemList{{sword}});
    EXPECT_EQ(times.label(sword), "3у") << "the server tells it once";
    // An item that is missing from a new list loses its time, while entering the world again did
    // not clear it.
    session.say(ItemList{});
    EXPECT_EQ(times.label(sword), "");
}

TEST_F(ItemTimeTest, is_told_in_large_units_and_in_kills) {
    // Units below the two largest are dropped: 7300 s is 2 h 1 min 40 s and shows 2 h 1 min. The
    // huge number is limited instead of overflowing. Without a readable time, a positive mana
    // counts as minutes.
    const struct {
        const char* told;
        ItemRecord item;
        const char *line, *label;
    } CASES[]{
        {"leftKills=3 maxKills=10", {}, "Осталось убийств: 3 из 10", "3у"},
        {"leftKills=3", {}, "Осталось убийств: 3", "3у"},
        {"leftSec=7300", {}, "Исчезнет через: 2 ч 1 мин", "2ч"},
        {"leftSec=180000", {}, "Исчезнет через: 2 д 2 ч", "2д"},
        {"leftSec=9223372036854775807", {}, "Исчезнет через: 106751991166 д 7 ч", "106751991166д"},
        {"leftSec=soon", {}, "", ""},
        {"leftSec=soon", {.mana = 30}, "Исчезнет через: 30 мин", "30м"},
        {"leftSec=soon", {.mana = 90}, "Исчезнет через: 1 ч 30 мин", "1ч"},
        {"leftSec=soon", {.mana = -1}, "", ""},
    };
    for (auto [told, item, line, label] : CASES) {
        SCOPED_TRACE(told);
        times.reset();
        EXPECT_TRUE(times.take(fill("#TI_META objectId=12 %s", told)));
        item.obj = 12;
        expect(item, line, label);
    }
}

TEST_F(ItemTimeTest, is_the_servers_to_tell) {
    constexpr std::int32_t SOMEBODY = 77;
    EXPECT_TRUE(times.take("#TI_META objectId=5 leftSec=5", SOMEBODY)) << "nobody wants to read it";
    // True means that the line was recognised, not that something was stored: neither somebody
    // else's line nor one without an object leaves a time behind.
    EXPECT_TRUE(times.take("#TI_META leftSec=5"));
    EXPECT_FALSE(times.take("TI_META objectId=5 leftSec=5"));
    EXPECT_FALSE(times.any());
}

}  // namespace
}  // namespace kv
