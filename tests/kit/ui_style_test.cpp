/*
 * Checks the boxes, pictures and themes that the style hands out. A box is there at once, but its
 * texture has no size until the picture is drawn or read, so tests wait for it before they
 * measure. Pictures are kept as files under user:/ui_royal and used again from there. A change of
 * look must reach boxes, caches and windows that are already open.
 */
#include "kit/ui_style.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/files/image_codec.h"
#include "engine/ui/button.h"
#include "engine/ui/default_theme.h"
#include "kit/game_window.h"
#include "kit/palette.h"
#include "kit/royal_picture.h"
#include "support/test_client.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {
namespace {

class StyleTest : public testing::Test {
protected:
    // Runs frames until the texture has a size. The pointer is valid before that, but its size is
    // still zero.
    void wait_for(const TexturePtr& texture) {
        wait_until([&] {
            client.frame();
            return texture->size() != Vec2(0);
        });
    }

    TestClient client;
    UiStyle& style = client.kit.style;
};

TEST_F(StyleTest, boxes_share_their_picture_but_not_their_look) {
    const auto one = style.window(0.5f, 10), other = style.window(0.92f, 4);
    // 0.5 and 0.92 share one picture, while 1 gets its own.
    EXPECT_EQ((*one)->texture, (*other)->texture);
    // The margins are the padding plus 6: 10 gives 16 and 4 gives 10.
    EXPECT_EQ((*one)->margins, Sides(16));
    EXPECT_EQ((*other)->margins, Sides(10));
    EXPECT_NE((*style.window(1))->texture, (*one)->texture);
    wait_for((*one)->texture);
    EXPECT_EQ((*one)->texture->size(), Vec2(96));
}

TEST_F(StyleTest, a_glow_lies_outside_of_the_control) {
    const auto box = style.box(ButtonBox{BoxState::hover_pressed});
    EXPECT_EQ((*box)->expand, Sides(7));
    EXPECT_EQ((*box)->patch, Sides(17));
    wait_for((*box)->texture);
    // This is 48 by 40 with the 7 of the glow added on each side.
    EXPECT_EQ((*box)->texture->size(), Vec2(62, 54));
}

TEST_F(StyleTest, a_stored_picture_is_not_drawn_again) {
    client.files.make_folders("user:/ui_royal");
    save_png(client.files, "user:/ui_royal/v2_btn_gold.png", Image(20, 20));
    save_png(client.files, "user:/ui_royal/v1_btn_off.png", Image(48, 40));  // half as fine
    const auto box = style.box(ButtonBox{BoxState::pressed}),
               off = style.box(ButtonBox{BoxState::disabled});
    wait_for((*box)->texture);
    wait_for((*off)->texture);
    // The v2 file has two pixels to a unit, so 20 pixels measure 10. The v1 file has one, so its
    // 48 by 40 stay as they are.
    EXPECT_EQ((*box)->texture->size(), Vec2(10));
    EXPECT_EQ((*off)->texture->size(), Vec2(48, 40));
}

TEST_F(StyleTest, a_broken_stored_picture_is_replaced) {
    constexpr auto PATH = "user:/ui_royal/v2_title24.png";
    client.files.make_folders("user:/ui_royal");
    // These bytes are no picture, so reading the file succeeds but decoding it fails.
    client.files.write_whole(PATH, bytes_of("nothing"));
    const auto box = style.box(TitleBox{10});
    wait_for((*box)->texture);
    EXPECT_EQ((*box)->texture->size(), Vec2(120, 24));
    // The file itself must hold a picture again by the time the texture is ready, not just the
    // texture in memory.
    EXPECT_TRUE(decode_image(*client.files.read(PATH, 100'000)));
}

TEST_F(StyleTest, slots_in_lists_share_one_box) {
    const auto slot = style.slot_box_cached(BoxState::normal, 3, GOLD);
    EXPECT_EQ((*slot)->tint, GOLD);
    // The same arguments give the same pointer, not merely an equal box.
    EXPECT_EQ(slot, style.slot_box_cached(BoxState::normal, 3, GOLD));
    EXPECT_NE(slot, style.slot_box_cached(BoxState::normal, 4, GOLD));
    style.set_look("classic");
    // The look counts as part of the key; otherwise lists would keep slots of the look before.
    EXPECT_NE(slot, style.slot_box_cached(BoxState::normal, 3, GOLD));
}

TEST_F(StyleTest, another_look_reaches_what_is_open) {
    auto& window = client.open<Sheet>();
    window.set_theme(style.theme());
    auto& close = window.make<TitleBar>("Bag").close;
    client.frame();
    EXPECT_EQ((*window.style(Box::panel))->kind, StyleBox::Kind::picture);
    EXPECT_EQ(close.style(Tone::text), GOLD);

    // Nothing is called on the window after this; its box and the colour of its button must follow
    // by themselves.
    style.set_look("classic");
    EXPECT_EQ((*window.style(Box::panel))->kind, StyleBox::Kind::flat);
    EXPECT_EQ(close.style(Tone::text), CLEAR);
}

TEST_F(StyleTest, captions_of_grey_buttons_can_be_read) {
    // Approximates relative luminance: channels are made linear with a power of 2.2, then weighted
    // by how bright they appear.
    const auto lightness = [](Colour c) {
        return 0.21 * std::pow(c.r, 2.2) + 0.72 * std::pow(c.g, 2.2) + 0.07 * std::pow(c.b, 2.2);
    };
    fill_default_theme(*client.ui.theme);
    const Image face = royal_picture(ButtonBox{BoxState::disabled}).draw();
    const Colour ground = face.at(face.width() / 2, face.height() / 2);
    auto& button = client.open<Button>("Снять");
    button.set_theme(style.theme());
    const Colour text = button.style(Tone::text_disabled);
    // The caption is translucent, so it is mixed with the ground before measuring. The ratio is
    // that of the WCAG, which asks for at least 4.5 for normal text. As the caption is on top of
    // the fraction, it also has to be the lighter of the two.
    const double contrast =
        (lightness(ground.mixed(text.with_alpha(1), text.a)) + 0.05) / (lightness(ground) + 0.05);
    EXPECT_GT(contrast, 4.5);
}

TEST_F(StyleTest, sliders_have_the_knob_of_the_world_large_enough_for_a_finger) {
    WorldFiles world(client.files);
    world.write("ui/zrui_ch3/_list.json", R"([["Button.slider_cursor", "knob.png", 8, 8, 8, 6]])");
    save_png(client.files, "user:/world/ui/zrui_ch3/knob.png", Image(8, 8, WHITE));
    const auto knob = *style.theme()->find(Widget::slider, Box::grabber);
    // Three times the used part of the picture, 8 by 6, and not of the whole 8 by 8.
    EXPECT_EQ((*knob)->margins.sum(), Vec2(24, 18));
    wait_for((*knob)->texture);
    EXPECT_EQ((*knob)->texture->size(), Vec2(24, 18));
}

}  // namespace
}  // namespace kv
