/*
 * Plays the server to an NpcDialog: say() hands it a message, press() and fill_in() act as the
 * player, and heard() gives the requests that went out. heard() also takes them away, so each call
 * sees only what came since the one before. A page is shown by one of two views, an HtmlView for
 * pages as written or a MobileBoard for cards, and both send through the same window. Other tests
 * cover the auction, which may claim pages and commands before the dialog does, and what closes
 * the window.
 */
#include "pages/npc_dialog.h"

#include "core/platform.h"
#include "faces/auction.h"
#include "hud/target_panel.h"
#include "kit/bag_messages.h"
#include "net/game_messages.h"
#include "net/world_messages.h"
#include "pages/html_view.h"
#include "pages/mobile_board.h"
#include "pages/mobile_controls.h"
#include "pages/page_messages.h"
#include "skills/shortcut_bar.h"
#include "support/test_world.h"
#include "support/window_test.h"

namespace kv {
namespace {

// Plays the auction's part. With left false it claims pages that start with "lots" and commands
// that start with "_bbspawn"; with left true it leaves both to the dialog and notes what is given
// back.
struct Auction : Module, AuctionFace {
    void take_line(const std::string&) override {}
    bool takes_page(Node& window, const std::string& html) override {
        // The assignment stands last, so from changes only for a page that is taken.
        return !left && html.starts_with("lots") && (from = window);
    }
    bool takes_command(const std::string& command) override {
        return !left && command.starts_with("_bbspawn");
    }
    bool is_left_to(const std::string& html, const std::string& command) const override {
        // Either one is enough: the page or the command that led to it.
        return left && (html.starts_with("lots") || command.starts_with("_bbspawn"));
    }
    void return_from(Node&, const std::string& html, const std::string& command) override {
        returned = html + "/" + command;
    }
    bool left = false;  // for its pages
    Ref<Node> from;
    std::string returned;
};

struct NpcDialogs : WindowTest<NpcDialog> {
    // Only a test that calls this has an auction; the others run without one.
    Auction& add_auction() {
        auto& auction = tree.root().find_below<UiRoot>()->make<Auction>();
        auction.set_name("91_auction");
        return auction;
    }
};

// Adds to found what is visible and goes on below hidden areas as well. It does not empty the list
// first, so the caller brings a new one.
void collect_scrolled(Node& below, std::vector<ScrollArea*>& found) {
    for (const auto& child : below.children()) {
        auto* area = dynamic_cast<ScrollArea*>(child.get());
        if (area && area->shown()) found.push_back(area);
        collect_scrolled(*child, found);
    }
}

// One link of each sort: a command, a link and a command with a question. Pages without looks of
// their own, like this one, are shown on cards by default.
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
    // Leave has a question, so nothing goes out before the player agrees. The earlier command is
    // not seen again because heard() took it.
    EXPECT_TRUE(heard<BypassRequest>().empty());
    EXPECT_EQ(std::ranges::count(shown(), "Leave?"), 1);
    picture("question");
    press("Да");
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "leave");
}

TEST_F(NpcDialogs, hear_every_tap_on_a_page_for_phones) {
    say(NpcPage{7,
                "<mpage back=\"bypass home\"><mlist><mrow title=More action=\"bypass more\"></mrow>"
                "</mlist></mpage>"});
    for (const char* title : {"More", "‹"}) {
        // Four taps, 100 apart, with the same action: each has to reach the server. An HtmlView
        // would drop a repeat that comes at once, but rows and the back button of a page for
        // phones may be meant to be tapped quickly.
        for (int tapped = 0; tapped < 4; ++tapped) press(title), advance(100);
        EXPECT_EQ(heard<BypassRequest>().size(), 4) << title;
    }
}

