#include "kit/shot.h"

#include <filesystem>

#include "engine/render/graphics.h"

namespace kv {

Flow shot(Node& from, std::string path, std::string lead) {
    co_await frame_drawn();
    co_await finished(from.service<Graphics>().save_picture(
        std::filesystem::absolute(path).lexically_normal().string(), std::move(lead)));
}

}  // namespace kv
