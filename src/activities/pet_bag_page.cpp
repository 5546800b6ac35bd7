/*
 * Shows what the pet carries beside what the player can hand over, and turns taps into requests to
 * the server. News of either side just sets a flag; the lists are rebuilt by the next renew(),
 * while the weight is written afresh each time. A tap on the pet's item first asks what to do with
 * it, a tap on the player's own goes straight to the count. Nothing is moved here: the rows change
 * once the pet's items or the bag report a change.
 */
#include <algorithm>

#include "activities/pet.h"
#include "activities/pet_page.h"
#include "engine/ui/label.h"
#include "kit/bag.h"
#include "kit/items.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/steady_rows.h"
#include "net/net.h"

namespace kv {
namespace {

class BagPage : public PetPage {
public:
    explicit BagPage(Pet& pet) : pet_(pet) {
        auto& sides = expand(make<Row>(16), 1, 1);
        const auto add = [&sides](const char* title) {
            auto& side = expand(sides.make<Column>(), 1, 1);
            side.make<Label>(title, 17, GOLD).set_ellipsis(true);
            return &side.make<List>("Пусто");
        };
        carried_ = add("У питомца - коснитесь, чтобы забрать/надеть");
        owned_ = add("У вас - коснитесь, чтобы отдать");
        weight_ = &make<Label>("", 17, DIM);
    }

    void ready() override {
        // A change of visibility counts as news too, so the lists are rebuilt when the player
        // comes back to the page.
        const auto outdate = [this] { outdated_ = true; };
        visibility_changed.connect(*this, outdate);
        pet_.items_changed.connect(*this, outdate);
        service<Bag>().changed.connect(*this, outdate);
    }

    void renew() override {
        const PetInfo* info = pet_.info();
        if (!info) return;
        weight_->set_text("Вес питомца: %s / %s", group_digits(info->load),
                          group_digits(info->max_load));
        // Reads and clears the flag in one step. A renew() caused by gauges alone ends here, with
        // the weight already updated.
        if (!std::exchange(outdated_, false)) return;
        fill(*carried_, pet_.items(), &ItemRecord::obj, [this](auto& item) { ask(item); });
        Items owned = inventory(*this);
        // Worn things are not offered. The loop walks the inventory and erases from the copy, so
        // the erasing cannot upset the iteration.
        for (const auto& [obj, item] : inventory(*this))
            if (item.equipped) owned.erase(obj);
        fill(*owned_, owned, &ItemRecord::id, [this](auto& item) { give(item); });
    }

private:
    // The member to sort by is passed in: object for the pet's things, kind for the player's. The
    // sort is stable, so two stacks of one kind keep their order in Items.
    void fill(List& list, const Items& items, std::int32_t ItemRecord::*order,
              std::function<void(const ItemRecord&)> press) {
        std::vector<ItemRecord> sorted;
        for (const auto& [obj, item] : items) sorted.push_back(item);
        std::ranges::stable_sort(sorted, {}, order);
        change_rows(list, sorted, [&list, press](const ItemRecord& item) {
            ItemRow::Line line{.id = item.id, .enchant = item.enchant};
            if (item.equipped)
                line.note = "надето", line.note_colour = GOOD;
            else if (item.count > 1)
                line.note = {"%s шт.", group_digits(item.count)};
            // The row keeps its own copy of the item, since `sorted` is gone by the time of a tap.
            list.rows.make<ItemRow>(std::move(line), [press, item] { press(item); });
        });
    }

    void give(const ItemRecord& item) {
        // Only the object's number is kept for the answer; move() looks up the rest, which may
        // have changed by then.
        ask_count(*this, item, "Отдать питомцу", [this, obj = item.obj](std::int64_t count) {
            move<PetGive>(inventory(*this), obj, count);
        });
    }

    void take(const ItemRecord& item) {
        ask_count(*this, item, "Забрать у питомца", [this, obj = item.obj](std::int64_t count) {
            move<PetTake>(pet_.items(), obj, count);
        });
    }

    // Some of it may be gone meanwhile.
    template <class Wish>
    void move(const Items& owner, std::int32_t obj, std::int64_t count) {
        const ItemRecord* item = owner.find(obj);
        // With 500 asked and 300 left, 300 are sent; with none left, nothing is. The smaller
        // number is found in 64 bits, before it is narrowed for the message.
        if (item && item->count > 0)
            service<Net>().send(
                Wish{obj, static_cast<std::int32_t>(std::min<std::int64_t>(count, item->count))});
    }

    void ask(const ItemRecord& item) {
        auto& question = module_of(*this)->make<ModalWindow>(
            as_is(item_name(*this, item.id, item.enchant)), 520.0f);
        const auto add = [&question](const char* text, Task act) {
            question.box.make<PushButton>(text, [&question, act = std::move(act)] {
                // The question closes before the act, so that a count asked next does not meet it
                // still open.
                question.close();
                act();
            });
        };
        add("Забрать себе", [this, item] { take(item); });
        // One request serves for wearing, taking off and using; just the caption depends on the
        // item's state when it was tapped.
        add(item.equipped ? "Снять" : "Надеть / использовать",
            [this, item] { service<Net>().send(PetUseItem{item.obj}); });
    }

    Pet& pet_;
    List *carried_, *owned_;
    Label* weight_;
    bool outdated_ = true;
};

}  // namespace

std::unique_ptr<PetPage> pet_bag_page(Pet& pet) { return std::make_unique<BagPage>(pet); }

}  // namespace kv