// Makes its own world instead of using WindowTest, with the target panel and the shortcut bar in
// it, because the dialog shares a phone's screen with them.
struct Phone : testing::Test, TestWorld {
    Phone() : TestWorld(modules_of<TargetPanel, ShortcutBar, NpcDialog>()) {
        environment.variables["TYV_SAFE"] = "60,0,60,14";
        resize({2400, 1080});
        ui.set_content_scale(1.25f);
        run(1.2);
    }
};

TEST_F(Phone, shows_all_answers) {
    constexpr int MARLA = 7;
    say_npc(MARLA, {0, -200, 0});
    // The speaker is selected first, so the target panel is up when the page arrives.
    say(TargetSelected{MARLA});
    run(0.1);
    say(NpcPage{MARLA, GREETING});
    frame();
    const auto& dialog = *tree.root().find_below<NpcDialog>();
    EXPECT_GE(spare_height(*dialog.find_below<MobileBoard>()), 0);
    const Rect window = dialog.find_below<GameWindow>()->screen_rect();
    // A window that clamping leaves unchanged lies wholly within the safe area.
    EXPECT_EQ(window.clamped_into(core.platform.safe_rect()), window);
}

// The window is as high as they need: a bar beside them would make one more line.
TEST_F(NpcDialogs, show_a_few_lines_whole) {
    std::string words;
    // 60 lengths, each with and without an answer, make 120 pages. Adding one word at a time
    // passes each length where a new line starts, which is where a height that is a little too
    // small would show.
    for (int count = 0; count < 60; ++count) {
        words += count % 3 ? "ветер " : "с моря ";
        for (const char* answer : {"", "<br><a action=\"bypass x\">Ясно</a>"}) {
            say(NpcPage{7, words + answer});
            frame();
            frame();
            // Plain pointers, so they are gathered anew for each page: the next one may do away
            // with these controls.
            std::vector<ScrollArea*> areas;
            collect_scrolled(window(), areas);
            for (const ScrollArea* area : areas)
                EXPECT_EQ(area->greatest_offset().y, 0) << words << answer;
        }
    }
}

// Plain talk stands on cards, whatever has looks of its own as it was written.
TEST_F(NpcDialogs, show_pages_as_they_suit_them) {
    const auto as_written = [&](const std::string& page) {
        say(NpcPage{7, page});
        // The HtmlView is there in either case, and its visibility tells which of the two views
        // has the page.
        return tree.root().find_below<HtmlView>()->visible();
    };
    EXPECT_FALSE(as_written(GREETING));
    EXPECT_TRUE(as_written("<table bgcolor=222222><tr><td><a action=x>X</a></td></tr></table>"));
    // Without this setting plain talk is shown as written, too. A page for phones still goes to
    // the board, since it has no other form.
    kit.settings.set_value("npc_wide", false);
    EXPECT_TRUE(as_written(GREETING));
    EXPECT_FALSE(as_written("<mpage><mlist><mrow title=X action=x></mrow></mlist></mpage>"));
}

TEST_F(NpcDialogs, of_pages_for_phones_go_back_and_send_what_was_filled_in) {
    // The x in money is no item number and must not keep the rest of the page from being shown.
    say(NpcPage{7,
                "<mpage title=Bank back=\"bypass home\" money=\"57, x\"><mform><medit var=sum>"
                "</medit><mbtn title=Store action=\"bypass store $sum\"></mbtn></mform></mpage>"});
    picture("form");
    fill_in(0, "12");
    press("Store");
    press("‹");
    const auto asked = heard<BypassRequest>();
    // Stops the test when a request is missing, since both are read by their place below.
    ASSERT_EQ(asked.size(), 2u);
    EXPECT_EQ(asked[0].command, "store 12");
    EXPECT_EQ(asked[1].command, "home");
}

