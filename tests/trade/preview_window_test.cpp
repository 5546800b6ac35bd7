#include "trade/preview_window.h"

#include <gmock/gmock.h>

#include "kit/items.h"
#include "net/world_messages.h"
#include "support/window_test.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;

constexpr std::int32_t COAT = 21, JACKET = 22, HOOD = 23, RING = 24, BELT = 25;

struct Preview : WindowTest<PreviewWindow> {
    void offer(std::int32_t money) {
        say(PreviewList{money,
                        7,
                        {{COAT, 1, 0x8000, 100},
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
    say(PreviewStart{});
    frame();
    EXPECT_THAT(shown(), Contains("Отправлено серверу..."));
    EXPECT_TRUE(button("Примерить")->disabled());
    advance(3100);
    EXPECT_FALSE(button("Примерить")->disabled());
}

TEST_F(Preview, looks_like_this) {
    PreviewList list{12'500, 7, {}};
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
