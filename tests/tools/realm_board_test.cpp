#include <gtest/gtest.h>

#include "pages/html_parser.h"
#include "pages/html_tree.h"
#include "pages/page_messages.h"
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
    EXPECT_EQ(find_element(shown, "mrow")->attr("title"), "”Five” ‹b›crabs");
}

}  // namespace
}  // namespace kv
