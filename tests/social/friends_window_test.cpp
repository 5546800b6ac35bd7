/*
 * Checks the friends window and its block list by feeding it server messages and reading back the
 * labels, buttons and requests that result. The fixture opens the window at once; tell() plays the
 * server's numbered messages, and read() lets two frames pass before it collects the texts.
 */
#include "social/friends_window.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "kit/server_message.h"
#include "support/window_test.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

struct Friends : WindowTest<FriendsWindow> {
    Friends() {
        tree.service<UiRoot>().open_window("friends");
        frame();
    }
    void tell(std::int32_t id, const char* name = "") {
        ServerMessage message{id};
        if (*name) message.arguments = {{.kind = ServerMessage::Argument::TEXT, .text = name}};
        say(message);
    }
    std::vector<std::string> read() {
        frame();
        frame();
        return shown();
    }
    // Writes each request as action and name, so one without a name ends in a space, as in "2 ".
    // heard() hands over what came since it was last asked.
    std::vector<std::string> block_requests() {
        std::vector<std::string> all;
        for (const auto& wish : heard<BlockRequest>())
            all.push_back(fmt::format("{} {}", wish.action, wish.name));
        return all;
    }
};

TEST_F(Friends, who_is_there_comes_first) {
    say(FriendList{{{"яна", 0, 0}, {"Ждана", 0, 0}, {"Юрий", 1, 5}}});
    EXPECT_THAT(read(), Contains("в игре 1 из 3"));
    picture("friends");
    EXPECT_TRUE(button("Удалить")->disabled());
    std::vector<std::string> names;
    for (const auto& text : read())
        if (text == "яна" || text == "Ждана" || text == "Юрий") names.push_back(text);
    // Whoever is in the game comes first, then the others by name, not in the order of the
    // message.
    EXPECT_THAT(names, ElementsAre("Юрий", "Ждана", "яна"));

    find_label(tree.root(), "Ждана")->ancestor<Button>()->press();
    read();
    // Ждана is offline: she can be removed but not written to.
    EXPECT_TRUE(button("Написать")->disabled());
    press("Удалить");
    frame();
    press("Да");
    EXPECT_EQ(heard<FriendRemoval>().at(0).name, "Ждана");
    // The row goes without waiting for an answer from the server.
    EXPECT_THAT(read(), Not(Contains("Ждана")));
}

TEST_F(Friends, a_closed_window_forgets_those_whose_rows_still_come) {
    FriendList many;
    for (int i = 0; i < 200; ++i) many.friends.push_back({fmt::format("Anna{}", i), 1, i});
    say(many);
    window().close();
    say(FriendList{});
    EXPECT_THAT(read(), Not(Contains("Anna199")));
}

TEST_F(Friends, the_block_list_comes_as_a_run_of_messages) {
    tell(1983, "Никто");
    press("Блок-лист");
    EXPECT_THAT(block_requests(), ElementsAre("2 "));
    tell(613);
    tell(1983, "Шумный");
    tell(1983, "Грубый");
    tell(490);
    tell(617, "Грубый");
    tell(488, "Ждана");  // of no list
    // Шумный and Грубый, named between 613 and 490, make two. Никто came before 613, and 617
    // repeats a name already there.
    EXPECT_THAT(read(), Contains("заблокировано 2"));
    picture("blocked");
    find_label(tree.root(), "Шумный")->ancestor<Button>()->press();
    read();
    press("Разблокировать");
    press("Блокировать всё");
    EXPECT_THAT(read(), Contains("Включён отказ от всех сообщений"));
    for (int i = 0; i < 6; ++i) frame(100);
    EXPECT_THAT(block_requests(), ElementsAre("1 Шумный", "3 ", "2 "));
    tell(618, "Грубый");
    // 618 takes off Грубый; Шумный has gone without any message naming him.
    EXPECT_THAT(read(), Contains("заблокировано 0"));
}

}  // namespace
}  // namespace kv
