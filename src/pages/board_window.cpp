/*
 * Takes the server's board messages, puts the parts of each page together and shows the result,
 * with a history to go back in. A message runs through take_board and take_part into page_;
 * show_parts then tells a known page from a longer piece of it or a new one, and turn_to adds new
 * ones to history_. show() parses the stored text on each showing, so going back or changing the
 * look needs nothing from the server. It hands the page to one of two views: board_ for phone
 * pages, view_ for classic ones.
 */
#include "pages/board_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/scroll_area.h"
#include "faces/item.h"
#include "kit/modal.h"
#include "kit/settings_ui.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/html_parser.h"
#include "pages/html_tree.h"
#include "pages/mobile_board.h"
#include "pages/mobile_controls.h"
#include "pages/mobile_flow.h"
#include "pages/page_messages.h"

namespace kv {
namespace {

constexpr auto TITLE = "Сервис";
constexpr std::size_t LONGEST_PAGE = 262144;  // bytes; more parts than that are not kept

// Without the number that the server gives each command of a page anew: "bypass -h 1f03" and the
// like. What is equal then is the same page.
std::string masked(std::string_view html) {
    // Copies the text piece by piece and puts '#' where a number stood: "bypass -h 1f03" and
    // "bypass -h 1a7" both become "bypass -h #". The result serves for comparing only; what is
    // stored and shown keeps its real numbers.
    constexpr std::string_view START = "\"bypass ", OPTION = "-h ", DIGITS = "0123456789abcdef";
    std::string page;
    while (true) {
        const std::size_t place = html.find(START);
        page += html.substr(0, place);
        if (place == html.npos) return page;
        html.remove_prefix(place + START.size());
        page += START;
        if (html.starts_with(OPTION)) {
            page += OPTION;
            html.remove_prefix(OPTION.size());
        }
        // Only a word that begins with 1 counts as such a number. Named commands like "bypass
        // _bbshome" stay whole, so pages that differ in them stay different.
        if (!html.starts_with('1')) continue;
        page += '#';
        // If the digits run to the end of the text, the search gives npos, and cutting off more
        // than there is would be undefined; hence the min.
        html.remove_prefix(std::min(html.find_first_not_of(DIGITS), html.size()));
    }
}

// The page within one for phones, as the board shows it.
HtmlNode on_mobile_page(HtmlNode page) {
    HtmlNode inner{.tag = "mhtml", .children = std::move(page.children)};
    HtmlNode outer{.tag = "mpage", .attrs = {{"title", TITLE}}, .children = {std::move(inner)}};
    return {.tag = std::string(HtmlNode::ROOT), .children = {std::move(outer)}};
}

// The menus of classic pages, along the left edge.
class Sections : public ModalFrame {
public:
    using Chosen = std::function<void(const BoardMenus::Entry&)>;

