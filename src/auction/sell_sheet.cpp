/*
 * Asks how much of a bag item to sell and for what price, then places the order after a yes/no
 * question. The inputs report to show_sum(), which works out the sum, rewrites the notes and ends
 * in refresh(), where is_possible() switches the order button. Pressing that runs ask(), which
 * checks again before it asks. in_batches_ is fixed at opening and decides whether the price is
 * for one piece or the whole pile, while config.extended selects the price field and the tax
 * rules. The item is looked up by obj_ each time, since it can leave the bag meanwhile.
 */
#include "auction/sell_sheet.h"

#include <algorithm>

#include "auction/auction_window.h"
#include "auction/order_sheet.h"
#include "auction/price_texts.h"
#include "auction/sums.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/ui/slider.h"
#include "kit/augments.h"
#include "kit/forms.h"
#include "kit/items.h"

namespace kv {

// Does nothing if the item has already left the bag.
void open_sale(AuctionWindow& window, std::int32_t obj) {
    if (const ItemRecord* item = inventory(window).find(obj)) window.open_sheet<SellSheet>(*item);
}

// Batches are used for a pile that allows them, and for a single piece only if it can't be sold
// plainly; a single piece that allows both goes the plain way. head_ is built from owned_text(),
// which reads obj_ and owned_, so those two must stay declared before it.
SellSheet::SellSheet(AuctionWindow& window, const ItemRecord& item)
    : AuctionSheet(window, "Выставить на аукцион"),
      obj_(item.obj),
      id_(item.id),
      in_batches_(auction_.sellable_in_batches.contains(item.obj) &&
                  (item.count > 1 || !auction_.sellable.contains(item.obj))),
      owned_(item.count),
      head_(make_head(item.id, as_is(item_name(window, item.id, item.enchant)), owned_text())) {
    // offers_ is made first so that it lies above the inputs. show_sum() has to come last: it
    // writes to note_, reads the price field and sets the order button, all of which must exist by
    // then.
    offers_ = &body_.make<Column>();
    auto& halves = body_.make<Row>(24);
    auto& inputs = expand(halves.make<Column>());
    if (in_batches_ && item.count > 1) add_picker(inputs);
    note_ = &expand(halves.make<Column>()).make<Paragraph>("", 17, TEXT);
    add_price(inputs);
    make_order_button("sell", [this] { ask(); });
    show_sum();
}

// --- inputs ---

void SellSheet::add_picker(Column& parent) {
    const std::int64_t most = owned_;
    parent.make<Label>("Сколько выставить", 17, DIM);
    amount_ = &parent.make<AmountPicker>(most, most);
    amount_->call_all("Всё");
    amount_->least = 1;
    // Reads owned_ at the time of asking, so the limit follows the bag.
    amount_->limit = [this] { return owned_; };
    slider_ = &parent.make<Slider>(1, static_cast<double>(most));
    slider_->set_value(static_cast<double>(most));
    // Slider and field copy their value to each other, and either one brings the sum up to date.
    slider_->changed.connect(*this, [this](double value) {
        amount_->set_value(rounded(value));
        show_sum();
    });
    amount_->changed.connect(*this, [this] {
        slider_->set_value(static_cast<double>(amount_->value()));
        show_sum();
    });
}

void SellSheet::add_price(Column& parent) {
    parent.make<Label>(in_batches_ ? "Цена за 1 шт" : "Цена за предмет", 17, DIM);
    if (!auction_.config.extended) {
        plain_price_ = &parent.make<NumberField>(0, LARGEST_PRICE);
        plain_price_->set_min_size({0, 56});
        plain_price_->set_placeholder("цена");
        plain_price_->set_text("");
        plain_price_->changed.connect(*this, &SellSheet::show_sum);
        return add_currencies(parent);
    }
    // There are no currency buttons in this branch, so a currency left over from another sale is
    // replaced here.
    window_.sale_currency = MONEY;
    price_ = &parent.make<PriceField>(LARGEST_PRICE);
    price_->changed.connect(*this, &SellSheet::show_sum);
    auto& market = parent.make<MarketBox>(auction_, *price_);
    // The price field holds the price of one piece in batches, but of the whole pile otherwise, so
    // the market box is told which number of pieces it stands for.
    market.pieces = [this] { return in_batches_ ? 1 : count(); };
    market.wanted.connect(*this, &SellSheet::offer);
    const ItemRecord& sold = *item();
    constexpr float OFFER = 56;  // comes later, and nothing may move then
    // fits() accepts no augmented item for a buy order, so no room is kept for an offer then.
    if (!is_augmented(sold)) offers_->set_min_size({0, OFFER});
    market.ask(sold.id, sold.enchant, MarketBox::Enchant::exactly, !is_augmented(sold));
}

void SellSheet::add_currencies(Column& parent) {
    const AuctionConfig& rules = auction_.config;
    // A copy, because the item itself is struck from the list below: it can't be sold for its own
    // kind.
    auto currencies = in_batches_ ? rules.batch_currencies : rules.currencies;
    std::erase(currencies, id_);
    // A reference into the window, so the last choice carries over to the next sheet. If it isn't
    // allowed for this item, the first allowed currency replaces it, or MONEY if the list is
    // empty.
    std::int32_t& chosen = window_.sale_currency;
    if (std::ranges::find(currencies, chosen) == currencies.end())
        chosen = currencies.empty() ? MONEY : currencies[0];
    parent.make<Label>("Валюта", 17, DIM);
    auto& buttons = parent.make<Wrap>();
    const auto group = std::make_shared<ButtonGroup>();
    for (const std::int32_t currency : currencies) {
        auto& button =
            buttons.make<PushButton>(as_is(currency_title(window_, currency)), [this, currency] {
                window_.sale_currency = currency;
                show_sum();
            });
        button.set_icon(window_.service<GameData>().item_icon(currency), 26);
        button.set_group(group);
        button.set_on(currency == chosen);
    }
}

// Replaces an earlier offer. The number shown is the smaller of what the order still wants and
// what the player has: 30 wanted and 12 owned gives 12. The button keeps its own copy of the
// order, as the reference need not outlive this call.
void SellSheet::offer(const AuctionOrder& order) {
    offers_->free_children();
    const std::int64_t wanted = std::min(order.left, item() ? std::int64_t{item()->count} : 1);
    offers_
        ->make<PushButton>(Phrase("Есть заявка скупки: %s за шт (купят %s шт) - Сдать сразу",
                                  group_digits(order.unit_price), group_digits(wanted)),
                           [this, order] { window_.open_sheet<OrderSheet>(order, obj_); })
        .set_style(Tone::text, GOOD);
}

// --- what the player has ---

Phrase SellSheet::owned_text() const {
    const auto& i18n = window_.service<I18n>();
    std::string note = i18n.t("У вас: %s шт", group_digits(owned_));
    if (item() && is_augmented(*item())) note += "   " + i18n.t("аугментирован");
    return as_is(note);
}

// Bag changes that leave this item's count alone end at the exchange, so they don't disturb what
// has been typed. If the item is gone, owned_ becomes 0, the inputs stay as they are and
// is_possible() turns the button off.
void SellSheet::take_bag() {
    const std::int32_t owned = item() ? item()->count : 0;
    if (std::exchange(owned_, owned) == owned) return;
    head_.set_text(owned_text());
    if (amount_ && owned > 0) {
        amount_->field().set_max(owned);
        slider_->set_most(owned);
        // Done after both controls have the new maximum, so the slider ends up at the field's
        // value.
        slider_->set_value(static_cast<double>(amount_->value()));
    }
    if (!in_batches_ && owned > 0) {  // the price was for all of them
        // The open question quotes a price for the old pile, and a yes would sell the new one for
        // it.
        if (question_) question_->free();
        price_ ? price_->set_text("") : plain_price_->set_text("");
        // show_sum() clears a complaint only when there is a sum, so this one stays until a price
        // is entered again.
        complain("Количество изменилось - укажите цену ещё раз");
    }
    show_sum();
}

// --- what it comes to ---

const ItemRecord* SellSheet::item() const { return inventory(window_).find(obj_); }

// Without a picker this is 1 for a batch sale, the whole pile for a plain one, and 1 if the item
// is gone.
std::int64_t SellSheet::count() const {
    if (amount_) return amount_->value();
    return in_batches_ || !item() ? 1 : item()->count;
}

std::int64_t SellSheet::price() const { return price_ ? price_->value() : plain_price_->value(); }

// Only a batch sale multiplies: 200 pieces at 50 come to 10,000, while a plain pile of 200 priced
// at 50 comes to 50. Empty means there is no usable price or the product is too large.
std::optional<std::int64_t> SellSheet::sum() const {
    const std::int64_t price = this->price();
    if (in_batches_) return listing_sum(count(), price, window_.sale_currency);
    return price > 0 ? std::optional(price) : std::nullopt;
}

// The order of the tests matters: item() and sum are checked before they are dereferenced. The
// limit on lots blocks a sale only in the extended auction.
bool SellSheet::is_possible() const {
    const auto sum = this->sum();
    return item() && sum && count() >= 1 && count() <= item()->count &&
           payable(*sum, window_.sale_currency, auction_.config) &&
           !(auction_.config.extended && limit_of(window_, Own::lots, auction_).reached);
}

std::string SellSheet::tax_text() const {
    const auto& i18n = window_.service<I18n>();
    const AuctionConfig& rules = auction_.config;
    if (rules.extended)
        return i18n.t("Налог с продажи: %s%% (выставление бесплатно)",
                      percent_text(rules.sale_tax));
    const bool augmented = item() && is_augmented(*item());
    const auto& [fee_item, fee] = augmented ? rules.augmented_fee : rules.fee;
    const double percent = augmented ? rules.augmented_tax : rules.tax;
    std::string tax;
    // The fee and the percentage apply to plain sales only, so a batch sale reads "нет". Both
    // parts may appear, joined by a plus: a price of 1000 at 5% adds 50 to the fee.
    if (!in_batches_ && fee_item > 0 && fee > 0)
        tax = group_digits(fee) + " × " + item_name(window_, fee_item);
    if (!in_batches_ && percent > 0)
        tax += (tax.empty() ? "" : " + ") + group_digits(listing_tax(price(), percent)) + " " +
               currency_word(window_, window_.sale_currency) + " (" + percent_text(percent) + "%)";
    return i18n.t("Налог за выставление: %s", tax.empty() ? i18n.t("нет") : tax);
}

// Also called from the constructor, where refresh() resolves to this class's version.
void SellSheet::show_sum() {
    const auto sum = this->sum();
    if (sum) complain({});
    show_notes(sum.value_or(0));
    const std::string currency = currency_word(window_, window_.sale_currency);
    const auto& i18n = window_.service<I18n>();
    if (price() == 0)
        say_sum("Введите цену", DIM);
    else if (!sum)
        say_sum("Сумма слишком велика - уменьшите цену или количество", BAD);
    else
        say_sum(
            as_is(i18n.t("Весь лот: %s %s", group_digits(*sum), currency) +
                  (auction_.config.extended ? " · " + proceeds_text(window_, *sum, auction_.config)
                                            : "")),
            GOLD);
    refresh();
}

void SellSheet::show_notes(std::int64_t sum) {
    const auto& i18n = window_.service<I18n>();
    const AuctionConfig& rules = auction_.config;
    const std::string currency = currency_word(window_, window_.sale_currency);
    std::string notes;
    // Skips empty lines, so bar_text() may return "" without leaving a gap.
    const auto add = [&notes](const std::string& line) {
        if (!line.empty()) notes += (notes.empty() ? "" : "\n") + line;
    };
    if (sum > 0 && in_batches_)
        add(i18n.t("Выставляете %s шт по %s %s за 1 шт", group_digits(count()),
                   group_digits(price()), currency));
    if (sum > 0) add(bar_text(window_, sum, window_.sale_currency, rules));
    if (rules.extended) {
        const AuctionLimit limit = limit_of(window_, Own::lots, auction_);
        add(i18n.t("Выставление бесплатно, налог %s%% с продажи. Срок: %d дн.",
                   percent_text(rules.sale_tax), rules.sale_days));
        add(limit.text);
        note_->set_colour(limit.reached ? BAD : DIM);
    } else if (sum > 0) {
        add(tax_text());
        add(i18n.t("Вы получите после продажи: %s %s", group_digits(sum), currency));
        add(i18n.t("Срок на аукционе: %d дн.", rules.days));
    }
    note_->set_text(as_is(notes));
}

void SellSheet::refresh() {
    const auto sum = this->sum();
    // is_possible() implies a sum, which makes reading *sum below valid. At 5% tax a sum of 1000
    // is shown as 950 to receive.
    if (!is_possible() || !auction_.config.extended) return show_order("Выставить", is_possible());
    show_order({"Выставить за %s - получите %s", short_price(window_, *sum),
                short_price(window_, *sum - sale_tax(*sum, auction_.config.sale_tax))},
               true);
}

void SellSheet::ask() {
    if (!is_possible()) return;
    // The answer's callback gets these copies, so a yes orders the count, price and currency that
    // the question named, whatever the inputs hold by then.
    const std::int64_t pieces = count(), price = this->price(), sum = *this->sum();
    const std::int32_t currency = window_.sale_currency;
    const std::string word = currency_word(*this, currency);
    const std::string name = item_name(*this, id_, item()->enchant);
    const auto& i18n = service<I18n>();
    std::string question =
        in_batches_
            ? i18n.t("Выставить %s\n%s шт по %s %s за 1 шт?\nВесь лот: %s %s", name,
                     group_digits(pieces), group_digits(price), word, group_digits(sum), word)
        : pieces > 1 ? i18n.t("Выставить %s\n%s шт за %s %s?", name, group_digits(pieces),
                              group_digits(price), word)
                     : i18n.t("Выставить %s\nза %s %s?", name, group_digits(price), word);
    question += "\n" + tax_text();
    if (auction_.config.extended) question += "\n" + proceeds_text(*this, sum, auction_.config);
    // Kept in question_ so that take_bag() can close it. sell() is given no count: it stands for
    // the pile at one price, whereas sell_in_batches() takes the pieces and the price of one.
    question_ = ask_yes_no(*this, {.text = as_is(question), .yes = "Выставить", .no = "Отмена"},
                           [this, pieces, price, currency](bool yes) {
                               if (!yes) return;
                               if (in_batches_)
                                   auction_.sell_in_batches(obj_, pieces, currency, price);
                               else
                                   auction_.sell(obj_, currency, price);
                           });
}

}  // namespace kv
