/*
 * Runs the board: pages of news, boats, ways out, soup, votes and notices, built as mobile markup
 * or as classic HTML. add_board hangs three handlers on the scene: opening the board records which
 * form the player reads and sends him the home page, a bypass command picks a page or an action,
 * and a written letter pins a notice. Pages go out through show, which cuts them into parts. Form
 * and votes are kept per player in Reader, while the notices are one list that all players share.
 */
#include <fmt/format.h>

#include <algorithm>
#include <deque>

#include "engine/base/text.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/bag.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

// What a player has told the board.
struct Reader {
    bool mobile = true;                            // he gets pages written for phones
    // One per entry of QUESTIONS and in the same order, so a new question needs a longer array and
    // a starting vote here.
    std::array<bool, 3> votes{true, false, true};  // on those below
};

// Each row holds the word that follows "vote " in commands, the title, and a note for mobile
// pages. A row's place is also its index in Reader::votes, so reordering rows would move players'
// answers to other questions.
constexpr std::array QUESTIONS{
    std::array{"tide", "The tide should knock first", "Osric asks. The tide has no view on it."},
    std::array{"lamp", "The dark should pay for lanterns", "Kornei asks, from a safe distance."},
    std::array{"soup", "A third fish would be too many",
               "Marla asks, and remembers who said what."}};

// Complete with its own mpage, so it goes to show as it stands; passing it through mobile would
// nest one page in another. Actions here are bare commands, without the "bypass " that classic
// buttons and links carry.
constexpr auto HOME = R"(<mpage money="57,5575"><mtiles cols=3>
<mtile title="News" sub="Tide, bell, mare" icon="menu:events" action="board news" badge="today"></mtile>
<mtile title="Ways Out" sub="And most of the ways back" icon="menu:teleport" action="board ways"></mtile>
<mtile title="Notices" sub="Lost, found, regretted" icon="menu:quest" action="board notices"></mtile>
<mtile title="Marla's Kitchen" sub="Soup, in three sizes" icon="menu:potion" action="board soup"></mtile>
<mtile title="Show of Hands" sub="All are asked, nothing follows" icon="menu:more" action="board votes"></mtile>
<mtile title="Boats at the Pier" sub="Who is in, who is late" icon="menu:rating" action="board boats"></mtile>
<mtile title="Roll of Heroes" sub="Those who came back twice" icon="menu:first" action="heroes"></mtile>
<mtile title="The Introduction" sub="Again, from its first page" icon="menu:profile" action="tutorial"></mtile>
</mtiles></mpage>)";

// Does double duty: classic readers get it as their home page, and "board news" shows it to both
// kinds.
constexpr auto NEWS = R"(<font color=LEVEL>The tide</font><br>
High water comes at dusk. Whoever has moored at the third post is asked to remember that there are only two.<br><br>
<font color=LEVEL>The bell</font><br>
It still has no tongue. The harbour master pays a good price for it, and nothing at all for more crabs.<br><br>
<font color=LEVEL>A grey mare</font><br>
Found, lost again, and seen eating the notice about her. This is the new notice.<br><br>
<font color=LEVEL>Crook Street</font><br>
Nine lanterns burn of twelve. Please count your doors before you go to bed, and again in the morning.<br><br>
<center><button value="Boats at the Pier" action="bypass board boats" width=180 height=28>
<button value="Ways Out" action="bypass board ways" width=180 height=28></center>)";

constexpr auto BOATS = R"(<font color=LEVEL>As the harbour master wrote them down</font><br>
<table width=700 bgcolor=2a2418><tr><td width=220>Boat</td><td width=300>Cargo</td><td width=160 align=right>Expected</td></tr></table>
<table width=700>
<tr><td width=220><font color=LEVEL>Patient Gull</font></td><td width=300>Salt, and a cousin of Tikhon's</td><td width=160 align=right>Tonight</td></tr>
<tr><td><font color=LEVEL>Second Thoughts</font></td><td>Apples. Then cider. Then vinegar</td><td align=right>Last spring</td></tr>
<tr><td><font color=LEVEL>Widow's Luck</font></td><td>Lamp oil for the lighthouse</td><td align=right>When it is dark</td></tr>
<tr><td><font color=LEVEL>Little Amber</font></td><td>Letters, two of them angry</td><td align=right>At high water</td></tr>
<tr><td><font color=LEVEL>Not My Fault</font></td><td>Ballast</td><td align=right>Below the pier</td></tr></table>)";

