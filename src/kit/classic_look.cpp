/*
 * Turns each recipe into a style box made of pictures: some taken whole from `pictures_`, some put
 * together of several, some drawn. `box` picks the `make` for the recipe's kind. Composed and
 * drawn pictures go through `combined` and `drawn`, which share the cache `textures_`, so a key
 * must name all that changes its picture. Where a picture is missing the box is null, except that
 * a window falls back to a plain panel and a slot to its frame without an outline.
 */
#include "kit/classic_look.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "core/drawn_texture.h"
#include "engine/engine.h"
#include "kit/classic_picture.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr std::string_view SLOT = "ZrUI_CH3.iconbox";

// Held down looks the same with or without the pointer over it. A state without a case, such as
// `selected`, gets the normal picture.
std::string_view button_texture(BoxState state) {
    switch (state) {
        case BoxState::hover:
            return "ZrUI_CH3.Btn1_normal_over";
        case BoxState::pressed:
        case BoxState::hover_pressed:
            return "ZrUI_CH3.Btn1_normalOn";
        case BoxState::disabled:
            return "ZrUI_CH3.Btn1_normalDisable";
        default:
            return UiStyle::BUTTON_TEX;
    }
}

// --- pictures made of others ---

// The second over the first, which takes its size.
Image overlaid(std::span<const Image> parts) {
    // The lower picture is stretched to the size of the upper one first, so that both cover the
    // same pixels. `parts` must hold two.
    const Image& top = parts[1];
    Image image = parts[0].resized(top.width(), top.height(), Filter::nearest);
    image.blend(top, top.area(), 0, 0);
    return image;
}

Image joined(std::span<const Image> parts, bool downwards) {
    int across = 0, along = 0;
    for (const Image& part : parts) {
        // Parts of 4 x 10, 6 x 20 and 4 x 10 joined downwards make 6 x 40: the widest sets the
        // width, the heights add up, and narrower parts sit at the left edge.
        across = std::max(across, downwards ? part.width() : part.height());
        along += downwards ? part.height() : part.width();
    }
    Image image(downwards ? across : along, downwards ? along : across);
    int at = 0;
    for (const Image& part : parts) {
        image.copy(part, part.area(), downwards ? 0 : at, downwards ? at : 0);
        at += downwards ? part.height() : part.width();
    }
    return image;
}

StyleBoxPtr box_of(TexturePtr texture, const Sides& patch, const Sides& margins,
                   Colour tint = WHITE) {
    return texture ? picture_box(std::move(texture), patch, margins, tint) : nullptr;
}

}  // namespace

// An empty entry is filled on first use. Later calls with that key get the same texture, and their
// `draw` is dropped.
TexturePtr ClassicLook::drawn(const std::string& key, std::function<Image()> draw) {
    TexturePtr& texture = textures_[key];
    if (!texture) texture = drawn_texture(engine_, std::move(draw));
    return texture;
}

TexturePtr ClassicLook::combined(const std::string& key, std::span<const std::string_view> names,
                                 const Combine& combine) {
    // All names are looked up before the cache is touched, so a missing picture leaves no entry
    // behind and the next call looks again.
    std::vector<UiTex::Entry> entries;
    for (const std::string_view name : names) {
        const auto* entry = pictures_.find(name);
        if (!entry) return nullptr;
        entries.push_back(*entry);
    }
    // Holds copies of the entries and of `combine`, so it does not depend on `names`, which views
    // an array of the caller.
    return drawn(key, [&files = engine_.files, entries, combine] {
        std::vector<Image> parts;
        for (const auto& entry : entries) parts.push_back(UiTex::load(files, entry));
        return combine(parts);
    });
}

StyleBoxPtr ClassicLook::box(const Recipe& recipe) {
    return std::visit([this](const auto& box) { return make(box); }, recipe);
}

