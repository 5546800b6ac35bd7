#include "pages/npc_dialog.h"

#include "net/game_messages.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "support/window_test.h"

namespace kv {
namespace {

struct NpcDialogs : WindowTest<NpcDialog> {};

constexpr auto GREETING =
    "<html><title>Marla</title><body>Sit down, traveller.<br><br>"
    "<a action=\"bypass -h talk soup\">What is there to eat?</a><br>"
    "<a action=\"link news\">News</a><br>"
    "<a action=\"bypass -h leave\" msg=\"Leave?\">Leave</a></body></html>";

TEST_F(NpcDialogs, answer_what_the_player_asks) {
    say(NpcPage{7, GREETING});
    EXPECT_TRUE(window().is_open());
    picture("talk");
    press("What is there to eat?");
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "talk soup");
    press("News");
    EXPECT_EQ(heard<LinkRequest>().at(0).link, "news");
    press("Leave");
    EXPECT_TRUE(heard<BypassRequest>().empty());
    EXPECT_EQ(std::ranges::count(shown(), "Leave?"), 1);
    picture("question");
    press("Да");
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "leave");
}

TEST_F(NpcDialogs, end_when_the_player_is_taken_away) {
    say(NpcPage{7, GREETING});
    say(TeleportNotice{8, {}});
    EXPECT_TRUE(window().is_open());
    say(TeleportNotice{1, {}});
    EXPECT_FALSE(window().is_open());
}

TEST_F(NpcDialogs, of_nobody_end_with_a_sent_form) {
    constexpr auto FORM = "<edit var=n><button value=Send action=\"bypass put $n\">";
    for (const std::int32_t speaker : {7, 0}) {
        say(NpcPage{speaker, FORM});
        press("Send");
        EXPECT_EQ(window().is_open(), speaker != 0);
        advance(500);
    }
}

TEST_F(NpcDialogs, lead_to_websites) {
    say(WebsiteNotice{5, ""});
    EXPECT_EQ(button("Открыть"), nullptr);
    say(WebsiteNotice{WebsiteNotice::WEBSITE, "https://a.b/c"});
    press("Открыть");
    EXPECT_EQ(process.links, std::vector<std::string>{"https://a.b/c"});
}

}  // namespace
}  // namespace kv