constexpr auto WAYS = R"(<mlist cols=1 key="korvane_ways" fav=1 search=1><msect>Open</msect>
<mrow title="The Village" sub="Lanterns, soup, a bell that keeps quiet" icon="menu:teleport" action="goto 1" btn="Go"></mrow>
<mrow title="The Town at the Ford" sub="Mind the third stone" icon="menu:teleport" action="goto 2" btn="Go" msg="Tikhon's ferry leaves at once. Have you said goodbye?"></mrow>
<msect>Closed</msect>
<mrow title="The Watch Hills" icon="menu:teleport" off=1 why="The road is being looked for"></mrow>
<mrow title="The Northern Verge" icon="menu:teleport" off=1 why="The map ends before it does"></mrow></mlist>
<mside><mcard title="Travelling light"><mnote big=1>The ferry takes people, and whatever they can hold on to.</mnote>
<mkv k="Fare">a hat, usually</mkv><mkv k="Time">one song</mkv></mcard></mside>)";

// Must offer the same goto commands as WAYS, since either page may be what a player sees for
// "board ways".
constexpr auto CLASSIC_WAYS =
    R"(<font color=LEVEL>Ways out, and most of the ways back</font><br><br>
<a action="bypass goto 1">The village</a>: lanterns, soup, a bell that keeps quiet<br>
<a action="bypass goto 2" msg="Tikhon's ferry leaves at once. Have you said goodbye?">The town at the ford</a>: mind the third stone<br><br>
The road to the Watch Hills is being looked for.)";

// The name doubles as the command, so "Fish soup" is ordered with "eat Fish soup". An empty badge
// also keeps the bowl from being marked hot.
struct Bowl {
    const char *name, *note, *badge;
    int price, health;
};
constexpr std::array BOWLS{Bowl{"Fish soup", "Hot, and mostly fish", "", 5, 200},
                           Bowl{"Second fish", "The same soup, with company", "Feast day", 20, 800},
                           Bowl{"The whole pot", "Bring a friend, or be one", "", 60, 5000}};

struct Notice {
    std::string who, title, text;
};

// What players write forms no tags.
std::string safe(std::string text) {
    // No replacement contains a sign that is still to be replaced, so the order of the pairs does
    // not matter. For example, "<b> 5%" becomes "‹b› 5 per cent".
    for (const auto& [sign, other] :
         {std::pair{"&", "+"}, {"<", "‹"}, {">", "›"}, {"\"", "”"}, {"%", " per cent"}})
        text = text::replace(text, sign, other);
    return text;
}

// Pages of the classic board have its menus in them.
std::string classic(const std::string& body) {
    std::string html = "<html><body><center><table><tr>";
    for (const auto& [title, page] : {std::pair{"News", "news"},
                                      {"Ways Out", "ways"},
                                      {"Notices", "notices"},
                                      {"Kitchen", "soup"},
                                      {"Votes", "votes"},
                                      {"Boats", "boats"}})
        html += fmt::format(
            "<td><button value=\"{}\" action=\"bypass board {}\" width=110 height=30 "
            "fore=ZrMeta_Ostrel.119 back=ZrMeta_Ostrel.119></td>",
            title, page);
    return html + "</tr></table><br><table width=740><tr><td>" + body +
           "</td></tr></table></center></body></html>";
}

// The body is an argument and not part of the format string, so braces in it are left alone.
std::string mobile(const char* title, const std::string& body) {
    return fmt::format("<mpage title=\"{}\" money=\"57,5575\" back=\"board home\">{}</mpage>",
                       title, body);
}

void show(const Actor& player, const std::string& page) {
    // A page of 9000 characters leaves as "101" with the first 4000, "102" with the next 4000,
    // "102" with the last 1000, and an empty "103".
    constexpr std::size_t PART = 4000;  // characters
    const auto say = [&](const char* kind, const std::string& part) {
        // The backspace character separates the kind of the part from its text.
        player.say(ShowBoard{true, {"bypass board home"}, kind + std::string("\b") + part});
    };
    // Sent even for a page that fits into one part or is empty, so a "101" comes before whatever
    // follows.
    say("101", text::part(page, 0, PART));
    for (std::size_t at = PART; at < text::length(page); at += PART)
        say("102", text::part(page, at, PART));
    say("103", "");
}

// The same for both kinds of readers.
void show_both(Actor& player, const char* title, const std::string& body) {
    // A player who sends a command before he has opened the board counts as mobile, the default in
    // Reader.
    const bool on_phone = player.extra<Reader>().mobile;
    show(player, on_phone ? mobile(title, "<mhtml>" + body + "</mhtml>") : classic(body));
}

