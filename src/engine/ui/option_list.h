#pragma once

#include <vector>

#include "engine/ui/button.h"

namespace kv {

// Shows the chosen one of its items; a press opens them all.
class OptionList : public Button {
public:
    explicit OptionList(std::vector<std::string> items = {});

    Signal<> chosen;  // by the player

    void set_items(std::vector<std::string> items);  // the first is selected
    void select(int item);
    int selected() const { return selected_; }  // -1 without items
    const std::string& selected_text() const { return text(); }

    float menu_font_size = 0;  // 0: that of the theme

    Widget widget() const override { return Widget::option_list; }
    void draw(Canvas& canvas) override;

protected:
    Sides inset() const override;

private:
    void open();

    std::vector<std::string> items_;
    int selected_ = -1;
};

}  // namespace kv
