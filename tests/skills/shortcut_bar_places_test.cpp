/*
 * Checks that the shortcut bar keeps on the screen and off the other parts of the HUD. A fight is
 * set up with a target and a row of effects, then the test goes through combinations of screen
 * size, scale, layout and hand. In each it compares the rectangles that the bar occupies with
 * those of the other visible HUD parts.
 */
#include <gmock/gmock.h>

#include "engine/ui/ui.h"
#include "hud/buffs.h"
#include "hud/hud.h"
#include "hud/joystick.h"
#include "hud/main_menu.h"
#include "hud/minimap.h"
#include "hud/status_strip.h"
#include "hud/target_panel.h"
#include "kit/hud_element.h"
#include "net/effect_messages.h"
#include "skills/shortcut_bar.h"
#include "support/test_world.h"

namespace kv {
namespace {

// The whole HUD of a fight.
class ShortcutBarPlacesTest : public testing::Test, protected TestWorld {
protected:
    ShortcutBarPlacesTest()
        : TestWorld(modules_of<Hud, TargetPanel, Buffs, StatusStrip, Joystick, Minimap, ShortcutBar,
                               MainMenu>()) {}

    // Other parts of the HUD that show, by their names.
    std::map<std::string, Rect> others() const {
        std::map<std::string, Rect> places;
        // Leaves out the bar's own controls, which would overlap themselves, and whatever is
        // hidden or has no area. Id and part together make the key, so that parts of one element
        // do not replace each other.
        for (Node* node : tree.group(HUD_GROUP)) {
            const auto& control = static_cast<Control&>(*node);
            if (!control.is_below(bar) && control.shown() && !control.screen_rect().empty())
                places[control.extra<HudElement>()->id + control.extra<HudElement>()->part] =
                    control.screen_rect();
        }
        // Its ring, with which the belt's cells share the corners.
        places["joystick"] = places["joystick"].shrunk(40);
        return places;
    }

    ShortcutBar& bar = *module<ShortcutBar>(world);
};

TEST_F(ShortcutBarPlacesTest, cover_no_other_part_of_the_hud) {
    constexpr int WOLF = 7, BUFFS = 14;
    say_npc(WOLF, {0, -200, 0});
    say(TargetSelected{WOLF});
    AbnormalStatusUpdate effects;
    // Many effects make their strip long, which leaves the bar less room.
    for (int i = 0; i < BUFFS; ++i) effects.effects.push_back({100 + i, 1, 600});
    say(effects);
    struct {
        Vec2 size;
        double scale = 1;
    } const screens[]{
        {{1280, 720}}, {{1920, 1080}}, {{2400, 1080}}, {{1024, 768}}, {{1280, 720}, 1.25}};
    for (const auto& [size, scale] : screens)
        for (const char* form : {"classic", "A", "B", "C", "D"})
            for (const bool lefty : {false, true}) {
                ui.set_pixels(size);
                kit.settings.set_value("ui_scale", scale);
                kit.settings.set_value("sc_layout", form);
                kit.settings.set_value("lefty", lefty);
                // Gives the HUD time to take its new places before they are measured.
                run(0.6);
                const std::string name =
                    fmt::format("{}-{}x{}{}{}", form, size.x, size.y, scale > 1 ? "-large" : "",
                                lefty ? "-left" : "");
                picture(name);
                const Rect screen{{0, 0}, ui.size()};
                for (const Rect& part : bar.occupied()) {
                    // A rectangle that clamping leaves unchanged lies wholly inside. The hundredth
                    // allows for rounding.
                    EXPECT_EQ(part.clamped_into(screen.grown(0.01f)), part) << name;
                    // One unit is taken off each side of the bar's part, so neighbours that merely
                    // touch do not count as overlapping.
                    for (const auto& [other, place] : others())
                        EXPECT_FALSE(part.shrunk(1).overlaps(place))
                            << name << ": " << other << " at " << part.at.x << ", " << part.at.y
                            << " reaches " << place.at.x << ", " << place.end().y;
                }
            }
}

}  // namespace
}  // namespace kv