void show_kitchen(Actor& player) {
    std::string plans, rows;
    // One pass builds both versions, though just one is sent. In the mobile one, {3} is the price
    // and {4} the health: "Second fish" reads "+800 HP" and "20 silver", and its badge adds "
    // hot=1".
    for (const auto& [name, note, badge, price, health] : BOWLS) {
        plans += fmt::format(
            "<mplan title=\"{0}\" sub=\"{1}\" badge=\"{2}\" pct=\"+{4} HP\" sub2=\"{3} silver\" "
            "btn=\"Eat\" action=\"eat {0}\"{5}></mplan>",
            name, note, badge, price, health, *badge ? " hot=1" : "");
        rows += fmt::format(
            "<tr><td width=200 valign=middle><font color=LEVEL>{0}</font></td><td width=300 "
            "valign=middle>{1}</td><td "
            "width=100 valign=middle>{2} silver</td><td><button value=\"Eat\" action=\"bypass eat "
            "{0}\" width=80 "
            "height=28></td></tr>",
            name, note, price);
    }
    show(player, player.extra<Reader>().mobile
                     ? mobile("Marla's Kitchen", "<mplans>" + plans + "</mplans>")
                     : classic("<table width=720>" + rows + "</table>"));
}

// Charges for a bowl and heals the player, or finds out why not, and answers with a page either
// way. Nothing is taken from the dead or from those in full health.
void eat(World& world, Actor& player, const Bowl& bowl) {
    struct Answer {
        const char *kind, *title, *words;
    };
    constexpr Answer SERVED{"ok", "Better already",
                            "It is warm, it is yours, and nobody asks what the second fish was."},
        SATED{"warn", "Keep your silver", "You are as well as can be. Marla feeds the hungry."},
        POOR{"warn", "Not enough silver", "Marla gives no credit. She gives looks."},
        LATE{"warn", "Too late for soup", "Get up first. It has helped everybody so far."};
    const bool dead = player.info.hp <= 0, hungry = !dead && player.info.hp < player.info.max_hp;
    // The order matters: take removes the money as it checks for it, so it must not run before
    // hunger is certain. With 4 silver and a price of 5 it returns false, and no healing follows.
    const bool paid = hungry && take(player, MONEY, bowl.price);
    if (paid) world.heal(player, bowl.health);
    // Read from the left: whoever has not paid is dead, or was hungry and could not pay, or needed
    // nothing. POOR can be told from SATED because hungry is still true when take has failed.
    const auto& [kind, title, words] = paid ? SERVED : dead ? LATE : hungry ? POOR : SATED;
    show(player,
         player.extra<Reader>().mobile
             ? mobile("Marla's Kitchen",
                      fmt::format("<mresult kind={} title=\"{}\">{}<mbtn title=\"Back to the "
                                  "kitchen\" primary=1 action=\"board soup\"></mbtn></mresult>",
                                  kind, title, words))
             : classic(words));
}

void show_votes(Actor& player) {
    std::string rows, links;
    for (std::size_t i = 0; i < QUESTIONS.size(); ++i) {
        const auto& [name, title, note] = QUESTIONS[i];
        const bool on = player.extra<Reader>().votes[i];
        // Both switch positions send the same command, as the handler flips the vote whatever it
        // was. The word between the tags is what tells the reader the present state.
        rows += fmt::format(
            "<mrow title=\"{}\" sub=\"{}\" tog_on=\"vote {}\" tog_off=\"vote {}\">{}</mrow>", title,
            note, name, name, on ? "on" : "off");
        links += fmt::format("<a action=\"bypass vote {}\">{}</a>: {}<br>", name, title,
                             on ? "yes" : "no");
    }
    show(player, player.extra<Reader>().mobile
                     ? mobile("Show of Hands", "<mlist cols=1>" + rows + "</mlist>")
                     : classic(links));
}

