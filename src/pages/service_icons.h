#pragma once

#include <map>
#include <string_view>

#include "engine/render/texture.h"

namespace kv {

class Engine;

// Gold line drawings for what pages for phones offer, like those of the main menu.
class ServiceIcons {
public:
    explicit ServiceIcons(Engine& engine) : engine_(engine) {}

    TexturePtr find(std::string_view key);  // null for an unknown one

private:
    Engine& engine_;
    std::map<std::string_view, TexturePtr> textures_;
};

}  // namespace kv
