#pragma once

#include <map>
#include <span>
#include <string_view>

#include "engine/base/object.h"
#include "engine/render/texture.h"

namespace kv {

class Engine;

// Gold line drawings for the buttons of the main menu.
class MenuIcons : public Object {
public:
    explicit MenuIcons(Engine& engine);

    TexturePtr tex(std::string_view id);  // null for an unknown one
    bool has_classic_ones() const;        // coloured pictures in the world's data

    struct Icon {
        std::string_view id, path;
    };
    static std::span<const Icon> all();
    // Any path on a grid of 48 by 48, in the same style. Any thread.
    static Image draw(std::string_view path);

private:
    Engine& engine_;
    std::map<std::string_view, TexturePtr> textures_;
};

}  // namespace kv