// Whatever an author puts onto his page, on small screens, too.
TEST_F(NpcDialogs, offer_nothing_out_of_reach) {
    const auto times = [](int count, const char* part) {
        std::string all;
        // The pattern is known only when the program runs, hence fmt::runtime. A part that needs
        // the number twice has to write {0} both times: a second {} would ask for a second
        // argument, and there is none.
        for (int i = 0; i < count; ++i) all += fmt::format(fmt::runtime(part), i);
        return all;
    };
    // Put at the end of a page, where it is the hardest to reach.
    const std::string last = "<mform><mbtn title=Go action=\"bypass go\"></mbtn></mform>";
    // The closing tag is missing here, so a page that uses this adds </mtabs> itself.
    const std::string tabs = "<mtabs><mtab title=All on=1></mtab>",
                      side = "<mside><mcard title=You><mkv k=Rank>Guest</mkv></mcard></mside>";
    // Each page has something long or wide in it and a Go at its very end. The rows have a Go
    // each, and any of them will do.
    const std::pair<const char*, std::string> PAGES[]{
        {"forms", times(12, "<mform><medit var=v{0} title=\"Field {0}\"></medit></mform>") + last},
        {"rules", "<mnote>" + times(1200, "rule ") + "</mnote>" + last},
        {"tabs", "<mtabs>" + times(17, "<mtab title=\"Tab {}\" action=x></mtab>") +
                     "<mtab title=Go action=\"bypass go\"></mtab></mtabs><mnote>Text</mnote>"},
        {"rows", tabs + "</mtabs>" + side + "<mlist key=a fav=1>" +
                     times(5,
                           "<mrow title=\"Old harbour {}\" icon=menu:teleport btn=Info "
                           "action=info btn2=Go action2=\"bypass go\"></mrow>") +
                     "</mlist>"},
        {"list", "<mnote>" + times(300, "rule ") + "</mnote><mlist>" +
                     times(9, "<mrow title=Row action=x></mrow>") +
                     "<mrow title=Go action=\"bypass go\"></mrow></mlist>" + last},
        {"tiles",
         tabs + "</mtabs>" + side + "<mtiles cols=4>" +
             times(11, "<mtile title=\"Teleport {}\" icon=menu:teleport action=x></mtile>") +
             "<mtile title=Go icon=menu:shop action=\"bypass go\"></mtile></mtiles>"}};
    // Three scales with six pages make 18 rounds. A larger scale leaves less room for the same
    // page.
    for (const float scale : {1.0f, 1.1f, 1.25f}) {
        ui.set_content_scale(scale);
        for (const auto& [name, page] : PAGES) {
            SCOPED_TRACE(fmt::format("{} at {}", name, scale));
            say(NpcPage{7, "<mpage title=Page>" + page + "</mpage>"});
            advance(700);
            picture(fmt::format("reach_{}_{}", name, scale));
            press("Go");
            // Reading the requests also clears them for the next round, so one is right each time.
            EXPECT_EQ(heard<BypassRequest>().size(), 1);
            // Without this-> the name would mean the Rect that is being declared on this very
            // line.
            const Rect window = this->window().find_below<GameWindow>()->screen_rect();
            EXPECT_LE(window.size.x, 1200);
            // The window stands in the middle whatever its page needs, with 2 left for rounding.
            EXPECT_NEAR(window.centre().x, ui.size().x / 2, 2);
            advance(500);
        }
    }
}

TEST_F(NpcDialogs, count_what_the_player_wears_as_his) {
    // The one item of number 20 is worn, not in the bag. It has to cover the price of 20:1, or the
    // row would not show its own words.
    say(ItemList{{{.obj = 7, .id = 20, .equipped = true}}});
    say(NpcPage{7,
                "<mpage money=20><mlist><mrow title=Swap cost=20:1 sub=Fair action=swap></mrow>"
                "</mlist></mpage>"});
    frame();
    const auto texts = shown();
    EXPECT_TRUE(std::ranges::count(texts, "Fair"));
    EXPECT_TRUE(std::ranges::count(texts, "1"));
}

