// Tables of a page: first the widths of their columns, then their cells.

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "pages/page_flow.h"

namespace kv {
namespace {

// Limits what a colspan can ask for, since measured() makes a column for each one that a row
// reaches.
constexpr int MOST_COLUMNS = 256;

// declared is 0 as long as no cell gives a width. preferred is the width of the content without
// forced breaks, least that of its widest unbreakable piece, both with padding. width is the
// result, which widen() and narrow() still change.
struct Column {
    float declared = 0, preferred = 0, least = 0;
    float width = 0;

    bool flexible() const { return declared == 0; }
};

// There is one gap more than there are columns: widths of 50 and 70 with a gap of 2 make 126.
float total(const std::vector<Column>& columns, float gap) {
    float sum = gap;
    for (const Column& column : columns) sum += column.width + gap;
    return sum;
}

// What is left over goes to the flexible columns, by their widths; without one, to all.
void widen(std::vector<Column>& columns, float by) {
    const bool any = std::ranges::any_of(columns, &Column::flexible);
    // The sum is complete before any width changes, so the shares follow the old widths. Columns
    // of 30 and 90 that share 60 grow to 45 and 135. If all that take part have a width of 0, they
    // get equal shares.
    float sum = 0, count = 0;
    for (const Column& column : columns)
        if (column.flexible() || !any) sum += column.width, ++count;
    for (Column& column : columns)
        if (column.flexible() || !any)
            column.width += by * (sum > 0 ? column.width / sum : 1 / count);
}

// What is missing is taken from the flexible columns, as far as their contents allow.
void narrow(std::vector<Column>& columns, float by) {
    // Each flexible column gives up the same fraction of its room. Widths of 100 and 50 with least
    // widths of 40 and 30 have a room of 80; if 40 is missing, the share is 0.5 and they shrink to
    // 70 and 40. The share ends at 1, so a table may stay wider than was wanted.
    float room = 0;
    for (const Column& column : columns)
        if (column.flexible()) room += column.width - column.least;
    const float share = room > 0 ? std::min(by / room, 1.0f) : 0;
    for (Column& column : columns)
        if (column.flexible()) column.width -= share * (column.width - column.least);
}

Align align_of(const HtmlNode& cell, const HtmlNode& row) {
    // A cell's own attribute wins over that of the row even if its word is unknown here, which
    // then means the start.
    const auto& own = cell.attr("align");
    const std::string align = text::lower(text::trim(own.empty() ? row.attr("align") : own));
    return align == "center" || align == "middle" ? Align::centre
           : align == "right"                     ? Align::end
                                                  : Align::start;
}

// The share of the free height that lies above the content.
float share_above(const HtmlNode& cell, const HtmlNode& row) {
    const auto& own = cell.attr("valign");
    const std::string align = text::lower(text::trim(own.empty() ? row.attr("valign") : own));
    return align == "middle" || align == "center" ? 0.5f : align == "bottom" ? 1.0f : 0.0f;
}

// Of a table or cell. Other attributes count only without the first one.
std::optional<float> declared_width(const HtmlNode& node, float room) {
    const char* name = node.attr("fixwidth").empty() ? "width" : "fixwidth";
    // A fixed length goes before a share of the room. With neither the result is empty, and a
    // column stays flexible.
    const auto length = length_of(node, name);
    return length ? length : share_of(node, name, room);
}

// --- what lies behind a table, row or cell, as high as its content will be ---

void add_fill(const HtmlNode& node, const Rect& place, std::deque<PageItem>& items) {
    if (const auto colour = page_colour(node.attr("bgcolor")))
        items.push_back({.kind = PageItem::Kind::fill, .place = place, .colour = *colour});
}

// The order of the items is the order of painting: the picture covers the colour, and the frame
// lies over both.
void add_back(const HtmlNode& node, bool framed, const Rect& place, std::deque<PageItem>& items) {
    add_fill(node, place, items);
    if (const std::string& picture = node.attr("background"); !picture.empty())
        items.push_back({.kind = PageItem::Kind::backdrop, .place = place, .text = picture});
    if (framed) items.push_back({.kind = PageItem::Kind::frame, .place = place});
}

}  // namespace

struct PageFlow::Cell {
    const HtmlNode& node;
    const HtmlNode& attrs;  // its own, or none
    int first, end;         // columns
};

struct PageFlow::Row {
    const HtmlNode& node;
    std::vector<Cell> cells;
    // Needs at least one cell; find_rows() gives one even to an empty row.
    int end() const { return cells.back().end; }
};

struct PageFlow::Table {
    const HtmlNode& node;
    float padding, gap;
    bool framed;
    std::vector<Row> rows;
    std::vector<float> starts;  // of the columns, and of one more behind the last

