/*
 * Tests the manor window in its roles: buying seeds, selling crops to castles, and showing what
 * castles trade in. Lists come in by say(), amounts are typed with fill_in(), and the tests check
 * the sums, the state of the buttons and the lines of the request sent.
 */
#include "activities/manor_window.h"

#include <gmock/gmock.h>

#include "net/world_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

struct Manor : WindowTest<ManorWindow> {
    Manor() {
        files.write("data/items.json", R"({"5016": {"name": "Семя ржи", "type": "etc"},
            "5073": {"name": "Рожь", "type": "etc"}, "5074": {"name": "Лён", "type": "etc"},
            "1864": {"name": "Стебель", "type": "etc"}, "57": {"name": "Серебро"}})");
    }
    WorldFiles files{TestSession::files};
};

// The first crop has a castle that takes 20 of the 37 at 250 each. The second has -1, no castle
// yet, so a buyer must be chosen for it.
CropSellList crops() {
    return {1,
            {{.obj = 11, .id = 5073, .castle = 1, .left = 20, .price = 250, .count = 37},
             {.obj = 12, .id = 5074, .castle = -1, .count = 8}}};
}

TEST_F(Manor, sells_the_seeds_that_the_money_allows) {
    say(SeedBuyList{1000, 1, {{1, 5016, 50, 30}, {2, 5074, 10, -5}}});
    EXPECT_EQ(heard<ManorCastleListRequest>().size(), 1);
    // Until the castle list has come, a castle goes by its number.
    EXPECT_THAT(shown(), Contains("Замок 1"));
    say(ManorCastleList{{{1, "West_harbour"}}});
    EXPECT_THAT(shown(), Contains("West Harbour"));
    // 40 seeds at 30 each cost 1200, while he has 1000; 7 cost 210 and are allowed.
    fill_in(0, "40");
    EXPECT_TRUE(button("Купить")->disabled()) << "1200 of 1000";
    fill_in(0, "7");
    EXPECT_FALSE(button("Купить")->disabled());
    fill_in(1, "1");
    EXPECT_TRUE(button("Купить")->disabled()) << "nobody pays for taking seeds";
    // A line with 0 no longer blocks the purchase, and it is left out of the request.
    fill_in(1, "0");
    picture("manor_seeds");
    press("Купить");
    const auto wish = heard<SeedBuyRequest>().at(0);
    EXPECT_EQ(wish.castle, 1);
    EXPECT_EQ(wish.lines, (std::vector<SeedBuyRequest::Line>{{5016, 7}}));
    EXPECT_FALSE(window().is_open());
    say(SeedBuyList{1000, 1, {}});
    EXPECT_THAT(shown(), Contains("Семян в продаже нет."));
}

TEST_F(Manor, finds_a_castle_for_every_crop) {
    say(crops());
    fill_in(0, "30");
    // He asks for 30, but the castle takes only 20: 20 times 250 is 5 000.
    EXPECT_THAT(shown(), Contains("Получите: 5 000 кесты")) << "it takes 20";
    press("Замок");  // of the last crop
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "manor_menu_select?ask=9&state=5074&time=0");
    // The buyers asked for are those of 5074, so a list for 5073 must not open the choice.
    say(CropBuyers{5073, {{2, 5, 100}}});
    EXPECT_THAT(shown(), Not(Contains(HasSubstr("Кто скупает")))) << "of another crop";
    // Names come in several spellings; "FORD" is shown as "Ford" below.
    say(ManorCastleList{{{1, "WestHarbour"}, {2, "FORD"}}});
    say(CropBuyers{5074, {{1, 3, 40}, {2, 600, 35}}});
    picture("manor_buyers");
    press("Ford - цена 35, осталось 600");
    EXPECT_THAT(shown(), Contains("Скупает: Ford   Цена: 35   Осталось: 600   У вас: 8"));
    fill_in(1, "8");
    // 20 times 250 and 8 times 35 make 5 280.
    EXPECT_THAT(shown(), Contains("Получите: 5 280 кесты")) << "the first ones are still chosen";
    picture("manor_crops");
    press("Сдать");
    // The amount is sent as cut down to 20, and the second crop carries the chosen castle 2 in
    // place of -1.
    EXPECT_EQ(heard<CropSellRequest>().at(0).lines,
              (std::vector<CropSellRequest::Line>{{11, 5073, 1, 20}, {12, 5074, 2, 8}}));
}

TEST_F(Manor, an_empty_list_goes_on_saying_so) {
    say(CropSellList{1, {}});
    // Castle names that arrive late must not wipe out the notice, and neither must the reset.
    say(ManorCastleList{{{1, "WestHarbour"}}});
    EXPECT_THAT(shown(), Contains("У вас нет урожая."));
    press("Сброс");
    frame();
    EXPECT_THAT(shown(), Contains("У вас нет урожая."));
}

TEST_F(Manor, shows_what_castles_trade_in) {
    // Two item ids, shown by their names with a slash between them.
    const CropRewards rewards{{1864, 57}};
    say(CastleSeedInfo{1, {{5016, 400, 1500, 30, 12, rewards}, {5017, 0, 20, 90, 24, rewards}}});
    EXPECT_THAT(shown(), Contains("Ур. 12   Цена: 30   Осталось: 400 из 1 500   Награда: "
                                  "Стебель / Серебро"));
    EXPECT_FALSE(button("Купить")) << "there is nothing to buy";
    picture("manor_info");
    say(CastleCropInfo{1, {{5073, 400, 1500, 30, 12, rewards}}});
    EXPECT_THAT(shown(), Contains(HasSubstr("Скупят ещё: 400 из 1 500")));
    say(ManorDefaultPrices{{{5016, 12, 30, 90, rewards}}});
    EXPECT_THAT(shown(), Contains(HasSubstr("Семя: 30   Урожай: 90")));
    // The default prices belong to no castle, so the heading of the list before must be gone.
    EXPECT_THAT(shown(), Not(Contains("Замок 1")));
    say(CastleSeedInfo{});
    EXPECT_THAT(shown(), Contains("Нет данных."));
}

}  // namespace
}  // namespace kv