StyleBoxPtr ClassicLook::make(const WindowBox& box) {
    // In steps of 0.05, so that a window faded smoothly needs 21 textures at most: 0.87 becomes 17
    // / 20 = 0.85, with the key `window0.85`.
    const float alpha = std::round(std::clamp(box.alpha, 0.0f, 1.0f) * 20) / 20;
    const std::string_view names[]{UiStyle::WINDOW_TEX};
    const auto texture =
        combined(fmt::format("window{:.2f}", alpha), names, [alpha](std::span<const Image> parts) {
            Image image(parts[0].width(), parts[0].height(), {0.03f, 0.03f, 0.035f, alpha});
            image.blend(parts[0], parts[0].area(), 0, 0);
            return image;
        });
    return texture ? picture_box(texture, 8, box.margin) : UiStyle::panel(box.alpha, box.margin);
}

StyleBoxPtr ClassicLook::make(const ButtonBox& box) {
    return box_of(pictures_.named_texture(button_texture(box.state)), 4, {10, 4, 10, 4});
}

StyleBoxPtr ClassicLook::make(const TabBox& box) {
    return box_of(
        pictures_.named_texture(box.active ? "ZrUI_CH3.normal_tab_on" : "ZrUI_CH3.normal_tab"), 4,
        {12, 6, 12, 6});
}

StyleBoxPtr ClassicLook::make(const SlotBox& box) {
    TexturePtr texture;
    if (box.state == BoxState::selected) {
        const std::string_view names[]{SLOT, "ZrUI_CH3.menu_outline"};
        texture = combined("slot selected", names, overlaid);
    } else if (box.state == BoxState::pressed) {
        const std::string_view names[]{SLOT, "ZrUI_CH3.inventory_outline"};
        texture = combined("slot pressed", names, overlaid);
    }
    return box_of(texture ? texture : pictures_.named_texture(SLOT), 3, box.margin);
}

StyleBoxPtr ClassicLook::make(const TitleBox& box) {
    const TitleStrip strip(box.height);
    // The key takes the height that `strip` has already rounded, so 19.8 and 20.2 share one
    // picture.
    const auto texture =
        drawn(fmt::format("title{}", strip.height), [strip] { return strip.draw(); });
    // The strip is `left + right + 16` wide. With 4 more kept at the right, 12 remain in the
    // middle to be stretched.
    return picture_box(texture, {strip.left, 3, strip.right + 4, 1}, {strip.left + 2, 0, 4, 0});
}

StyleBoxPtr ClassicLook::make(const CloseBox& box) {
    const float size = std::max(box.size, 24.0f);
    // Both pressed states look alike. Made one here, they share one key and one texture.
    const auto state = box.state == BoxState::hover_pressed ? BoxState::pressed : box.state;
    return picture_box(drawn(fmt::format("close{} {}", size, static_cast<int>(state)),
                             [=] { return classic_close(size, state); }));
}

StyleBoxPtr ClassicLook::make(const EditBox& box) {
    constexpr std::string_view NAMES[]{"ZrUI_CH3.textbox1", "ZrUI_CH3.textbox2",
                                       "ZrUI_CH3.textbox3"};
    const auto texture =
        combined("edit", NAMES, [](std::span<const Image> parts) { return joined(parts, false); });
    // Focus only changes the tint, which brightens above 1, so both states use the one texture
    // `edit`.
    return box_of(texture, {7, 4, 7, 4}, 8, box.focus ? Colour{1.2f, 1.15f, 1} : WHITE);
}

StyleBoxPtr ClassicLook::make(const ScrollBox& box) {
    if (box.part == ScrollBox::track)
        return box_of(pictures_.named_texture("ZrUI_CH3.ScrollBarBack"), 2, {6, 0, 6, 0});
    constexpr std::string_view NAMES[]{"ZrUI_CH3.SliderBarTop", "ZrUI_CH3.SliderBarCenter",
                                       "ZrUI_CH3.SliderBarBottom"};
    const auto texture = combined("grabber", NAMES,
                                  [](std::span<const Image> parts) { return joined(parts, true); });
    if (box.part == ScrollBox::highlight) return box_of(texture, 7, 0, {1.25f, 1.2f, 1.1f});
    return box_of(texture, 7, {6, 0, 6, 0});
}

}  // namespace kv
