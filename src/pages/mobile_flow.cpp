/*
 * Lays out a usual page as one column of large controls. ready() splits the tree into rows once,
 * and go_on() turns them into widgets by their kind, a batch per frame, with next_ as the place to
 * go on from. icons_ and tiles_ point to the grid that is still open, so that consecutive rows of
 * the same kind share it. Inputs are registered in `fields`, and a press is emitted with its
 * action and message filled in from them.
 */
#include "pages/mobile_flow.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/ui/option_list.h"
#include "engine/ui/picture.h"
#include "engine/ui/text_area.h"
#include "engine/ui/text_field.h"
#include "kit/num_pad.h"
#include "kit/page_pictures.h"
#include "kit/widgets.h"
#include "pages/html_tree.h"
#include "pages/mobile_controls.h"
#include "pages/mobile_parts.h"

namespace kv {
namespace {

constexpr float GAP = 10;
constexpr float FIRST_COLUMN = 1.5f;  // of a table, as wide as so many others
constexpr Colour ON = {0.35f, 1, 0.4f};

std::string without_colon(std::string text) {
    text = text::trim(text);
    if (text.ends_with(':')) text.pop_back();
    return text;
}

// Whether one says what the other begins with.
bool repeats(const std::string& heading, const std::string& title) {
    constexpr std::size_t SHORT = 3;
    const std::string a = text::lower(without_colon(heading)),
                      b = text::lower(without_colon(title));
    const std::string& shorter = a.size() < b.size() ? a : b;
    // "Clan shop" repeats "Clan:", but "VIP shop" doesn't repeat "VIP", since three characters are
    // too few for a match by beginning. Equal texts match at any length.
    return a == b ||
           (text::length(shorter) > SHORT && (a.starts_with(shorter) && b.starts_with(shorter)));
}

// The green that pages give to what is switched on.
bool is_on_colour(const std::optional<Colour>& colour) {
    // No colour at all counts as not switched on.
    return colour && colour->g > 0.7f && colour->r < 0.45f && colour->b < 0.45f;
}

// "icon-Pack.name.x" stands for "icon.name".
std::string picture_name(const std::string& source) {
    const std::string name = text::trim(source);
    const auto parts = text::split(name, ".");
    // Without a dot there is no second part to take, and the name is used as it is, only trimmed.
    const bool old = text::lower(name).starts_with("icon-") && parts.size() > 1;
    return old ? "icon." + text::lower(parts[1]) : name;
}

struct Shown {
    std::string text;
    std::optional<Colour> colour;
};

std::vector<Shown> values_of(const FlowRow& row) {
    std::vector<Shown> values;
    for (const FlowCell& cell : row.cells) {
        // Cells without text give no value, so positions in the result can differ from those of
        // the cells.
        if (cell.texts.empty()) continue;
        Shown& value = values.emplace_back();
        for (const auto& [text, colour] : cell.texts) {
            value.text += (value.text.empty() ? "" : " ") + text;
            // The first text of a cell that has a colour decides for the whole value.
            if (!value.colour) value.colour = colour;
        }
    }
    return values;
}

// A number of up to three characters, as the place in a ranking: "12" is one, "1000" isn't.
bool is_place(const std::string& text) { return text::length(text) <= 3 && strict_int(text); }

}  // namespace

// add_field() has no control for an "input"; add_embedded() shows a page that has one in an
// HtmlView instead.
bool has_unknown_fields(const HtmlNode& page) { return find_element(page, "input"); }

MobileFlow::MobileFlow(HtmlNode page, std::string title)
    : Column(GAP), page_(std::move(page)), title_(std::move(title)) {
    set_translates(false);
}

void MobileFlow::ready() {
    // The rows keep pointers to input nodes within page_, so page_ must stay unchanged as long as
    // they are used.
    rows_ = flow_rows(page_);
    go_on();
}

// What fits on no screen comes over the next frames.
void MobileFlow::go_on() {
    constexpr std::size_t AT_ONCE = 2000, OF_ROW = 3;  // controls
    constexpr std::size_t MOST_ROWS = 3000;
    for (std::size_t controls = 0; next_ < rows_.size(); ++next_) {
        using Kind = FlowRow::Kind;
        const FlowRow& row = rows_[next_];
        const FlowCell whole = row.whole();
        // A rough cost of the row. With two texts and one button it is 6, so 333 such rows come in
        // one frame and the next one would bring the sum to 2004.
        controls += OF_ROW + whole.texts.size() + whole.presses.size() + whole.fields.size();
        if (controls > AT_ONCE) {
            // next_ hasn't moved past this row, so the next call begins with it and a fresh count.
            next_frame([this] {
                if (in_tree()) go_on();  // else another page has come
            });
            return;
        }
        // After 3000 rows a mark shows that the page goes on, and nothing more is scheduled.
        if (next_ == MOST_ROWS) {
            make<Label>("…", 19, TEXT);
            return;
        }
        const Kind kind = row.kind();
        // Another kind of row closes the open grid. Later items would otherwise join a grid that
        // stands above what came in between, and the order of the page would be lost.
        if (kind != Kind::icon_items) icons_ = nullptr;
        if (kind != Kind::presses || whole.presses.size() > 1) tiles_ = nullptr;
        if (kind == Kind::icon_items) add_icon_items(whole);
        if (kind == Kind::presses) add_presses(whole);
        // A heading or paragraph reads its first text without a check, so kind() may give these
        // two only to rows that have one.
        if (kind == Kind::heading) add_heading(whole.texts[0].text);
        if (kind == Kind::column_heads) add_column_heads(whole);
        if (kind == Kind::paragraph) make<Paragraph>(whole.texts[0].text, 19, TEXT);
        if (kind == Kind::data) add_card(row);
    }
}

void MobileFlow::connect(Button& button, const FlowCell::Press& press) {
    // Copies both strings, since `press` belongs to a cell that go_on() holds only for one row.
    button.pressed.connect(*this, [this, action = press.action, msg = press.msg] {
        pressed.emit(fields.fill(action).text, fields.fill(msg).text);
    });
}

void MobileFlow::add_icon(Node& parent, const std::string& source, float size) {
    auto& picture =
        parent.make<Picture>(service<PagePictures>().find(picture_name(source)), Vec2(size));
    picture.set_sizing({Fill::start, Fill::centre});
}

// --- what can be pressed ---

void MobileFlow::add_icon_items(const FlowCell& row) {
    constexpr int MOST = 3;
    if (!icons_) icons_ = &make<Grid>(1, Vec2(GAP));
    for (std::size_t i = 0; i < row.presses.size(); ++i) {
        const FlowCell::Press& press = row.presses[i];
        const bool on = is_on_colour(press.colour);
        auto& button = icons_->make<CardButton>(72);
        // Set after each addition: one item takes the whole width, two share it, and from three on
        // there are three columns.
        icons_->set_columns(std::min<int>(MOST, std::ssize(icons_->children())));
        if (on) {
            const auto box = card_box({0.07f, 0.19f, 0.08f, 0.97f}, ON, 2);
            // Only the resting looks turn green; a press still shows the usual one of a
            // CardButton.
            for (const Box state : {Box::normal, Box::hover}) button.set_style(state, box);
        }
        connect(button, press);
        auto& line = button.make<Row>(12);
        // Icons and presses are paired by position, so the row needs at least as many icons as
        // presses.
        add_icon(line, row.icons[i], 44);
        // White counts as no colour of its own and gives way to TEXT.
        const bool coloured = press.colour && *press.colour != WHITE;
        expand(add_line(line, press.label, 21, on ? ON : coloured ? *press.colour : TEXT));
        if (on) line.make<Label>("✓", 24, ON);
    }
}

// One alone is a tile, and joins the one before.
void MobileFlow::add_presses(const FlowCell& row) {
    if (row.presses.size() > 1) {
        // Several in one row stay together in a wrapping line of their own, apart from the tiles
        // before and after.
        auto& wrap = make<Wrap>(Vec2(GAP));
        for (const FlowCell::Press& press : row.presses) add_button(wrap, press, true);
        return;
    }
    constexpr int MOST = 2;
    if (!tiles_) tiles_ = &make<Grid>(1, Vec2(GAP));
    auto& tile = tiles_->make<CardButton>(92);
    // A lone tile spans the width; from the second on there are two columns.
    tiles_->set_columns(std::min<int>(MOST, std::ssize(tiles_->children())));
    connect(tile, row.presses[0]);
    tile.make<Paragraph>(row.presses[0].label, 21, GOLD).set_align(Align::centre);
}

void MobileFlow::add_button(Node& parent, const FlowCell::Press& press, bool primary) {
    // Estimated by the number of characters: 10 give 150, while 5 give 90 and are raised to 110.
    const float needed = 30 + 12 * static_cast<float>(text::length(press.label));
    auto& button = parent.make<PushButton>(press.label, nullptr,
                                           Vec2(std::clamp(needed, 110.0f, 600.0f), 56), 19);
    if (!primary) button.set_style(Tone::text, TEXT);
    connect(button, press);
}

// --- what can be read ---

void MobileFlow::add_heading(const std::string& text) {
    // The flag is cleared by the first heading whatever it says, so a later one stays even if it
    // repeats the title.
    const bool first = std::exchange(first_heading_, false);
    if (first && repeats(text, title_)) return;
    make<Padding>(Sides{0, 6, 0, 0}).make<Paragraph>(without_colon(text), 22, GOLD);
}

void MobileFlow::add_column_heads(const FlowCell& row) {
    // The side padding of 12 and the gap of 14 are those of the cards in add_card(), so that heads
    // stand above their values.
    auto& line = make<Padding>(Sides{12, 4, 12, 0}).make<Row>(14);
    // With three heads or more, a first one of at most two characters is taken for the number
    // column. It gets the 36 that add_values() gives a place, and the wide share moves to the
    // second head.
    const bool numbered = row.texts.size() >= 3 && text::length(row.texts[0].text) <= 2;
    const std::size_t wide = numbered ? 1 : 0;
    for (std::size_t i = 0; i < row.texts.size(); ++i) {
        auto& label = add_line(line, text::upper(without_colon(row.texts[i].text)), 15, DIM);
        if (i < wide) label.set_min_size({36, 0});
        if (i == wide) expand(label, FIRST_COLUMN);
        if (i <= wide) continue;
        expand(label).set_align(Align::end);
    }
}

void MobileFlow::add_card(const FlowRow& row) {
    constexpr std::size_t BESIDE = 2, FIELDS_BESIDE = 3;  // that many fit beside the values
    const auto box = row.marked ? card_box({0.24f, 0.18f, 0.08f, 0.98f}, GOLD, 3)
                                : card_box({0.1f, 0.085f, 0.06f, 0.96f}, GOLD.with_alpha(0.32f));
    const FlowCell whole = row.whole();
    auto& column = make<Panel>(box).make<Column>();
    auto& line = column.make<Row>(14);
    // This word is the program's own and not the page's, so it goes through I18n.
    if (row.marked) line.make<Label>("▶ " + service<I18n>().t("Выпало"), 19, GOLD);
    if (!whole.icons.empty()) add_icon(line, whole.icons[0], 40);
    add_values(line, row);
    // Up to three inputs stay in the line with the values; more go into a wrapping row below. The
    // same holds for buttons, with two as the limit. The casts give both branches one type.
    Node& fields =
        whole.fields.size() <= FIELDS_BESIDE ? static_cast<Node&>(line) : column.make<Wrap>();
    for (const HtmlNode* field : whole.fields) add_field(fields, *field);
    Node& buttons = whole.presses.size() <= BESIDE ? static_cast<Node&>(line) : column.make<Wrap>();
    for (const FlowCell::Press& press : whole.presses) add_button(buttons, press, false);
}

void MobileFlow::add_values(Node& parent, const FlowRow& row) {
    auto values = values_of(row);
    // "1", "Anna", "80", "500" puts 1 into a narrow column of its own and leaves three values. Two
    // values are never split this way, as the number may then be the content itself.
    if (values.size() >= 3 && is_place(values[0].text)) {
        parent.make<Label>(values[0].text, 21, GOLD).set_min_size({36, 0});
        values.erase(values.begin());
    }
    constexpr std::size_t LONG = 40;  // and wide enough to push others out
    // Taken after the place is removed. With more than two values the first gets 1.5 shares and
    // the others one each, as in the heads; with two, the second takes only the width it needs.
    const float columns = values.size() > 2 ? FIRST_COLUMN : 1;
    for (std::size_t i = 0; i < values.size(); ++i) {
        const auto& [text, colour] = values[i];
        if (i == 0) {
            expand(parent.make<Paragraph>(text, 21, colour.value_or(TEXT)), columns);
            continue;
        }
        const bool last = i + 1 == values.size();
        // A value without a colour is gold when it is the last and dim in between.
        auto& label = parent.make<Label>(text, 19, colour.value_or(last ? GOLD : DIM));
        label.set_align(Align::end);
        if (text::length(text) > LONG) expand(label).set_wrap(true);
        if (values.size() <= 2) continue;
        expand(label).set_ellipsis(true);
    }
}

// --- what can be filled in ---

void MobileFlow::add_field(Node& parent, const HtmlNode& node) {
    // What all kinds of input have in common, including their registration under "var", without
    // which a press couldn't fill them in.
    const auto dress = [&](Control& field, float height) {
        field.set_min_size({160, height});
        field.set_style(Measure::font_size, 19);
        fields.add(node.attr("var"), field);
    };
    if (node.tag == "combobox") {
        return dress(parent.make<OptionList>(options_of(node)), 54);
    }
    if (node.tag == "multiedit") return dress(expand(parent.make<TextArea>()), 140);
    auto& field = parent.make<TextField>();
    dress(field, 54);
    const auto length = strict_int(text::trim(node.attr("length")));
    // A length that is missing, unreadable or not above 0 sets no limit.
    if (length && *length > 0) field.set_limit(saturated<std::size_t>(*length));
    // The rest is for numbers only: the field asks for a numeric keyboard and gets the number pad.
    if (text::lower(node.attr("type")) != "number") return;
    field.keyboard = TextInput::number;
    NumPad::attach(field);
}

}  // namespace kv
