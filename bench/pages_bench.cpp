/*
 * Times pages from their HTML to the screen, both ordinary ones and ones of full length built to
 * be costly. lay goes only as far as the layout, open_page shows a page in an HtmlView, and
 * open_board parses it, turns it into cards where that is possible and shows it on the
 * MobileBoard. The tables HOSTILE and BOARDS are registered by initialisers that run before main;
 * a new row there is a new benchmark.
 */
#include <benchmark/benchmark.h>

#include "engine/base/text.h"
#include "engine/render/font_set.h"
#include "pages/card_page.h"
#include "pages/html_parser.h"
#include "pages/html_view.h"
#include "pages/mobile_board.h"
#include "pages/page_layout.h"
#include "support/test_client.h"
#include "support/test_folder.h"

namespace kv {
namespace {

// An ordinary page of somebody who sells and tells: 3 KB.
std::string dialog() {
    std::string page =
        "<html><head><title>Гавань</title></head><body><font color=LEVEL>Смотритель маяка:</font>"
        "<br>Лодка уходит на рассвете, если ветер не переменится. До тех пор я присмотрю за вашими "
        "вещами и расскажу, что слышно на том берегу.<br><br><center><table width=270>";
    for (int i = 0; i < 20; ++i)
        page +=
            "<tr><td width=32><img src=icon.skill0001 width=32 height=32></td><td><a action="
            "\"bypass -h npc_1_buy " +
            std::to_string(i) + "\">Свеча из пчелиного воска</a><br1>Горит всю ночь</td><td>" +
            std::to_string(i * 75) + " серебра</td></tr>";
    return page + "</table></center></body></html>";
}

std::string filled(const std::function<std::string(int)>& part) {
    std::string page;
    // size() counts bytes, and a Cyrillic letter takes two in UTF-8, so a page of such letters
    // holds MAX_HTML of them. part must not return an empty text, or the loop would not end.
    for (int i = 0; page.size() < 2 * MAX_HTML; ++i) page += part(i);
    return page;
}

// Each is a page of full length that wants more than its share.
const std::pair<const char*, std::function<std::string(int)>> HOSTILE[]{
    {"words that nobody has seen", [](int i) { return std::to_string(i * 7919LL) + "ы "; }},
    {"words of one letter", [](int) { return "a "; }},
    {"one word", [](int) { return "ж"; }},
    {"signs of all scripts",
     [](int i) {
         std::string sign;
         // Runs from 0x100 to 0xD0FF and then starts again, which stays below the surrogates at
         // 0xD800, as those are not characters.
         text::append(sign, 0x100 + i % 0xD000);
         return sign;
     }},
    {"tags without an end", [](int) { return "<a"; }},
    {"quoted ends of tags", [](int) { return "<a \">\" "; }},
    {"unfinished comments", [](int) { return "<!--"; }},
    {"references", [](int i) { return "&$" + std::to_string(i) + ";"; }},
    {"buttons", [](int) { return "<button>"; }},
    {"links", [](int i) { return "<a href=" + std::to_string(i) + ">x</a>"; }},
    {"tables in tables", [](int) { return "<table><td>x"; }},
    {"tables of many columns", [](int) { return "<table><td colspan=256>x</table>"; }},
    {"cells", [](int) { return "<td>x y"; }},
    {"one letter a line", [](int i) { return i == 0 ? "<table><td fixwidth=12>" : "ж"; }},
    {"fonts", [](int i) { return i % 2 == 0 ? "<font color=fff>x" : "</font>y "; }},
};

void lay(benchmark::State& state, const std::string& text) {
    for (auto _ : state) {
        // Made within the loop, so each iteration pays again for glyphs that an earlier one has
        // met.
        FontSet fonts(source_folder() / "content/fonts");  // that has seen none of it
        const HtmlNode page = parse_html(text, {.system_string = [](int) { return "Да"; }});
        benchmark::DoNotOptimize(
            lay_out(page, {.width = 580}, fonts, [](std::string_view) { return Vec2(0); }));
    }
}

// The constant exists for its side effect: its initialiser registers the benchmarks before main
// runs them. HOSTILE stands above it in the same file and is therefore ready. Each page is built
// here, at the start of the program, and kept by its lambda.
const bool registered = [] {
    for (const auto& [name, part] : HOSTILE)
        benchmark::RegisterBenchmark(
            ("pages/131072 characters: " + std::string(name) + " (limit 50 ms)").c_str(),
            [text = filled(part)](benchmark::State& state) { lay(state, text); });
    return true;
}();

// With everything that the player can press, as soon as it is seen.
void open_page(benchmark::State& state, const std::string& page) {
    TestClient client;
    auto& view = client.open<HtmlView>();
    view.set_size({600, 600});
    // A frame before the loop keeps the first appearance of the empty view out of the timing.
    client.frame();
    for (auto _ : state) {
        view.show(page);
        client.frame();
    }
}
// The same on the board: pages of full length with as many parts of one kind as fit.
struct Board {
    // start opens a page once, part is then repeated until the page is full.
    const char *name, *start, *part;
};
constexpr Board BOARDS[]{
    {"tabs", "<mpage><mtabs>", "<mtab title=a></mtab>"},
    {"tiles", "<mpage><mtiles>", "<mtile title=a sub=b icon=menu:shop></mtile>"},
    {"rows", "<mpage><mlist>", "<mrow title=a action=b>c</mrow>"},
    {"rows with all there is", "<mpage><mlist key=a fav=1 search=1>",
     "<mrow title=a sub=b icon=menu:shop tog=1 btn=c btn2=d action2=e></mrow>"},
    {"headings", "<mpage><mlist cols=24>", "<msect>a</msect>"},
    {"lists", "<mpage>", "<mlist search=1></mlist>"},
    {"plans", "<mpage><mplans>", "<mplan title=a sub=b sub2=c></mplan>"},
    {"steppers", "<mpage><mform>", "<mstep title=a var=b></mstep>"},
    {"cards", "<mpage><mside>", "<mcard title=a><mkv k=b>c</mkv></mcard>"},
    {"notes", "<mpage>", "<mnote>a b</mnote>"},
    {"pages in the page", "<mpage>", "<mhtml><input></mhtml>"},
    {"plain pages in the page", "<mpage>", "<mhtml>a</mhtml>"},
    {"buttons of a plain page", "<mpage><mhtml>", "<button value=a action=b>"},
    {"lines of a plain page", "<mpage><mhtml>", "a<br>"},
    {"cells of a plain page", "<mpage><mhtml><table><tr>", "<td>a"},
    {"fields of a plain page", "<mpage><mhtml>", "<combobox list=a;b>"},
    {"options of a plain page", "<mpage><mhtml><combobox list=\"", "a;"},
    {"text of a plain page", "<mpage><mhtml>", "word "},
    {"text of a note", "<mpage><mnote>", "word "},
};

std::string full_page(const Board& kind) {
    // The parts are plain ASCII, a byte a character, so MAX_HTML bytes are enough here, where
    // filled takes twice as many. The page may run over by less than one part, and the tags opened
    // by start stay open.
    std::string page = kind.start;
    while (page.size() < MAX_HTML) page += kind.part;
    return page;
}

// Counts the node itself and everything below it: a node with two childless children gives 3.
double count(const Node& node) {
    double all = 1;
    for (const auto& child : node.children()) all += count(*child);
    return all;
}

void open_board(benchmark::State& state, const std::string& html) {
    TestClient client;
    auto& board = client.open<MobileBoard>();
    board.set_size({1100, 600});
    client.frame();
    for (auto _ : state) {
        // Parsed anew in each iteration, since show may take the page over. Parsing, the making of
        // cards, showing and the frame are thus timed together.
        HtmlNode page = parse_html(html);
        const auto cards = card_page(page);  // as people talk
        board.show(cards ? *cards : std::move(page));
        client.frame();
    }
    // Counted after the loop, so it adds nothing to the time; it tells how many controls the last
    // page left on the board.
    state.counters["controls"] = count(board);
}

// Capturing a reference is sound because BOARDS lasts as long as the program. Unlike the pages of
// HOSTILE, these are built when their benchmark runs, before its timed loop.
const bool boards_registered = [] {
    for (const Board& board : BOARDS)
        benchmark::RegisterBenchmark(
            ("pages/131072 characters on the board: " + std::string(board.name) + " (limit 50 ms)")
                .c_str(),
            [&board](benchmark::State& state) { open_board(state, full_page(board)); });
    return true;
}();

BENCHMARK_CAPTURE(
    open_board, talk,
    "<html><body>Sit down, traveller. The road can wait, the soup cannot.<br><br>You "
    "have the look of somebody who came by ship and hasn't stopped swaying.<br><br><a "
    "action=\"bypass soup\">What is there to eat?</a><br><a action=\"bypass people\">"
    "Who should I know?</a><br><a action=\"bypass work\">Is there work?</a></body>")
    ->Name("pages/somebody talks on cards (limit 2 ms)");
BENCHMARK_CAPTURE(open_page, dialog, dialog())->Name("pages/an ordinary dialog opens (limit 2 ms)");
// The part ignores its index, so the page repeats one and the same field.
BENCHMARK_CAPTURE(open_page, fields, filled([](int) { return "<input var=a>"; }))
    ->Name("pages/a page of nothing but fields opens (limit 50 ms)");

}  // namespace
}  // namespace kv
