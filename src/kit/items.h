#pragma once

#include <functional>
#include <string>

#include "faces/item.h"
#include "kit/palette.h"
#include "kit/widgets.h"

// How all windows name, show and count items. `from` is any node in the tree.
namespace kv {

class Label;

// "+3 Лук Ветра"; also for what only looks like an item, such as fame.
std::string item_name(const Node& from, std::int32_t id, int enchant = 0);

const Items& inventory(const Node& from);
std::int64_t count_owned(const Items& items, std::int32_t id);  // without what is worn

// Over 100 000 in thousands, over ten millions in millions: "12kk".
std::string short_count(std::int64_t count);
Colour grade_colour(std::string_view grade);  // "d" to "s"; others are grey

// A line of a list: the item's picture, its name, a note below and a text at the right. Further
// controls go into `content`. Without a listener a press shows what the item can do.
class ItemRow : public ListRow {
public:
    struct Line {
        std::int32_t id;
        int enchant = 0;
        std::string name = {};  // in place of the item's own
        Phrase note = {};
        Phrase right = {};
        Colour note_colour = DIM;
    };
    explicit ItemRow(Line line, std::function<void()> when_pressed = {});
    Widget widget() const override { return Widget::item_row; }
    void ready() override;
    std::int32_t item() const { return id_; }

private:
    const std::int32_t id_;
    const int enchant_;
    IconSlot& icon_;
    Label* name_;
};

// A square with an item's picture, and in its corners what one has to know of it. Draws itself: a
// bag has hundreds.
class ItemCell : public SlotButton {
public:
    explicit ItemCell(float size = 84, std::function<void()> when_pressed = {});

    struct Shown {
        std::int32_t id = 0;  // 0: an empty place
        std::int64_t count = 1;
        int enchant = 0;
        std::string grade = {};  // "d" to "s"
        std::string time_left = {};
        std::string caption = {};  // of an empty place
        bool grey = false;         // it does nothing there now
        bool covered = false;      // by another one, which also takes this place
        std::string pile = {};     // how many, in place of the short form of `count`
        friend bool operator==(const Shown&, const Shown&) = default;
    };
    void show(Shown item);
    const Shown& shown_item() const { return item_; }
    void set_empty_picture(std::string file) { empty_ = std::move(file); }  // for the caption

    std::size_t reads() const override {
        return static_cast<std::size_t>(item_.id) + 1'000'000'000U * item_.enchant;
    }
    void draw(Canvas& canvas) override;

private:
    TexturePtr picture() const;
    void draw_cover(Canvas& canvas) const;
    void draw_corners(Canvas& canvas) const;

    Shown item_;
    std::string empty_;  // file of the game's data, which may be damaged; "": none
};

// Asks how many of a pile; one alone needs no question. Starts with all of them by default.
void ask_count(Node& from, const ItemRecord& item, const std::string& title,
               std::function<void(std::int64_t)> on_done, std::int64_t start = -1);

}  // namespace kv
