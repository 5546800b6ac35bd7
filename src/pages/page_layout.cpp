/*
 * Finds the scale at which a page fits its room and lays it out there. A first pass without items
 * tells how wide the page gets at its design width; from that the scale and the width are
 * corrected, and a second pass places the items. Both passes read the scale from the result, so it
 * has to be set before each.
 */
#include "pages/page_layout.h"

#include <algorithm>

#include "engine/base/text.h"
#include "pages/page_flow.h"

namespace kv {
namespace {

constexpr float LEAST_SCALE = 0.3f;
constexpr float FILLS_UP_TO = 2.4f;  // the scale of a narrow page

std::size_t text_size(const HtmlNode& node) {
    std::size_t size = node.text.size() + node.attr("value").size();
    for (const HtmlNode& child : node.children) size += text_size(child);
    return size;
}

}  // namespace

LaidPage lay_out(const HtmlNode& page, const PageForm& form, Fonts& fonts,
                 const PictureSizes& pictures) {
    TextWidths widths(fonts, text_size(page));
    LaidPage laid;
    const auto flow = [&](float width, std::deque<PageItem>* items) {
        PageBlock block(width, Align::start, {0, 0}, items);
        PageFlow(laid.scale, widths, pictures).flow(block, page, {});
        block.end_line();
        // What isn't all at the left takes the whole room, once it is placed there.
        return Vec2(items && block.spans ? width : block.size().x, block.size().y);
    };

    float width = form.design;
    laid.scale = std::max(LEAST_SCALE, form.width / width);
    const float needed = flow(width, nullptr).x;
    if (needed > width + 1) {
        width = needed;
        laid.scale = std::max(LEAST_SCALE, form.width / width);
    } else if (form.fills && needed > 1 && needed < width - 1) {
        // With a room of 420, a design of 280 and a need of 140, the scale would go from 1.5 to 3
        // but stops at 2.4; the page is then laid out 175 wide. Gains of up to 2 percent are
        // passed over.
        const float larger = std::min(form.width / needed, std::max(laid.scale, FILLS_UP_TO));
        if (larger > laid.scale * 1.02f) {
            laid.scale = larger;
            width = std::max(form.width / larger, needed);
        }
    }
    const Vec2 size = flow(width, &laid.items);
    laid.size = Vec2(std::max(size.x, 1.0f), size.y) * laid.scale;
    return laid;
}

std::optional<Colour> page_colour(std::string_view name) {
    const std::string colour = text::trim(name);
    return text::lower(colour) == "level" ? std::optional(GOLD) : Colour::parse(colour);
}

std::string link_action(const HtmlNode& link) {
    const std::string* action = link.attrs.find("action");
    // An "action" that is there but empty still hides the "href".
    return text::trim(action ? *action : link.attr("href"));
}

}  // namespace kv
