/*
 * Turns a list element of a phone page into a column, with a search field and recent choices on
 * top where there are any, and a grid of headings and rows below. ready() builds the top, then the
 * grid; fill() empties the grid and starts it again, and go_on() adds cards in batches over
 * several frames. Chosen and favourite titles are kept in the settings and the sought text in the
 * board, so they outlast the control.
 */
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/ui/picture.h"
#include "engine/ui/text_field.h"
#include "kit/settings_ui.h"
#include "kit/widgets.h"
#include "pages/mobile_board.h"
#include "pages/mobile_controls.h"
#include "pages/mobile_parts.h"

namespace kv {
namespace {

constexpr int COLUMNS = 2;  // unless the page says otherwise
constexpr float GAP = 10;   // between rows

constexpr std::string_view ON_WORDS[]{"вкл", "on", "вкл.", "увімк", "enabled"};  // untranslated

// A row that does one thing or the other.
bool is_switch(const HtmlNode& row) {
    return !row.attr("tog_on").empty() && !row.attr("tog_off").empty();
}

// Titles of rows that the player has chosen, kept under the name that the page gives its list.
class SavedTitles {
public:
    SavedTitles(SettingsUi& settings, const std::string& name) : settings_(settings), name_(name) {}

    std::vector<std::string> all() const {
        std::vector<std::string> titles;
        const Value& saved = settings_.kept(name_);
        if (!saved.is_list()) return titles;
        for (const Value& title : saved.list())
            if (title.is_text()) titles.push_back(title.as_text());
        return titles;
    }
    void save(const std::vector<std::string>& titles) {
        settings_.keep(name_, Value::List(titles.begin(), titles.end()));
    }

private:
    SettingsUi& settings_;
    const std::string name_;
};

class MobileList : public Column {
public:
    // The list is held by reference, so its page must outlive this control.
    MobileList(MobileBoard& board, const HtmlNode& list);
    void ready() override;

private:
    SavedTitles recent() { return {service<SettingsUi>(), "mb_recent_" + key_}; }
    SavedTitles favourites() { return {service<SettingsUi>(), "mb_fav_" + key_}; }
    void note(const std::string& title);    // he has just chosen it
    void toggle(const std::string& title);  // his favourite, or not any more
    const HtmlNode* row_called(const std::string& title) const;

    void add_search(Node& top);
    void add_recent(Node& top);
    void search(const std::string& text);
    void fill();
    void go_on();

    void add_head(const std::string& title);
    Control& add_row(const HtmlNode& row);
    void add_words(Node& parent, const HtmlNode& row, bool dim, const std::string& reason);
    void add_button(Node& row, const std::string& text, bool gold, const std::string& action,
                    const std::string& msg);
    std::string reason_of(const HtmlNode& row);  // why the player can't have it yet

    MobileBoard& board_;
    const HtmlNode& list_;  // of the page that the board shows
    // Empty if missing or longer than 64 bytes, which turns off recent choices and favourites
    // alike. It must stay declared before has_favourites_, whose initialiser reads it.
    const std::string key_;
    const bool has_favourites_;

