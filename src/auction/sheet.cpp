/*
 * Provides the frame that auction sheets share: scaled content, a sum, a complaint and an order
 * button, plus texts about proceeds, limits and bars. A subclass fills body_, calls
 * make_order_button() once and then show_order() from its refresh(), which runs whenever the
 * pending orders change. show_order() notes whether an order began while this sheet was open, and
 * take_result() relies on that to tell its own result from an earlier sheet's.
 */
#include "auction/sheet.h"

#include "auction/auction_window.h"
#include "auction/price_texts.h"
#include "auction/sums.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "faces/sound.h"
#include "kit/bag.h"
#include "kit/fitting_area.h"
#include "kit/items.h"
#include "kit/num_pad.h"

namespace kv {

constexpr float WIDTH = 1040;

AuctionSheet::AuctionSheet(AuctionWindow& window, Phrase title)
    : ModalWindow(std::move(title), WIDTH),
      window_(window),
      auction_(window.auction),
      body_(box.make<FittingArea>(0.6f).make<Column>()),
      sum_(box.make<Paragraph>("", 19, GOLD)),
      complaint_(box.make<Paragraph>("", 18, BAD)),
      foot_(box.make<Row>()) {
    complaint_.set_visible(false);
    sum_.set_align(Align::centre);
    sum_.set_visible(false);
    auction_.requests.orders_changed.connect(*this, [this] { refresh(); });
    window.service<Bag>().changed.connect(*this, [this] { take_bag(); });
    closed.connect(*this, [this] { auction_.end_probes(); });
}

void AuctionSheet::on_pointer(PointerEvent& event) {
    // Only presses count; other pointer events must not close the sheet.
    if (!event.presses()) return;
    // The keypad has seen the press first, but stays until the frame's end.
    if (event.kind == PointerEvent::Kind::down) closes_pad_ = find_below<NumPad>();
    // Closing waits for the release. If a keypad was open at the press, this release is spent on
    // it, and the next press can close the sheet. A cancelled one does nothing.
    if (event.kind == PointerEvent::Kind::up && !event.cancelled && !closes_pad_) dismiss();
}

void AuctionSheet::take_result(const Auction::Result& result) {
    if (result.order != order_) return;
    // given_ is reset as it is read, so one order accounts for one result.
    if (!std::exchange(given_, false)) return refresh();  // an earlier sheet has given it
    result.good ? dismiss() : complain(result.text);
}

Paragraph& AuctionSheet::make_head(std::int32_t item, Phrase name, Phrase note) {
    auto& head = body_.make<Row>(12);
    head.make<IconSlot>(window_.service<GameData>().item_icon(item), 60.0f);
    auto& texts = expand(head.make<Column>(2, Align::centre));
    texts.make<Paragraph>(std::move(name), 20, GOLD);
    auto& line = texts.make<Paragraph>("", 16, DIM);
    // Has to be tested before the move below, which may leave note empty. The line is returned
    // even when hidden.
    line.set_visible(!note.empty());
    line.set_text(std::move(note));
    return line;
}

void AuctionSheet::make_order_button(const char* order, std::function<void()> when_pressed) {
    order_ = order;
    // An order already running when the sheet opens is recorded here, so show_order() doesn't take
    // it for this sheet's own.
    under_way_ = auction_.requests.is_ordered(order_);
    button_ = &expand(foot_.make<PushButton>("", std::move(when_pressed), Vec2(260, 60)), 1.4f);
}

// Does nothing without a button or while it is disabled, so an order can't be given twice this
// way.
void AuctionSheet::press_order() {
    if (!button_ || button_->disabled()) return;
    if (auto* sounds = tree().find_service<SoundBoard>()) sounds->click();
    button_->press();
}

// Needs make_order_button() to have run, as button_ is used unchecked. given_ is set only on the
// change from idle to waiting; repeated calls during the wait leave it alone.
void AuctionSheet::show_order(Phrase idle, bool possible) {
    const bool waits = auction_.requests.is_ordered(order_);
    if (waits && !under_way_) given_ = true;
    under_way_ = waits;
    button_->set_text(waits ? "Ждём ответа..." : std::move(idle));
    button_->set_disabled(waits || !possible);
}

void AuctionSheet::say_sum(Phrase text, Colour colour) {
    sum_.set_visible(!text.empty());
    sum_.set_text(std::move(text));
    sum_.set_colour(colour);
}

void AuctionSheet::complain(Phrase text) {
    complaint_.set_visible(!text.empty());
    complaint_.set_text(std::move(text));
}

std::string proceeds_text(const Node& from, std::int64_t sum, const AuctionConfig& config) {
    return from.service<I18n>().t("Вы получите %s кест после налога %s%%",
                                  group_digits(sum - sale_tax(sum, config.sale_tax)),
                                  percent_text(config.sale_tax));
}

AuctionLimit limit_of(const Node& from, Own kind, const Auction& auction) {
    struct Kind {
        const char* name;
        std::int64_t Auction::OwnCounts::*own;
        std::int64_t AuctionConfig::*most;
    };
    // Indexed by the value of Own, so the rows must keep the order of that enum.
    constexpr Kind KINDS[]{
        {"лотов", &Auction::OwnCounts::lots, &AuctionConfig::most_lots},
        {"комплектов", &Auction::OwnCounts::packages, &AuctionConfig::most_packages},
        {"заявок", &Auction::OwnCounts::orders, &AuctionConfig::most_orders}};
    const auto& [name, own, limit] = KINDS[static_cast<std::size_t>(kind)];
    const auto& i18n = from.service<I18n>();
    const std::string what = i18n.t(name);
    const std::int64_t most = auction.config.*limit;
    // Until the player's own counts are known only the limit is named, and it doesn't count as
    // reached.
    if (!auction.own) return {i18n.t("Лимит: не больше %d %s на персонажа", most, what), false};
    // Unary * binds tighter than .*, so this reads the chosen member of the counts held in
    // auction.own. With a limit of 5, a count of 4 passes and 5 is reached.
    const std::int64_t count = *auction.own.*own;
    if (count < most) return {i18n.t("Лимит: %d из %d %s на персонажа", count, most, what), false};
    return {i18n.t("У вас уже %d %s - это предел. Снимите что-нибудь в «Мои лоты».", count, what),
            true};
}

std::string bar_text(const Node& from, std::int64_t sum, std::int32_t currency,
                     const AuctionConfig& config) {
    // With a limit of 2,000,000,000 and bars worth 1,000,000,000, a sum of 2,500,000,000 becomes 2
    // bars and a rest of 500,000,000.
    const auto [bars, rest] = split_into_bars(sum, currency, config);
    if (bars <= 0) return "";
    const auto& i18n = from.service<I18n>();
    std::string text =
        i18n.t("Сумма больше %s кест - она идёт слитками: %s × %s", group_digits(config.bar_limit),
               group_digits(bars), item_name(from, config.bar));
    if (rest > 0) text += " " + i18n.t("и %s кест", group_digits(rest));
    return text + " " + i18n.t("(слиток = %s кест, без сдачи)", group_digits(config.bar_value));
}

}  // namespace kv
