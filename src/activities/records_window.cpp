/*
 * Shows the player's standing as rows of one list, which is emptied and refilled for each view. A
 * chosen tab or page puts up a loading text and sends a request, except that the PC club is drawn
 * from what came last. The answers arrive in the take_ handlers registered in ready, and those for
 * the contest and the raids first check that they are still wanted. tab_ and page_ keep the last
 * choice, so opening the window or changing the language brings back the same view.
 */
#include "activities/records_window.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "faces/screen_messages.h"
#include "kit/info_row.h"
#include "net/net.h"

namespace kv {
namespace {

// Index 0 means no side. Arrays with one entry for each side, SIDE_COLOURS among them, start at
// the first real side, so entry i has the name SIDES[i + 1].
constexpr const char* SIDES[]{"нет", "Прилив", "Отлив"};
constexpr Colour SIDE_COLOURS[]{Colour::hex(0x9fb6ff), GOOD};
constexpr const char* SEALS[]{"нет", "Печать маяка", "Печать якоря", "Печать янтаря"};
constexpr const char* PERIODS[]{"Набор участников", "Соревнование", "Подсчёт итогов",
                                "Действие печатей"};
constexpr int COUNTING = 2;  // the period from which on nothing is left to forecast
constexpr const char* BANDS[]{"",          "Ур. до 32", "Ур. до 43",
                              "Ур. до 54", "Ур. до 65", "Без ограничений"};

template <std::size_t N>
const char* nearest(const char* const (&names)[N], std::size_t at) {
    // A value beyond the table gets the last name instead of a read past the end: with the four
    // PERIODS, 7 becomes 3.
    return names[std::min(at, N - 1)];
}
template <std::size_t N>
Phrase numbered(const char* const (&names)[N], std::size_t id, const char* otherwise) {
    // Entry 0 is no valid id. Band 2 gets its name from BANDS, while 9 falls back to the phrase
    // with the number in it, "Фестиваль 9".
    return id > 0 && id < N ? Phrase(names[id]) : Phrase(otherwise, id);
}

void add_heading(List& content, Phrase text) {
    content.rows.make<Paragraph>(std::move(text), 20, GOLD);
}

void add_message(List& content, std::int32_t id, float size, Colour colour) {
    if (id > 0)
        content.rows.make<Paragraph>(as_is(content.service<GameData>().sysmsg(id)), size, colour);
}

}  // namespace

// The labels have to keep the order of Tab and of SealContestStatus::Page, since the callbacks get
// bare indices.
RecordsWindow::RecordsWindow()
    : WindowModule("Сведения"),
      tabs_(
          window.body.make<Tabs>(std::vector<std::string>{"Спор приливов", "Рейд-боссы", "PC-клуб"},
                                 [this](int tab) { choose(tab); })),
      pages_(window.body.make<Tabs>(
          std::vector<std::string>{"Состояние", "Фестиваль", "Печати", "Прогноз"},
          [this](int page) { ask_for_page(page + 1); })),
      content_(window.body.make<List>()) {
    window.dock({0.5f, 0.5f}, {-40, 0});
    window.set_min_size({900, 620});
}

void RecordsWindow::ready() {
    register_window("records");
    auto& net = service<Net>();
    net.on(*this, &RecordsWindow::take_contest);
    net.on(*this, &RecordsWindow::take_raids);
    net.on(*this, &RecordsWindow::take_club);
    service<I18n>().changed.connect(*this, [this] {
        // A closed window needs no redraw, as open chooses the tab anew.
        if (is_open()) choose(tab_);
    });
}

void RecordsWindow::open() {
    WindowModule::open();
    choose(tab_);
}

void RecordsWindow::choose(int tab) {
    show(tab);
    if (tab == CONTEST) return ask_for_page(page_);
    if (tab == CLUB) return show_club();
    clear("Загрузка...");
    service<Net>().send(RaidPointsRequest{});
}

void RecordsWindow::show(int tab) {
    tab_ = tab;
    tabs_.tab(tab).set_on(true);
    pages_.set_visible(tab == CONTEST);
}

void RecordsWindow::ask_for_page(int page) {
    page_ = page;
    // Noted before the request leaves, since take_contest consults awaited_ for each status that
    // comes.
    awaited_.ask();
    clear("Загрузка...");
    service<Net>().send(SealContestRequest{static_cast<std::uint8_t>(page)});
}

void RecordsWindow::clear(Phrase text) {
    content_.scroll_to({0, 0});
    content_.clear();
    if (!text.empty()) content_.rows.make<Paragraph>(std::move(text), 18, DIM);
}

// --- the contest ---

void RecordsWindow::take_contest(const SealContestStatus& status) {
    // A status that awaited_ turns down leaves the window as it is.
    if (!awaited_.take()) return;
    page_ = status.page;
    // This has to be the base open: RecordsWindow::open would choose a tab, which for the contest
    // sends a new request and wipes the list.
    if (!is_open()) WindowModule::open();
    show(CONTEST);
    // Pages count from 1 and tabs from 0. With COUNTING at 2, the forecast can be chosen in
    // periods 0 and 1.
    pages_.tab(SealContestStatus::FORECAST - 1).set_disabled(status.period >= COUNTING);
    clear();
    const auto& i18n = service<I18n>();
    add_heading(content_, {"Период: %s", i18n.t(nearest(PERIODS, status.period))});
    switch (status.page) {
        case SealContestStatus::STATE:
            show_state(status.state);
            break;
        case SealContestStatus::FESTIVAL:
            show_festival(status.bands);
            break;
        case SealContestStatus::SEALS:
            show_seals(status.seals);
            break;
        case SealContestStatus::FORECAST:
            show_forecast(status);
            break;
        default:
            // Leaves before a tab is marked below, where page 0 would ask for tab -1. The heading
            // with the period stays.
            return;
    }
    pages_.tab(status.page - 1).set_on(true);
}

void RecordsWindow::show_state(const SealContestStatus::State& state) {
    Column& rows = content_.rows;
    rows.make<InfoRow>("Цикл", std::to_string(state.cycle));
    add_message(content_, state.messages[0], 17, TEXT);
    add_message(content_, state.messages[1], 17, DIM);
    rows.make<InfoRow>("Ваша сторона", nearest(SIDES, state.side));
    // An unknown seal is shown as none; nearest would name the last seal and claim a choice the
    // player hasn't made.
    rows.make<InfoRow>("Выбранная печать",
                       state.seal < std::size(SEALS) ? SEALS[state.seal] : SEALS[0]);
    rows.make<InfoRow>("Вклад камнями", group_digits(state.stones));
    rows.make<InfoRow>("Собрано кесты", group_digits(state.money));
    for (std::size_t i = 0; i < state.sides.size(); ++i) {
        const auto& [stones, festival, total, percent] = state.sides[i];
        add_heading(content_, SIDES[i + 1]);
        rows.make<InfoRow>("Камни печатей (из 500)", std::to_string(stones));
        rows.make<InfoRow>("Фестиваль", std::to_string(festival));
        rows.make<InfoRow>("Всего", Phrase("%d  (%d%%)", total, percent), SIDE_COLOURS[i]);
    }
}

void RecordsWindow::show_festival(const std::vector<SealContestStatus::Band>& bands) {
    for (const auto& [id, threshold, sides] : bands) {
        add_heading(content_, numbered(BANDS, id, "Фестиваль %d"));
        content_.rows.make<InfoRow>("Порог очков", std::to_string(threshold));
        for (std::size_t i = 0; i < sides.size(); ++i)
            content_.rows.make<InfoRow>(
                SIDES[i + 1],
                as_is(fmt::format("{}  {}", sides[i].score, fmt::join(sides[i].names, ", "))));
    }
}

void RecordsWindow::show_seals(const std::vector<SealContestStatus::Seal>& seals) {
    for (const auto& [id, owner, percent] : seals) {
        add_heading(content_, numbered(SEALS, id, "Печать %d"));
        content_.rows.make<InfoRow>("Владелец", nearest(SIDES, owner));
        content_.rows.make<InfoRow>("Голоса: Прилив / Отлив",
                                    Phrase("%d%% / %d%%", percent[0], percent[1]));
    }
}

void RecordsWindow::show_forecast(const SealContestStatus& status) {
    content_.rows.make<InfoRow>("Ожидаемый победитель", nearest(SIDES, status.winner), GOLD);
    for (const auto& [id, side, message] : status.forecasts) {
        add_heading(content_, numbered(SEALS, id, "Печать %d"));
        content_.rows.make<InfoRow>("Достанется", nearest(SIDES, side));
        add_message(content_, message, 16, DIM);
    }
}

// --- raid bosses ---

void RecordsWindow::take_raids(const RaidPoints& raids) {
    // The player may have closed the window or gone to another tab while the answer was on its
    // way; the rows would then land in the wrong view.
    if (!is_open() || tab_ != RAIDS) return;
    // The message is const, so a copy is sorted, highest points first.
    auto bosses = raids.bosses;
    std::ranges::sort(bosses, std::greater(), &RaidPoints::Boss::points);
    const auto add_boss = [this](const RaidPoints::Boss& boss) {
        const std::string name = service<GameData>().npc_name(boss.npc);
        // A boss without a name in the game data is still listed, by its number.
        content_.rows.make<InfoRow>(name.empty() ? Phrase("Босс #%d", boss.npc) : as_is(name),
                                    Phrase("%s очк.", group_digits(boss.points)));
    };
    content_.when_empty = "Нет побеждённых рейд-боссов.";
    content_.fill(std::move(bosses), add_boss);
    // Made after the bosses and moved to the front, so that rank and points stand above them.
    Column& head = content_.rows.make<Column>();
    head.move_to(0);
    head.make<InfoRow>("Место в рейтинге", raids.rank > 0 ? std::to_string(raids.rank) : "—", GOLD);
    head.make<InfoRow>("Очки рейдов", group_digits(raids.points), GOLD);
    make_divider(head);
}

// --- the PC club ---

void RecordsWindow::take_club(const PcClubPoints& club) {
    constexpr int SHOWN_MS = 3000;
    // Kept whatever tab is shown, because choosing the club sends no request and can only draw
    // this copy.
    club_ = club;
    auto* screen = module<ScreenMessagesFace>(*this);
    // A message that changes no points gives no notice. The plus is added for a gain only; for a
    // loss the prefix is empty.
    if (club.added != 0 && screen)
        screen->show_message(service<I18n>().t("Очки PC-клуба: %s%s", club.added > 0 ? "+" : "",
                                               group_digits(club.added)),
                             ScreenMessagesFace::TOP, SHOWN_MS, true);
    if (is_open() && tab_ == CLUB) show_club();
}

void RecordsWindow::show_club() {
    // Nothing received yet is told apart from a balance of zero, hence the optional.
    if (!club_) return clear("Сервер не присылал сведений о PC-клубе.");
    clear();
    Column& rows = content_.rows;
    rows.make<InfoRow>("Очки PC-клуба", group_digits(club_->points), GOLD);
    if (club_->added != 0) rows.make<InfoRow>("Последнее начисление", group_digits(club_->added));
    if (club_->hours_left > 0)
        rows.make<InfoRow>("Осталось часов", std::to_string(club_->hours_left));
}

}  // namespace kv
