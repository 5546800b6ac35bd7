// Pages of the server: whatever one holds, it has a tree that is not too deep, and a place on the
// screen for all that can be shown.

#include <cmath>
#include <cstdlib>

#include "engine/base/text.h"
#include "pages/html_parser.h"
#include "pages/html_tree.h"
#include "pages/page_layout.h"
#include "pages/page_request.h"

namespace {

using namespace kv;

// Measures by simple arithmetic, so no font files are needed: each character is half the size
// wide, and four of them at size 12 take 24. Any text is said to fit whole, whatever the room.
struct EvenFonts : Fonts {
    float width(std::string_view text, float size, Face) override {
        return static_cast<float>(text::length(text)) * size / 2;
    }
    float ascent(float size, Face) const override { return size; }
    float descent(float size, Face) const override { return size / 4; }
    float line_height(float size, Face) const override { return size * 5 / 4; }
    std::size_t fit(std::string_view text, float, float, Face) override { return text.size(); }
};

// Depth is 0 at the root. Every node also has its action and link read, whatever they hold.
void check(const HtmlNode& node, std::size_t depth) {
    if (depth > MAX_DEPTH) std::abort();
    request_of(node.attr("action"));
    safe_url(node.attr("href"));
    for (const HtmlNode& child : node.children) check(child, depth + 1);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    const std::string text = text::repaired(text_of({data + 1, size - 1}));
    // Names put in by number may be empty, up to 255 letters long, or contain signs that mean
    // something in markup.
    const HtmlNames names{.system_string = [](int id) { return std::string(id & 255, 'x'); },
                          .item = [](int id) { return id & 1 ? "&@5; %a%" : ""; }};
    HtmlNode page = parse_html(text, names);
    // Runs on the tree as parsed, before anything is removed from it.
    check(page, 0);
    remove_farm_controls(page);
    if (data[0] & 1) strip_decor(page);

    EvenFonts fonts;
    // The first byte sets the layout too: 6 gives a width of 48, a design of 780 and filling, with
    // the decoration kept.
    const LaidPage laid =
        lay_out(page,
                {.width = static_cast<float>(data[0]) * 8,
                 .design = data[0] & 2 ? 780.0f : 280.0f,
                 .fills = (data[0] & 4) != 0},
                fonts, [](std::string_view name) { return Vec2(name.size() % 50); });
    // Infinite and undefined numbers are refused, while down to -1 is tolerated.
    for (const PageItem& item : laid.items)
        for (const float length : {item.place.at.x, item.place.at.y, item.place.size.x,
                                   item.place.size.y, item.font_size})
            if (!std::isfinite(length) || length < -1) std::abort();
    return 0;
}
