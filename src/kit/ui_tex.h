#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/geometry.h"
#include "engine/base/object.h"
#include "engine/base/ordered_map.h"
#include "engine/render/texture.h"

namespace kv {

class Engine;
class Files;

// Interface pictures of the world's data by names as "Package.Group.name", in any letter case and
// with or without quotes. Each is loaded once, by a worker.
class UiTex : public Object {
public:
    explicit UiTex(Engine& engine);

    // What pictures are found by: the name without quotes, in small letters.
    static std::string key_of(std::string_view name);

    // The used part of the picture, or null when there is none of this name.
    TexturePtr named_texture(std::string_view name);

    struct Entry {
        std::string path;
        Vec2 used{0, 0};  // from the top left corner; the rest of the file is empty
    };
    const Entry* find(std::string_view name);
    // Reads and cuts it; empty when it can't be read. Any thread.
    static Image load(const Files& files, const Entry& entry);

private:
    // By full name, and by what follows its last dot.
    using Package = OrderedMap<std::string, Entry>;
    const Package& package(const std::string& name);

    Engine& engine_;
    OrderedMap<std::string, Package> packages_;
    OrderedMap<std::string, TexturePtr> by_name_, by_part_;  // of a file
};

}  // namespace kv
