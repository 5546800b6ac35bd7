/*
 * Lets the player draw a symbol or remove one, using one window for both. A list from the server
 * goes through show_list(), a click on a row asks for details through choose(), and show_details()
 * fills the right side and may enable the action button. ask() then sends the confirmed request,
 * and take_change() or take_message() handles the outcome. draws_ tells which of the two lists is
 * open, chosen_ what the button acts on, and waits_ that a drawing has been sent and not yet
 * answered.
 */
#include "activities/henna_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "kit/forms.h"
#include "kit/items.h"
#include "kit/server_message.h"
#include "net/actor_info.h"
#include "net/net.h"

namespace kv {
namespace {

// The order must match HennaDetails::stats, since show_details() uses one index for both. The
// names also serve as keys in the henna table.
constexpr const char* STATS[]{"int", "str", "con", "men", "dex", "wit"};

// "INT+1 STR-2"
std::string summary(const Value& symbol) {
    std::string text;
    // A bonus of zero is left out, and the plus sign of the format gives gains an explicit sign.
    for (const char* stat : STATS)
        if (const std::int64_t bonus = symbol[stat].as_int(); bonus != 0)
            text += fill("%s%s%+d", text.empty() ? "" : " ", text::upper(stat), bonus);
    return text;
}

}  // namespace

HennaWindow::HennaWindow() : WindowModule("Нанесение символа") {
    window.set_min_size({980, 600});
    auto& columns = expand(window.body.make<Row>(16), 1, 1);
    offers_ = &expand(columns.make<List>(), 1.2f, 1);
    auto& right = expand(columns.make<Column>(), 1, 1);
    details_ = &right.make<List>(Phrase(), 8.0f).rows;
    action_ = &right.make<PushButton>(
        "Нанести", [this] { ask(); }, Vec2(0, 60));
}

void HennaWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &HennaWindow::take_offers);
    net.on(*this, &HennaWindow::take_own);
    net.on(*this, &HennaWindow::take_draw_details);
    net.on(*this, &HennaWindow::take_removal_details);
    net.on(*this, &HennaWindow::take_change);
    net.on(*this, &HennaWindow::take_message);
    // Rebuilds the open list in the new language, which also drops the choice. It is skipped
    // during a wait, because show_list() clears waits_ and the answer would then be ignored. The
    // list is copied since show_list() assigns to list_ and then filters it.
    service<I18n>().changed.connect(*this, [this] {
        if (is_open() && !waits_) show_list(HennaList(list_), draws_);
    });
}

// --- what there is ---

void HennaWindow::show_means() {
    const std::string money = group_digits(list_.money);
    draws_ ? means_.set_text("Кеста: %s   Свободных слотов: %d", money, list_.free_slots)
           : means_.set_text("Кеста: %s", money);
}

void HennaWindow::show_list(const HennaList& list, bool draws) {
    list_ = list;
    // Entries with symbol 0 are dropped, as 0 stands for no choice in chosen_ and ask() would
    // refuse them.
    std::erase_if(list_.offers, [](const HennaOffer& offer) { return offer.symbol == 0; });
    draws_ = draws;
    chosen_ = {};
    waits_ = false;
    show_means();
    window.bar.title.set_text(draws ? "Нанесение символа" : "Удаление символа");
    action_->set_text(draws ? "Нанести" : "Удалить");
    offers_->when_empty =
        draws ? "Нет символов, которые можно нанести: нужна краска подходящего класса."
              : "У персонажа нет символов.";
    offers_->fill(list_.offers, [this](const HennaOffer& offer) { add_row(offer); });
    explain(list_.offers.empty() ? "" : "Выберите символ слева.");
}

void HennaWindow::add_row(const HennaOffer& offer) {
    const auto& i18n = service<I18n>();
    auto& data = service<GameData>();
    std::string facts = summary(data.entry("henna", offer.symbol));
    // Dyes are counted just for drawing; a removal row shows the bonuses and the price.
    if (draws_)
        facts +=
            "   " + i18n.t("Краска: %d/%d", count_owned(inventory(*this), offer.dye), offer.dyes);
    facts += "   " + i18n.t("Цена: %s", group_digits(offer.price));
    // The click handler keeps a copy of the offer, so it doesn't depend on list_.offers, which the
    // next list replaces.
    offers_->rows
        .make<ItemRow>(
            ItemRow::Line{.id = offer.dye, .name = symbol_name(offer), .note = as_is(facts)},
            [this, offer] { choose(offer); })
        .set_group(rows_);
}

