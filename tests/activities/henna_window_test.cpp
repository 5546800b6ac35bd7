/*
 * Tests drawing and removing symbols in the henna window. An offer fills the list, the details of
 * one symbol enable the button, and a confirmed press sends the request. The answer comes as
 * HennaInfo or as a server message, and the window must heed either only while a request of its
 * own is pending.
 */
#include "activities/henna_window.h"

#include <gmock/gmock.h>

#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/actor_info.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;

struct Henna : WindowTest<HennaWindow, InventoryWindow> {
    Henna() {
        files.write("data/items.json", R"({"4445": {"name": "Краска силы", "type": "etc"},
            "4446": {"name": "Краска ума", "type": "etc"}})");
        // The values here are the source of the "STR+1 CON-2" expected in the list.
        files.write("data/henna.json", R"({"1": {"dye": 4445, "str": 1, "con": -2}})");
        files.write("data/sysmsg.json", R"({"351": {"text": "Краски не хватает."}})");
        // 15 dyes are enough for the 10 that a symbol takes.
        say(ItemList{.items = {{.obj = 1, .id = 4445, .count = 15}}});
    }
    static HennaDrawList offers(std::int32_t free_slots) {
        return {
            {1'234'567, free_slots, {{1, 4445, 10, 37'000}, {0, 4446, 10, 1}, {2, 4446, 10, 1}}}};
    }
    static HennaDrawDetails details() {
        HennaDrawDetails details;
        // Only the inherited offer part is assigned here; money and stats are filled in after it.
        static_cast<HennaOffer&>(details) = {1, 4445, 10, 37'000};
        details.money = 1'234'567;
        // Pairs of the value now and the value after. The second rises from 40 to 41 and the third
        // falls from 43 to 41, as the symbol says; the rest stay the same.
        details.stats = {{{21, 21}, {40, 41}, {43, 41}, {25, 25}, {30, 30}, {11, 11}}};
        return details;
    }
    void draw() {
        // The details must come first, since the button is disabled until a symbol is chosen.
        say(details());
        press("Нанести");
        press("Да");
    }
    WorldFiles files{TestSession::files};
};

TEST_F(Henna, draws_symbols_until_there_is_no_room_left) {
    say(offers(2));
    EXPECT_THAT(shown(), IsSupersetOf({"Символ силы", "STR+1 CON-2   Краска: 15/10   Цена: 37 000",
                                       "Выберите символ слева."}));
    EXPECT_TRUE(button("Нанести")->disabled());
    tap(*window().find_below<ListRow>());
    EXPECT_EQ(heard<HennaDrawDetailsRequest>().at(0).symbol, 1);
    say(details());
    EXPECT_THAT(shown(), IsSupersetOf({"STR", "40", "41", "Краска: Краска силы - 15 из 10"}));
    EXPECT_THAT(shown(), Not(Contains("INT"))) << "it stays";
    picture("henna_draw");
    draw();
    EXPECT_EQ(heard<HennaDrawRequest>().at(0).symbol, 1);
    // The answer to the request uses up one of the two slots, so the window stays open with one
    // left.
    say(HennaInfo{});
    EXPECT_TRUE(window().is_open());
    EXPECT_THAT(shown(), Contains("Кеста: 1 234 567   Свободных слотов: 1"));
    // Had this one counted too, no slot would be left and the window would have closed.
    say(HennaInfo{});
    EXPECT_TRUE(window().is_open()) << "nobody has asked for this one";
    draw();
    // This answers the second request and takes the last slot, which closes the window.
    say(HennaInfo{});
    EXPECT_FALSE(window().is_open());
    say(offers(0));
    say(details());
    EXPECT_TRUE(button("Нанести")->disabled());
    EXPECT_THAT(shown(), Contains("Нет свободных слотов для символа."));
}

TEST_F(Henna, tells_why_the_server_refuses) {
    say(offers(2));
    // The same message has to be shown after a request and ignored before one, since it might be
    // about something else.
    say(ServerMessage{351});
    EXPECT_THAT(shown(), Not(Contains("Краски не хватает.")));
    draw();
    say(ServerMessage{351});
    EXPECT_THAT(shown(), Contains("Краски не хватает."));
}

TEST_F(Henna, removes_a_symbol_and_closes) {
    say(HennaRemovalList{});
    EXPECT_THAT(shown(), Contains("У персонажа нет символов."));
    say(HennaRemovalList{{5000, 0, {{1, 4445, 5, 12'000}}}});
    HennaRemovalDetails removal;
    // Copies only the part that drawing and removal have in common.
    static_cast<HennaDetails&>(removal) = details();
    say(removal);
    // Removal uses up no dye, so the line about it must be missing.
    EXPECT_THAT(shown(), Not(Contains(HasSubstr("Краска:"))));
    picture("henna_removal");
    press("Удалить");
    press("Да");
    EXPECT_EQ(heard<HennaRemovalRequest>().at(0).symbol, 1);
    say(HennaInfo{});
    EXPECT_FALSE(window().is_open());
}

}  // namespace
}  // namespace kv