    CardGrid* scroll_ = nullptr;
    struct Row {
        Control* control;
        std::string words;  // in lower case
    };
    std::vector<Row> rows_;
    std::size_t next_ = 0;  // child of the list to be shown
    std::string sought_;
    std::vector<Control*> rest_;  // what a search hides
};

MobileList::MobileList(MobileBoard& board, const HtmlNode& list)
    : Column(10),
      board_(board),
      list_(list),
      key_(list.attr("key").size() <= 64 ? list.attr("key") : ""),
      has_favourites_(!key_.empty() && is_on(list, "fav")) {}

// The search field comes before fill(), because it sets sought_, which go_on() applies to the
// cards it adds.
void MobileList::ready() {
    auto& top = make<kv::Row>(10);
    if (is_on(list_, "search")) add_search(top);
    if (!key_.empty()) add_recent(top);
    top.set_visible(!top.children().empty());

    scroll_ = &expand(make<CardGrid>(columns_of(list_, COLUMNS), GAP), 1, 1);
    fill();
    scroll_->regrouped.connect(*this, &MobileList::fill);
}

// rows_ and rest_ point at the cards being freed, so they are emptied too. Favourites repeat rows
// from further down and go into rest_, not rows_, so that a search doesn't show the same row
// twice. Their heading comes only if a saved title is still on the page.
void MobileList::fill() {
    scroll_->cards.free_children();
    rows_.clear();
    rest_.clear();
    next_ = 0;
    if (has_favourites_) {
        std::vector<const HtmlNode*> rows;
        for (const std::string& title : favourites().all())
            if (const HtmlNode* row = row_called(title)) rows.push_back(row);
        if (!rows.empty()) add_head(service<I18n>().t("Избранное"));
        for (const HtmlNode* row : rows) rest_.push_back(&add_row(*row));
    }
    go_on();
}

// What fits on no screen comes over the next frames.
void MobileList::go_on() {
    constexpr std::size_t AT_ONCE = 300, MOST = 2000;
    // Both limits count cards, with headings and blanks among them. A list of 700 rows without
    // headings or favourites comes as 300, 300 and 100 over three frames; once there are 2000
    // cards, no more are added.
    const std::size_t until = scroll_->cards.children().size() + AT_ONCE;
    for (; next_ < list_.children.size() && scroll_->cards.children().size() < MOST; ++next_) {
        if (scroll_->cards.children().size() >= until) {
            next_frame([this] {
                if (ancestor<MobileBoard>()) go_on();  // else another page has come
            });
            break;
        }
        const HtmlNode& child = list_.children[next_];
        if (child.tag == "msect") add_head(inner_text(child).text);
        if (child.tag != "mrow") continue;
        const std::string words =
            child.attr("title") + " " + child.attr("sub") + " " + inner_text(child).text;
        rows_.push_back({&add_row(child), text::lower(words)});
    }
    // Cards that arrive during a search must be filtered too. The copy keeps search() from
    // assigning sought_ to itself.
    if (!sought_.empty()) search(std::string(sought_));
}

// Titles stand for rows: of several alike the first is meant, and null tells that the page has
// none.
const HtmlNode* MobileList::row_called(const std::string& title) const {
    for (const HtmlNode& child : list_.children)
        if (child.tag == "mrow" && child.attr("title") == title) return &child;
    return nullptr;
}

// --- what the player has chosen ---

void MobileList::note(const std::string& title) {
    // Moves the title to the front without doubling it: with A, B, C kept, choosing C leaves C, A,
    // B. Six are kept though add_recent() shows three, so that others can step in for titles
    // missing from the page.
    constexpr std::size_t MOST = 6;
    if (key_.empty() || title.empty()) return;
    auto titles = recent().all();
    std::erase(titles, title);
    titles.insert(titles.begin(), title);
    titles.resize(std::min(titles.size(), MOST));
    recent().save(titles);
}

// A title that erase() does not find is no favourite yet and goes to the end; the 25th pushes out
// the oldest. Saving precedes rebuild(), since rows read the favourites back from the settings.
void MobileList::toggle(const std::string& title) {
    constexpr std::size_t MOST = 24;
    auto titles = favourites().all();
    if (std::erase(titles, title) == 0) titles.push_back(title);
    if (titles.size() > MOST) titles.erase(titles.begin());
    favourites().save(titles);
    board_.rebuild();
}

// --- above the rows ---

void MobileList::add_search(Node& top) {
    auto& field = expand(top.make<TextField>(service<I18n>().t("Поиск")));
    field.set_min_size({0, 56});
    field.set_clear_button(true);
    // Takes over what was sought before at this index(). There are no rows to filter yet, so only
    // sought_ is set.
    field.set_text(board_.sought[index()]);
    sought_ = text::lower(text::trim(field.text()));
    field.changed.connect(*this, [this, &field] {
        board_.sought[index()] = field.text();
        search(text::lower(text::trim(field.text())));
    });
}

// Expects trimmed text in lower case and looks for it as a whole: "red sword" does not find
// "sword, red". Empty text is found in every row, so it brings all cards back.
void MobileList::search(const std::string& text) {
    sought_ = text;
    for (Control* control : rest_) control->set_visible(text.empty());
    for (const Row& row : rows_) row.control->set_visible(row.words.find(text) != text.npos);
}

void MobileList::add_recent(Node& top) {
    constexpr int MOST = 3;
    int count = 0;
    for (const std::string& title : recent().all()) {
        const HtmlNode* row = row_called(title);
        // Titles that the page lacks are passed over without counting, and the label comes only
        // with the first button.
        if (!row || count == MOST) continue;
        if (count++ == 0) top.make<Label>(text::upper(service<I18n>().t("Недавнее")), 15, DIM);
        const float width = std::min(260.0f, 36 + 11 * static_cast<float>(text::length(title)));
        auto& button = top.make<PushButton>(title, nullptr, Vec2(width, 56), 18);
        button.set_ellipsis(true);
        board_.press(button, row->attr("action"), row->attr("msg"));
    }
}

// --- rows ---

void MobileList::add_head(const std::string& title) {
    // Blanks finish the grid line before the heading and the rest of its own. With two columns and
    // three cards come a blank, the heading and a blank, so the next row starts at the left as the
    // seventh card. All go into rest_, or a search would leave gaps. This local fill hides the
    // method of that name.
    const auto fill = [this] { rest_.push_back(&scroll_->cards.make<Control>()); };
    while (std::ssize(scroll_->cards.children()) % scroll_->columns() != 0) fill();
    auto& around = scroll_->cards.make<Padding>(Sides{0, 6, 0, 0});
    add_line(around, text::upper(title), 16, DIM);
    rest_.push_back(&around);
    for (int i = 1; i < scroll_->columns(); ++i) fill();
}

Control& MobileList::add_row(const HtmlNode& row) {
    using State = CardButton::State;
    const bool off = is_on(row, "off");
    const std::string reason = reason_of(row), &title = row.attr("title"), &msg = row.attr("msg");
    const bool switches = is_switch(row);
    // The whole text must be one of the words: "ON" counts as on, "on 5" does not. A switch that
    // is on sends tog_off, the other tog_on.
    const bool switched_on =
        switches && std::ranges::count(ON_WORDS, text::lower(inner_text(row).text)) > 0;
    const std::string& action = row.attr(!switches ? "action" : switched_on ? "tog_off" : "tog_on");
    const bool two_buttons = !row.attr("btn2").empty();
    const bool dim = off || !reason.empty();

    auto& button = scroll_->cards.make<CardButton>(78, dim                  ? State::dim
                                                       : is_on(row, "star") ? State::marked
                                                                            : State::usual);
    // Being off disables the card, while a reason only dims it. With two buttons the card itself
    // does nothing, as each button has its own action. Switches are not noted among the recent
    // choices. The handlers copy title, which is only a reference into the page.
    if (off) {
        button.set_disabled(true);
    } else if (!two_buttons) {
        if (!switches) button.pressed.connect(*this, [this, title] { note(title); });
        board_.press(button, action, msg);
    }

    auto& line = button.make<kv::Row>(12);
    if (!row.attr("icon").empty()) board_.add_icon(line, row.attr("icon"), 44);
    add_words(line, row, dim, reason);
    if (switches || !row.attr("tog").empty())
        line.make<SwitchMark>(switches ? switched_on : is_on(row, "tog"));
    // A single button gets no action, so that the press is left to the card, which has it already.
    if (!off && !row.attr("btn").empty())
        add_button(line, row.attr("btn"), !is_on(row, "ghost"), two_buttons ? action : "", msg);
    if (!off && two_buttons) add_button(line, row.attr("btn2"), false, row.attr("action2"), "");
    if (has_favourites_) {
        const auto titles = favourites().all();
        auto& star = line.make<StarButton>(std::ranges::count(titles, title) > 0);
        star.pressed.connect(*this, [this, title] { toggle(title); });
    }
    return button;
}

// A reason takes the place of all the smaller text. A switch's inner text is its state, which the
// mark shows, so it is left out. Elsewhere it follows the sub text after two spaces, and its
// colour holds for the whole line.
void MobileList::add_words(Node& parent, const HtmlNode& row, bool dim, const std::string& reason) {
    constexpr Colour MISSING = Colour::hex(0xeba070);
    constexpr float LEAST_WIDTH = 100;
    auto& lines = expand(parent.make<Column>(0, Align::centre));
    lines.set_min_size({LEAST_WIDTH, 0});
    auto& title = add_line(lines, row.attr("title"), 22, dim ? DIM : TEXT);
    if (is_on(row, "wrap")) title.set_wrap(true);
    if (!reason.empty()) {
        add_line(lines, reason, 17, MISSING);
        return;
    }
    const InnerText more = inner_text(row);
    std::string sub = row.attr("sub");
    if (!is_switch(row) && !more.text.empty()) sub += (sub.empty() ? "" : "  ") + more.text;
    if (!sub.empty()) add_line(lines, sub, 17, more.colour.value_or(DIM));
}

void MobileList::add_button(Node& row, const std::string& text, bool gold,
                            const std::string& action, const std::string& msg) {
    const float width = std::max(92.0f, 18 + 12 * static_cast<float>(text::length(text)));
    auto& button = row.make<PushButton>(text, nullptr, Vec2(width, 54), 19);
    if (!gold) button.set_style(Tone::text, TEXT);
    if (action.empty())
        button.catches = Catch::ignore;  // the row's
    else
        board_.press(button, action, msg);
}

// The page's own words win, then the level, then the cost; an unknown level or no way to count
// items gives no reason. The cost is an item and an amount: with "57:1000" and 400 owned, 600 are
// missing.
std::string MobileList::reason_of(const HtmlNode& row) {
    if (!row.attr("why").empty()) return row.attr("why");
    const auto& means = board_.means;
    const std::int64_t level = number_of(row, "minlvl", 0);
    if (means.level && *means.level < level) return service<I18n>().t("Нужен %d уровень", level);
    const auto cost = text::split(row.attr("cost"), ":");
    if (cost.size() < 2 || !means.owned) return "";
    const auto item = saturated<std::int32_t>(typed_amount(cost[0]));
    const std::int64_t missing = typed_amount(cost[1]) - means.owned(item);
    if (missing <= 0) return "";
    return service<I18n>().t("Не хватает: %s %s", group_digits(missing),
                             service<GameData>().item(item).name);
}

}  // namespace

void add_list(MobileBoard& board, Node& parent, const HtmlNode& list) {
    expand(parent.make<MobileList>(board, list), 1, 1);
}

}  // namespace kv
