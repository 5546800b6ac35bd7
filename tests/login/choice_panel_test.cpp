/*
 * Plays the login server against a road and checks what the panel shows of each server list: the
 * texts on the cards, the picked entry and the request that goes back. The fixture first leads the
 * login to its confirmation; a list said after that is either shown to the player or answered by
 * the client itself. Panel and tests share one road, so a tap is read back from the road's choice.
 */
#include "login/choice_panel.h"

#include <gmock/gmock.h>

#include "login/accounts.h"
#include "login/login_road.h"
#include "support/loopback_server.h"
#include "support/shown_texts.h"
#include "support/test_session.h"

namespace kv {
namespace {

using Texts = std::vector<std::string>;
using testing::ElementsAre;

ServerEntry server(int id, bool up, int online = 0, int max = 0) {
    return {.id = static_cast<std::uint8_t>(id),
            .online = static_cast<std::uint16_t>(online),
            .max = static_cast<std::uint16_t>(max),
            .state = up};
}

class ChoicePanelTest : public testing::Test, protected TestSession {
protected:
    ChoicePanelTest() { panel.fill_parent(); }

    void log_in() {
        road.start_login(
            {.login = "anna", .password = "secret", .sid = LoginServers::MAIN_REALM_ID});
        say_init();
        say(GuardAuth{});
        EXPECT_TRUE(eventually([&] {
            frame(0);
            return !lines.back().heard().empty();
        }));
        say(LoginOk{1, 2});
    }
    // What the client asks for after this list; 0: the player is asked.
    int chosen_from(const ServerList& list) {
        // Takes away what the client sent earlier, so that a request found below can only be an
        // answer to this list.
        lines.back().heard();
        say(list);
        frame();
        const auto asked = heard<RequestServerLogin>();
        return asked.empty() ? 0 : asked.back().server_id;
    }
    Button* card(const char* name) { return find_label(tree.root(), name)->ancestor<Button>(); }
    Texts on_card(const char* name) { return shown_texts(*card(name)); }

    Accounts accounts{*this};
    LoginRoad& road = tree.root().make<LoginRoad>(accounts);
    ChoicePanel& panel = tree.root().make<ChoicePanel>(road);
};

TEST_F(ChoicePanelTest, cards_tell_the_state_and_the_load_of_worlds) {
    log_in();
    // The leading 3 marks the last world, which is picked from the start. The loads try the edges:
    // 59 of 100 is still medium, 60 of 100 already many, 900 of 100 full, and 0 of 0 free.
    EXPECT_EQ(chosen_from({3,
                           {server(1, true), server(2, false, 9, 10), server(3, true, 59, 100),
                            server(4, true, 60, 100), server(5, true, 900, 100)}}),
              0);
    picture("worlds");
    EXPECT_THAT(on_card("Korvane · 1"), ElementsAre("Korvane · 1", "Работает", "Свободно"));
    EXPECT_THAT(on_card("Korvane · 2"), ElementsAre("Korvane · 2", "Выключен"));
    EXPECT_THAT(on_card("Korvane · 3"),
                ElementsAre("Korvane · 3", "Работает · последний", "Средне"));
    EXPECT_THAT(on_card("Korvane · 4"), ElementsAre("Korvane · 4", "Работает", "Много игроков"));
    EXPECT_THAT(on_card("Korvane · 5"), ElementsAre("Korvane · 5", "Работает", "Заполнен"));

    EXPECT_EQ(road.choice().picked, 3);
    // A world that is off cannot be picked. A tap on another one picks it, and a tap on the picked
    // one enters it.
    tap(*card("Korvane · 2"));
    EXPECT_EQ(road.choice().picked, 3);
    tap(*card("Korvane · 5"));
    EXPECT_EQ(road.choice().picked, 5);
    tap(*card("Korvane · 5"));
    frame();
    EXPECT_EQ(heard<RequestServerLogin>().back().server_id, 5);
}

TEST_F(ChoicePanelTest, nothing_can_be_entered_while_all_worlds_are_off) {
    log_in();
    EXPECT_EQ(chosen_from({1, {server(1, false), server(2, false)}}), 0);
    EXPECT_EQ(road.choice().picked, -1);
    EXPECT_TRUE(button("Играть")->disabled());
}

TEST_F(ChoicePanelTest, a_single_proxy_is_taken_unless_it_is_off) {
    // One proxy that is up is asked for at once; one that is off leaves nothing picked (-1). With
    // two the player is asked, and the 11 at the head of the list is picked for him.
    const struct {
        std::vector<ServerEntry> proxies;
        int chosen, picked;
    } CASES[]{
        {{server(11, true)}, 11, 11},
        {{server(11, false)}, 0, -1},
        {{server(1, true), server(11, true)}, 0, 11},
    };
    for (const auto& [proxies, chosen, picked] : CASES) {
        log_in();
        chosen_from({1, {server(1, true)}});
        road.choose_server(1);
        EXPECT_EQ(chosen_from({11, proxies}), chosen);
        EXPECT_EQ(road.choice().picked, picked);
    }
    // The last case is still on the panel. Its entry 1 has the number of the chosen world, which
    // makes it the direct way.
    const std::string direct = core.i18n.t("Напрямую");
    EXPECT_THAT(on_card(direct.c_str()), ElementsAre(direct, core.i18n.t("Работает")));
}

}  // namespace
}  // namespace kv
