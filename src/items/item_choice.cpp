/*
 * Fills a scrolling grid with the bag's items that pass a filter and reports the one the player
 * presses. Each call of offer() reads the inventory anew, sorts what fits and hands it to the
 * cells, which are kept and used again. Callers deal in object numbers alone: a cell emits its
 * object through `chosen`, and mark() finds a cell by it.
 */
#include "items/item_choice.h"

#include <algorithm>

#include "engine/ui/label.h"

namespace kv {

class ItemChoice::Place : public ItemPlace {
public:
    explicit Place(Signal<std::int32_t>& chosen) : ItemPlace(CELL) {
        set_translates(false);
        exact = true;
        down.connect(*this, [this] { touched_ = obj(); });
        up.connect(*this, [this] { touched_ = 0; });
        // Another thing may have moved here under the finger.
        pressed.connect(*this, [this, &chosen] {
            // With 0 there is no touched object to compare with, so the press counts.
            if (touched_ == 0 || touched_ == obj()) chosen.emit(obj());
        });
    }

    static constexpr float CELL = 84, GAP = 6;

    void show_choice(const ItemRecord& item) {
        show_item(&item);
        set_tooltip(item_name(*this, item.id, item.enchant));
        // exchange() stores the new state and returns the old one, so the cell redraws here only
        // when the "E" appears or goes.
        if (std::exchange(worn_, item.equipped) != item.equipped) redraw();
    }

    void draw(Canvas& canvas) override {
        constexpr Colour WORN = Colour::hex(0x9fd0ff);
        constexpr float MARGIN = 5;
        ItemPlace::draw(canvas);
        if (worn_)
            canvas.text({MARGIN, size().y - MARGIN}, "E",
                        {.size = 16, .colour = WORN, .outline = 4}, size().x - 2 * MARGIN,
                        Align::end);
    }

private:
    bool worn_ = false;
    std::int32_t touched_ = 0;  // 0: no finger is on it
};

ItemChoice::ItemChoice(int columns) {
    constexpr float BAR = 20, ROWS = 2.5f;  // half a row tells that there are more
    constexpr float STEP = Place::CELL + Place::GAP;
    // A step is 84 + 6 = 90, so ten columns ask for 920 by 225.
    set_min_size({static_cast<float>(columns) * STEP + BAR, ROWS * STEP});
    auto& all = make<Column>(0);
    hint_ = &all.make<Paragraph>("", 18, DIM);
    grid_ = &all.make<Wrap>(Vec2(Place::GAP));
}

void ItemChoice::offer(const std::function<bool(const ItemRecord&)>& fits, const Order& order,
                       Phrase when_none) {
    std::vector<const ItemRecord*> items;
    for (const auto& [obj, item] : inventory(*this))
        if (fits(item)) items.push_back(&item);
    std::ranges::stable_sort(items, {}, [&](const ItemRecord* item) {
        // false sorts before true: with worn_last unset a worn item gives false and leads, with it
        // set it gives true and trails. Equal keys keep the inventory's order.
        return std::pair(item->equipped == worn_last, order(*item));
    });
    while (places_.size() < items.size()) places_.push_back(&grid_->make<Place>(chosen));
    for (std::size_t i = 0; i < places_.size(); ++i) {
        // Cells are not removed when fewer items fit; the spare ones are hidden and wait for a
        // longer list.
        places_[i]->set_visible(i < items.size());
        if (i < items.size()) places_[i]->show_choice(*items[i]);
    }
    hint_->set_text(items.empty() ? std::move(when_none) : Phrase());
    hint_->set_visible(items.empty());
}

void ItemChoice::mark(std::int32_t obj) {
    for (Place* place : places_) place->set_on(place->obj() == obj);
}

}  // namespace kv
