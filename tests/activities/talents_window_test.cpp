/*
 * Drives the talents window by the text lines of the server and checks the commands it sends back.
 * Touches only plan points; they are sent together on confirmation, and what the server then
 * reports as learned is the new lower bound. The fixture writes a small talent table, opens the
 * window and offers answer() for lines from the server and touch() for the cells.
 */
#include "activities/talents_window.h"

#include <gmock/gmock.h>

#include "kit/server_message.h"
#include "net/world_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsSupersetOf;

struct Talents : WindowTest<TalentsWindow> {
    Talents() {
        // Has to be set before open(), for without it the window refuses to open, as the next test
        // shows.
        core.config.build.meta_extensions = true;
        // The key is the talent's number, "id" its skill. An answer such as 7,3,5,0/9 names skill
        // 7, slot 3 and talent 5, with 0 of 9 learned, while the command that learns uses the
        // talent's number.
        files.write("data/talents.json", R"({"blocks": {"1": "Ярость"}, "talents": {
            "5": {"block": 1, "slot": 3, "id": 7, "max": 9, "name": "Натиск", "desc": "Бьёт."},
            "6": {"block": 1, "slot": 5, "id": 8, "max": 3, "name": "Разбег"},
            "9": {"block": 2, "slot": 1, "id": 9, "max": 2, "name": "Заслон"}}})");
        open();
    }
    void open() {
        window().toggle();
        frame();
    }
    void answer(const std::string& text) {
        say(ServerMessage{1983, {{.kind = ServerMessage::Argument::TEXT, .text = text}}});
        frame();
    }
    // Collects the slot buttons in tree order and picks one by block and slot, both counted from
    // 1: block 2, slot 1 is the first after TalentTree::CELLS others. The lambda gets itself as an
    // argument because it can't name itself while it is being defined.
    Button& cell(int block, int slot) {
        std::vector<Button*> cells;
        const auto collect = [&](const Node& node, const auto& again) -> void {
            if (auto* cell = dynamic_cast<const SlotButton*>(&node))
                cells.push_back(const_cast<SlotButton*>(cell));
            for (const auto& child : node.children()) again(*child, again);
        };
        collect(window(), collect);
        return *cells.at((block - 1) * TalentTree::CELLS + slot - 1);
    }
    void touch(int block, int slot) {
        tap(cell(block, slot));
        frame();
    }
    std::string last_wish() { return heard<BypassRequest>().back().command; }
    WorldFiles files{TestSession::files};
};

TEST_F(Talents, are_off_unless_the_product_has_them) {
    window().close();
    core.config.build.meta_extensions = false;
    open();
    EXPECT_FALSE(window().is_open());
}

TEST_F(Talents, keep_their_buttons_in_place_whatever_the_server_says) {
    // The place is noted before a long answer comes, so that a status line which pushed the button
    // would be noticed.
    const Vec2 place = button("Подтвердить")->screen_rect().at;
    press("Получить очко");
    answer("Очко получено за 1 000 000 опыта.");
    EXPECT_THAT(shown(), Contains("Очко получено за 1 000 000 опыта."));
    EXPECT_EQ(button("Подтвердить")->screen_rect().at, place);
}

TEST_F(Talents, are_chosen_by_the_rules_and_learned_together) {
    EXPECT_EQ(last_wish(), "interface?ability_open");
    answer("Ability Points: 12");
    // The last two entries, a second one for talent 6 and a bare word, must not keep the good ones
    // from being read.
    answer("Ability A,1,x:7,3,5,0/9,true;8,5,6,0/3,true;1,25,6,1/1,true;bad");
    answer("Ability A,2,x:9,1,9,0/2,true");
    EXPECT_THAT(shown(), IsSupersetOf({"Свободно очков: 12", "0/9", "Ярость"}));
    // Nothing is spent yet, so the cell tells what it still needs, 8 points in row 1, instead of
    // taking a point.
    touch(1, 5);
    EXPECT_THAT(shown(), Contains(HasSubstr("Сначала потратьте 8 очк. в ряду 1.")));
    touch(1, 3);
    touch(1, 3);
    EXPECT_THAT(shown(), Contains("Ур. 2 / 9  (изучено 0)"));
    touch(2, 1);
    press("Подтвердить");
    // Two points for talent 5 and one for talent 9 go out in one command. Of 12 points 9 are then
    // left, even before the server has counted them again.
    EXPECT_EQ(last_wish(), "interface?ability_learn_batch:5@2,9@1");
    answer("Готово.");
    EXPECT_THAT(shown(), IsSupersetOf({"Готово.", "Свободно очков: 9"}));
    picture("talents");
    answer("Ability Points: 9");
    answer("Ability A,1,x:7,3,5,2/9,true");
    EXPECT_THAT(shown(), Contains("2/9"));
    touch(1, 3);
    // Two are learned and the touch has planned a third. One step back returns to 2, and further
    // down it can't go.
    press("−1");
    EXPECT_TRUE(button("−1")->disabled()) << "what is learned stays";
}

TEST_F(Talents, a_long_touch_takes_a_step_back) {
    answer("Ability Points: 5");
    answer("Ability A,1,x:7,3,5,0/9,true");
    touch(1, 3);
    touch(1, 3);
    const Vec2 at = cell(1, 3).screen_rect().centre();
    // Two touches have made 2/9, and half a second of holding takes one off. The second time the
    // finger slides 300 away before it is lifted, which must count neither as a touch nor as a
    // long one.
    down(at);
    advance(500);
    up();
    frame();
    EXPECT_THAT(shown(), Contains("1/9"));
    down(at);
    move(at + Vec2(0, 300));
    up();
    frame();
    EXPECT_THAT(shown(), Contains("1/9"));
}

TEST_F(Talents, another_profile_has_its_own) {
    answer("Ability Points: 5");
    answer("Ability A,1,x:7,3,5,4/9,true");
    press("Профиль B");
    EXPECT_EQ(last_wish(), "interface?ability_switchprofile:1");
    // A list of profile A that was still on its way must not pass for that of B, so the window
    // goes on loading. The points that follow are kept and shown once B's list is there.
    answer("Ability A,1,x:7,3,5,3/9,true");
    answer("Ability Points: 30");
    EXPECT_THAT(shown(), IsSupersetOf({"Загрузка...", "Переключение профиля..."}));
    answer("Ability B,2,x:9,1,9,1/2,true");
    EXPECT_THAT(shown(), IsSupersetOf({"Свободно очков: 30", "0/9", "1/2"}));
    EXPECT_THAT(shown(), testing::Not(Contains("Переключение профиля...")));
    press("Профиль A");
    // Empties what was heard, the switch itself included, so that last_wish() can only find the
    // command sent after 1.6 s of silence.
    heard<BypassRequest>();
    advance(1600);
    EXPECT_EQ(last_wish(), "interface?ability_open") << "no answer has come";
}

}  // namespace
}  // namespace kv
