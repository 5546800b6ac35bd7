#pragma once

#include <string>

#include "engine/base/object.h"
#include "engine/base/ordered_map.h"
#include "engine/ui/style.h"
#include "kit/palette.h"

namespace kv {

class Column;
class Control;
class Engine;
class UiStyle;

// The look of the screens outside the world: start-up, login, character selection, loading.
class LobbyUi : public Object {
public:
    LobbyUi(UiStyle& style, Engine& engine);

    static constexpr Colour GOLD = kv::GOLD, TEXT = kv::TEXT;
    static constexpr Colour GOLD_DIM = Colour::hex(0xa68c5a);
    static constexpr Colour BG_COLOR = Colour::hex(0x13161f);
    static constexpr Colour PANEL{0.035f, 0.043f, 0.07f, 0.9f};

    const ThemePtr& theme();

    // A picture of the application package, or null.
    TexturePtr texture(const std::string& file) { return picture(file).texture; }

    // New children of the parent: a dark ground with the logo faint behind, under a shade of this
    // opacity; and the logo itself, with the program's name below where a text size is given.
    void add_background(Control& parent, float dim = 0);
    Column& logo(Control& parent, float height, float text_size = 0);

private:
    struct Packaged {
        TexturePtr texture;
        Vec2 size{0, 0};  // in pixels, known before the texture is there
    };
    const Packaged& picture(const std::string& file);

    UiStyle& style_;
    Engine& engine_;
    ThemePtr theme_;
    OrderedMap<std::string, Packaged> pictures_;  // those that are missing, too
};

}  // namespace kv
