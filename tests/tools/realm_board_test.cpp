/*
 * Checks two services of the board: notices that players write, and soup. The first goes through a
 * session and parses the page that comes back; the second acts on the actor in the world directly.
 */
#include <gtest/gtest.h>

#include "net/world_messages.h"
#include "pages/html_parser.h"
#include "pages/html_tree.h"
#include "pages/page_messages.h"
#include "support/realm_guest.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmBoard, shows_what_players_pin_there) {
    RealmSession session(realm::with("board"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    session.net.send(OpenBoard{OpenBoard::MOBILE});
    session.net.send(BoardWrite{{"Notice", "Set", "0", "\"Five\" <b>crabs", "Said the crab"}});
    const auto page = session.hears<ShowBoard>([](const ShowBoard& board) {
        return board.content.find("Said the crab") != std::string::npos;
    });
    ASSERT_TRUE(page);
    const HtmlNode shown = parse_html(page->content);
    // Quotes and angle brackets come back as lookalikes, so what a player writes can neither end
    // the attribute nor open a tag.
    EXPECT_EQ(find_element(shown, "mrow")->attr("title"), "”Five” ‹b›crabs");
}

// Else he would lie there for ever, alive and not to be helped.
TEST(RealmBoard, sells_no_soup_to_the_dead) {
    realm::Place place(realm::with("bag", "board"));
    realm::Guest rosa(place, "Rosa");
    UserInfo& who = rosa.self->info;
    const std::int32_t money = realm::purse(*rosa.self);
    who.hp = 0;
    rosa.say(BypassRequest{"eat Fish soup"});
    // Neither health nor money may move: no meal, and nothing paid for it.
    EXPECT_EQ(std::pair(who.hp, realm::purse(*rosa.self)), std::pair(0, money));
    place.pass(1000);
    EXPECT_TRUE(rosa.hears<Revived>());
}

}  // namespace
}  // namespace kv
