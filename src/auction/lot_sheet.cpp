/*
 * Shows one lot in a sheet, with its facts, a choice of how many pieces to buy, the total, a price
 * alert and past sales. The sheet works on its own copy of the lot. Any change of the amount leads
 * to show_total(), which works out the cost and ends in refresh(), where the order button is
 * enabled or disabled. Buying asks for confirmation before the request goes out. History and
 * favourites arrive later through signals of auction_, connected in the constructor.
 */
#include "auction/lot_sheet.h"

#include <algorithm>

#include "auction/auction_window.h"
#include "auction/lot_grid.h"
#include "auction/order_form.h"
#include "auction/price_texts.h"
#include "auction/sums.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/slider.h"
#include "kit/augments.h"
#include "kit/forms.h"
#include "kit/info_row.h"
#include "kit/item_texts.h"
#include "kit/items.h"

namespace kv {
namespace {

Phrase note_of(const Node& from, const AuctionLot& lot) {
    const auto& i18n = from.service<I18n>();
    std::string note;
    // Puts the gap only between parts, so a lot without a grade doesn't begin with blanks.
    const auto add = [&note](const std::string& part) {
        note += (note.empty() ? "" : "   ") + part;
    };
    if (const std::string grade = item_grade(from, lot.item); !grade.empty())
        add(i18n.t("Грейд: %s", text::upper(grade)));
    if (lot.enchant > 0) add(i18n.t("Заточка: +%d", lot.enchant));
    if (lot.in_batches) add(i18n.t("стопка: можно купить часть"));
    return as_is(note);
}

// Gives 0 if the cost can't be worked out, which add_facts() shows as "-".
std::int64_t whole_price(const AuctionLot& lot) {
    return lot.in_batches ? cost_of(lot, lot.amount).value_or(0) : lot.price;
}

}  // namespace

// The order matters: add_buttons() fills alert_, and show_total() writes to total_ and bars_ and,
// through refresh(), to the favourite button. All of these have to exist by then.
LotSheet::LotSheet(AuctionWindow& window, const AuctionLot& lot)
    : AuctionSheet(window, "Лот"), lot_(lot) {
    make_head(lot.item, as_is(lot_title(window, lot)), note_of(window, lot));
    auto& halves = body_.make<Row>(24);
    add_facts(expand(halves.make<Column>(4)));
    auto& purchase = expand(halves.make<Column>());
    // With a single batch, or for the player's own lot, there is nothing to choose; count() then
    // gives the whole amount.
    if (lot.in_batches && lot.amount > lot.batch && !lot.mine) add_picker(purchase);
    total_ = &purchase.make<Paragraph>("", 20, GOLD);
    bars_ = &purchase.make<Paragraph>("", 16, Colour::hex(0xffcf6a));
    alert_ = &purchase.make<Column>();
    history_ = &purchase.make<Column>(2);
    add_buttons();
    auction_.history_changed.connect(*this, &LotSheet::show_history);
    auction_.history_failed.connect(*this, &LotSheet::say_of_history);
    auction_.favourites_changed.connect(*this, &LotSheet::refresh);
    show_total();
}

// --- what it is ---

void LotSheet::add_facts(Column& parent) {
    static constexpr float NAMES = 200;
    const auto add = [&parent](const char* name, Phrase value, Colour colour = TEXT) {
        parent.make<InfoRow>(name, std::move(value), colour, NAMES);
    };
    const auto in_currency = [this](const std::string& price) {
        return as_is(price + " " + currency_word(window_, lot_.currency));
    };
    add_augmentation(parent);
    const std::string seller = lot_.seller.empty() ? "-" : lot_.seller;
    add("Продавец", lot_.mine ? Phrase("%s  (ваш лот)", seller) : as_is(seller));
    const auto now = static_cast<std::int64_t>(window_.tree().clock().unix_time());
    add("До снятия", as_is(time_left(window_, lot_.expires, now)));
    const std::int64_t whole = whole_price(lot_);
    add("Цена за весь лот", whole > 0 ? in_currency(group_digits(whole)) : as_is("-"), GOLD);
    add("Цена за 1 шт", in_currency(exact_unit_price(lot_)), GOLD);
    if (lot_.in_batches && lot_.batch > 1)
        add("Продаётся партиями", {"по %s шт", group_digits(lot_.batch)});
    // Shows how much of the lot's currency the player owns, not how many of the item. With an
    // empty inventory the line is left out.
    if (const Items& bag = inventory(window_); !bag.empty())
        add("У вас", in_currency(group_digits(count_owned(bag, lot_.currency))));
}

void LotSheet::add_augmentation(Column& parent) {
    std::string lines;
    if (lot_.skill > 0) {
        // The name is looked up with a level of at least 1, and the table's prefix is cut off. The
        // level is shown only from 2 up.
        std::string name = text::replace(
            window_.service<GameData>().skill_name(lot_.skill, std::max(lot_.skill_level, 1)),
            "Item Skill: ", "");
        if (lot_.skill_level > 1) name += " (" + std::to_string(lot_.skill_level) + ")";
        lines = window_.service<I18n>().t("Умение: %s", text::trim(name));
    }
    // Either option may add several lines; the break goes before a line only if something is
    // already there, so the text never starts with an empty one.
    for (const std::int32_t option : {lot_.aug1, lot_.aug2})
        for (const std::string& line : augment_lines(window_, option))
            lines += (lines.empty() ? "" : "\n") + line;
    if (!lines.empty())
        parent.make<InfoRow>("Аугментация", as_is(lines), Colour::hex(0x8fd1c8), 200.0f);
}

// --- how much of it ---

void LotSheet::add_picker(Column& parent) {
    // Whole division rounds down to full batches: 250 pieces in batches of 100 give 250 / 100 *
    // 100 = 200, so the slider runs from 100 to 200.
    const std::int64_t step = lot_.batch, most = lot_.amount / step * step;
    parent.make<Label>("Сколько купить", 18, DIM);
    amount_ = &parent.make<AmountPicker>(step, lot_.amount,
                                         std::initializer_list<int>{saturated<int>(step)});
    amount_->call_all("Всё");
    amount_->least = amount_->batch = step;
    amount_->limit = [this] { return lot_.amount; };
    slider_ = &parent.make<Slider>(static_cast<double>(step), static_cast<double>(most),
                                   static_cast<double>(step));
    // The slider and the number field follow each other, and whichever is moved brings the total
    // up to date.
    slider_->changed.connect(*this, [this](double value) {
        amount_->set_value(rounded(value));
        show_total();
    });
    amount_->changed.connect(*this, [this] {
        slider_->set_value(static_cast<double>(amount_->value()));
        show_total();
    });
}

std::int64_t LotSheet::count() const { return picks_count() ? amount_->value() : lot_.amount; }

void LotSheet::show_total() {
    // No cost means that this count can't be bought. The text then names the rule for the amount,
    // and refresh() disables the button by the same test.
    const auto cost = cost_of(lot_, count());
    if (cost) {
        total_->set_text("Итого: %s шт за %s %s", group_digits(count()), group_digits(*cost),
                         currency_word(window_, lot_.currency));
        bars_->set_text(as_is(bar_text(window_, *cost, lot_.currency, auction_.config)));
    } else {
        total_->set_text("Количество должно быть кратно %s (не больше %s)",
                         group_digits(least_count(lot_)), group_digits(lot_.amount));
        bars_->set_text("");
    }
    total_->set_colour(cost ? GOLD : BAD);
    // An earlier complaint, such as one about too large a sum, no longer applies once the amount
    // has changed.
    complain({});
    bars_->set_visible(!bars_->text().empty());
    refresh();
}

// --- orders ---

void LotSheet::add_buttons() {
    foot_.make<PushButton>("История цен", [this] { ask_history(); });
    favourite_ = &foot_.make<PushButton>("", [this] { press_favourite(); });
    if (auction_.config.extended && !lot_.mine)
        foot_.make<PushButton>("Заявка скупки", [this] {
            window_.open_sheet<OrderForm>(OrderWish{lot_.item, lot_.enchant, ""});
        });
    // Whether the button buys or takes back is settled here by lot_.mine, both for the request's
    // name and for the action.
    make_order_button(lot_.mine ? "refund" : "buy",
                      [this] { lot_.mine ? take_back(window_, lot_) : buy(); });

    alert_->make<Paragraph>("Оповещать, если цена за 1 шт не больше:", 17, TEXT);
    auto& alert_row = alert_->make<Row>();
    alert_price_ = &expand(alert_row.make<NumberField>());
    alert_price_->set_min_size({0, 52});
    alert_price_->set_placeholder("любая");
    alert_price_->set_text("");
    alert_row.make<PushButton>("Добавить", [this] { add_favourite(); });
    // Stays hidden until press_favourite() opens it for an item that isn't a favourite yet.
    alert_->set_visible(false);
}

// Also runs when the favourites change, so the star and the disabled state follow without the
// sheet being opened again.
void LotSheet::refresh() {
    if (lot_.mine)
        show_order("Снять с продажи", true);
    else
        show_order("Купить", cost_of(lot_, count()).has_value());
    favourite_->set_text(auction_.is_favourite(lot_.item) ? "★ В избранном" : "☆ В избранное");
    favourite_->set_disabled(auction_.requests.is_ordered("fav"));
}

void LotSheet::buy() {
    const std::int64_t pieces = count();
    const auto cost = cost_of(lot_, pieces);
    // Says nothing, as show_total() has already explained what is wrong with the amount.
    if (!cost) return;
    // The upper limit is checked here for currencies other than MONEY only.
    if (lot_.currency != MONEY && *cost > LARGEST_PRICE)
        return complain("Сумма слишком велика - купите меньше");
    const auto& i18n = service<I18n>();
    std::string question =
        i18n.t("Купить %s\n%s шт за %s %s?", item_name(*this, lot_.item, lot_.enchant),
               group_digits(pieces), group_digits(*cost), currency_word(*this, lot_.currency));
    const std::string bars = bar_text(*this, *cost, lot_.currency, auction_.config);
    if (!bars.empty()) question += "\n" + bars;
    // The number of pieces is fixed as the question is asked, so the purchase matches the text
    // even if the amount is changed before the answer.
    ask_yes_no(*this, {.text = as_is(question), .yes = "Купить", .no = "Отмена"},
               [this, pieces](bool yes) {
                   if (yes) auction_.buy(lot_, pieces);
               });
}

// Used by both the sheet and the list of own lots. The extended auction takes the lot back at
// once; otherwise the player has to agree first, as there may be a fee. Nothing happens while an
// earlier request is under way.
void take_back(AuctionWindow& window, const AuctionLot& lot) {
    if (window.auction.requests.is_ordered("refund")) return;
    if (window.auction.config.extended) {
        window.auction.take_back(lot);
        return;
    }
    const auto& i18n = window.service<I18n>();
    std::string question = i18n.t("Снять с продажи?\n%s", lot_title(window, lot));
    // The fee is mentioned only if it names an item and a count above zero.
    if (const auto& [item, count] = window.auction.config.refund_fee; item > 0 && count > 0)
        question +=
            "\n" + i18n.t("Плата за снятие: %s × %s", group_digits(count), item_name(window, item));
    ask_yes_no(window, {.text = as_is(question), .yes = "Снять", .no = "Отмена"},
               [&window, lot](bool yes) {
                   if (yes) window.auction.take_back(lot);
               });
}

// --- favourites ---

void LotSheet::press_favourite() {
    constexpr std::size_t MOST = 20;
    // Removal is tried first, so it still works when the list is full; the limit holds back only
    // new favourites.
    if (auction_.is_favourite(lot_.item))
        auction_.remove_favourite(lot_.item);
    else if (auction_.favourites.size() >= MOST)
        complain({"В избранном уже %d предметов", MOST});
    else
        alert_->set_visible(true);
}

void LotSheet::add_favourite() {
    // The row stays open if the favourite wasn't accepted, so the price typed is still there.
    if (auction_.add_favourite({lot_.item, lot_.enchant, alert_price_->value(), lot_.currency}))
        alert_->set_visible(false);
}

// --- what it has cost ---

void LotSheet::ask_history() {
    history_->free_children();
    // This label also marks that the sheet has asked: the two handlers below ignore answers while
    // history_ has no children.
    history_->make<Label>("Загрузка...", 17, DIM);
    auction_.ask_history(lot_.item, lot_.enchant);
}

void LotSheet::say_of_history(const Phrase& failure) {
    if (history_->children().empty()) return;  // asked for by another sheet
    history_->free_children();
    history_->make<Paragraph>(failure, 16, BAD);
}

void LotSheet::show_history() {
    const auto& history = auction_.history;
    const bool asked = !history_->children().empty();
    // The history is shared by all sheets, so an answer about another item is passed over and the
    // loading label stays.
    if (!asked || !history || history->item != lot_.item) return;
    history_->free_children();
    if (history->sales <= 0) {
        history_->make<Label>("Продаж за 30 дней нет", 17, DIM);
        return;
    }
    const auto price = [](std::int64_t value) { return group_digits(value); };
    history_->make<Paragraph>(
        Phrase("За 30 дней (%d продаж), за 1 шт: средняя %s, мин. %s, макс. %s %s", history->sales,
               price(history->average), price(history->least), price(history->most),
               currency_word(*this, history->currency)),
        17, GOLD);
    for (const AuctionSale& sale : history->last) {
        // The time is turned into the local calendar; 5 March, 9:07 is written "05.03 09:07".
        const CalendarTime at = Clock::local(static_cast<double>(sale.time));
        history_->make<Label>(
            as_is(service<I18n>().t("%02d.%02d %02d:%02d   %s шт   по %s %s", at.day, at.month,
                                    at.hour, at.minute, group_digits(sale.count),
                                    price(sale.unit_price), currency_word(*this, sale.currency))),
            16, TEXT);
    }
}

}  // namespace kv
