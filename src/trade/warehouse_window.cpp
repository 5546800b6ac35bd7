/*
 * Lets the player choose goods to deposit, withdraw or send as freight, and sends the choice to
 * the server. A list of goods from the server ends in show_items(), which keeps the mode and the
 * list; titles, fees, limits and the final request are read from these. Freight takes one step
 * more: a list of receivers opens a question, and its answer asks for the goods. Line numbers are
 * indices into list_.items, so the rows must keep its order.
 */
#include "trade/warehouse_window.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "kit/body_masks.h"
#include "kit/fitting_area.h"
#include "kit/old_questions.h"
#include "net/net.h"

namespace kv {
namespace {

// Also the index of the freight's name in WAREHOUSES.
constexpr std::uint16_t FREIGHT_STORE = 4;

constexpr const char* WAREHOUSES[]{"Склад", "Личный склад", "Склад клана", "Склад замка", "Фрахт"};

struct Terms {
    const char* title;
    const char* action;
    const char* log_name;
    int fee;  // for each thing
};
// Indexed by Mode, so the rows must keep the order deposit, withdrawal, freight.
constexpr Terms TERMS[]{{"%s: положить", "Положить", "deposit", 30},
                        {"%s: забрать", "Забрать", "withdraw", 0},
                        {"%s: отправить", "Отправить", "package", 1000}};

}  // namespace

WarehouseWindow::WarehouseWindow() : GoodsWindow("Склад") {}

void WarehouseWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &WarehouseWindow::take_deposit);
    net.on(*this, &WarehouseWindow::take_withdrawal);
    net.on(*this, &WarehouseWindow::take_freight);
    net.on(*this, &WarehouseWindow::take_receivers);
    service<I18n>().changed.connect(*this, &WarehouseWindow::show_title);
}

void WarehouseWindow::take_freight(const FreightList& list) {
    // Kept until send(), since the request must name the receiver again.
    receiver_ = list.receiver;
    StoreList store{FREIGHT_STORE, list.money, {}};
    for (const auto& item : list.items) store.items.push_back({item});
    show_items(FREIGHT, std::move(store));
}

void WarehouseWindow::take_receivers(const FreightReceivers& list) {
    dismiss_questions(*this);
    auto& question = make<ModalWindow>("Фрахт: кому отправить");
    auto& names = question.box.make<FittingArea>(0.6f).make<Column>();
    if (list.receivers.empty())
        names.make<Paragraph>("Других персонажей нет", 18, DIM).set_align(Align::centre);
    for (const auto& [obj, name] : list.receivers)
        names.make<PushButton>(as_is(name), [this, &question, receiver = obj] {
            question.close();
            service<Net>().send(FreightListRequest{receiver});
        });
    question.box.make<PushButton>("Отмена", [&question] { question.close(); });
}

void WarehouseWindow::show_items(Mode mode, StoreList list) {
    // Mode and list are set before anything is shown, because show_title() and the text of the
    // button depend on them.
    mode_ = mode;
    list_ = std::move(list);
    show_title();
    action.set_text(TERMS[mode_].action);

    std::vector<Line> lines;
    for (const StoredItem& item : list_.items) {
        service<BodyMasks>().remember(item.id, item.body);
        ItemRow::Line line{.id = item.id, .enchant = item.enchant};
        if (item.count > 1) line.note = {"есть: %s", group_digits(item.count)};
        // A withdrawal goes by stored_obj in send(), so its rows carry 0 for obj.
        lines.push_back(
            {.item = line, .most = item.count, .obj = mode == WITHDRAWAL ? 0 : item.obj});
    }
    show(std::move(lines), "Пусто");
}

void WarehouseWindow::show_title() {
    // A warehouse number past the table falls back to the general name at index 0.
    const char* warehouse =
        WAREHOUSES[list_.warehouse < std::size(WAREHOUSES) ? list_.warehouse : 0];
    window.bar.title.set_text(TERMS[mode_].title, service<I18n>().t(warehouse));
}

// The fee is for each chosen line, not each piece: three deposited lines cost 90 whatever their
// counts. Money among them leaves the purse too, so with 1000 in it, depositing 980 comes to 1010
// and disables the button. Without a fee the purse does not matter.
void WarehouseWindow::count_changed() {
    const auto items = chosen();
    const std::int64_t fee = TERMS[mode_].fee * std::ssize(items);
    std::int64_t cost = fee;
    if (fee > 0)
        for (const auto& [line, count] : items)
            if (list_.items[line].id == MONEY) cost += count;
    const bool too_much = fee > 0 && cost > list_.money;

    const std::string have = group_digits(list_.money);
    money.set_text(fee > 0 ? Phrase("Кеста: %s   Оплата: %s", have, group_digits(fee))
                           : Phrase("Кеста: %s", have));
    money.set_colour(too_much ? BAD : DIM);
    sum.set_text("Выбрано: %d", items.size());
    action.set_disabled(items.empty() || too_much);
}

// Money that is stored cannot pay for it.
std::int64_t WarehouseWindow::limit(std::size_t line) const {
    const StoredItem& item = list_.items[line];
    const int fee = TERMS[mode_].fee;
    if (item.id != MONEY || fee == 0) return item.count;
    // This line is left out of the others and added back as one, so the limit is the same whether
    // it is chosen yet or not. With 10000 in the purse and two other lines to deposit, 10000 - 30
    // * 3 allows 9910.
    const std::int64_t others = std::ssize(chosen()) - (count(line) > 0);
    const std::int64_t payable = list_.money - fee * (others + 1);
    return std::max<std::int64_t>(0, std::min<std::int64_t>(payable, item.count));
}

// A single thing is switched on or off at once, while a pile asks for a number. The limit is
// worked out when the answer comes, from the lines chosen by then.
void WarehouseWindow::press(std::size_t line) {
    const StoredItem& item = list_.items[line];
    if (item.count <= 1) return choose(line, count(line) > 0 ? 0 : 1);
    ask_count(
        *this, item, TERMS[mode_].action,
        [this, line](std::int64_t count) { choose(line, std::min(count, limit(line))); },
        count(line));
}

void WarehouseWindow::send() {
    std::vector<ItemCount> items;
    for (const auto& [line, count] : chosen()) {
        const StoredItem& item = list_.items[line];
        items.push_back({mode_ == WITHDRAWAL ? item.stored_obj : item.obj, count});
    }
    auto& net = service<Net>();
    if (mode_ == DEPOSIT) net.send(DepositRequest{items});
    if (mode_ == WITHDRAWAL) net.send(WithdrawalRequest{items});
    log::print("[warehouse] {} type {}: {}", TERMS[mode_].log_name, list_.warehouse,
               chosen_items());
    if (mode_ == FREIGHT) net.send(FreightRequest{receiver_, items});
    close();
}

}  // namespace kv
