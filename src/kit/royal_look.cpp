#include "kit/royal_look.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/drawn_texture.h"
#include "engine/engine.h"
#include "engine/files/image_codec.h"
#include "engine/files/quick_write.h"
#include "kit/palette.h"
#include "kit/royal_picture.h"

namespace kv {
namespace {

constexpr auto FOLDER = "user:/ui_royal";
// Of the drawings: a new one has them drawn again. Those of 1 had one pixel for each unit.
constexpr int VERSION = 2;

// From its file, or drawn and stored for the next start.
Image stored_or_drawn(Files& files, const RoyalPicture& picture) {
    std::string name = picture.key;
    std::ranges::replace(name, '.', '_');
    const std::string path = fmt::format("{}/v{}_{}.png", FOLDER, VERSION, name);
    if (const auto file = files.read(path, 1 << 20))
        if (auto stored = decode_image(*file); stored && !stored->empty())
            return std::move(*stored);
    Image drawn = picture.draw();
    files.make_folders(FOLDER);
    // One that a power cut has torn is drawn again.
    write_quickly(files, path, std::string(text_of(encode_png(drawn, 6))));
    return drawn;
}

}  // namespace

StyleBoxPtr RoyalLook::box(const Recipe& recipe) {
    const RoyalPicture picture = royal_picture(recipe);
    TexturePtr& texture = textures_[picture.key];
    if (!texture)
        texture = drawn_texture(
            engine_, [&files = engine_.files, picture] { return stored_or_drawn(files, picture); },
            ROYAL_DENSITY);
    Sides patch = picture.patch;
    if (picture.glow > 0) patch = patch.left + picture.glow;
    const auto made = picture_box(texture, patch, picture.margins);
    made->edit().expand = picture.glow;
    return made;
}

// The hue of the windows, slightly round corners, and a glow around gold frames.
BoxShape RoyalLook::adapted(const BoxShape& own) const {
    const Hsv ground = Colour::hex(0x1a1b22).hsv();
    BoxShape made = own;
    made.fill = on_ground(own.fill, ground);
    made.border = on_ground(own.border, ground);
    const float radius = std::ranges::max(own.radius);
    if (radius >= 1 && radius <= 10) made.radius.fill(4);
    const bool framed = std::max(own.border_width.left, own.border_width.top) > 0;
    if (own.shadow_size == 0 && framed && own.border.a >= 0.6f && is_golden(own.border)) {
        made.shadow = GOLD.with_alpha(0.3f);
        made.shadow_size = 6;
    }
    return made;
}

}  // namespace kv
