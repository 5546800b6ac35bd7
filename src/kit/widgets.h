#pragma once

#include <cmath>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/ui/button.h"
#include "engine/ui/picture.h"
#include "engine/ui/scroll_area.h"

namespace kv {

// A button with a text, large enough for any finger.
class PushButton : public Button {
public:
    explicit PushButton(Phrase text, std::function<void()> when_pressed = {}, Vec2 least = {56, 56},
                        float font_size = 20);
};

// A square one with a picture, or whatever is put into it.
class SlotButton : public Button {
public:
    using Button::Button;
    Widget widget() const override { return Widget::slot; }
};

// Side by side, one of them on.
class Tabs : public Row {
public:
    // Where there is little room, `air` is the most that is left beside each name.
    Tabs(const std::vector<std::string>& names, std::function<void(int)> shown,
         float air = INFINITY);

    void show(int tab);  // as if the player had chosen it
    int current() const { return current_; }
    Button& tab(int index) const;

private:
    const std::shared_ptr<ButtonGroup> group_ = std::make_shared<ButtonGroup>();
    const std::function<void(int)> shown_;
    int current_ = 0;
};

// A line of a list. `set_on` shows it as the selected one.
class ListRow : public Button {
public:
    explicit ListRow(std::function<void()> when_pressed = {}, float height = 64);
    Widget widget() const override { return Widget::list_row; }

    Row& content = make<Row>();
};

// A square with a picture, for example of an item.
class IconSlot : public Panel {
public:
    explicit IconSlot(TexturePtr icon = {}, float size = 48);
    Widget widget() const override { return Widget::slot; }

    Picture& picture;
};

// Rows that scroll, in all the room that the parent has left:
//
//     list_->fill(friends_, [this](const Friend& who) { add_row(list_->rows, who); });
//
// Beyond what fits on a screen they come over the next frames, from the list's own copy of what it
// shows. `add` may also ask for the number of the row.
class List : public ScrollArea {
public:
    explicit List(Phrase text_when_empty = {}, float gap = 4);

    Column& rows;
    Phrase when_empty;

    // Other rows, seen from the first one on.
    template <class T, class Add>
    void fill(std::vector<T> shown, Add add) {
        scroll_to({0, 0});
        renew(std::move(shown), std::move(add));
    }
    // The same ones with other values: the player stays where he has scrolled to.
    template <class T, class Add>
    void renew(std::vector<T> shown, Add add) {
        const std::size_t count = shown.size();
        start(count, [shown = std::move(shown), add = std::move(add)](std::size_t i) {
            if constexpr (std::is_invocable_v<const Add&, const T&, std::size_t>)
                add(shown[i], i);
            else
                add(shown[i]);
        });
    }
    void clear();  // for rows of other kinds

private:
    void start(std::size_t count, std::function<void(std::size_t)> add);
    void go_on(std::size_t seen);

    struct Filling {
        std::size_t done = 0, count = 0;
        std::function<void(std::size_t)> add;
    };
    std::shared_ptr<Filling> filling_;
};

// A thin golden line between two parts of a column.
void make_divider(Node& parent);

// "1 234 567"
std::string group_digits(std::int64_t number);

}  // namespace kv
