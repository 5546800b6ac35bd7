/*
 * Keeps map textures by path. The first `find` of a path starts `read`, whose worker decodes the
 * image and defers `arrive`; that makes the texture, hands the image to `Textures` and calls
 * `make_room`. Until the texture has a size `find` returns null, so callers have to ask again.
 */
#include "hud/map_pictures.h"

#include "core/assets.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/files/image_codec.h"
#include "engine/render/textures.h"

namespace kv {

MapPictures::~MapPictures() {
    for (auto& [path, picture] : pictures_) picture.job.drop();
}

TexturePtr MapPictures::find(const std::string& path, Keep keep) {
    // The entry outlives a failed read, so a missing or broken picture is not read and logged anew
    // on each request. `keep` counts from the first request only.
    const auto [entry, is_new] = pictures_.try_emplace(path);
    Picture& picture = entry->second;
    if (is_new) {
        picture.keep = keep;
        read(path, picture);
    }
    picture.used = ++requests_;
    return picture.texture && picture.texture->size() != Vec2(0) ? picture.texture : nullptr;
}

bool MapPictures::is_loading(const std::string& path) const {
    const auto found = pictures_.find(path);
    if (found == pictures_.end()) return false;
    const Picture& picture = found->second;
    return picture.reading || (picture.texture && picture.texture->size() == Vec2(0));
}

void MapPictures::read(const std::string& path, Picture& picture) {
    constexpr int MOST_EDGE = 4096;  // that every device can hold
    const auto& assets = service<Assets>();
    const std::string file = "world:/" + path;
    if (!assets.exists(file)) {
        log::warn("map: нет картинки {}", path);
        picture.reading = false;
        return;
    }
    picture.job = service<Workers>().run(
        "tyv map image", Priority::normal,
        [this, &assets, &schedule = service<Schedule>(), path, file, owner = id()](StopFlag) {
            // A failed decode becomes an empty image, so that `arrive` still runs and ends
            // `reading`.
            auto image = decode_image(assets.bytes(file)).value_or(Image()).limited(MOST_EDGE);
            schedule.defer(owner, [this, path, image = std::move(image)]() mutable {
                arrive(path, std::move(image));
            });
        });
}

void MapPictures::arrive(const std::string& path, Image image) {
    // The entry is still there, since `make_room` passes over those without a texture.
    Picture& picture = pictures_.at(path);
    picture.reading = false;
    if (image.empty()) return log::warn("map: картинка не разобрана {}", path);
    auto texture = Texture::awaited(Sampling::mipmaps);
    picture.texture = texture;
    service<Textures>().deliver(std::move(texture), std::move(image));
    make_room();
}

void MapPictures::make_room() {
    for (;;) {
        int kept = 0;
        auto oldest = pictures_.end();
        for (auto picture = pictures_.begin(); picture != pictures_.end(); ++picture) {
            const Picture& one = picture->second;
            if (!one.texture || one.keep == Keep::always) continue;
            ++kept;
            // The entry itself holds one reference; a second means that somebody still uses the
            // texture.
            const bool shown = one.texture.use_count() > 1;
            if (!shown && (oldest == pictures_.end() || one.used < oldest->second.used))
                oldest = picture;
        }
        // Five unshown pictures last used at 4, 7, 9, 12 and 15 lose 4 and 7 in two turns. When
        // those left are all shown, more than `MOST` stay.
        if (kept <= MOST || oldest == pictures_.end()) return;
        pictures_.erase(oldest);
    }
}

}  // namespace kv