    float width() const { return starts.back(); }
    // The distance between two starts includes the gap behind the last column of the cell, which
    // is taken off. With starts of 2, 54 and 126 and a gap of 2, a cell over both columns is 122
    // wide.
    float width(const Cell& cell) const { return starts[cell.end] - starts[cell.first] - gap; }
};

// --- columns ---

// Rows may lie deeper, but not within others.
void PageFlow::find_rows(const HtmlNode& node, std::vector<Row>& rows) {
    // Static because cells keep a reference to it after this call.
    static const HtmlNode NO_ATTRS;
    for (const HtmlNode& child : node.children) {
        if (child.tag != "tr") {
            if (child.tag != "table") find_rows(child, rows);
            continue;
        }
        Row& row = rows.emplace_back(Row{child, {}});
        const auto is_cell = [](const HtmlNode& n) { return n.tag == "td" || n.tag == "th"; };
        auto left = std::ranges::count_if(child.children, is_cell);
        int column = 0;
        for (const HtmlNode& cell : child.children) {
            if (!is_cell(cell)) continue;
            if (column == MOST_COLUMNS) break;
            // Leaves a column for each cell that still follows: the first of 3 cells can span 254
            // at most. In a row with more cells than columns each gets 1, until the limit ends the
            // loop.
            const auto most = std::max<std::int64_t>(MOST_COLUMNS - column - --left, 1);
            const auto span = std::clamp<std::int64_t>(typed_amount(cell.attr("colspan")), 1, most);
            row.cells.push_back({cell, cell, column, column + static_cast<int>(span)});
            column = row.end();
        }
        // Content that stands in a row without any cell is kept as a single cell. It gets empty
        // attributes, so those of the row are not applied a second time as its own.
        if (row.cells.empty()) row.cells.push_back({child, NO_ATTRS, 0, 1});
    }
}

float PageFlow::needed(const HtmlNode& cell, float Need::*need, const PageStyle& style) {
    // A negative value means not measured yet. The reference is held while flow() runs, which may
    // measure cells of inner tables, so entries of needs_ must not move when others are added.
    float& known = needs_[&cell].*need;
    if (known >= 0) return known;
    // At a width of 1 each word, picture and field has a line of its own.
    PageBlock block(need == &Need::least ? 1 : PageBlock::NO_END, Align::start);
    flow(block, cell, style);
    block.end_line();
    return known = block.size().x;
}

PageFlow::Table PageFlow::measured(const HtmlNode& node, float room, const PageStyle& style) {
    Table table{.node = node,
                .padding = length_of(node, "cellpadding").value_or(1),
                .gap = length_of(node, "cellspacing").value_or(2),
                .framed = length_of(node, "border").has_value()};
    find_rows(node, table.rows);
    const auto declared = declared_width(node, room);
    // Shares that cells ask for refer to the declared width of the table, or to the room if it has
    // none.
    const float base = declared.value_or(room);

    std::vector<Column> columns;
    for (const Row& row : table.rows) {
        columns.resize(std::max<std::size_t>(columns.size(), row.end()));
        for (const Cell& cell : row.cells) {
            // A cell over several columns creates them by the resize above but has no say in their
            // widths.
            if (cell.end - cell.first > 1) continue;
            Column& column = columns[cell.first];
            const auto raise = [&](float& width, float need) { width = std::max(width, need); };
            const auto content = [&](float Need::*need) {
                return needed(cell.node, need, style) + 2 * table.padding;
            };
            // With a fixwidth the content sets no lower bound. A declared width of 40 with a word
            // that needs 60 gives 60 from width, but 40 from fixwidth, unless another cell of the
            // column raises it.
            if (cell.attrs.attr("fixwidth").empty()) raise(column.least, content(&Need::least));
            if (const auto width = declared_width(cell.attrs, base))
                raise(column.declared, *width);
            else
                raise(column.preferred, content(&Need::preferred));
        }
    }
    for (Column& c : columns) c.width = std::max(c.flexible() ? c.preferred : c.declared, c.least);

    // In a room of 300, a table that wants 220 stays at 220 and one that wants 400 is narrowed to
    // 300. A declared width counts even beyond the room. In a block without an end the table gets
    // what it wants.
    const float wanted = total(columns, table.gap);
    const float target =
        declared.value_or(room < PageBlock::NO_END ? std::min(room, wanted) : wanted);
    if (target > wanted + 0.5f) widen(columns, target - wanted);
    if (target < wanted - 0.5f) narrow(columns, wanted - target);

    // Columns of 50 and 70 with a gap of 2 start at 2 and 54, and the last entry, 126, is also the
    // width of the table. Without columns the only entry is 0.
    table.starts.push_back(columns.empty() ? 0 : table.gap);
    for (const Column& column : columns)
        table.starts.push_back(table.starts.back() + column.width + table.gap);
    return table;
}

// --- cells ---

void PageFlow::table(PageBlock& block, const HtmlNode& node, const PageStyle& style) {
    block.end_line();
    const Table table = measured(node, block.width, style);
    Vec2 size{table.width(), 0};
    // A block without items only measures, as in needed(): the width is enough there, and the
    // height stays 0.
    if (block.items()) {
        const bool own = !node.attr("align").empty();
        const Align align = own ? align_of(node, node) : block.align;
        size = place(table, style, block.next_place(align, size.x), *block.items());
    }
    block.add_block(size);
}

Vec2 PageFlow::place(const Table& table, const PageStyle& style, Vec2 at,
                     std::deque<PageItem>& items) {
    if (table.rows.empty()) return {0, 0};
    const std::size_t back = items.size();
    // What lies behind must come before the rows in the list, but its height is known only after
    // them. It goes in with a height of 0 and is set below.
    add_back(table.node, table.framed, {at, {table.width(), 0}}, items);
    const std::size_t content = items.size();

    float y = table.gap;
    for (const Row& row : table.rows)
        y += place(row, table, style, at + Vec2(0, y), items) + table.gap;
    // A declared height can only raise the table; what it adds stays free below the last row.
    const float height = std::max(y, length_of(table.node, "height").value_or(0));
    for (std::size_t i = back; i < content; ++i) items[i].place.size.y = height;
    return {table.width(), height};
}

float PageFlow::place(const Row& row, const Table& table, const PageStyle& style, Vec2 at,
                      std::deque<PageItem>& items) {
    // Positions in items: back to content is what lies behind the cell, content to end is what
    // stands in it. free_above is a share from 0 to 1, not a length, and height is what the
    // content needs with its padding.
    struct Placed {
        std::size_t back, content, end;  // its items
        float free_above, height;
    };
    std::vector<Placed> placed;
    const std::size_t first = items.size();
    add_fill(row.node, {at + Vec2(table.gap, 0), {table.width() - 2 * table.gap, 0}}, items);

    float height = length_of(row.node, "height").value_or(0);
    for (const Cell& cell : row.cells) {
        const std::size_t back = items.size();
        const float width = table.width(cell);
        const Vec2 corner = at + Vec2(table.starts[cell.first], 0);
        add_back(cell.attrs, table.framed, {corner, {width, 0}}, items);
        const std::size_t content = items.size();

        // The max keeps a width of at least 1 when the padding uses up the whole cell.
        PageBlock block(std::max(1.0f, width - 2 * table.padding), align_of(cell.attrs, row.node),
                        corner + Vec2(table.padding), &items);
        flow(block, cell.node, style);
        block.end_line();
        const float needed = block.size().y + 2 * table.padding;
        placed.push_back({back, content, items.size(), share_above(cell.attrs, row.node), needed});
        const auto least = length_of(cell.attrs, "fixheight");
        // Declared heights are lower bounds too: the highest demand of any cell, or of the row
        // itself, decides for the whole row.
        height = std::max(
            {height, needed, least ? *least : length_of(cell.attrs, "height").value_or(0)});
    }
    // Up to the first cell there is nothing but the fill of the row.
    for (std::size_t i = first; i < placed.front().back; ++i) items[i].place.size.y = height;
    for (const auto& [back, content, end, share, needed] : placed) {
        for (std::size_t i = back; i < content; ++i) items[i].place.size.y = height;
        // Content can be moved only now that the row's height is final. In a row of 60, content
        // that needs 20 moves down by 20 for the middle and by 40 for the bottom.
        const float down = share * (height - needed);
        for (std::size_t i = content; down > 0 && i < end; ++i) items[i].place.at.y += down;
    }
    return height;
}

}  // namespace kv