std::string HennaWindow::symbol_name(const HennaOffer& offer) const {
    const auto& i18n = service<I18n>();
    // Without a name for the dye there is nothing to derive the symbol's name from, so its number
    // is shown.
    if (service<GameData>().item(offer.dye).name.empty()) return i18n.t("Символ #%d", offer.symbol);
    std::string name = item_name(*this, offer.dye);
    // Untranslated: as the tables have it.
    for (const char* dye : {"Dye of", "Dye", "Краска"})
        name = text::replace(name, dye, i18n.t("Символ"));
    return name;
}

void HennaWindow::choose(const HennaOffer& offer) {
    chosen_ = offer;
    // This also disables the button, so nothing can be confirmed until the details have come.
    explain("Загрузка...");
    auto& net = service<Net>();
    draws_ ? net.send(HennaDrawDetailsRequest{{offer.symbol}})
           : net.send(HennaRemovalDetailsRequest{{offer.symbol}});
}

// --- one of them ---

void HennaWindow::explain(Phrase text) {
    // Clears the right side and disables the action, with or without a text. show_details() is
    // what enables it again.
    details_->free_children();
    if (!text.empty()) details_->make<Paragraph>(std::move(text), 18, DIM);
    action_->set_disabled(true);
}

void HennaWindow::show_details(const HennaDetails& details) {
    // Clearing comes first, because explain() disables the button that the last line of this
    // method sets.
    explain("");
    // Keeps just the HennaOffer part of the details.
    chosen_ = details;
    list_.money = details.money;
    show_means();
    auto& head = details_->make<Row>();
    head.make<IconSlot>(service<GameData>().item_icon(details.dye), 56);
    expand(head.make<Paragraph>(as_is(symbol_name(details)), 20, GOLD));

    auto& table = details_->make<Grid>(4, Vec2(20, 8));
    for (std::size_t i = 0; i < details.stats.size(); ++i) {
        const auto [now, then] = details.stats[i];
        // Stats that stay the same get no row. The others add four cells, which fill one row of
        // the four-column grid.
        if (now == then) continue;
        table.make<Label>(text::upper(STATS[i]), 19, TEXT);
        table.make<Label>(std::to_string(now), 19, DIM);
        table.make<Label>("→", 19, DIM);
        table.make<Label>(std::to_string(then), 19, then > now ? GOOD : BAD);
    }
    const Items& bag = inventory(*this);
    const std::int64_t owned = count_owned(bag, details.dye);
    if (draws_)
        details_->make<Paragraph>(
            Phrase("Краска: %s - %d из %d", item_name(*this, details.dye), owned, details.dyes), 18,
            owned >= details.dyes || bag.empty() ? TEXT : BAD);
    details_->make<Paragraph>(Phrase("Цена: %s кесты", group_digits(details.price)), 18,
                              list_.money >= details.price ? TEXT : BAD);
    // Full slots block drawing but not removal. Too few dyes or too little money change the colour
    // of a line and leave the button enabled.
    const bool full = draws_ && list_.free_slots <= 0;
    if (full) details_->make<Paragraph>("Нет свободных слотов для символа.", 18, BAD);
    action_->set_disabled(full);
}

void HennaWindow::ask() {
    if (chosen_.symbol == 0) return;
    const Phrase question{draws_ ? "Нанести символ «%s»?" : "Удалить символ «%s»?",
                          symbol_name(chosen_)};
    // The mode and the symbol are copied when the question is asked, so the answer still applies
    // to them if another list arrives in between.
    confirm(*this, question, [this, draws = draws_, symbol = chosen_.symbol] {
        auto& net = service<Net>();
        draws ? net.send(HennaDrawRequest{{symbol}}) : net.send(HennaRemovalRequest{{symbol}});
        // Waiting is for drawing alone; after a removal, take_change() closes the window without
        // looking at waits_.
        waits_ = draws;
        explain("Отправлено серверу...");
    });
}

// --- what comes of it ---

void HennaWindow::take_change(const HennaInfo&) {
    // The message serves as a signal and its content is not read. A removal window closes on it. A
    // drawing window reacts if it was waiting: with 2 free slots it goes on with 1, with 1 it
    // closes.
    if (!is_open()) return;
    if (!draws_) return close();
    if (!std::exchange(waits_, false)) return;
    list_.free_slots = std::max(0, list_.free_slots - 1);
    show_means();
    if (list_.free_slots == 0) close();
}

// Takes one of the listed messages as the refusal of a drawing, but only during a wait, since the
// same ids may arrive at other times. The wait ends even if the window has been closed; the text
// is shown if it is open.
void HennaWindow::take_message(const ServerMessage& message) {
    constexpr std::int32_t REFUSALS[]{899, 900, 901, 279, 351};
    if (!waits_ || std::ranges::find(REFUSALS, message.id) == std::end(REFUSALS)) return;
    waits_ = false;
    if (is_open()) explain(as_is(service<GameData>().sysmsg(message.id)));
}

}  // namespace kv
