/*
 * Marks plain panels as HUD elements, gives them places and compares where they appear on a screen
 * of 1280 x 720. HudLayout looks up the place by the id of the mark and applies it as an overlay
 * during a frame, so the position that a module has set stays untouched; hud.placed records the
 * resulting rectangles. Places are kept for each hand, and parts add their own place to that of
 * their element. Changes reach the screen with the next frame, which is why the helpers end with
 * one.
 */
#include "kit/hud_layout.h"

#include <gtest/gtest.h>

#include "kit/hud_element.h"
#include "kit/hud_profiles.h"
#include "support/test_client.h"

namespace kv {
namespace {

class HudLayoutTest : public testing::Test {
protected:
    // Adds a marked panel below the given parent, or directly below the root when there is none.
    Control& add(HudElement mark, const Rect& rect, Node* parent = nullptr) {
        auto& control = (parent ? *parent : client.tree.root()).make<Panel>();
        control.set_position(rect.at);
        control.set_size(rect.size);
        mark_hud(control, std::move(mark));
        return control;
    }
    // A place lists offset, scale, opacity and whether it is hidden; fields left out keep their
    // defaults.
    void arrange(std::string_view id, const HudPlace& place) {
        hud.put_element(id, place);
        hud.save();
        client.frame();
    }
    void set_insets(const char* sides) {
        client.environment.variables["TYV_SAFE"] = sides;
        client.advance(600);
    }

