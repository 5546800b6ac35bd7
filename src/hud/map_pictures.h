#pragma once

#include <map>
#include <string>

#include "engine/base/node.h"
#include "engine/base/workers.h"
#include "engine/render/texture.h"

namespace kv {

class Image;

// The pictures of maps. They are large: workers read them, they come when they are ready, and
// besides those that somebody shows only the last few stay.
class MapPictures : public Node {
public:
    static constexpr int MOST = 3;  // of those that are not kept always

    ~MapPictures() override;

    enum class Keep : std::uint8_t { lately, always };
    // Of `world:/`. Null while it is on its way, and when there is none.
    TexturePtr find(const std::string& path, Keep keep = Keep::lately);
    bool is_loading(const std::string& path) const;

private:
    struct Picture {
        TexturePtr texture;  // null: it is being read, or there is none
        Keep keep{};
        bool reading = true;
        std::int64_t used = 0;  // the number of the last request
        Job job;
    };

    void read(const std::string& path, Picture& picture);
    void arrive(const std::string& path, Image image);
    void make_room();

    std::map<std::string, Picture> pictures_;
    std::int64_t requests_ = 0;
};

}  // namespace kv
