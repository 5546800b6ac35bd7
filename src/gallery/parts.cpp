/*
 * Supplies the pieces that the gallery's pages share: titled panels, titles, rows of tabs and
 * small shield pictures. Controls are made under the given parent, which owns them, and returned
 * by reference for further changes. The shields are made anew at each call and shared by pointer.
 */
#include "gallery/parts.h"

#include "engine/base/fill.h"
#include "engine/files/image_codec.h"
#include "engine/render/texture.h"

namespace kv {

// Returns the column inside the panel, so what a caller adds comes below the title.
Column& section(Control& parent, std::string title) {
    auto& column = expand(parent.make<Panel>(), 1, 1).make<Column>(12);
    column.make<Label>(std::move(title), 20, GOLD);
    return column;
}

Label& add_title(Control& parent, std::string text) {
    auto& title = parent.make<Label>(std::move(text), 26, GOLD);
    title.set_style(Type::face, Face::title);
    return title;
}

// Each button keeps its own copy of the callback and its index. If no index equals on, no tab
// starts marked.
Row& add_tabs(Control& parent, const std::vector<std::string>& names,
              const std::function<void(int)>& chosen, int on) {
    auto& row = parent.make<Row>(4);
    const auto group = std::make_shared<ButtonGroup>();
    for (int i = 0; const std::string& name : names) {
        auto& tab = expand(row.make<Button>(name, [chosen, i] { chosen(i); }));
        tab.set_group(group);
        tab.set_on(i == on);
        ++i;
    }
    return row;
}

TexturePtr badge(int number) {
    // The text passes through fill(), so a percent sign is doubled and each %s takes, in order,
    // the two colours and the sign.
    constexpr std::string_view SHIELD =
        R"svg(<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48">
  <defs><linearGradient id="g" x1="0%%" y1="0%%" x2="0%%" y2="100%%">
    <stop offset="0%%" stop-color="#%s"/><stop offset="100%%" stop-color="#%s"/>
  </linearGradient></defs>
  <path d="M24 3 L42 9 V24 C42 35 34 42 24 46 C14 42 6 35 6 24 V9 Z" fill="url(#g)"
    stroke="#e8c77a" stroke-width="2"/>
  <path d="%s" fill="none" stroke="#f6e3b4" stroke-width="3" stroke-linecap="round"/>
</svg>)svg";
    struct Look {
        Colour colour;
        const char* sign;
    };
    constexpr Look LOOKS[]{
        {Colour::hex(0x7a3030), "M24 12 V34 M17 19 H31"},
        {Colour::hex(0x2f5a7a), "M14 22 C18 16 22 28 26 22 C30 16 32 24 34 22 M16 31 H32"},
        {Colour::hex(0x3d6a3a), "M24 36 V16 M24 22 L16 15 M24 27 L33 19"},
        {Colour::hex(0x5d4380), "M24 12 L32 24 L24 36 L16 24 Z"},
    };
    // Numbers wrap around: 9 gives look 1.
    const auto& [colour, sign] = LOOKS[number % std::size(LOOKS)];
    const auto drawn =
        draw_svg(fill(SHIELD, colour.hex_text(), colour.darkened(0.6f).hex_text(), sign), 2);
    return drawn ? Texture::make(*drawn, Sampling::mipmaps) : nullptr;
}

}  // namespace kv
