#include "kit/shot.h"

#include <filesystem>

#include "engine/base/log.h"
#include "engine/render/graphics.h"

namespace kv {

Flow shot(Node& from, std::string path) {
    co_await frame_drawn();
    co_await finished(from.service<Graphics>().save_picture(std::filesystem::absolute(path)));
    log::print("[shot] {}", path);
}

}  // namespace kv
