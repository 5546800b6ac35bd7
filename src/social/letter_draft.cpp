/*
 * Keeps the form of one letter, from begin(), which empties it, to send(), which turns it into a
 * LetterRequest. Items come in by a detour: the button asks the server what may be sent, offer()
 * shows the answer, ask_count() asks how many, and add() puts the record into items_. The rows,
 * the price line and the postage are drawn from that vector, so show_items() has to follow each
 * change of it. After sending, the button stays off until take_answer() is called, by the owner or
 * by the timer.
 */
#include "social/letter_draft.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/text_area.h"
#include "kit/bag.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr std::size_t MOST_ITEMS = 8, LONGEST_NAME = 35, LONGEST_TEXT = 2000;

}  // namespace

ItemRow::Line line_of(const ItemRecord& item) {
    ItemRow::Line line{.id = item.id, .enchant = item.enchant};
    if (item.count > 1) line.right = as_is(group_digits(item.count));
    return line;
}

LetterDraft::LetterDraft() {
    const auto field = [](Node& parent, const char* placeholder, std::size_t limit) {
        auto& made = expand(parent.make<TextField>(placeholder));
        made.set_min_size({0, 56});
        made.set_limit(limit);
        return &made;
    };
    auto& head = make<Row>();
    to_ = field(head, "Кому (имя персонажа)", LONGEST_NAME);
    topic_ = field(head, "Тема", LONGEST_TOPIC);

    auto& middle = expand(make<Row>(12), 1, 1);
    text_ = &expand(middle.make<TextArea>("Текст письма"), 3, 1);
    text_->set_limit(LONGEST_TEXT);
    auto& things = expand(middle.make<Column>(), 2, 1);
    things.make<PushButton>("Вложить предмет", [this] {
        // Set before the request goes out and cleared by offer(), so a list that nobody waits for
        // opens no window.
        wants_items_ = true;
        service<Net>().send(SendableItemsRequest{});
    });
    list_ = &things.make<List>();
    payment_ = &things.make<Row>();
    expand(payment_->make<Label>("Оплата", 18, TEXT));
    price_ = &payment_->make<NumberField>(0, 999'999'999'999);
    price_->set_min_size({200, 56});

    auto& foot = make<Row>();
    foot.make<PushButton>(
        "К списку", [this] { left.emit(); }, Vec2(160, 56));
    postage_ = &expand(foot.make<Label>("", 18, DIM));
    postage_->set_align(Align::end);
    send_ = &foot.make<PushButton>(
        "Отправить", [this] { send(); }, Vec2(180, 56));
}

// Clearing wants_items_ drops a list still under way for the former letter, and take_answer()
// frees a button still waiting on it.
void LetterDraft::begin(const std::string& to, const std::string& topic) {
    to_->set_text(to);
    topic_->set_text(topic);
    text_->set_text("");
    price_->set_value(0);
    items_.clear();
    from_bag_.clear();
    is_sent_ = wants_items_ = false;
    show_items();
    take_answer();
}

std::string LetterDraft::receiver() const { return text::trim(to_->text()); }

// --- things in it ---

void LetterDraft::offer(const std::vector<ItemRecord>& items) {
    constexpr float HEIGHT = 420;
    if (!std::exchange(wants_items_, false)) return;  // he has pressed twice
    std::vector<ItemRecord> offered;
    for (const ItemRecord& item : items) {
        if (service<Bag>().spare(item.obj)) from_bag_.insert(item.obj);
        // Matched by object, not by count: a stack of which a part is attached is not offered
        // again until its row is removed.
        if (!item.equipped && !std::ranges::count(items_, item.obj, &ItemRecord::obj))
            offered.push_back(item);
    }
    if (choice_) choice_->close();
    auto& choice = module_of(*this)->make<ModalWindow>("Вложить предмет", 640.0f);
    choice_ = choice;
    auto& list = choice.box.make<List>("Нет предметов, которые можно отправить");
    list.set_min_size({0, HEIGHT});
    list.fill(std::move(offered), [this, &choice, &list](const ItemRecord& item) {
        list.rows.make<ItemRow>(line_of(item), [this, &choice, item] {
            choice.close();
            ask_count(*this, item, "Вложить в письмо",
                      [this, item](std::int64_t count) { add(item, count); });
        });
    });
}

void LetterDraft::add(ItemRecord item, std::int64_t count) {
    if (items_.size() >= MOST_ITEMS)
        return remark.emit({"Не больше %d предметов в письме", MOST_ITEMS}, BAD);
    item.count = saturated<std::int32_t>(count);
    items_.push_back(item);
    show_items();
}

// Lowers each count to what the bag still has. With 50 attached and 30 left, the item goes on with
// 30 and the result is true; with none left it becomes 0, is removed, and the result is false.
bool LetterDraft::is_complete() {
    for (ItemRecord& item : items_) {
        // The bag did not know this item when it was offered, so its absence there proves nothing.
        if (!from_bag_.contains(item.obj)) continue;
        const ItemRecord* left = service<Bag>().spare(item.obj);
        item.count = left ? std::min(item.count, left->count) : 0;
    }
    // Both the search and the remark must come before erase_if(), which invalidates the iterator.
    // Just the first missing item is named, though all with a count of 0 are removed.
    const auto gone = std::ranges::find(items_, 0, &ItemRecord::count);
    const bool complete = gone == items_.end();
    if (!complete)
        remark.emit({"Нет «%s» в инвентаре", item_name(*this, gone->id, gone->enchant)}, BAD);
    std::erase_if(items_, [](const ItemRecord& item) { return item.count == 0; });
    show_items();
    return complete;
}

void LetterDraft::show_items() {
    // Three items cost 100 + 3 * 1000 = 3100, however many pieces each stack has.
    constexpr std::size_t POSTAGE = 100, FOR_EACH = 1000;
    list_->renew(items_, [this](const ItemRecord& thing) {
        ItemRow::Line line = line_of(thing);
        line.note = "касание - убрать";
        list_->rows.make<ItemRow>(line, [this, obj = thing.obj] {
            std::erase_if(items_, [obj](const ItemRecord& item) { return item.obj == obj; });
            show_items();
        });
    });
    payment_->set_visible(!items_.empty());
    postage_->set_text("Отправка: %s vaded",
                       group_digits(static_cast<std::int64_t>(POSTAGE + FOR_EACH * items_.size())));
}

void LetterDraft::take_answer() { send_->set_disabled(false); }

void LetterDraft::send() {
    constexpr double PATIENCE = 5;  // seconds
    LetterRequest letter{
        .to = receiver(), .topic = text::trim(topic_->text()), .text = text_->text()};
    if (letter.to.empty() || letter.topic.empty())
        return remark.emit("Укажите адресата и тему", BAD);
    // Has to run before the items are copied into the letter, as it may lower their counts.
    if (!is_complete()) return;
    for (const ItemRecord& item : items_) letter.items.push_back({item.obj, item.count});
    // The hidden price field may still hold a number from when something was attached.
    if (!items_.empty()) letter.price = price_->value();
    service<Net>().send(letter);
    is_sent_ = true;
    send_->set_disabled(true);  // or a second tap pays the postage again
    // Otherwise an old timer could free the button early: sent at 0 s, answered, sent again at 3
    // s, it would fire at 5 s, after two seconds instead of five.
    patience_.stop();
    patience_ = after(PATIENCE, [this] { take_answer(); });
}

}  // namespace kv
