#include <benchmark/benchmark.h>

#include "engine/base/text.h"
#include "engine/render/font_set.h"
#include "pages/html_parser.h"
#include "pages/html_view.h"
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
        FontSet fonts(source_folder() / "content/fonts");  // that has seen none of it
        const HtmlNode page = parse_html(text, {.system_string = [](int) { return "Да"; }});
        benchmark::DoNotOptimize(
            lay_out(page, {.width = 580}, fonts, [](std::string_view) { return Vec2(0); }));
    }
}

const bool registered = [] {
    for (const auto& [name, part] : HOSTILE)
        benchmark::RegisterBenchmark(
            ("pages/131072 characters: " + std::string(name) + " (limit 50 ms)").c_str(),
            [text = filled(part)](benchmark::State& state) { lay(state, text); })
            ->Unit(benchmark::kMillisecond);
    return true;
}();

// With everything that the player can press, as soon as it is seen.
void open_page(benchmark::State& state, const std::string& page) {
    TestClient client;
    auto& view = client.open<HtmlView>();
    view.set_size({600, 600});
    client.frame();
    for (auto _ : state) {
        view.show(page);
        client.frame();
    }
}
BENCHMARK_CAPTURE(open_page, dialog, dialog())
    ->Name("pages/an ordinary dialog opens (limit 2 ms)")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(open_page, fields, filled([](int) { return "<input var=a>"; }))
    ->Name("pages/a page of nothing but fields opens (limit 50 ms)")
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kv
