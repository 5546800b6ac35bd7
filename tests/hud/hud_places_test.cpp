#include <glm/geometric.hpp>

#include "activities/pet_messages.h"
#include "activities/pet_window.h"
#include "core/platform.h"
#include "engine/ui/label.h"
#include "hud/buffs.h"
#include "hud/hud.h"
#include "hud/joystick.h"
#include "hud/main_menu.h"
#include "hud/minimap.h"
#include "hud/screen_messages.h"
#include "hud/status_strip.h"
#include "hud/stick.h"
#include "hud/target_panel.h"
#include "kit/hud_element.h"
#include "kit/ui_features.h"
#include "kit/ui_root.h"
#include "net/effect_messages.h"
#include "pages/page_messages.h"
#include "pages/tutorial.h"
#include "skills/shortcut_bar.h"
#include "social/chat.h"
#include "social/mail_messages.h"
#include "social/mail_window.h"
#include "social/party.h"
#include "support/test_world.h"

namespace kv {
namespace {

// All that stands on the screen in a fight at the side of a full party and a pet, with letters
// waiting.
class HudPlacesTest : public testing::Test, RealFonts, protected TestWorld {
protected:
    HudPlacesTest()
        : TestWorld(
              modules_of<Hud, TargetPanel, Buffs, StatusStrip, ScreenMessages, Joystick, Minimap,
                         Chat, ShortcutBar, Tutorial, Party, PetWindow, MailWindow, MainMenu>()) {
        constexpr int WOLF = 7, BUFFS = 14, OTHERS = 8;
        say_npc(WOLF, {0, -200, 0});
        say(TargetSelected{WOLF});
        AbnormalStatusUpdate effects;
        for (int i = 0; i < BUFFS; ++i) effects.effects.push_back({100 + i, 1, 600});
        say(effects);
        say_party(OTHERS, effects.effects);
        PetInfo pet{.type = PetInfo::PET, .obj_id = 40, .npc_id = 1'020'001};
        pet.gauges = {150, 300, 640, 700, 80, 120};
        say(pet);
        say(PartySpelled{1, pet.obj_id, effects.effects});
        for (const char* window : {"inventory", "board"})
            tree.service<UiRoot>().register_window(window, *module<Module>(world, Hud::MODULE), {});
        core.config.build.meta_extensions = true;
        tree.service<UiFeatures>().parse("FEATURES:mail=1");
        say(MailArrived{});
        say(HintNotice{1});
    }

    void say_party(int others, const std::vector<EffectInfo>& effects) {
        PartyAll party{ME, 1, {}};
        for (int i = 0; i < others; ++i) {
            PartyAll::Entry member;
            static_cast<PartyRecord&>(member) = {
                .obj = 20 + i, .name = "Rorik", .max_cp = 9, .hp = 5, .max_hp = 9, .max_mp = 9};
            party.members.push_back(member);
        }
        say(party);
        for (const auto& member : party.members) say(PartySpelled{0, member.obj, effects});
    }

    struct Part {
        std::string name;
        const Control* control;
        Rect place;

        bool has(Vec2 point) const {
            if (dynamic_cast<const Stick*>(control))  // its ring
                return glm::distance(point, place.centre()) < Stick::RADIUS + 4;
            return place.contains(point) && control->contains(control->to_local(point));
        }
    };

    // What the player sees or touches, each with the names of those that hold it.
    std::vector<Part> parts() {
        std::vector<Part> all;
        add_parts(*module<Module>(world, Hud::MODULE)->parent_control(), "", all);
        return all;
    }

    static void add_parts(const Control& control, std::string name, std::vector<Part>& all) {
        if (!control.visible() || control.overlay().hides()) return;
        if (const auto* mark = control.extra<HudElement>()) name += " " + mark->id + mark->part;
        name += control.name();
        bool holds = false;
        if (control.catches == Catch::ignore)
            for_each_control(control, [&](const Control& child) {
                holds = true;
                add_parts(child, name, all);
            });
        const auto* label = dynamic_cast<const Label*>(&control);
        const bool shows =
            label ? !label->text().empty()
                  : !dynamic_cast<const Module*>(&control) && typeid(control) != typeid(Control);
        if (!holds && shows && !control.screen_rect().empty())
            all.push_back({name, &control, control.screen_rect()});
    }

    void tap_part(const std::string& id, const std::string& part) {
        for (Node* node : tree.group(HUD_GROUP))
            if (const auto* mark = node->extra<HudElement>(); mark->id == id && mark->part == part)
                return tap(static_cast<Control&>(*node));
    }

