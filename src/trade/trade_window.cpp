/*
 * Runs a trade between the player and a partner, from the invitation to its end, and shows the bag
 * and both offers in three lists. The server's messages change the state, and the lists are drawn
 * from that state. A nonzero `partner_` means a trade is on, and most steps check it first. Once
 * either side has confirmed, the bag is locked. Whichever way a trade ends, forget() clears what
 * is left of it.
 */
#include "trade/trade_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "kit/body_masks.h"
#include "kit/invitations.h"
#include "kit/items.h"
#include "kit/old_questions.h"
#include "kit/steady_rows.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "trade/player_name.h"

namespace kv {
namespace {

// What is given leaves the list, and the rows below move up: a finger counts where the row lay when
// it was pressed.
class OwnRow : public ItemRow {
public:
    using ItemRow::ItemRow;

    // Pressed at local y 20, a row that then moves up by 40 would see the resting finger at 60.
    // Adding only the way the finger has gone on the screen keeps it at 20.
    void on_pointer(PointerEvent& event) override {
        if (event.kind == PointerEvent::Kind::down)
            pressed_at_ = event.local, screen_ = event.screen;
        else if (held())
            event.local = pressed_at_ + event.screen - screen_;
        ItemRow::on_pointer(event);
    }

private:
    Vec2 pressed_at_{0, 0}, screen_{0, 0};
};

}  // namespace

TradeWindow::TradeWindow() : WindowModule("Обмен", GameWindow::Size::screen) {
    auto& columns = expand(window.body.make<Row>(12), 1, 1);
    // The title is handed out only where it is asked for: the partner's changes with his name in
    // redraw().
    const auto add_list = [&columns](const char* title, Label** label = nullptr) {
        auto& column = expand(columns.make<Column>(), 1, 1);
        auto& head = column.make<Label>(title, 18, GOLD);
        head.set_ellipsis(true);
        if (label) *label = &head;
        return &column.make<List>("—");
    };
    bag_list_ = add_list("Инвентарь (касание - отдать)");
    my_list_ = add_list("Вы даёте");
    partner_list_ = add_list("Партнёр даёт", &partner_title_);
    auto& foot = window.body.make<Row>(12);
    status_ = &expand(foot.make<Label>("", 18, DIM));
    status_->set_ellipsis(true);
    foot.make<PushButton>(
        "Отмена", [this] { close(); }, Vec2(180, 60));
    confirm_ = &foot.make<PushButton>(
        "Подтвердить", [this] { confirm(); }, Vec2(220, 60));
}

void TradeWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &TradeWindow::take_invitation);
    net.on(*this, &TradeWindow::take_start);
    net.on(*this, &TradeWindow::take_own_offer);
    net.on(*this, &TradeWindow::take_partner_offer);
    net.on(*this, &TradeWindow::take_rest);
    net.on(*this, &TradeWindow::take_confirmation);
    net.on(*this, &TradeWindow::take_end);
    net.on(*this, &TradeWindow::take_message);
    // Titles and status are composed from translated text, so they have to be built again.
    service<I18n>().changed.connect(*this, [this] { redraw_(); });
}

void TradeWindow::request_trade(std::int32_t obj) {
    auto& net = service<Net>();
    // 0 is nobody, and the player cannot trade with himself.
    if (obj != 0 && obj != net.player_obj_id()) net.send(TradeRequest{obj});
}

// --- the server's words ---

void TradeWindow::take_invitation(const TradeInvitation& invitation) {
    constexpr int SECONDS = 15;
    ask_in_turn(*this,
                {.text = {"%s предлагает обмен. Согласиться?", player_name(*this, invitation.from)},
                 .seconds = SECONDS},
                [this](bool yes) { service<Net>().send(TradeAnswer{yes}); });
}

void TradeWindow::take_start(const TradeStart& start) {
    // This must come first, as it sets `partner_` to 0 and hides the window. The partner has to be
    // known before redraw(), which does nothing without one, and the lists are filled before the
    // window opens.
    forget();
    partner_ = start.partner;
    for (const TradedItem& item : start.items) bag_.set(item.obj, item);
    redraw();
    open();
}

void TradeWindow::take_rest(const TradeRest& rest) {
    const ItemRecord& item = rest.item;
    // What is not in the bag is ignored, so a late message after the trade, when the bag is empty,
    // adds nothing.
    if (!bag_.contains(item.obj)) return;
    if (item.count > 0)
        bag_.set(item.obj, item);
    else
        bag_.erase(item.obj);
    redraw_();
}

void TradeWindow::take_confirmation(const PartnerConfirmed&) {
    if (!partner_) return;
    partner_confirmed_ = true;
    if (count_form_) count_form_->close();  // nothing more can be given
    redraw_();
}

void TradeWindow::take_end(const TradeEnd& end) {
    log::print("[trade] done {}", end.result);
    // close() would send a refusal here, because `partner_` is still set; forget() sends nothing.
    forget();
}