TEST_F(NpcDialogs, end_when_the_player_is_taken_away) {
    say(NpcPage{7, GREETING});
    // Object 8 is somebody else, so his teleport leaves the window open. Object 1 is the player.
    say(TeleportNotice{8, {}});
    EXPECT_TRUE(window().is_open());
    say(TeleportNotice{1, {}});
    EXPECT_FALSE(window().is_open());
}

TEST_F(NpcDialogs, of_nobody_end_with_a_sent_form) {
    constexpr auto FORM = "<edit var=n><button value=Send action=\"bypass put $n\">";
    // With a speaker the window waits for his next page. Speaker 0 is nobody, so no answer is
    // expected and the window closes once the form is sent.
    for (const std::int32_t speaker : {7, 0}) {
        say(NpcPage{speaker, FORM});
        press("Send");
        EXPECT_EQ(window().is_open(), speaker != 0);
        advance(500);
    }
}

// A usual page within one for phones asks and sends by itself.
TEST_F(NpcDialogs, fill_in_what_a_page_within_a_page_asks_for) {
    say(NpcPage{0,
                "<mpage><mform><medit var=n></medit></mform><mhtml><input var=n><button value=Put "
                "action=\"bypass put $n\" msg=\"Sure?\"></mhtml></mpage>"});
    // Field 0 is the outer page's, field 1 the inner one's, and both are called n. The command has
    // to take the 12 from its own page and not the empty outer field.
    fill_in(1, "12");
    press("Put");
    press("Да");
    EXPECT_EQ(heard<BypassRequest>().at(0).command, "put 12");
    EXPECT_FALSE(window().is_open());
}

TEST_F(NpcDialogs, forget_their_question_with_the_page) {
    say(NpcPage{7, GREETING});
    press("Leave");
    // The same page once more, while the question is still open. A "Да" left over from the old
    // page would answer for one that is gone.
    say(NpcPage{7, GREETING});
    frame();
    EXPECT_EQ(button("Да"), nullptr);
}

TEST_F(NpcDialogs, give_way_to_the_auction) {
    Auction& auction = add_auction();
    constexpr auto LOTS = "lots <a action=\"bypass _bbspawn my\">Mine</a>";
    // The auction takes this page and notes the window it came from, which the cast below relies
    // on.
    say(NpcPage{7, LOTS});
    EXPECT_FALSE(window().is_open());
    auction.left = true;
    // The auction hands the page back through the window's PagesFace. The cast is to a reference,
    // so it throws if the window has no such face.
    dynamic_cast<PagesFace&>(*auction.from).show_auction_page(LOTS);
    // With left true the auction does not claim the command, so it goes to the server like any
    // other.
    press("Mine");
    EXPECT_EQ(heard<BypassRequest>().size(), 1u);
    picture("auction");
    press("Новый вид");
    EXPECT_FALSE(window().is_open());
    // The page and the last command go back together, so the auction can go on where the player
    // was.
    EXPECT_EQ(auction.returned, std::string(LOTS) + "/_bbspawn my");

    say(NpcPage{7, GREETING});
    // The way back is offered only on pages that belong to the auction.
    EXPECT_EQ(std::ranges::count(shown(), "Новый вид"), 0);
    say(NpcPage{7, "<a action=\"bypass _bbspawn\">Auction</a>"});
    // From here on the auction claims the command again, and the server hears nothing.
    auction.left = false;
    press("Auction");
    EXPECT_TRUE(heard<BypassRequest>().empty());
}

TEST_F(NpcDialogs, lead_to_websites) {
    // A notice of another kind opens no question.
    say(WebsiteNotice{5, ""});
    EXPECT_EQ(button("Открыть"), nullptr);
    say(WebsiteNotice{WebsiteNotice::WEBSITE, "https://a.b/c"});
    press("Открыть");
    EXPECT_EQ(process.links, std::vector<std::string>{"https://a.b/c"});
}

}  // namespace
}  // namespace kv