    TestClient client;  // 1280 x 720
    HudLayout& hud = client.kit.hud;
    SettingsUi& settings = client.kit.settings;
};

TEST_F(HudLayoutTest, an_element_goes_where_the_player_wants_it) {
    // Scaling keeps the nearer edge in place: a panel from 1180 to 1280 doubled reaches from 1080
    // to 1280, one centred at 640 stays centred. The result is then pushed back onto the screen,
    // and what is wider than the screen starts at its left edge. Insets push only elements without
    // an offset: 10 becomes 60 beside the notch, but an offset of 1 gives 11.
    const struct {
        const char* what;
        Rect from;
        HudPlace place;
        Rect to;
        const char* insets = "0,0,0,0";
    } CASES[]{
        {"moved", {{10, 10}, {100, 50}}, {{5, 7}}, {{15, 17}, {100, 50}}},
        {"back at home", {{10, 10}, {100, 50}}, {}, {{10, 10}, {100, 50}}},
        {"grows from the left", {{10, 10}, {100, 50}}, {{}, 2}, {{10, 10}, {200, 100}}},
        {"from the right", {{1180, 670}, {100, 50}}, {{}, 2}, {{1080, 620}, {200, 100}}},
        {"from the middle", {{590, 100}, {100, 50}}, {{}, 2}, {{540, 100}, {200, 100}}},
        {"stays on the screen", {{10, 10}, {100, 50}}, {{-50, 900}}, {{0, 670}, {100, 50}}},
        {"larger than that", {{90, 10}, {800, 50}}, {{}, 2}, {{0, 10}, {1600, 100}}},
        {"beside the notch", {{10, 10}, {100, 50}}, {}, {{60, 10}, {100, 50}}, "60,0,60,0"},
        {"where he wants it", {{10, 10}, {100, 50}}, {{1, 0}}, {{11, 10}, {100, 50}}, "60,0,60,0"},
        {"too wide", {{20, 10}, {1200, 50}}, {}, {{60, 10}, {1200, 50}}, "60,0,60,0"},
    };
    Control& panel = add({.id = "target"}, {});
    for (const auto& [what, from, place, to, insets] : CASES) {
        panel.set_position(from.at);
        panel.set_size(from.size);
        set_insets(insets);
        arrange("target", place);
        EXPECT_EQ(panel.screen_rect(), to) << what;
        // rect() is what the module has set, screen_rect() what the overlay makes of it.
        EXPECT_EQ(panel.rect(), from) << what << ": its module sees nothing of it";
        EXPECT_EQ(hud.placed.find("target")->rect, to) << what;
    }
}

TEST_F(HudLayoutTest, a_file_cannot_make_an_element_too_small_to_be_found) {
    const Control& panel = add({.id = "target"}, {{10, 10}, {100, 50}});
    // Scale and opacity of 0 are raised to the least allowed when read; half of 100 x 50 is 50 x
    // 25.
    settings.set_hud_data(Hand::right, {{"target", {{}, 0, 0}}});
    client.frame();
    EXPECT_EQ(panel.screen_rect(), (Rect{{10, 10}, {50, 25}}));
    EXPECT_EQ(panel.overlay().opacity, HudLayout::MIN_ALPHA);
}

TEST_F(HudLayoutTest, the_left_hand_has_a_mirrored_layout_of_its_own) {
    const Control& own = add({.id = "hud"}, {{10, 10}, {100, 50}});
    const Control& stick = add({.id = "joystick"}, {{50, 500}, {200, 200}});
    Control& belt = add({.id = "belt"}, {{1000, 600}, {150, 50}});
    const Control& big =
        add({.id = "bigbtn1", .title = "1", .mirror = true}, {{900, 300}, {50, 50}});
    arrange("joystick", {{10, 0}});
    settings.set_value("lefty", true);
    client.frame();
    EXPECT_EQ(own.screen_rect().at, Vec2(10, 10));
    // Mirrored across the screen: 1280 - 50 - 200 = 1030. The offset of 10 belongs to the right
    // hand and is not used here.
    EXPECT_EQ(stick.screen_rect().at, Vec2(1030, 500));
    // The belt is mirrored about x = 1130 instead, so its right edge at 1150 becomes a left edge
    // at 1110.
    EXPECT_EQ(belt.screen_rect().at, Vec2(2 * 1130 - 1150, 600));
    // The mirror flag of the mark asks for this: 1280 - 900 - 50 = 330.
    EXPECT_EQ(big.screen_rect().at, Vec2(330, 300));
    settings.set_value("lefty", false);
    hud.sync();  // as a page of settings does that shows the sizes
    client.frame();
    // The right hand gets its offset back: 50 + 10.
    EXPECT_EQ(stick.screen_rect().at, Vec2(60, 500));
    EXPECT_EQ(belt.overlay(), Overlay{});

    // A module that follows the hand may be late by a frame.
    arrange("joystick", {});
    settings.set_value("lefty", true);
    client.frame();
    // Reaches to 1400, beyond the screen, and yet the belt must end without any overlay for the
    // right hand.
    belt.set_position({1250, 600});
    settings.set_value("lefty", false);
    client.frame();
    EXPECT_EQ(belt.overlay(), Overlay{});
}

TEST_F(HudLayoutTest, what_follows_an_element_moves_and_grows_with_it) {
    const Control& mods = add({.id = "mods", .part = "_ctrl"}, {{1000, 450}, {40, 40}});
    const Control& attack = add({.id = "attack"}, {{1100, 600}, {50, 50}});
    add({.id = "combat", .part = "c0"}, {{1000, 500}, {100, 100}});
    add({.id = "combat", .part = "c1"}, {{1100, 600}, {100, 100}});
    arrange("combat", {{-10, 0}, 1.5});
    // The two parts together cover (1000, 500) to (1200, 700). The lower right corner is the fixed
    // point and moves by -10 to (1190, 700); 200 x 200 grows to 300 x 300 from there.
    EXPECT_EQ(hud.placed.find("combat")->rect, (Rect{{890, 400}, {300, 300}}));
    // Follows about the same corner: 100 pixels left of it and above it become 150, so 1190 - 150
    // = 1040 and 700 - 150 = 550.
    EXPECT_EQ(attack.screen_rect(), (Rect{{1040, 550}, {75, 75}}));
    EXPECT_EQ(mods.screen_rect(), (Rect{{890, 325}, {60, 60}}));
}

TEST_F(HudLayoutTest, the_player_may_arrange_parts_by_themselves) {
    const Control& panel = add({.id = "chat", .part = "_panel"}, {{0, 400}, {300, 200}});
    const Control& bubble = add({.id = "chat", .part = "_bubble"}, {{0, 300}, {100, 50}});
    arrange("chat/_bubble", {{20, 0}, 1, 0.5});
    arrange("chat", {{100, 0}, 1, 0.8f});
    EXPECT_EQ(panel.screen_rect().at, Vec2(100, 400));
    // Offsets add up, 100 + 20 = 120, and opacities multiply, 0.5 * 0.8 = 0.4.
    EXPECT_EQ(bubble.screen_rect().at, Vec2(120, 300));
    EXPECT_FLOAT_EQ(bubble.overlay().opacity, 0.4f);
    EXPECT_EQ(hud.placed.find("chat/_bubble")->title, "Чат: Сообщение");

    // A button inside of what is arranged.
    Control& column = add({.id = "menu"}, {{1000, 0}, {100, 400}});
    Control& content = column.make<Control>();
    const Control& map =
        add({.id = "menu", .part = "q_map", .title = "Карта"}, {{0, 100}, {50, 50}}, &content);
    arrange("menu", {{}, 0.5});
    // The column shrinks towards its right edge at 1100, so it starts at 1050, and the button's
    // 100 from the top become 50.
    EXPECT_EQ(map.screen_rect(), (Rect{{1050, 50}, {25, 25}}));
    arrange("menu/q_map", {{-30, 0}, 2});
    // The scales multiply to 0.5 * 2 = 1. The button grows about its centre (1062.5, 62.5) to 50 x
    // 50, which starts at 1037.5, and then moves by -30 screen pixels.
    EXPECT_EQ(map.screen_rect(), (Rect{{1007.5, 37.5}, {50, 50}}));
    client.frame();
    // Another frame must not apply the overlays of column and button a second time.
    EXPECT_EQ(map.screen_rect(), (Rect{{1007.5, 37.5}, {50, 50}}));
    EXPECT_EQ(hud.placed.find("menu/q_map")->title, "Кнопки меню: Карта");
}

TEST_F(HudLayoutTest, follows_what_modules_do_and_else_does_nothing) {
    Control& holder = client.tree.root().make<Control>();
    Control& panel = add({.id = "status"}, {{10, 10}, {100, 50}}, &holder);
    arrange("status", {{5, 5}});
    // "sign" belongs to no element, so it vanishes as soon as the layout fills hud.placed anew;
    // its absence tells that work was done.
    const auto placed_anew = [&] { return !hud.placed.contains("sign"); };
    const auto put_sign = [&] {
        // Uses up changes still pending, or they would remove the sign in the frame that is meant
        // to be idle.
        client.frame();
        hud.placed.set("sign", {});
        client.frame();
        EXPECT_FALSE(placed_anew()) << "an unchanged frame costs nothing";
    };
    put_sign();
    holder.set_position({100, 0});
    client.frame();
    EXPECT_TRUE(placed_anew());
    // A moved ancestor counts as a change: 100 + 10 + 5 = 115.
    EXPECT_EQ(panel.screen_rect().at, Vec2(115, 15));

    put_sign();
    panel.set_visible(false);
    client.frame();
    EXPECT_FALSE(hud.placed.find("status")->shown);

    put_sign();
    mark_hud(panel, {.id = "hud"});
    client.frame();
    // The new id has no place yet, so the offset of "status" no longer applies.
    EXPECT_EQ(panel.screen_rect().at, Vec2(110, 10));

    arrange("hud", {{5, 5}, 2, 0.5, true});
    EXPECT_TRUE(panel.overlay().hidden);
    panel.hold_overlay(true);  // the module moves it now
    client.frame();
    // While the overlay is held, offset, scale and hiding are all without effect.
    EXPECT_EQ(panel.screen_rect(), (Rect{{110, 10}, {100, 50}}));

    panel.free_now();
    client.frame();
    EXPECT_EQ(hud.placed.size(), 0u);
}

TEST_F(HudLayoutTest, a_bare_holder_is_as_large_as_what_shows_of_it) {
    auto& row = client.tree.root().make<Control>();
    row.set_position({100, 100});
    mark_hud(row, {.id = "buffs", .part = "_buff_row", .empty_at = Vec2(7, 8)});
    arrange("buffs", {{10, 0}, 2});
    // With nothing to show, empty_at stands in for the content: 100 + 7 + 10 = 117 and 100 + 8 =
    // 108, with no size.
    EXPECT_EQ(hud.placed.find("buffs")->rect, (Rect{{117, 108}, {0, 0}}));
    auto& icon = row.make<Panel>();
    icon.set_position({30, 0});
    icon.set_size({20, 20});
    client.frame();
    // The icon, not the origin of the row, is the fixed point: 130 + 10 = 140. Scaling from the
    // row at 100 would give 170.
    EXPECT_EQ(hud.placed.find("buffs")->rect, (Rect{{140, 100}, {40, 40}}));
    EXPECT_EQ(icon.screen_rect(), (Rect{{140, 100}, {40, 40}}));
}

TEST_F(HudLayoutTest, the_editor_also_reaches_what_does_not_show) {
    add({.id = "target"}, {{10, 10}, {0, 0}}).set_visible(false);
    add({.id = "status"}, {{10, 100}, {100, 20}}).set_visible(false);
    add({.id = "buffs", .part = "_buff_row"}, {{10, 200}, {100, 20}});
    hud.editing = true;
    client.frame();
    // An element without a size gets one while editing, so that there is something to take hold
    // of.
    EXPECT_EQ(hud.placed.find("target")->rect.size, Vec2(150, 48));
    const auto editable = [&] {
        std::string ids;
        for (const auto& [id, placed] : hud.placed)
            if (placed.edit) ids += id + " ";
        return ids;
    };
    // "status" is hidden as well but is not offered for editing.
    EXPECT_EQ(editable(), "target buffs ");
    hud.edit_parts = true;
    client.frame();
    // With edit_parts the parts take the place of their element; one without parts keeps its plain
    // id.
    EXPECT_EQ(editable(), "target buffs/_buff_row ");

    // The settings wait until it is done.
    hud.put_element("buffs", {{50, 0}});
    settings.set_value("lefty", true);
    client.frame();
    // Switching hands during editing would swap the layout under the player, so it is put off
    // until editing ends.
    EXPECT_EQ(hud.hand, Hand::right);
    EXPECT_EQ(hud.placed.find("buffs")->rect.at.x, 60);
    hud.editing = false;
    client.frame();
    EXPECT_EQ(hud.hand, Hand::left);
    // The offset of 50 was put for the right hand, so the left one shows the buffs at home.
    EXPECT_EQ(hud.placed.find("buffs")->rect.at.x, 10);
}

TEST_F(HudLayoutTest, stores_what_differs_within_the_limits) {
    hud.put_element("combat", {{}, 3, 0.1f});
    // Scale 3 is cut to 2 and opacity 0.1 raised to 0.2.
    EXPECT_EQ(hud.element_values("combat"), (HudPlace{{}, 2, 0.2f}));
    hud.put_element("combat", {{0.3, -0.2}});
    // Offsets below half a pixel round to zero, and a place that equals the default is dropped
    // instead of stored.
    EXPECT_TRUE(hud.data.empty());
    // The menu, whole or by its part of the same name, refuses to be hidden; only "chat" is kept.
    for (const char* id : {"menu", "menu/menu", "chat"}) hud.set_hidden_saved(id, true);
    hud.set_scale_alpha("chat", 1.5, 1);
    const HudPlaces expected{{"chat", {.scale = 1.5, .hidden = true}}};
    // These setters write to the settings without a call of save(), and changing the scale keeps
    // the hidden flag.
    EXPECT_EQ(settings.hud_data(Hand::right), expected);
    EXPECT_EQ(settings.hud_data(Hand::left), HudPlaces{});
}

TEST_F(HudLayoutTest, parts_have_titles) {
    // Numbers in part names start at zero, so "c5" reads 6. Names without a number, such as "cx",
    // come back unchanged.
    const std::pair<const char*, const char*> CASES[]{
        {"c5", "6"},  {"c14", "Б3"}, {"pg2_up", "Листалка 2"}, {"_tgt", "Цель"}, {"_ctrl", "CTRL"},
        {"cx", "cx"}, {"pg", "pg"},
    };
    for (const auto& [part, title] : CASES)
        EXPECT_EQ(hud_part_title(part, client.core.i18n), title);
}

TEST_F(HudLayoutTest, profiles_survive_a_restart) {
    const HudPlaces places{{"chat/_panel", {{5, 6}, 1.5, 0.5, true}}};
    {
        // The block ends the first object, so the second one can know the profiles only from the
        // files.
        HudProfiles profiles(client.files);
        EXPECT_TRUE(profiles.snap_on());
        profiles.set_snap(false);
        profiles.set_profile(Hand::left, 2, places);
        profiles.set_profile(Hand::right, 1, {});
    }
    const HudProfiles profiles(client.files);
    EXPECT_FALSE(profiles.snap_on());
    EXPECT_EQ(profiles.profile(Hand::left, 2), places);
    // A profile stored empty is something else than one never stored, which gives nullopt.
    EXPECT_EQ(profiles.profile(Hand::right, 1), HudPlaces{});
    EXPECT_EQ(profiles.profile(Hand::right, 2), std::nullopt);
}

}  // namespace
}  // namespace kv
