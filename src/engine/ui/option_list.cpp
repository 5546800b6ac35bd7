/*
 * Keeps a list of strings and shows the selected one as the text of a button. A press builds a
 * menu with one choice per item; picking one goes through `select` and then emits `chosen`, while
 * `select` and `set_items` called by the program emit nothing here.
 */
#include "engine/ui/option_list.h"

#include "engine/ui/menu.h"

namespace kv {

OptionList::OptionList(std::vector<std::string> items) {
    set_text_align(Align::start);
    set_ellipsis(true);
    set_items(std::move(items));
    pressed.connect(*this, &OptionList::open);
}

void OptionList::set_items(std::vector<std::string> items) {
    items_ = std::move(items);
    select(items_.empty() ? -1 : 0);
}

void OptionList::select(int item) {
    // An index past the end picks the last item. Without items the cap is 0 - 1, so even
    // `select(0)` ends at -1 and an empty text.
    selected_ = std::min(item, static_cast<int>(items_.size()) - 1);
    set_text(selected_ < 0 ? "" : items_[selected_]);
}

void OptionList::open() {
    std::vector<Choice> choices;
    for (int i = 0; i < std::ssize(items_); ++i)
        choices.push_back({items_[i], [this, i] {
                               select(i);
                               chosen.emit();
                           }});
    open_menu(*this, screen_rect(), choices, menu_font_size);
}

// Keeps the place of the arrow free.
Sides OptionList::inset() const {
    Sides sides = Button::inset();
    sides.right += style(Measure::font_size);
    return sides;
}

void OptionList::draw(Canvas& canvas) {
    Button::draw(canvas);
    const Rect text = area().shrunk(inset());
    const TextStyle look = text_style(this->look().text);
    // Half of the height that one line leaves over, so the arrow stands in the middle.
    const float down = (text.size.y - canvas.fonts().line_height(look.size)) / 2;
    canvas.text_block({text.at + Vec2(text.size.x, down), {look.size, text.size.y}}, "▾", look, 1,
                      Align::end);
}

}  // namespace kv
