/*
 * Checks how plain boxes are turned into those of the current look and back again. Flat boxes are
 * changed in place by adapt_flat(), while controls that are opened get another box with a picture.
 * Tests start in the royal look and switch through the shared style. Going back to another look
 * must restore what a screen had set.
 */
#include "kit/ui_royal.h"

#include <gtest/gtest.h>

#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "kit/palette.h"
#include "support/test_client.h"

namespace kv {
namespace {

// Has no hue of its own, so any hue found later comes from the adaptation.
constexpr Colour GREY = Colour::hex(0x1a1a1a);
constexpr float HUE = 0.6458f;  // of the royal windows

BoxShape framed(Colour fill, Colour border, float radius) {
    return {.fill = fill,
            .border = border,
            .border_width = 1,
            .radius = {radius, radius, radius, radius}};
}

class RoyalTest : public testing::Test {
protected:
    TestClient client;
    UiStyle& style = client.kit.style;
    UiRoyal& royal = client.kit.royal;
};

TEST_F(RoyalTest, a_flat_box_takes_on_the_hues) {
    const auto box = flat_box(framed(GREY, GOLD, 6));
    royal.adapt_flat(*box);
    const BoxShape first = (*box)->shape;
    EXPECT_NEAR(first.fill.hsv().hue, HUE, 0.001);
    // Only the tint of the fill changes, not its brightness. The gold border stays, the corners
    // shrink from 6 to 4 and a shadow is added.
    EXPECT_NEAR(first.fill.hsv().value, GREY.hsv().value, 0.001);
    EXPECT_EQ(first.border, GOLD);
    EXPECT_EQ(first.radius[0], 4);
    EXPECT_EQ(first.shadow_size, 6);

    // An unchanged version shows that adapting twice doesn't edit the box a second time.
    const auto version = box->version();
    royal.adapt_flat(*box);
    EXPECT_EQ(box->version(), version);

    // A screen changes the fill alone, later the look goes.
    box->edit().shape.fill = Colour::hex(0x303030);
    royal.adapt_flat(*box);
    EXPECT_NEAR((*box)->shape.fill.hsv().hue, HUE, 0.001);
    style.set_look("classic");
    royal.adapt_flat(*box);
    // The border and corners from before the adaptation return, but the fill is the one the screen
    // set later, not the first grey.
    EXPECT_EQ((*box)->shape, framed(Colour::hex(0x303030), GOLD, 6));
}

TEST_F(RoyalTest, only_what_is_dark_and_slightly_round_changes) {
    for (const float radius : {0.0f, 12.0f}) {
        const auto box = flat_box(framed(Colour::hex(0x8fd18f), WHITE, radius));
        royal.adapt_flat(*box);
        // The whole shape is compared, so neither a shadow nor another radius may have crept in.
        EXPECT_EQ((*box)->shape, framed(Colour::hex(0x8fd18f), WHITE, radius));
    }
}

TEST_F(RoyalTest, a_new_control_is_dressed_before_it_is_seen) {
    const auto marked = flat_box(framed(GREY, WHITE, 6), 9);
    marked->note = Recipe{ButtonBox{BoxState::cta}};
    // Carries no recipe, unlike the box above, so it has to be recognised by its own values.
    const auto lobby = flat_box(framed(LobbyUi::PANEL, LobbyUi::GOLD_DIM, 8), 18);
    for (const auto& box : {marked, lobby}) {
        // Nothing but opening the panel is needed here; restyle() hasn't been called yet.
        auto& panel = client.open<Panel>(box);
        const auto better = panel.style(Box::panel);
        EXPECT_EQ((*better)->kind, StyleBox::Kind::picture);
        EXPECT_EQ((*better)->margins, (*box)->margins);
        EXPECT_EQ((*better)->shape, (*box)->shape);  // until the picture is there
        royal.restyle(panel);
        // Dressing the panel again must find the same box, not make one from the box already
        // replaced.
        EXPECT_EQ(panel.style(Box::panel), better);
        style.set_look("classic");
        // The very box the screen passed in comes back, not a copy.
        EXPECT_EQ(panel.style(Box::panel), box);
        style.set_look("royal");
    }
}

TEST_F(RoyalTest, a_control_that_left_at_once_is_left_alone) {
    auto& page = client.open<Control>();
    page.make<Button>().set_style(Box::focus, nullptr);
    // The button is freed before a frame has run, so nothing still waiting to dress it may touch
    // it.
    page.free_children();
    client.frame();
    EXPECT_TRUE(page.children().empty());
}

TEST_F(RoyalTest, colour_schemes_turn_gold_into_their_accent) {
    constexpr Colour ACCENT = Colour::hex(0x72c8ff);
    const auto box = flat_box(framed(GREY, GOLD, 6)), round = flat_box(framed(GREY, GREY, 12));
    // Made before the look changes, so the checks below show that open controls follow without
    // being adapted by hand.
    auto& panel = client.open<Panel>(style.window(0.9f, 5));
    auto& label = panel.make<Label>("Amber", 18, GOLD);
    style.set_look("azure");
    royal.adapt_flat(*box);
    royal.adapt_flat(*round);
    EXPECT_EQ((*box)->shape.border.hex_text(), ACCENT.hex_text());
    EXPECT_EQ((*box)->shape.radius[0], 10);
    // A radius of 12 is kept, while the 6 of the other box became 10.
    EXPECT_EQ((*round)->shape.radius[0], 12);
    EXPECT_EQ(label.style(Tone::text).hex_text(), ACCENT.hex_text());
    EXPECT_EQ((*panel.style(Box::panel))->shape.radius[0], 10);
    style.set_look("royal");
    // Gold must return exactly, not as a colour worked back from the accent.
    EXPECT_EQ(label.style(Tone::text), GOLD);
}

}  // namespace
}  // namespace kv