void show_notices(Actor& player, const std::deque<Notice>& notices) {
    std::string rows, table;
    // The list keeps what players wrote unchanged, so each field must pass through safe here, in
    // both versions. As this happens after the text was cut to length, a shown notice may be
    // longer than its limit: one "%" grows to nine characters.
    for (const auto& [who, title, text] : notices) {
        rows += fmt::format("<mrow title=\"{}\" sub=\"{}:\">{}</mrow>", safe(title), safe(who),
                            safe(text));
        table += fmt::format("<font color=LEVEL>{}</font><br1>{}: {}<br><br>", safe(title),
                             safe(who), safe(text));
    }
    // Title and Content name the input fields of both forms below and must match their var
    // attributes. Counted from "Notice" as 0 they stand at places 3 and 4, which are the words
    // that the BoardWrite handler reads.
    constexpr auto FORM = "write Notice Set 0 Title Content Title";
    if (player.extra<Reader>().mobile)
        return show(
            player,
            mobile("Notices",
                   fmt::format("<mlist cols=1>{}</mlist><mform><medit var=Title length=40 "
                               "hint=\"What is it about?\"></medit><medit var=Content length=120 "
                               "hint=\"Say it in one breath\"></medit><mbtn title=\"Pin it up\" "
                               "primary=1 action=\"{}\"></mbtn></mform>",
                               rows, FORM)));
    show(player,
         classic(fmt::format(
             "{}<br><table><tr><td width=120>What is it about?</td><td><edit var=Title "
             "width=300 height=28></td></tr><tr><td>Say it in one breath</td><td><multiedit "
             "var=Content width=300 height=60></td></tr></table><button value=\"Pin it "
             "up\" action=\"bypass {}\" width=140 height=28>",
             table, FORM)));
}

}  // namespace

// News, ways and soup for whoever opens the board, and room for what players pin there.
void add_board(Scene& scene) {
    // Shared ownership lets the handlers keep the list after add_board has returned. The bypass
    // handler and the letter handler hold the same list, so a new notice is there for the next
    // player who looks.
    const auto notices = std::make_shared<std::deque<Notice>>(std::deque<Notice>{
        {"Osric", "This realm ends with the game",
         "Levels, things and letters are gone then, and the next evening begins anew."},
        {"Corwin", "Lost: one grey mare", "Answers to nothing. Bites in all directions."},
        {"Tamsin", "Found: one grey mare", "Please."},
        {"Halvard", "Sold: a bow of yew", "The deer kept winning. Now they have the bow, too."},
        {"Marla", "To whoever has my ladle", "Keep it. I know where you bathe."}});
    const auto show_home = [](Actor& player) {
        show(player, player.extra<Reader>().mobile ? HOME : classic(NEWS));
    };
    scene.on<OpenBoard>([show_home](World&, Actor& player, const OpenBoard& wish) {
        // Set afresh at each opening and before the page is chosen, so a player who changes to the
        // other kind of client gets the right pages at once.
        player.extra<Reader>().mobile = wish.form == OpenBoard::MOBILE;
        show_home(player);
    });
    scene.on<BypassRequest>([=](World& world, Actor& player, const BypassRequest& wish) {
        // Commands are compared whole, apart from "goto ", so at most one of these branches
        // applies, and an unknown command is passed over without an answer.
        const std::string& command = wish.command;
        if (command == "board home") show_home(player);
        if (command == "board news") show_both(player, "News", NEWS);
        if (command == "board boats") show_both(player, "Boats at the Pier", BOATS);
        if (command == "board ways")
            show(player,
                 player.extra<Reader>().mobile ? mobile("Ways Out", WAYS) : classic(CLASSIC_WAYS));
        if (command == "board soup") show_kitchen(player);
        if (command == "board votes") show_votes(player);
        if (command == "board notices") show_notices(player, *notices);
        // Answers with an empty ShowBoard in place of a page, whatever follows "goto "; the
        // journey itself is not made in this handler.
        if (command.starts_with("goto ")) player.say(ShowBoard{});
        for (const Bowl& bowl : BOWLS)
            if (command == std::string("eat ") + bowl.name) eat(world, player, bowl);
        for (std::size_t i = 0; i < QUESTIONS.size(); ++i) {
            if (command != std::string("vote ") + QUESTIONS[i][0]) continue;
            // Flips the vote: the second question starts as false, so the first "vote lamp" makes
            // it true and the next one false again. The page is sent anew to show it.
            player.extra<Reader>().votes[i] ^= true;
            show_votes(player);
        }
    });
    scene.on<BoardWrite>([notices](World&, Actor& player, const BoardWrite& letter) {
        constexpr std::size_t ROOM = 12, TITLE = 40, TEXT = 120;
        // Trimmed before the test below, so a title of mere spaces counts as empty.
        const std::string title = text::trim(letter.words[3]), text = text::trim(letter.words[4]);
        // A notice needs a title but may lack a text. The limits are applied here as well because
        // the classic form sets none on its fields.
        if (!title.empty())
            notices->push_front({player.info.name, text::cut(title, TITLE), text::cut(text, TEXT)});
        // A letter adds one notice at most, so dropping one is enough to stay within ROOM: the
        // thirteenth pushes out the oldest, at the back.
        if (notices->size() > ROOM) notices->pop_back();
        // Sent even if nothing was pinned, so the writer gets the current list in any case.
        show_notices(player, *notices);
    });
}

}  // namespace kv::realm
