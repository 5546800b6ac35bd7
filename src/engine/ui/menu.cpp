/*
 * Opens a popup list of choices beside a rectangle on the screen. The menu is made as a child of
 * its owner, filled with one button for each choice and placed once its rows can be measured. A
 * choice, a press beside it or a change in the owner's visibility frees it.
 */
#include "engine/ui/menu.h"

#include <algorithm>

#include "engine/ui/button.h"
#include "engine/ui/popup.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"

namespace kv {
namespace {

struct MenuRow : Button {
    using Button::Button;
    Widget widget() const override { return Widget::popup; }
};

struct MenuPanel : Panel {
    Widget widget() const override { return Widget::popup; }
};

class Menu : public Popup {
public:
    Menu(const std::vector<Choice>& choices, float font_size) {
        for (const auto& [text, choose] : choices) {
            auto& row = rows_.make<MenuRow>(text);
            row.set_text_align(Align::start);
            if (font_size > 0) row.set_style(Measure::font_size, font_size);
            // The action is copied into the button's handler, so the list of choices may go once
            // the menu is open.
            row.pressed.connect(*this, [this, choose] {
                free();
                choose();
            });
        }
    }

    void place(const Rect& beside) {
        const Vec2 screen = sheet_.ui().size();
        const float width = std::max(beside.size.x, panel_.measure().x);
        const float height = panel_.measure(width).y + rows_.measure().y;
        Rect place{{beside.at.x, beside.end().y}, {width, std::min(height, screen.y)}};
        // On a screen 720 high, a menu of 200 below a place from 600 to 640 would end at 840, so
        // it goes above, from 400 to 600.
        if (place.end().y > screen.y) place.at.y = beside.at.y - place.size.y;
        place = place.clamped_into({{0, 0}, screen});
        panel_.set_offsets({place.at.x, place.at.y, place.end().x, place.end().y});
    }

private:
    void press_beside() override { free(); }

    // Declared before the rows, which are made inside it; both exist when the constructor fills
    // them.
    MenuPanel& panel_ = sheet_.make<MenuPanel>();
    Column& rows_ = panel_.make<ScrollArea>().make<Column>(0.0f);
};

}  // namespace

void open_menu(Control& owner, const Rect& beside, const std::vector<Choice>& choices,
               float font_size) {
    auto& menu = owner.make<Menu>(choices, font_size);
    menu.place(beside);
    // Its window may be closed from elsewhere.
    owner.visibility_changed.connect(menu, [&menu] { menu.free(); });
}

}  // namespace kv