    static bool meet(const Part& a, const Part& b) {
        constexpr float STEP = 3, EDGE = 1;
        const Vec2 from = glm::max(a.place.at, b.place.at) + EDGE,
                   to = glm::min(a.place.end(), b.place.end()) - EDGE;
        for (float y = from.y; y < to.y; y += STEP)
            for (float x = from.x; x < to.x; x += STEP)
                if (a.has({x, y}) && b.has({x, y})) return true;
        return false;
    }
};

TEST_F(HudPlacesTest, nothing_lies_on_anything_or_in_a_notch) {
    run(0.1);
    ASSERT_TRUE(module<Module>(world, MailWindow::MODULE)->child<Button>()->shown());
    ASSERT_TRUE(hud_rect(world, "tutorial_mark") && hud_rect(world, "party"));
    const auto expect_clear = [this](const std::string& stage) {
        picture(stage);
        const Rect safe = core.platform.safe_rect().grown(0.01f);
        const std::vector<Part> all = parts();
        for (std::size_t i = 0; i < all.size(); ++i) {
            EXPECT_EQ(all[i].place.clamped_into(safe), all[i].place)
                << stage << ": " << all[i].name;
            for (std::size_t k = 0; k < i; ++k)
                EXPECT_FALSE(meet(all[i], all[k]))
                    << stage << ": " << all[i].name << " on " << all[k].name;
        }
    };
    struct Screen {
        Vec2 pixels;
        const char* insets;
    } const screens[]{{{1024, 768}, "0,0,0,0"},
                      {{1920, 1080}, "0,0,0,0"},
                      {{1280, 720}, "60,0,60,14"},
                      {{2400, 1080}, "0,0,0,0"},
                      {{2400, 1080}, "60,0,60,14"}};
    bool lefty = true;
    for (const Language& language : I18n::LANGUAGES) {
        core.i18n.set_language(language.code);
        kit.settings.set_value("lefty", lefty = !lefty);
        for (const auto& [pixels, insets] : screens)
            for (const double scale : {0.9, 1.0, 1.25})
                for (const char* form : {"classic", "A", "B", "C", "D"}) {
                    const std::string stage =
                        fmt::format("{}-{}-{}{}{}-{}", language.code, pixels.x, form,
                                    lefty ? "-left" : "", insets[0] == '0' ? "" : "-notch", scale);
                    environment.variables["TYV_SAFE"] = insets;
                    resize(pixels);
                    kit.settings.set_value("ui_scale", scale);
                    kit.settings.set_value("sc_layout", form);
                    run(1.7);
                    module<ChatFace>(world)->add_line("Прилив кончился, а вода осталась", WHITE);
                    frame();
                    expect_clear(stage);
                    world.walker.flying = true;
                    run(0.6);
                    expect_clear(stage + "-flying");
                    world.walker.flying = false;

                    if (form != std::string("classic")) {
                        tap_part("belt", "_belt_more");
                        run(0.6);
                        expect_clear(stage + "-belt");
                        world.walker.flying = true;
                        run(0.6);
                        expect_clear(stage + "-belt-flying");
                        world.walker.flying = false;
                        tap_part("belt", "_belt_more");
                    }
                    press("Чат");
                    run(1.2);
                    expect_clear(stage + "-chat");
                    press("v");
                    run(0.6);
                }
    }
}

// In a fight the thumb finds it without looking.
TEST_F(HudPlacesTest, the_belt_stays_where_it_is_unless_the_party_reaches_down_there) {
    kit.settings.set_value("ui_scale", 1.0);
    for (const char* form : {"A", "C", "D"}) {
        kit.settings.set_value("sc_layout", form);
        const auto belt_with = [this](int others) {
            others ? say_party(others, {}) : say(PartyEnded{});
            run(1.7);
            return hud_rect(world, "belt")->at;
        };
        const Vec2 alone = belt_with(0);
        EXPECT_EQ(belt_with(5), alone) << form;
        EXPECT_NE(belt_with(8), alone) << form;
        EXPECT_EQ(belt_with(0), alone) << form;
    }
}

TEST_F(HudPlacesTest, messages_stand_between_the_corners) {
    resize({2400, 1080});
    module<ScreenMessagesFace>(world)->show_message(
        "Settings for a modest computer: graphics quality “Low”, 3D resolution 75%", 2, 9000, true);
    kit.settings.set_value("ui_scale", 1.25);
    run(1.7);
    const Rect message =
        module<Module>(world, ScreenMessages::MODULE)->find_below<Label>()->screen_rect();
    for (const char* corner : {"hud", "minimap"})
        EXPECT_FALSE(message.overlaps(*hud_rect(world, corner))) << corner;
}

}  // namespace
}  // namespace kv