// The server refuses a confirmation when the offers have changed meanwhile.
void TradeWindow::take_message(const MessageNumber& message) {
    constexpr std::int32_t REFUSED = 22;
    constexpr std::int64_t LATEST_MS = 5000;
    // The message counts as an answer to the confirmation only if one is pending and less than
    // five seconds old. After confirming at 10,000 ms, it is heeded at 14,999 and ignored at
    // 15,000.
    if (!i_confirmed_ || message.id != REFUSED ||
        service<Clock>().ms() - confirmed_ms_ >= LATEST_MS)
        return;
    // This gives the player his button back, since show_status() disables it by this flag alone.
    // If the partner has confirmed, his flag stays and the bag remains locked.
    i_confirmed_ = false;
    refusal_ = service<GameData>().sysmsg(REFUSED);
    redraw_();
}

void TradeWindow::add(Items& offers, const ItemRecord& item) {
    if (!partner_) return;
    service<BodyMasks>().remember(item.id, item.body);
    ItemRecord* present = offers.find(item.obj);
    if (present)
        present->count =
            saturated<std::int32_t>(std::int64_t{present->count} + std::int64_t{item.count});
    else
        offers.set(item.obj, item);
    redraw_();
}

// --- the player's wishes ---

void TradeWindow::offer(std::int32_t obj) {
    const ItemRecord* item = bag_.find(obj);
    if (!item || locked()) return;
    // Only `obj` is captured: take_rest() may replace or erase the item while the form is open,
    // and a pointer to it would not survive that.
    ask_count(*this, *item, "Отдать в обмен", [this, obj](std::int64_t count) {
        const ItemRecord* left = bag_.find(obj);
        if (!left || locked()) return;  // the trade goes on while he thinks
        // The smallest number wins. If he asks for 50, the bag has 30 left and the inventory holds
        // 20, then 20 are offered.
        auto offered = std::min<std::int64_t>(count, left->count);
        if (const ItemRecord* owned = inventory(*this).find(obj))  // he may have used some up
            offered = std::min<std::int64_t>(offered, owned->count);
        service<Net>().send(OfferRequest{.obj = obj, .count = static_cast<std::int32_t>(offered)});
    });
    // Kept so that take_confirmation() can close the form when the partner confirms.
    count_form_ = open_question(*this);
}

void TradeWindow::confirm() {
    if (!partner_) return;
    i_confirmed_ = true;
    refusal_.clear();
    // The five seconds of take_message() start here. The old refusal is cleared too, so that the
    // status speaks of this attempt.
    confirmed_ms_ = service<Clock>().ms();
    service<Net>().send(TradeDecision{true});
    redraw_();
}

void TradeWindow::close() {
    // Leaving is told to the server only during a trade. forget() then sets `partner_` to 0, so
    // closing again sends nothing.
    if (partner_) service<Net>().send(TradeDecision{false});
    forget();
}

void TradeWindow::forget() {
    window.set_visible(false);
    partner_ = 0;
    bag_.clear();
    mine_.clear();
    theirs_.clear();
    i_confirmed_ = partner_confirmed_ = false;
    refusal_.clear();
    dismiss_questions(*this);
}

// --- what he sees ---

void TradeWindow::redraw() {
    // A redraw asked for earlier, or a change of language, may come when the trade is already
    // over.
    if (!partner_) return;
    const std::string name = player_name(*this, partner_);
    window.bar.title.set_text("Обмен с %s", name);
    partner_title_->set_text("%s даёт", name);
    bag_list_->rows.tint.a = locked() ? 0.5f : 1;
    show_items(*bag_list_, bag_);
    show_items(*my_list_, mine_);
    show_items(*partner_list_, theirs_);
    show_status();
}

void TradeWindow::show_items(List& list, const Items& items) {
    // The lock is part of what is compared, so rows change with it even when the items stay the
    // same.
    struct Shown {
        ItemRecord item;
        bool to_give, locked;
        bool operator==(const Shown&) const = default;
    };
    std::vector<Shown> shown;
    // The bag is known by its address, so a copy of it passed in here would be drawn as an offer.
    const bool to_give = &items == &bag_;
    for (const auto& [obj, item] : items)
        if (item.count > 0 || !to_give) shown.push_back({item, to_give, locked()});
    change_rows(list, shown, [this, &list](const Shown& row) {
        const ItemRecord& item = row.item;
        ItemRow::Line line{.id = item.id, .enchant = item.enchant};
        // A single item in the bag shows no number, while offered items always do.
        if (!row.to_give || item.count > 1) line.right = as_is(group_digits(item.count));
        if (row.to_give)
            list.rows.make<OwnRow>(line, [this, obj = item.obj] { offer(obj); })
                .set_disabled(row.locked);
        else
            list.rows.make<ItemRow>(line);
    });
}

void TradeWindow::show_status() {
    constexpr Colour CONFIRMED = Colour::hex(0x70e070);
    const auto& i18n = service<I18n>();
    std::string status;
    const auto add = [&status](const std::string& part) {
        // An empty part adds no separator, so `refusal_` can be passed without a check.
        status += (status.empty() || part.empty() ? "" : "; ") + part;
    };
    if (i_confirmed_) add(i18n.t("вы подтвердили"));
    if (partner_confirmed_) add(i18n.t("партнёр подтвердил"));
    add(refusal_);
    status_->set_text(as_is(status));
    // A refusal outweighs the partner's confirmation in the colour. The button looks only at the
    // player's own flag, so he can still confirm after the partner has.
    status_->set_colour(!refusal_.empty() ? BAD : partner_confirmed_ ? CONFIRMED : DIM);
    confirm_->set_disabled(i_confirmed_);
}

}  // namespace kv
