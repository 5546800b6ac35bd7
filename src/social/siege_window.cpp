/*
 * Shows castles, their owners and the clans signed up for a siege, on four tabs. What the server
 * sends is stored by castle in known_, and the tabs are filled from there, so old answers stay
 * visible. The player's requests note the awaited side before they are sent, and only an awaited
 * list switches the tab. The castle tab also asks for defenders in the background to learn the
 * owners, and those answers must not pull the player to another tab.
 */
#include "social/siege_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "core/residences.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "faces/map.h"
#include "kit/palette.h"
#include "kit/server_message.h"
#include "net/net.h"
#include "social/siege_banner.h"

namespace kv {
namespace {

constexpr Colour FIGHT = Colour::hex(0xffb070);

struct DefenderType {
    const char* text;
    Colour colour;
};
// A number outside the four known types gets a question mark, so that an unexpected value still
// gives a readable row.
DefenderType defender_type(std::int32_t type) {
    switch (type) {
        case SiegeClan::OWNER:
            return {"Владелец", GOLD};
        case SiegeClan::WAITING:
            return {"Ожидает", Colour::hex(0xc0c0c0)};
        case SiegeClan::ACCEPTED:
            return {"Принят", GOOD};
        case SiegeClan::REFUSED:
            return {"Отказ", BAD};
        default:
            return {"?", DIM};
    }
}

// "сб 14.06 20:00", by the player's clock.
std::string date_text(const Node& from, std::int32_t time) {
    // Indexed by the weekday, which counts from Sunday as 0.
    constexpr const char* DAYS[]{"вс", "пн", "вт", "ср", "чт", "пт", "сб"};
    const CalendarTime at = Clock::local(time);
    const auto& i18n = from.service<I18n>();
    return i18n.t("%s %02d.%02d %02d:%02d", i18n.t(DAYS[at.weekday]), at.day, at.month, at.hour,
                  at.minute);
}

// Returns a reference, hence the static dash. Given a temporary, the result is good only until the
// end of that statement.
const std::string& or_dash(const std::string& text) {
    static const std::string DASH = "-";
    return text.empty() ? DASH : text;
}

}  // namespace

SiegeWindow::SiegeWindow()
    : WindowModule("Осады", GameWindow::Size::screen), banner_(make<SiegeBanner>()) {
    // In the order of the Tab values, since show_tab() takes the index as the tab.
    const std::vector<std::string> titles{"Замки", "Сведения", "Нападающие", "Защитники"};
    tabs_ = &window.body.make<Tabs>(titles, [this](int tab) { show_tab(tab); });
    head_ = &window.body.make<Row>();
    list_ = &window.body.make<List>();
    remark_ = &window.body.make<Paragraph>("", 18, TEXT);
    foot_ = &window.body.make<Row>();
    banner_.chosen.connect(*this, [this](std::int32_t castle) { show_castle(castle, ABOUT); });
    banner_.changed.connect(*this, [this] { fill_(); });
    // The banner is hidden while the window is open and comes back when it closes. An old remark
    // goes either way.
    window.visibility_changed.connect(*this, [this] {
        banner_.cover(is_open());
        remark_->set_visible(false);
    });
}

void SiegeWindow::ready() {
    register_window("siege");
    auto& net = service<Net>();
    net.on(*this, &SiegeWindow::take_info);
    net.on(*this, &SiegeWindow::take_attackers);
    net.on(*this, &SiegeWindow::take_defenders);
    net.on(*this, &SiegeWindow::take_overview);
    net.on(*this, &SiegeWindow::take_message);
    service<I18n>().changed.connect(*this, [this] { fill_(); });
}

void SiegeWindow::open() {
    WindowModule::open();
    // Without a chosen castle the other tabs have nothing to show, so the list of castles comes
    // first.
    tabs_->show(castle_ ? tab_ : CASTLES_TAB);
}

void SiegeWindow::show_castle(std::int32_t castle, Tab tab) {
    castle_ = castle;
    tab_ = tab;
    // What was asked for is on its way to the screen, so later messages are no longer taken as the
    // reason for a refusal.
    explains_.stop();
    open();
}

// --- what the server tells ---

void SiegeWindow::take_info(const SiegeInfo& info) {
    known_[info.castle].info = info;
    // How far the server's clock is ahead of the player's, in seconds; fill_about() needs it for
    // the time left. With 1000 there and 940 here it is 60.
    server_ahead_ = info.now - tree().clock().unix_time();
    log::print("[siege] {}: owner {}, siege at {}", info.castle, info.owner, info.start);
    // Opens the window on its own: unlike the lists of clans, this answer needs no entry in
    // awaited_.
    show_castle(info.castle, ABOUT);
}

void SiegeWindow::take_attackers(const SiegeAttackers& list) {
    // Each entry is copied as a plain SiegeClan. Attackers come without a type, so theirs stays 0.
    known_[list.castle].attackers = {list.open != 0, {list.clans.begin(), list.clans.end()}};
    show_clans(list.castle, ATTACKERS);
}

// The same message answers both the player's request and the background look-up. Before
// looked_up_until_ms it counts as background: it is stored, and at most the castle tab is
// refilled.
void SiegeWindow::take_defenders(const SiegeDefenders& list) {
    constexpr std::int64_t AGAIN_MS = 2000;  // the same answer may come once more
    Known& known = known_[list.castle];
    known.defenders = {list.open != 0, {list.clans.begin(), list.clans.end()}};
    const auto owner = std::ranges::find(list.clans, SiegeClan::OWNER, &SiegeClan::type);
    // An empty name means the list came and had no owner in it, which differs from not knowing
    // yet.
    known.owner = owner == list.clans.end() ? "" : owner->name;
    const std::int64_t now = tree().clock().awake_ms();
    if (now >= known.looked_up_until_ms) return show_clans(list.castle, DEFENDERS);
    // The deadline can only shrink. Asked at 10000, it is 43000; an answer at 11000 makes it
    // 13000, and a repeat at 12000 leaves it there, so repeats cannot put it off for ever.
    known.looked_up_until_ms = std::min(known.looked_up_until_ms, now + AGAIN_MS);
    if (tab_ == CASTLES_TAB) fill_();
}

void SiegeWindow::show_clans(std::int32_t castle, Tab side) {
    // A list that nobody asked for is kept in known_ but does not open the window or change the
    // tab.
    if (awaited_.take(side)) show_castle(castle, side);
}

void SiegeWindow::take_overview(const CastleOverview& overview) {
    for (const auto& castle : overview.castles) known_[castle.id].summary = castle;
    if (tab_ == CASTLES_TAB) fill_();
}

// A refusal has no message of its own kind here: the first readable system message within three
// seconds of a requested change is shown as the explanation.
void SiegeWindow::take_message(const ServerMessage& message) {
    if (!explains_.running() || !is_open()) return;
    const auto [pattern, colour] = service<GameData>().chat_message(message.id);
    std::vector<std::string> arguments;
    for (const auto& argument : message.arguments)
        arguments.push_back(shown_argument(*this, argument));
    const std::string text = fill_message(pattern, arguments);
    // Service texts do not end the wait, so a real explanation may still follow.
    if (is_service_text(text)) return;
    explains_.stop();
    remark_->set_text(as_is(text));
    remark_->set_colour(colour);
    remark_->set_visible(true);
}

// --- who holds what: asked in the background ---

void SiegeWindow::look_up_owners() {
    // fill_castles() calls this at each refill, and the answers cause refills themselves, so
    // without the limit of once a minute the requests would feed on their own answers.
    constexpr std::int64_t SELDOM_MS = 60'000, LATEST_MS = 33'000;
    constexpr double PATIENCE = 3.2;  // seconds
    const std::int64_t now = tree().clock().awake_ms();
    const auto& net = service<Net>();
    if (!net.game() || (last_look_up_ms_ && now - *last_look_up_ms_ < SELDOM_MS)) return;
    last_look_up_ms_ = now;
    for (const Castle& castle : CASTLES) {
        Known& known = known_[castle.id];
        // These castles already have an owner from a fuller message. One known only from its
        // defenders is asked about again.
        if (known.info || known.summary) continue;
        // Set before sending, so that the answer is recognised as a background one even if it
        // comes as late as 33 s.
        known.looked_up_until_ms = now + LATEST_MS;
        net.send(SiegeDefendersRequest{castle.id});
    }
    after(PATIENCE, [this] { end_look_up(); });
}

void SiegeWindow::end_look_up() {
    for (auto& [castle, known] : known_)
        if (known.looked_up_until_ms && !known.owner) known.owner = "";
    if (tab_ == CASTLES_TAB) fill_();
}

template <class Wish>
void SiegeWindow::ask(Tab side, const Wish& wish) {
    remark_->set_visible(false);
    // Noted before the request goes out, as show_clans() drops a list whose side is not awaited.
    awaited_.ask(side);
    service<Net>().send(wish);
}

template <class Wish>
void SiegeWindow::ask_change(Tab side, const Wish& wish) {
    constexpr double TIME_TO_EXPLAIN = 3;
    // The task does nothing; take_message() only looks at whether the timer still runs.
    explains_ = after(TIME_TO_EXPLAIN, [] {});
    ask(side, wish);
}

void SiegeWindow::ask_clans(Tab side) {
    if (castle_ == 0) return;
    if (side == ATTACKERS) return ask(side, SiegeAttackersRequest{castle_});
    // Ends any background look-up of this castle. Otherwise take_defenders() would store the
    // answer quietly, and the player's press would seem to do nothing.
    known_[castle_].looked_up_until_ms = 0;
    ask(side, SiegeDefendersRequest{castle_});
}

// --- tabs ---

void SiegeWindow::show_tab(int tab) {
    // The remark belongs to the tab where the request was made; showing the same tab again keeps
    // it.
    if (std::exchange(tab_, tab) != tab) remark_->set_visible(false);
    list_->scroll_to({0, 0});
    fill();
}

// Rebuilds the title, head and foot from nothing; the rows of the list are left to the method of
// each tab. A closed window is skipped, since open() has the tab shown anew.
void SiegeWindow::fill() {
    if (!is_open()) return;
    if (castle_ && tab_ != CASTLES_TAB)
        window.bar.title.set_text("Осады - %s", residence_name(*this, castle_));
    else
        window.bar.title.set_text("Осады");
    head_->free_children();
    foot_->free_children();
    if (tab_ == CASTLES_TAB) return fill_castles();
    if (tab_ == ABOUT) return fill_about();
    const Known& known = known_[castle_];
    fill_clans(tab_ == ATTACKERS ? known.attackers : known.defenders);
}

// --- all castles ---

void SiegeWindow::fill_castles() {
    // Before the rows are made, so that castles just asked about appear as loading at once.
    look_up_owners();
    list_->renew(std::vector(CASTLES.begin(), CASTLES.end()),
                 [this](const auto& castle) { add_castle(castle.id, castle.name); });
    expand(foot_->make<Paragraph>(
        "Сведения о замке, списки и регистрация - через камергера или посланника замка («Осада» в "
        "его разговоре); здесь сохраняется последнее, что прислал сервер.",
        16, DIM));
}

std::string SiegeWindow::owner_of(const SiegeInfo& info) const {
    // Both must hold: a clan with an id keeps its name, even if that name is "NPC".
    const bool nobody = info.owner_id == 0 && info.owner == "NPC";
    return nobody ? service<I18n>().t("нет (NPC)") : info.owner;
}

// Takes the first source that knows the owner: the castle's own information, the overview, then
// the list of defenders. Failing these, it tells whether a look-up has been made; an empty name
// from the first two does not count as an answer.
std::pair<std::string, Colour> SiegeWindow::owner_text(const Known& known) const {
    if (known.info && !known.info->owner.empty()) return {owner_of(*known.info), TEXT};
    if (known.summary && !known.summary->owner.empty()) return {known.summary->owner, TEXT};
    const auto& i18n = service<I18n>();
    if (known.owner) return {known.owner->empty() ? i18n.t("нет (NPC)") : *known.owner, TEXT};
    if (known.looked_up_until_ms) return {i18n.t("загрузка…"), DIM};
    return {"-", TEXT};
}

void SiegeWindow::add_castle(std::int32_t id, const char* name) {
    const Known& known = known_[id];
    std::int32_t start = known.info ? known.info->start : 0;
    // The next siege from the overview fills in when the information is absent or has no time yet;
    // if both give 0, the row keeps its question mark.
    if (start == 0 && known.summary) start = known.summary->next_siege;

    auto& row = list_->rows.make<ListRow>([this, id] { show_castle(id, ABOUT); }).content;
    auto& title = row.make<Label>(name, 20, GOLD);
    title.set_min_size({190, 0});
    title.set_ellipsis(true);
    const auto [owner, colour] = owner_text(known);
    expand(row.make<Label>(Phrase("Владелец: %s", owner), 18, colour)).set_ellipsis(true);
    if (known.summary) row.make<Label>(Phrase("налог %d%%", known.summary->tax), 17, DIM);
    auto& siege = row.make<Label>("Осада: ?", 17, DIM);
    siege.set_min_size({200, 0});
    if (start > 0) siege.set_text("Осада: %s", date_text(*this, start));
    // Tests whether there is a value, not whether it is above 0: a siege whose countdown has run
    // out still counts until the banner drops it. It replaces the planned date.
    if (banner_.seconds_left(id)) {
        siege.set_text("Идёт осада");
        siege.set_colour(FIGHT);
    }
    row.make<PushButton>(
        "На карте", [this, id] { show_on_map(id); }, Vec2(130, 48), 17.0f);
}

void SiegeWindow::show_on_map(std::int32_t castle) {
    auto* map = module<MapFace>(*this);
    if (!map) return;
    // The castle must be one that find_castle() knows, as the result is used unchecked.
    // fill_about() tests this before it offers the button.
    map->show_mark(find_castle(castle)->at, residence_name(*this, castle));
    close();
}

// --- one castle ---

void SiegeWindow::add_line(const char* caption, Phrase text) {
    auto& row = list_->rows.make<Row>(16);
    row.make<Label>(caption, 19, DIM).set_min_size({220, 30});
    expand(row.make<Paragraph>(std::move(text), 19, TEXT));
}

void SiegeWindow::fill_about() {
    list_->clear();
    if (castle_ == 0) {
        list_->rows.make<Paragraph>(
            "Выберите замок во вкладке «Замки» или откройте «Осада» у камергера замка.", 18, DIM);
        return;
    }
    add_line("Резиденция", as_is(residence_name(*this, castle_)));
    const auto& info = known_[castle_].info;
    if (info) {
        add_line("Клан-владелец", as_is(or_dash(owner_of(*info))));
        add_line("Глава клана", as_is(or_dash(info->leader)));
        add_line("Альянс", as_is(or_dash(info->alliance)));
        // The start is by the server's clock, so the difference of the clocks is taken off. With a
        // start of 1600, 940 here and the server 60 ahead, 600 s are left.
        const double left = info->start - tree().clock().unix_time() - server_ahead_;
        add_line("Время осады",
                 info->start > 0 ? as_is(date_text(*this, info->start)) : Phrase("не назначено"));
        // Left out once the time has passed, while the date itself stays.
        if (info->start > 0 && left > 0)
            add_line("До осады", as_is(time_until(*this, static_cast<std::int64_t>(left))));
    } else {
        add_line("", "Сведений пока нет - откройте «Осада» у камергера/посланника.");
    }
    if (const auto left = banner_.seconds_left(castle_))
        add_line("Состояние", {"идёт осада - до конца %s", time_until(*this, *left)});
    // Only the leader of the owners may choose, and only while no time is set; SiegeInfo reads the
    // offered times in that case alone.
    if (info && info->start == 0 && info->leads && !info->offered.empty()) add_offered_times(*info);

    const auto button = [this](const char* title, Task press) {
        foot_->make<PushButton>(title, std::move(press), Vec2(180, 56));
    };
    // These two only send a request. The tab changes when the list arrives, by way of
    // show_clans().
    button("Нападающие", [this] { ask_clans(ATTACKERS); });
    button("Защитники", [this] { ask_clans(DEFENDERS); });
    if (find_castle(castle_)) button("На карте", [this] { show_on_map(castle_); });
}

void SiegeWindow::add_offered_times(const SiegeInfo& info) {
    list_->rows.make<Label>("Выберите время следующей осады:", 19, GOLD);
    auto& times = list_->rows.make<Wrap>();
    for (const std::int32_t time : info.offered)
        times.make<PushButton>(
            as_is(date_text(*this, time)),
            [this, time] {
                service<Net>().send(SiegeTimeRequest{castle_, time});
            },
            Vec2(200, 56));
}

// --- the clans of one side ---

void SiegeWindow::fill_clans(const std::optional<ClanList>& list) {
    // An absent list means that none has come yet, and an empty one that no clan has signed up;
    // the two get different texts.
    if (castle_ == 0) {
        list_->clear();
        list_->rows.make<Paragraph>("Выберите замок во вкладке «Замки».", 18, DIM);
        return;
    }
    const bool attack = tab_ == ATTACKERS;
    const auto& i18n = service<I18n>();
    const char* state = !list        ? "список не получен"
                        : list->open ? "регистрация открыта"
                                     : "регистрация закрыта";
    expand(head_->make<Label>(
        as_is(i18n.t(attack ? "Нападающие" : "Защитники") + ": " + i18n.t(state)), 19,
        list && list->open ? GOOD : DIM));
    head_->make<PushButton>(
        "Обновить", [this, attack] { ask_clans(attack ? ATTACKERS : DEFENDERS); }, Vec2(150, 48),
        18.0f);
    // "No clans" is said only when the server has sent a list. Before that the head already tells
    // that none was received.
    list_->when_empty = list ? Phrase("Кланов нет.") : Phrase();
    list_->renew(list ? list->clans : std::vector<SiegeClan>(),
                 [this](const SiegeClan& clan) { add_clan(clan); });

    const auto button = [this, attack](Phrase title, bool joins) {
        foot_->make<PushButton>(std::move(title), [this, attack, joins] {
            // The side goes along when cancelling too, so the server learns which entry to
            // withdraw. The castle is the one chosen at the moment of the press.
            ask_change(attack ? ATTACKERS : DEFENDERS, SiegeJoinRequest{castle_, attack, joins});
        });
    };
    button(attack ? "Записать клан (нападение)" : "Записать клан (защита)", true);
    button("Отменить запись", false);
}

void SiegeWindow::add_clan(const SiegeClan& clan) {
    auto& row = list_->rows.make<ListRow>(Task(), 56.0f).content;
    const auto text = [&row](Phrase phrase, Colour colour, float width) -> Label& {
        auto& label = row.make<Label>(std::move(phrase), 18, colour);
        label.set_ellipsis(true);
        label.set_min_size({width, 0});
        return label;
    };
    text(as_is(clan.name), TEXT, 220);
    expand(text({"глава: %s", clan.leader}, DIM, 0));
    text(clan.alliance.empty() ? Phrase() : Phrase("альянс: %s", clan.alliance), DIM, 220);
    // Attackers have no type and need no approval, so their rows end here.
    if (tab_ != DEFENDERS) return;
    const auto [type, colour] = defender_type(clan.type);
    text(type, colour, 110);

    const auto& info = known_[castle_].info;
    if (!info || !info->leads) return;
    // Made for each defender when the player leads the owners, even if no button goes in, so that
    // the columns of all rows line up.
    auto& choice = row.make<Row>();
    choice.set_min_size({248, 0});
    const auto decide = [this, &choice, id = clan.id](const char* title, bool approves) {
        // Copies the id, because the button outlives the reference to the clan.
        const auto send = [this, id, approves] {
            ask_change(DEFENDERS, SiegeApproveRequest{castle_, id, approves});
        };
        choice.make<PushButton>(title, send, Vec2(120, 44), 17.0f);
    };
    // A waiting clan can be accepted or refused, and a refused one can still be accepted. The
    // owner and the accepted clans get no buttons.
    if (clan.type == SiegeClan::WAITING || clan.type == SiegeClan::REFUSED) decide("Принять", true);
    if (clan.type == SiegeClan::WAITING) decide("Отказ", false);
}

}  // namespace kv
