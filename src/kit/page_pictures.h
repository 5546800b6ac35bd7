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
class Value;

// Pictures that pages of the server name, as "Package.Group.name" or "icon.name", in any letter
// case and with or without quotes. Workers load them; those that were asked for last stay.
class PagePictures : public Object {
public:
    explicit PagePictures(Engine& engine);

    TexturePtr find(std::string_view name);  // null when there is none
    Vec2 size(std::string_view name);        // before it is loaded, too; 0 by 0 when there is none

    static constexpr std::int64_t BUDGET = 24 << 20;  // bytes

private:
    struct Picture {
        std::string path;
        std::optional<Vec2> size = {};  // of what is shown of it, once that is known
        TexturePtr texture = {};
    };
    struct Package {
        bool read = false;
        OrderedMap<std::string, Picture*> pictures;  // by several names each
    };

    Picture* picture(std::string_view name);
    void find_packages();
    void read(const std::string& name, Package& package);
    void add_listed(const std::string& folder, Package& package);
    void add_files(const std::string& folder, std::string_view start, Package& package);
    void add(Package& package, const std::string& name, Picture picture);
    void keep(Picture& picture);

    Engine& engine_;
    bool found_packages_ = false;
    OrderedMap<std::string, Package> packages_;  // all there are
    OrderedMap<std::string, Picture> pictures_;  // by path
    OrderedMap<std::string, Picture*> loaded_;   // by path, the one asked for last at the end
    std::int64_t bytes_ = 0;                     // of those
};

}  // namespace kv
