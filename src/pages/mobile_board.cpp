/*
 * Builds the widgets of a phone page from its parsed tree and gathers presses on them into one
 * signal. show() prunes the tree and keeps it in root_, then build() lays out tabs, centre and
 * side column from it. rebuild() makes the widgets again from the kept tree and carries over what
 * was typed and scrolled. Parts with code elsewhere are found by tag in a table and work on the
 * board through press(), icon() and fields. ready() has to come before any icon whose name starts
 * with "menu:", since it creates icons_.
 */
#include "pages/mobile_board.h"

#include <array>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/engine.h"
#include "engine/ui/picture.h"
#include "kit/menu_icons.h"
#include "kit/module.h"
#include "kit/page_pictures.h"
#include "kit/widgets.h"
#include "pages/html_tree.h"
#include "pages/mobile_controls.h"
#include "pages/mobile_parts.h"

namespace kv {
namespace {

constexpr float GAP = 12;
constexpr float MOST_HEIGHT = 1;  // of the screen's: a window shows so much a little smaller

struct Part {
    std::string_view tag;
    void (*add)(MobileBoard&, Node&, const HtmlNode&);
};
constexpr Part PARTS[]{{"mlist", add_list}, {"mplans", add_plans},   {"mform", add_form},
                       {"mnote", add_note}, {"mresult", add_result}, {"mhtml", add_embedded}};

// No player needs more of them, but a page may have thousands. Words and line ends don't count.
struct Limit {
    std::string_view tag;
    std::size_t parts;
};
constexpr Limit LIMITS[]{{"mpage", 60}, {"mtabs", 100}, {"mtiles", 300}, {"mplans", 24},
                         {"mform", 50}, {"mside", 100}, {"mcard", 100},  {"mresult", 50}};

void keep_limits(HtmlNode& node) {
    const auto* limit = std::ranges::find(LIMITS, node.tag, &Limit::tag);
    std::size_t parts = 0;
    if (limit != std::end(LIMITS))
        std::erase_if(node.children, [&](const HtmlNode& child) {
            // The counter belongs to one node, so a limit holds for its direct children: of 30
            // plans in an "mplans" the first 24 stay. Children without a leading "m" are neither
            // counted nor removed.
            return child.tag.starts_with('m') && ++parts > limit->parts;
        });
    // After the removal, so that no time goes into subtrees that are dropped anyway.
    for (HtmlNode& child : node.children) keep_limits(child);
}

}  // namespace

MobileBoard::MobileBoard() : Row(GAP) { set_translates(false); }

void MobileBoard::ready() {
    icons_.emplace(service<Engine>());
    service<I18n>().changed.connect(*this, &MobileBoard::rebuild);
}

bool MobileBoard::is_for(std::string_view html) {
    // Searched for in the raw text, before any parsing. A page with only "mnote" or "mhtml" inside
    // its "mpage" doesn't count.
    constexpr std::array<std::string_view, 7> PARTS{"<mlist",  "<mtiles", "<mside",  "<mtabs",
                                                    "<mplans", "<mform",  "<mresult"};
    const auto holds = [html](std::string_view tag) { return html.find(tag) != html.npos; };
    return holds("<mpage") && std::ranges::any_of(PARTS, holds);
}

const HtmlNode& MobileBoard::page() const {
    // Stands in when there is no page yet or it has no "mpage", so callers can read attributes and
    // children without a check. Otherwise the reference points into root_ and lasts until show()
    // replaces it.
    static const HtmlNode NONE;
    const HtmlNode* page = root_ ? find_element(*root_, "mpage") : nullptr;
    return page ? *page : NONE;
}

std::vector<std::int32_t> MobileBoard::money() const {
    constexpr std::size_t MOST = 10;
    std::vector<std::int32_t> items;
    // Entries that aren't numbers are skipped and don't use up the limit: "57, x, 4037" gives two
    // items.
    for (const std::string& item : text::split(page().attr("money"), ","))
        if (const auto id = strict_int(text::trim(item)); id && items.size() < MOST)
            items.push_back(saturated<std::int32_t>(*id));
    return items;
}

// --- the page ---

void MobileBoard::show(HtmlNode root, bool again) {
    if (!again) sought.clear();
    // Both prunings come before the tree is stored, so that rebuild() starts from the pruned one
    // too.
    remove_farm_controls(root);
    keep_limits(root);
    root_ = std::move(root);
    build();
}

void MobileBoard::rebuild() {
    // Put off because build() frees the children, and the one whose press led here may be among
    // them.
    defer([this] {
        // The place and the fields have to be taken before build(), which frees the widgets and
        // clears the fields. restore() only queues its work, so fields.copy() still comes before
        // it.
        const PlaceInPage place(*this);
        const PageFields typed = fields;
        build();
        place.restore(*this);
        fields.copy(typed);
    });
}

void MobileBoard::build() {
    free_children();
    // The fields were registered for widgets that have just been freed.
    fields.clear();
    const HtmlNode* side = nullptr;
    for (const HtmlNode& child : page().children) {
        if (child.tag == "mtabs") add_tabs(child);
        // Remembered rather than added, since its place depends on "side": between tabs and
        // centre, or last. With several of them the last one counts.
        if (child.tag == "mside") side = &child;
    }
    constexpr std::int64_t USUAL = 380, LEAST = 200, MOST = 800;
    const std::int64_t asked = number_of(page(), "sidew", USUAL);
    // Too small a width gives the usual one, not the least, while too large a one is capped: 100
    // becomes 380, 300 stays, 1000 becomes 800.
    const auto width = static_cast<float>(asked < LEAST ? USUAL : std::min(asked, MOST));
    const bool left = page().attr("side") == "left";
    if (side && left) add_side(*this, *this, *side, width);
    auto& centre = expand(make<FittingArea>(MOST_HEIGHT), 1, 1).make<Column>(GAP);
    for (const HtmlNode& child : page().children) {
        if (child.tag == "mtiles") add_tiles(centre, child);
        // Tags that aren't in the table, such as "mtabs" and "mside", fall through here, as they
        // have their own places outside the centre.
        const auto* part = std::ranges::find(PARTS, child.tag, &Part::tag);
        if (part != std::end(PARTS)) part->add(*this, centre, child);
    }
    if (side && !left) add_side(*this, *this, *side, width);
}

void MobileBoard::press(Button& button, const std::string& action, const std::string& msg) {
    button.set_disabled(action.empty());
    // The strings are copied into the handler, but filled in only at the press, so they carry what
    // the fields hold at that moment.
    button.pressed.connect(*this, [this, action, msg] {
        pressed.emit(fields.fill(action).text, fields.fill(msg).text);
    });
}

// --- pictures ---

TexturePtr MobileBoard::icon(std::string_view name) {
    constexpr std::string_view MENU = "menu:";
    if (!name.starts_with(MENU)) return service<PagePictures>().find(name);
    name.remove_prefix(MENU.size());
    // The page's own icon goes first and the menu's is the fallback: "menu:shop" looks for "shop"
    // in both.
    const TexturePtr service_icon = icons_->find(name);
    return service_icon ? service_icon : service<MenuIcons>().tex(name);
}

Picture& MobileBoard::add_icon(Node& parent, std::string_view name, float size) {
    auto& picture = parent.make<Picture>(icon(name), Vec2(size));
    picture.set_sizing({Fill::start, Fill::centre});
    return picture;
}

// --- tabs and tiles ---

void MobileBoard::add_tabs(const HtmlNode& tabs) {
    auto& scroll = make<FittingArea>(MOST_HEIGHT);
    scroll.set_min_size({250, 0});
    auto& column = scroll.make<Column>();
    for (const HtmlNode& tab : tabs.children) {
        if (tab.tag != "mtab") continue;
        auto& button = column.make<PushButton>(tab.attr("title"), nullptr, Vec2(0, 64), 21);
        button.set_text_align(Align::start);
        button.set_ellipsis(true);
        if (is_on(tab, "on")) {
            button.set_on(true);
            // The open tab gets no handler and lets presses through; it is scrolled into view
            // instead, as it may stand far down the column.
            button.catches = Catch::ignore;
            scroll.show_child(button);
        } else {
            press(button, tab.attr("action"));
        }
    }
}

void MobileBoard::add_tiles(Node& parent, const HtmlNode& tiles) {
    constexpr int USUAL = 4, LEAST = 2;
    auto& grid = expand(parent.make<CardGrid>(columns_of(tiles, USUAL), GAP, LEAST), 1, 1).cards;
    for (const HtmlNode& tile : tiles.children)
        if (tile.tag == "mtile") add_tile(grid, tile);
}

void MobileBoard::add_tile(Node& parent, const HtmlNode& tile) {
    struct Form {
        float height, icon, title;
    };
    constexpr Form SMALL{96, 48, 22}, USUAL{130, 52, 24}, BIG{170, 64, 28};
    const bool big = is_on(tile, "big");
    // "small" wins over "big", and a tile with neither is small when it has no "sub". So a "sub"
    // alone gives the usual form, and "big" works with or without it.
    const bool small = is_on(tile, "small") || (!big && tile.attr("sub").empty());
    const Form& form = small ? SMALL : big ? BIG : USUAL;

    constexpr float LEAST_WIDTH = 180;  // for a word beside its picture
    auto& button = expand(parent.make<CardButton>(form.height), 1, 1);
    button.set_min_size({LEAST_WIDTH, form.height});
    press(button, tile.attr("action"), tile.attr("msg"));
    if (small) {
        auto& row = button.make<Row>(GAP);
        if (!tile.attr("icon").empty()) add_icon(row, tile.attr("icon"), form.icon);
        expand(row.make<Paragraph>(tile.attr("title"), form.title, GOLD)).set_align(Align::start);
    } else {
        auto& column = button.make<Column>(4);
        add_icon(column, tile.attr("icon"), form.icon).set_sizing({Fill::start, Fill::start});
        // An empty control takes the spare height and pushes the title and "sub" to the bottom.
        expand(column.make<Control>(), 0, 1);
        add_line(column, tile.attr("title"), form.title, GOLD);
        if (!tile.attr("sub").empty()) add_line(column, tile.attr("sub"), 17, DIM);
    }
    if (tile.attr("badge").empty()) return;
    // Added to the button itself, not to its row or column, so it lies in the top right corner
    // without moving the rest.
    auto& badge = button.make<Label>(tile.attr("badge"), 15, Colour::hex(0x9fd88a));
    badge.set_sizing({Fill::whole, Fill::start});
    badge.set_align(Align::end);
    badge.set_ellipsis(true);
}

}  // namespace kv
