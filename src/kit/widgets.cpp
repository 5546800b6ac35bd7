#include "kit/widgets.h"

#include "engine/ui/picture.h"
#include "engine/ui/scroll_area.h"
#include "kit/palette.h"

namespace kv {

PushButton::PushButton(std::string text, std::function<void()> when_pressed, Vec2 least,
                       float font_size)
    : Button(std::move(text), std::move(when_pressed)) {
    set_min_size(least);
    set_style(Measure::font_size, font_size);
    set_sizing({.y = Fill::centre});
}

// --- tabs ---

namespace {

struct Tab : Button {
    using Button::Button;
    Widget widget() const override { return Widget::tab; }
};

}  // namespace

Tabs::Tabs(const std::vector<std::string>& names, std::function<void(int)> shown)
    : shown_(std::move(shown)) {
    for (int i = 0; const std::string& name : names) {
        auto& tab = expand(make<Tab>(name, [this, i] { show(i); }));
        tab.set_min_size({0, 52});
        tab.set_style(Measure::font_size, 19);
        tab.set_group(group_);
        tab.set_on(i == current_);
        ++i;
    }
}

void Tabs::show(int tab) {
    current_ = tab;
    static_cast<Tab&>(*children()[static_cast<std::size_t>(tab)]).set_on(true);
    shown_(tab);
}

// --- lists ---

ListRow::ListRow(std::function<void()> when_pressed, float height)
    : Button({}, std::move(when_pressed)) {
    set_min_size({0, height});
    clips = true;
}

Column& make_list(Node& parent, float gap) {
    return expand(parent.make<ScrollArea>(), 1, 1).make<Column>(gap);
}

void make_divider(Node& parent) {
    parent.make<ColourRect>(GOLD.with_alpha(0.35f)).set_min_size({0, 1});
}

IconSlot::IconSlot(TexturePtr icon, float size) : picture(make<Picture>(std::move(icon))) {
    set_min_size(Vec2(size));
    set_sizing({Fill::start, Fill::centre});
    catches = Catch::ignore;
}

std::string group_digits(std::int64_t number) {
    std::string digits = std::to_string(number);
    const std::size_t first = number < 0 ? 1 : 0;
    for (std::size_t at = digits.size(); at > first + 3;) digits.insert(at -= 3, 1, ' ');
    return digits;
}

}  // namespace kv