    Sections(const BoardMenus& menus, const Chosen& chosen) : ModalFrame(400) {
        static_cast<Control*>(box.parent())->dock({0, 0.5f}, {16, 0});
        box.make<TitleBar>("Разделы").close.pressed.connect(*this, [this] { close(); });
        const auto add = [&](Node& parent, const std::string& title, const auto& entry) {
            // The button keeps its own copy of the entry, because menus_ may be replaced by
            // another page while this list is open.
            expand(parent.make<PushButton>(as_is(title), [this, chosen, entry] {
                close();
                chosen(entry);
            })).set_ellipsis(true);
        };
        constexpr float ROW = 64, MOST = 7.5f * ROW;  // the rest scrolls
        auto& scroll = box.make<ScrollArea>();
        // Five sections make a list 320 high; eight would need 512 and get 480.
        scroll.set_min_size({0, std::min(MOST, ROW * static_cast<float>(menus.left.size()))});
        auto& sections = scroll.make<Column>();
        for (const auto& entry : menus.left) add(sections, entry.title, entry);
        auto& languages = box.make<Row>(6);
        for (std::size_t i = 0; i < menus.languages.size(); ++i)
            add(languages, language_title(menus.languages[i], i), menus.languages[i]);
        input.connect(*this, [this](const PointerEvent& event) {
            if (event.kind == PointerEvent::Kind::up) close();
        });
    }
};

}  // namespace

BoardWindow::BoardWindow()
    : PageWindow(TITLE, GameWindow::Size::screen, {.design = 780, .fills = true}),
      menu_(window.bar.head.make<PushButton>(
          "☰ Меню", [this] { show_sections(); }, Vec2(130, 44), 18)),
      tabs_(expand(window.bar.head.make<Row>(6))),
      home_(window.bar.head.make<PushButton>(
          "Главная",
          [this] {
              // Before the first board message all of commands_ is empty; whenever the first one
              // yields no value, the fixed command leads home.
              const std::string home = request_of(commands_[0]).value;
              send_command(view_, home.empty() ? "_bbshome" : home);
          },
          Vec2(130, 44), 18)) {
    menu_.move_to(1);
    tabs_.move_to(2);
    back_.set_style(Measure::font_size, 20);
    back_.pressed.connect(*this, &BoardWindow::go_back);
}

void BoardWindow::ready() {
    register_window("board");
    service<Net>().on(*this, &BoardWindow::take_board);
    service<SettingsUi>().value_changed.connect(*this, [this](const std::string& key) {
        // The last page of the history is parsed again from its text, as the setting changes how
        // show() treats it.
        if (key == "board_new" && is_open() && !history_.empty()) show(history_.back());
    });
}

// Opening only sends a request. The window itself opens in show(), once a page has come; history
// and tab are cleared here so that this page starts afresh.
void BoardWindow::toggle() {
    if (is_open()) return close();
    history_.clear();
    tab_.clear();
    const bool mobile = service<SettingsUi>().value("board_mobile").as_bool();
    service<Net>().send(OpenBoard{mobile ? OpenBoard::MOBILE : OpenBoard::CLASSIC});
}

void BoardWindow::close() {
    if (auto* sections = find_below<Sections>()) sections->close();
    // Without page_, parts that still arrive are not added to anything, and show_parts has nothing
    // to show.
    page_.reset();
    PageWindow::close();
}

// --- what the server sends ---

void BoardWindow::take_board(const ShowBoard& board) {
    if (!board.shown) return close();
    commands_ = board.commands;
    // The content is a kind, the END character and the text: kind "101" is followed by the start
    // of a page. Without END the message changes nothing but commands_.
    const std::size_t end = board.content.find(ShowBoard::END);
    if (end == board.content.npos) return;
    take_part(board.content.substr(0, end), board.content.substr(end + 1));
}

// Long pages come in parts, whose last one may never follow.
void BoardWindow::take_part(const std::string& kind, const std::string& content) {
    constexpr std::size_t LONG = 4000;  // characters
    constexpr double WAIT = 0.3;        // seconds
    constexpr auto FIRST = "101", MIDDLE = "102", LAST = "103", LETTER = "1002";
    // Must be asked before the timer is stopped: a letter that comes between two parts of a page
    // keeps the wait going. For parts of a page the value is worked out anew below.
    bool more = next_part_.running();
    next_part_.stop();
    if (kind == LETTER) {
        letter_ = text::split(content, {&ShowBoard::END, 1});
        for (std::string& field : letter_)
            if (field.ends_with(' ')) field.pop_back();
    } else {
        // Any kind but a middle or last part begins a page, and drops the gathered text and the
        // letter of the one before.
        if (kind != MIDDLE && kind != LAST) {
            page_.emplace();
            letter_.clear();
            begun_ = false;
            changed_ = true;
        }
        // The size is checked before adding, so the page can pass the limit by one part.
        if (page_ && page_->size() < LONGEST_PAGE) *page_ += content;
        changed_ |= !content.empty();
        // A first part of 4000 characters is taken for a piece of something longer and waits 0.3
        // seconds for the next; one of 3999 is shown without that wait. A last part ends the page
        // at any length.
        more = (kind == FIRST || kind == MIDDLE) && text::length(content) >= LONG;
        whole_ = !more;
    }
    if (more) next_part_ = after(WAIT, [this] { show_parts(); });
    if (!more) show_soon_();
}

void BoardWindow::show_parts() {
    // A call that show_soon_ had queued earlier may come while a further part is awaited; the
    // timer will call again.
    if (next_part_.running()) return;
    if (changed_ && page_ && !page_->empty()) {
        // With the window closed nothing counts as shown, so even the page seen last is handled as
        // a new one.
        const std::string shown = is_open() && !history_.empty() ? history_.back() : "";
        const std::string before = masked(shown), now = masked(*page_);
        if (before == now) {
            // The page on the screen once more: the player stays where he is in it.
            if (shown != page_) show(history_.back() = *page_, true);
        } else if (!whole_ && before.starts_with(now)) {
            // Its beginning once more: the rest stays until it has come, too.
        } else if (begun_ && !history_.empty()) {
            // Earlier parts of this page already are the last entry. Replacing it keeps a page
            // that came in three parts a single step for the way back.
            show(history_.back() = *page_);
        } else {
            turn_to(*page_);
        }
        changed_ = false;
        // Unless the auction has taken it.
        begun_ = !history_.empty() && masked(history_.back()).starts_with(now);
    }
    // Comes after the page, since a new page brings the form to be filled.
    fill_letter();
}

// What the player has written there before, to go on with it.
void BoardWindow::fill_letter() {
    constexpr std::size_t TITLE = 10, CONTENT = 12;  // places
    if (letter_.size() <= CONTENT) return;
    // The form may be in either view, or in a classic page embedded in the phone view. Only empty
    // fields are filled, so what the player has typed by now survives.
    std::vector<PageFields*> forms{&view_.fields, &board_.fields};
    if (auto* inner = board_.find_below<HtmlView>()) forms.push_back(&inner->fields);
    for (PageFields* fields : forms)
        for (const auto& [name, place] : {std::pair{"Title", TITLE}, {"Content", CONTENT}})
            if (fields->value(name).empty()) fields->set(name, letter_[place]);
}

// --- pages ---

void BoardWindow::turn_to(const std::string& html) {
    constexpr std::size_t MOST = 30;
    // The same page with new numbers takes the place of its old entry. Beyond 30 entries the
    // oldest goes.
    if (!history_.empty() && masked(history_.back()) == masked(html)) history_.pop_back();
    history_.push_back(html);
    if (history_.size() > MOST) history_.erase(history_.begin());
    show(html);
}

void BoardWindow::show(const std::string& html, bool again) {
    // Callers have already made this page the last entry of history_, which is why it is removed
    // there. html may refer to that very entry, so it must not be read after the removal.
    if (is_taken(html)) {
        history_.pop_back();
        if (!is_open()) PageWindow::close();  // more of the page may follow
        return;
    }
    const auto& settings = service<SettingsUi>();
    const bool classic = !settings.value("board_mobile").as_bool();
    const bool new_look = !classic || settings.value("board_new").as_bool();
    const bool for_board = html.find("<mpage") != html.npos;
    HtmlNode page = parse_html(html, service<GameData>());
    // What nobody sees is no menu, and leaves no gap above the page.
    remove_farm_controls(page);
    if (!for_board && new_look) {
        if (classic || has_unknown_fields(page)) strip_decor(page);
        BoardMenus menus = take_menus(page);
        // Menus are replaced only by a page that brings some; other pages keep those seen before.
        // The languages change together with the left menu.
        if (!menus.top.empty()) menus_.top = std::move(menus.top);
        if (!menus.left.empty()) {
            menus_.left = std::move(menus.left);
            menus_.languages = std::move(menus.languages);
        }
    }
    // Pages made for phones go to board_, and so do usual ones in the mobile setting unless they
    // have unknown fields; these need view_.
    const bool on_board = for_board || (!classic && !has_unknown_fields(page));
    // Place and typed text are taken before the old page goes. They are put back only when the
    // same page is shown again.
    const PlaceInPage place(window.body);
    const PageFields typed = on_board ? board_.fields : view_.fields;
    begin_page(html, on_board);
    if (on_board) {
        board_.show(for_board ? std::move(page) : on_mobile_page(std::move(page)), again);
    } else {
        view_.show(std::move(page));
    }
    if (again) {
        place.restore(window.body);
        (on_board ? board_.fields : view_.fields).copy(typed);
    }
    const std::string& title = on_board ? board_.title() : view_.title();
    // on_mobile_page gives its pages this same title, so they are treated like pages without one.
    window.bar.title.set_text(title.empty() || title == TITLE ? Phrase(TITLE) : as_is(title));
    show_header(classic && !for_board);
    if (!is_open()) open();  // else it would cover what it has opened
}

void BoardWindow::show_header(bool classic) {
    const bool has_tabs =
        classic && !menus_.top.empty() && service<SettingsUi>().value("board_new").as_bool();
    back_.set_visible(history_.size() > 1 || (board_.visible() && !board_.back().empty()));
    menu_.set_visible(has_tabs && !(menus_.left.empty() && menus_.languages.empty()));
    tabs_.set_visible(has_tabs);
    window.bar.title.set_visible(!has_tabs);
    home_.set_visible(classic && !has_tabs);
    back_.set_text(home_.visible() ? "◀ Назад" : "◀");
    show_money(classic ? std::vector<std::int32_t>{} : std::vector{MONEY, 5575, 4037});

    // The tabs are built anew for each page, and the old ones go even when none follow.
    tabs_.free_children();
    if (!has_tabs) return;
    // Until a command of some tab has been sent, the first tab counts as the one that is on.
    if (tab_.empty()) tab_ = menus_.top[0].title;
    for (const BoardMenus::Entry& entry : menus_.top) {
        auto& tab = expand(tabs_.make<PushButton>(
            as_is(entry.title), [this, entry] { view_.run(entry.action, entry.msg); }, Vec2(0, 44),
            18));
        tab.set_ellipsis(true);
        tab.set_on(entry.title == tab_);
    }
}

// --- what the player does ---

void BoardWindow::show_sections() {
    make<Sections>(menus_,
                   [this](const BoardMenus::Entry& entry) { view_.run(entry.action, entry.msg); });
}

void BoardWindow::go_back() {
    // A page that names its own way back goes first; the history is used only without one.
    if (board_.visible() && !board_.back().empty()) return view_.run(board_.back());
    if (history_.size() < 2) return;
    page_.reset();  // what is left of it would lead back there
    history_.pop_back();
    show(history_.back());
}

bool BoardWindow::send_command(HtmlView& from, const std::string& command) {
    constexpr std::string_view WRITE = "write ";
    if (text::lower(command.substr(0, WRITE.size())) == WRITE) {
        // A command from view_ while board_ is on the screen takes its values from the fields of
        // board_, where the player typed them.
        write(&from == &view_ && board_.visible() ? board_.fields : from.fields, command);
        return true;
    }
    if (!PageWindow::send_command(from, command)) return false;
    // Remembered here and drawn by show_header with the next page. A command that belongs to no
    // tab leaves the old one on.
    for (const BoardMenus::Entry& entry : menus_.top)
        if (request_of(entry.action).value == command) tab_ = entry.title;
    return true;
}

// The last three words are names of fields.
void BoardWindow::write(const PageFields& fields, const std::string& command) {
    constexpr std::size_t FIRST_FIELD = 3;
    const auto words = text::split(command, " ", text::Empty::drop);
    BoardWrite message;
    // "Write a b c Title Content Title" sends a, b and c as they are, then the values of the named
    // fields. The subtraction can't wrap: send_command lets only commands through that begin with
    // "write ", so there is at least one word.
    for (std::size_t i = 0; i < std::min(words.size() - 1, message.words.size()); ++i)
        message.words[i] = i < FIRST_FIELD ? words[i + 1] : fields.value(words[i + 1]);
    service<Net>().send(message);
}

}  // namespace kv
