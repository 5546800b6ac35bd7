/*
 * Tests trying things on, first in the window alone and then in a whole world with a figure. A
 * list of goods comes with the player's money, picks add up to a price, and after the request the
 * button stays off for an answer or for a time. The world test checks that the borrowed look
 * outlives news about the player that comes right behind it.
 */
#include "trade/preview_window.h"

#include <gmock/gmock.h>

#include "faces/figure.h"
#include "kit/items.h"
#include "net/world_messages.h"
#include "support/figure_client.h"
#include "support/loopback_server.h"
#include "support/test_world.h"
#include "support/window_test.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;

constexpr std::int32_t ROBE = 21, JACKET = 22, HOOD = 23, RING = 24, BELT = 25;

struct Preview : WindowTest<PreviewWindow> {
    void offer(std::int32_t money) {
        // Each item has its number, count, place and price. ROBE and JACKET share the place
        // 0x8000, RING and BELT share 0.
        say(PreviewList{money,
                        7,
                        {{ROBE, 1, 0x8000, 100},
                         {JACKET, 1, 0x8000, 40},
                         {HOOD, 1, 0x40, 60},
                         {RING, 1, 0, 1},
                         {BELT, 1, 0, 2}}});
        frame();
    }
    void pick(std::size_t number) {
        const auto& row = *window().find_below<List>()->rows.children().at(0);
        tap(*row.children().at(number)->find_below<ItemCell>());
        frame();
    }
};

TEST_F(Preview, one_thing_for_each_place_is_tried_on) {
    offer(100);
    EXPECT_TRUE(button("Примерить")->disabled());
    // JACKET takes the place of ROBE and BELT that of RING; the second tap on BELT takes it off
    // again. That leaves 40 + 60 = 100, just what there is to spend.
    for (const std::size_t thing : {0, 2, 1, 3, 4, 4}) pick(thing);
    EXPECT_THAT(shown(), Contains("Цена: 100"));
    press("Примерить");
    const auto requests = heard<PreviewRequest>();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].list, 7);
    EXPECT_THAT(requests[0].items, ElementsAre(JACKET, HOOD));
    EXPECT_TRUE(button("Примерить")->disabled()) << "until the answer";
    say(PreviewStart{});
    frame();
    EXPECT_THAT(shown(), Contains("Примерка началась."));
    pick(4);
    EXPECT_TRUE(button("Примерить")->disabled()) << "that costs too much";
}

TEST_F(Preview, nothing_changes_after_a_refusal) {
    offer(1000);
    pick(0);
    press("Примерить");
    say(MessageNumber{1306});
    // Comes after the refusal and must not count as the start; the button comes back when the
    // waiting time is over.
    say(PreviewStart{});
    frame();
    EXPECT_THAT(shown(), Contains("Отправлено серверу..."));
    EXPECT_TRUE(button("Примерить")->disabled());
    advance(3100);
    EXPECT_FALSE(button("Примерить")->disabled());
}

// As servers do for many reasons.
TEST(PreviewInWorld, news_of_the_player_while_files_load_undress_nobody) {
    TestWorld play{modules_of<PreviewWindow>()};
    play.files.mount(figure_content());
    constexpr const char* THINGS = "characters/items_index.json";  // there is an empty one
    auto& tables = play.core.tables;
    ASSERT_TRUE(eventually([&] { return tables.is_read(std::string("world:/") + THINGS); }));
    play.files.remove(std::string("user:/world/") + THINGS);
    tables.forget(std::string("world:/") + THINGS);
    const auto look = [&] {
        // Each call runs a frame, so eventually() also moves the world on while it waits.
        play.frame();
        return play.me.node ? play.me.node->extra<Figure>()->look : "";
    };
    const UserInfo plain{.obj_id = TestWorld::ME};
    play.say(plain);
    ASSERT_TRUE(eventually([&] { return !look().empty(); }));
    const std::string own = look();
    play.say(PreviewList{100, 7, {{COAT, 1, 0x8000, 10}}});
    play.run(0.5);
    play.tap(*play.world.find_below<PreviewWindow>()->find_below<ItemCell>());
    play.run(0.5);
    play.press("Примерить");
    play.lines.back().say(write(PreviewStart{}));  // both in one frame
    // The first description after the start must leave the clothes on; the second one, below,
    // brings the old look back.
    play.say(plain);
    EXPECT_TRUE(eventually([&] { return look() != own; }));
    play.say(plain);
    EXPECT_TRUE(eventually([&] { return look() == own; }));
}

TEST_F(Preview, looks_like_this) {
    PreviewList list{12'500, 7, {}};
    // Places run from 1 << 6 to 1 << 13, prices up to 10 + 361 * 350 000 = 126 350 010. The two
    // picked below cost 350 020, more than the 12 500 there are.
    for (int i = 0; i < 20; ++i)
        list.items.push_back(
            {1 + i * 37, 1, static_cast<std::uint16_t>(1 << (6 + i % 8)), 10 + i * i * 350'000});
    say(list);
    pick(0);
    pick(1);
    picture("try_on_list");
    say(PreviewList{});
    frame();
    picture("try_on_empty");
    EXPECT_THAT(shown(), Contains("Нет вещей для примерки."));
}

}  // namespace
}  // namespace kv
