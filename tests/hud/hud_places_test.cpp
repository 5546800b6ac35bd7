/*
 * Fills the screen with much of what the game can show at once and checks that its parts do not
 * cover each other or leave the safe area. The main test walks through a table of situations on
 * many combinations of screen, scale, layout, hand and language, collects the visible parts after
 * each and compares them pair by pair. It also keeps a record of parts that never appeared, so
 * that a new one cannot go untested unnoticed. The remaining tests pin down single rules: what
 * must keep its place, what must make room, and what follows an element that was moved. Changes
 * need some run() time before rectangles are read.
 */
#include <glm/geometric.hpp>

#include <set>

#include "activities/duel_messages.h"
#include "activities/olympiad_messages.h"
#include "activities/pet_messages.h"
#include "activities/pet_window.h"
#include "app/modules.h"
#include "auction/toast.h"
#include "core/game_data.h"
#include "core/platform.h"
#include "engine/ui/label.h"
#include "faces/chat.h"
#include "hud/buffs.h"
#include "hud/hud.h"
#include "hud/hud_messages.h"
#include "hud/joystick.h"
#include "hud/loading.h"
#include "hud/main_menu.h"
#include "hud/minimap.h"
#include "hud/screen_messages.h"
#include "hud/status_strip.h"
#include "hud/stick.h"
#include "hud/target_panel.h"
#include "kit/bag_messages.h"
#include "kit/game_window.h"
#include "kit/hud_element.h"
#include "kit/hud_layout.h"
#include "kit/server_message.h"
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
#include "social/question_messages.h"
#include "social/siege_banner.h"
#include "social/system_strip.h"
#include "sound/audio_module.h"
#include "support/test_world.h"
#include "support/world_files.h"

namespace kv {
namespace {

// All that stands on the screen in a fight at the side of a full party and a pet, with letters
// waiting.
class HudPlacesTest : public testing::Test, RealFonts, protected TestWorld {
protected:
    static constexpr int WOLF = 7, RORIK = 9, BUFFS = 14, OTHERS = 8;
    AbnormalStatusUpdate effects;

    // Works on a copy, so the program's own table of modules stays whole.
    static Modules everything() {
        Modules all = MODULES;
        all.erase(Loading::MODULE);  // covers the screen
        all.erase(AudioModule::MODULE);
        return all;
    }

    // The wolf is announced before it is made the target. The same list of effects then serves the
    // player, each party member and the pet, so all their rows are equally full.
    HudPlacesTest() : TestWorld(everything()) {
        UserInfo me{.obj_id = ME};
        me.max_cp = 9;
        say(me);
        say_npc(WOLF, {0, -200, 0});
        say(TargetSelected{WOLF});
        for (int i = 0; i < BUFFS; ++i) effects.effects.push_back({100 + i, 1, 600});
        say(effects);
        say_party(OTHERS, effects.effects);
        say(GaugeStart{GaugeStart::Gauge{GaugeStart::BREATH, 1'000'000}});
        say(Burdens{.charges = 2, .weight = 1, .grade = 1, .death = 3});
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
        WorldFiles(files).write("data/en/items.json",
                                R"({"6529": {"name": "Rod", "type": "weapon", "wtype": 10}})");
        say_player(RORIK, {0, -260, 0});
        expected_warnings = 2;  // the world lacks effects
    }

    // Members get the numbers 20, 21 and so on, so assist(20) elsewhere means the first of them.
    // Effects are sent after the party itself, one packet for each member.
    void say_party(int others, const std::vector<EffectInfo>& effects) {
        PartyAll party{ME, 1, {}};
        for (int i = 0; i < others; ++i) {
            PartyAll::Entry member;
            // Only the part inherited from PartyRecord is filled; the cast lets it be assigned
            // with named fields.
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

        // Decides whether a point really belongs to the part and not only to its rectangle. A
        // stick is a circle with 4 to spare, so the corners around it are free; other controls are
        // asked in their own coordinates.
        bool has(Vec2 point) const {
            if (dynamic_cast<const Stick*>(control))  // its ring
                return glm::distance(point, place.centre()) < Stick::RADIUS + 4;
            return place.contains(point) && control->contains(control->to_local(point));
        }
    };

    // What the player sees or touches, each with the names of those that hold it.
    std::vector<Part> parts() {
        std::vector<Part> all;
        // Starts from the control that holds the HUD module, so its neighbours from other modules
        // are seen as well.
        add_parts(*module<Module>(world, Hud::MODULE)->parent_control(), "", all);
        return all;
    }

    // Collects the leaves of what is visible. Hidden branches are left out whole. The name grows
    // on the way down from element marks and control names, and may_lie() relies on that form.
    static void add_parts(const Control& control, std::string name, std::vector<Part>& all) {
        if (!control.visible() || control.overlay().hides()) return;
        if (const auto* mark = control.extra<HudElement>()) name += " " + mark->id + mark->part;
        name += control.name();
        bool holds = false;
        // Only controls that let touches through are opened up. One that catches them counts as a
        // single part with everything inside it, so its own children are never reported as lying
        // on it.
        if (control.catches == Catch::ignore)
            for_each_control(control, [&](const Control& child) {
                holds = true;
                add_parts(child, name, all);
            });
        // A label counts when it has text. Anything else counts unless it is a module, or a plain
        // Control that ignores touches and so is mere structure.
        const auto* label = dynamic_cast<const Label*>(&control);
        const bool shows =
            label ? !label->text().empty()
                  : !dynamic_cast<const Module*>(&control) &&
                        (typeid(control) != typeid(Control) || control.catches != Catch::ignore);
        // Without this a layer as wide as the screen would overlap with everything. The 1 allows
        // for rounding.
        const bool whole = control.catches == Catch::ignore &&
                           control.size().x > control.ui().size().x - 1;  // draws nothing by itself
        if (!holds && shows && !whole && !control.screen_rect().empty())
            all.push_back({name, &control, control.screen_rect()});
    }

    // Taps the first element with this id and part. If there is none, nothing happens.
    void tap_part(const std::string& id, const std::string& part) {
        for (Node* node : tree.group(HUD_GROUP))
            if (const auto* mark = node->extra<HudElement>(); mark->id == id && mark->part == part)
                return tap(static_cast<Control&>(*node));
    }

    static bool meet(const Part& a, const Part& b) {
        constexpr float STEP = 3, EDGE = 1;
        // The common rectangle is drawn in by 1 on each side, so neighbours that merely touch do
        // not count. Parts that share x from 10 to 12 give from = to = 11, and no point is tested.
        // For parts that are apart, from lies beyond to and the loops do not run either.
        const Vec2 from = glm::max(a.place.at, b.place.at) + EDGE,
                   to = glm::min(a.place.end(), b.place.end()) - EDGE;
        // Points are tested every 3 units, since two rectangles can cross where the shapes inside
        // them do not.
        for (float y = from.y; y < to.y; y += STEP)
            for (float x = from.x; x < to.x; x += STEP)
                if (a.has({x, y}) && b.has({x, y})) return true;
        return false;
    }
};

// What modules show without a window, by their names: whoever adds such a part shows it in a state
// below, or enters it here because the player opens it.
class EverShown {
public:
    // Called once for each situation, adding to what earlier calls found. Windows are skipped with
    // all they contain, and a child of something hidden counts as hidden.
    void look(const Control& control, const std::string& path = "", bool shown = true) {
        if (dynamic_cast<const GameWindow*>(&control)) return;
        shown = shown && control.visible();
        const std::string name =
            path + "/" + (control.name().empty() ? typeid(control).name() : control.name());
        // Holders are passed through, not recorded. The test for Control is for exactly that type,
        // so a derived control is recorded and not opened.
        const bool holds = typeid(control) == typeid(Control) ||
                           dynamic_cast<const Module*>(&control) ||
                           dynamic_cast<const UiRoot*>(&control);
        // The entry is made even when the control is hidden, which is how never() learns of it.
        // Having been shown once is enough for good.
        if (!holds) shown_[name] |= shown;
        if (holds)
            for_each_control(control, [&](const Control& child) { look(child, name, shown); });
    }
    std::vector<std::string> never() const {
        std::vector<std::string> names;
        for (const auto& [name, shown] : shown_)
            if (!shown) names.push_back(name);
        return names;
    }

private:
    std::map<std::string, bool> shown_;
};

// What may lie on others: the middle of the screen is for who has died, and shortcuts are of no use
// to him; and a small screen has no room left for who watches beside a full party and a target.
bool may_lie(const std::string& pair, double scale) {
    // The pair reads "state: upper on lower", with names as add_parts() builds them. The space at
    // the end of the first prefix is the one that precedes an element's mark.
    return pair.starts_with("dead: 64_dialogs on 30_shortcuts ") ||
           (pair.starts_with("observer: ") && scale >= 1.25);
}

TEST_F(HudPlacesTest, whatever_comes_finds_a_place_of_its_own) {
    ItemRecord rod{.obj = 501, .id = 6529};
    // The same item is sent again with only its equipped flag changed.
    const auto wear = [&](bool on) {
        rod.equipped = on;
        say(ItemList{.items = {rod}});
        run(1.1);
    };
    // A residence of 0 means that the message carries no argument.
    const auto tell = [&](int message, int residence) {
        ServerMessage news{message};
        if (residence)
            news.arguments.push_back(
                {.kind = ServerMessage::Argument::RESIDENCE, .number = residence});
        say(news);
    };
    // Ends the party first, so the situations after an arena run without one until the next stage
    // announces it again. With no foes and the mode NONE this is also the way out.
    const auto fight = [&](std::uint8_t mode, int foes) {
        say(PartyEnded{});
        say(OlympiadMode{mode});
        for (int i = 0; i < foes; ++i) say(OlympiadFighter{2, RORIK + i, "Rorik", 1, 7, 9, 1, 4});
    };
    const auto duel = [&](int fighters) {
        say(DuelStart{});
        for (int i = 0; i < fighters; ++i)
            say(DuelParticipant{"Rorik", RORIK + i, 1, 40, 5, 9, 5, 9, 0, 4});
    };
    const auto fly = [&](bool on) { world.walker.flying = on; };
    // One tap unfolds and the next folds, so the same action serves as begin and end.
    const auto unfold = [&] { tap_part("belt", "_belt_more"); };
    auto& toast = *tree.root().find_below<AuctionToast>();
    const Task nothing = [] {}, end_duel = [&] { say(DuelEnd{}); },
               leave_arena = [&] { fight(OlympiadMode::NONE, 0); };
    // All situations share one world, so each end has to undo its begin; otherwise its parts would
    // still lie there in the next one. The order matters too, because the arenas end the party.
    const struct State {
        const char* name;
        Task begin, end;
    } states[]{
        {"usual", nothing, nothing},
        {"player", [&] { say(TargetSelected{RORIK}); }, [&] { say(TargetSelected{WOLF}); }},
        {"rod", [&] { wear(true); }, [&] { wear(false); }},
        {"flying", [&] { fly(true); }, [&] { fly(false); }},
        {"belt", unfold, unfold},
        {"siege",
         [&] {
             // The target is put away while the siege lasts and chosen again afterwards.
             say(TargetCleared{ME});
             tell(844, 3);
         },
         [&] {
             tell(843, 3);
             say(TargetSelected{WOLF});
         }},
        {"message", [&] { say(ScreenMessage{.type = 1, .ms = 500, .text = "The tide is out"}); },
         [&] { run(1.7); }},
        {"toast", [&] { toast.show("Продано", {}); }, [&] { toast.set_visible(false); }},
        {"invited", [&] { say(FriendInvitation{"Rorik"}); }, [&] { press("Нет"); }},
        {"duel", [&] { duel(1); }, end_duel},
        {"duel of parties", [&] { duel(18); }, end_duel},
        {"chat", [&] { press("Чат"); }, [&] { press("v"); }},
        {"arena", [&] { fight(OlympiadMode::BLUE, 1); }, leave_arena},
        {"arena of parties", [&] { fight(OlympiadMode::BLUE, 4); }, leave_arena},
        {"end of a fight", [&] { tell(1498, 0); },
         [&] {
             run(7);
             fight(OlympiadMode::SPECTATOR, 0);
             leave_arena();
         }},
        {"observer", [&] { say(ObserverModeEnter{}); }, [&] { say(ObserverModeLeave{}); }},
        {"dead",
         [&] {
             say(OwnDeath{ME, {1}});
         },
         [&] { say(Revived{ME}); }},
    };
    struct Screen {
        Vec2 pixels;
        const char* insets;
    } const screens[]{{{1280, 720}, "0,0,0,0"},
                      {{1024, 768}, "0,0,0,0"},
                      {{2400, 1080}, "0,0,0,0"},
                      {{2400, 1080}, "60,0,60,14"}};
    EverShown ever;
    // Keyed by the pair, with the screens appended to the text, so a collision found on many
    // screens is reported once with a list of them.
    OrderedMap<std::string, std::string> pairs;  // with the screens
    std::size_t stage = 0;
    const Control& root = *module<Module>(world, Hud::MODULE)->parent_control();
    // Four screens, three scales and five layouts make 60 stages, each with the whole table of
    // situations.
    for (const auto& [pixels, insets] : screens)
        for (const double scale : {0.9, 1.1, 1.25})
            for (const char* form : {"classic", "A", "B", "C", "D"}) {
                // The hand changes with every stage. As there are five layouts, an odd number, the
                // same layout meets the other hand at the next scale. The language moves on by one
                // each time.
                const bool lefty = ++stage % 2;
                core.i18n.set_language(I18n::LANGUAGES[stage % std::size(I18n::LANGUAGES)].code);
                environment.variables["TYV_SAFE"] = insets;
                resize(pixels);
                kit.settings.set_value("lefty", lefty);
                kit.settings.set_value("ui_scale", scale);
                kit.settings.set_value("sc_layout", form);
                // Announced for each stage, because the arenas of the stage before have ended the
                // party.
                say_party(OTHERS, effects.effects);
                run(1.7);
                module<Party>(world)->assist(20);
                for (const State& state : states) {
                    // The classic layout is left out of this situation. The std::string makes it a
                    // comparison of text and not of pointers.
                    if (state.name == std::string("belt") && form == std::string("classic"))
                        continue;
                    state.begin();
                    run(0.7);
                    // Looks at the whole tree and not only at the parts collected below, since it
                    // is after what stays hidden.
                    ever.look(root);
                    const std::string on = fmt::format("  {}x{}{}-{}-{}{}", pixels.x, pixels.y,
                                                       insets[0] == '0' ? "" : "-notch", scale,
                                                       form, lefty ? "-left" : "");
                    // Slightly enlarged, so that rounding does not put a part outside that ends
                    // exactly at the edge.
                    const Rect safe = core.platform.safe_rect().grown(0.01f);
                    const std::vector<Part> all = parts();
                    const auto note = [&](const std::string& what) {
                        const std::string pair = fmt::format("{}: {}", state.name, what);
                        const std::string* known = pairs.find(pair);
                        if (!may_lie(pair, scale)) pairs.set(pair, (known ? *known : "") + on);
                    };
                    for (std::size_t i = 0; i < all.size(); ++i) {
                        if (all[i].place.clamped_into(safe) != all[i].place)
                            note(all[i].name + " in the notch");
                        // Each pair is compared once, with the part found later named first. The
                        // exception for the dead in may_lie() depends on this order.
                        for (std::size_t k = 0; k < i; ++k)
                            if (meet(all[i], all[k])) note(all[i].name + " on " + all[k].name);
                    }
                    state.end();
                    frame();
                }
            }
    for (const auto& [pair, where] : pairs) ADD_FAILURE() << pair << where;
    // Pressed for, carried by a finger, or a colour over the whole screen.
    constexpr const char* OPENED[]{"EffectCard", "7Picture", "PageMenu", "40_inventory/N2kv5Panel",
                                   "MenuPanel",  "RedSheet"};
    // Whatever no situation has shown must match one of the names above. Some of those contain a
    // type's name as typeid gives it, because controls without a name are recorded by that.
    for (const std::string& name : ever.never())
        EXPECT_TRUE(std::ranges::any_of(
            OPENED, [&](const char* part) { return name.find(part) != std::string::npos; }))
            << name << " was never shown";
}

// In a fight the thumb finds it without looking.
TEST_F(HudPlacesTest, the_belt_stays_where_it_is_unless_the_party_reaches_down_there) {
    kit.settings.set_value("ui_scale", 1.0);
    for (const char* form : {"A", "C", "D"}) {
        kit.settings.set_value("sc_layout", form);
        const auto belt_with = [this](int others) {
            // Nobody else means no party at all, not a party of none.
            others ? say_party(others, {}) : say(PartyEnded{});
            run(1.7);
            return hud_rect(world, "belt")->at;
        };
        const Vec2 alone = belt_with(0);
        // A small party must not move the belt by even a fraction; a full one has to; and once it
        // is gone the belt must be back at the same spot.
        EXPECT_EQ(belt_with(3), alone) << form;
        EXPECT_NE(belt_with(8), alone) << form;
        EXPECT_EQ(belt_with(0), alone) << form;
    }
}

// A healer taps the same member again and again.
TEST_F(HudPlacesTest, the_members_of_a_party_stay_where_they_are) {
    // Clears the gauge and the burdens that the fixture has set, so that the row is first measured
    // without them.
    say(GaugeStart{GaugeStart::Gauge{GaugeStart::BREATH, 0}});
    say(Burdens{});
    run(0.5);
    // Looks the label up anew each time, since the list may have been rebuilt in between.
    const auto row = [this] { return find_label(tree.root(), "Rorik")->screen_rect().centre().y; };
    const float before = row();
    say(GaugeStart{GaugeStart::Gauge{GaugeStart::CAST, 1500}});
    run(0.3);
    EXPECT_EQ(row(), before) << "a spell";
    say(GaugeStart{GaugeStart::Gauge{GaugeStart::BREATH, 90'000}});
    // Together with the gauge this brings back more than was cleared above, and the row still has
    // to match the first measurement.
    say(Burdens{.charges = 2, .weight = 1, .chat_ban = 1, .danger = 1, .grade = 1, .death = 3});
    run(0.3);
    EXPECT_EQ(row(), before) << "burdens under water";
    module<Party>(world)->assist(20);
    say(TargetCleared{ME});
    run(0.5);
    EXPECT_EQ(row(), before) << "his assistance";
}

TEST_F(HudPlacesTest, what_the_player_has_made_larger_keeps_its_room) {
    const auto& strip = *tree.root().find_below<SystemStrip>();
    const auto place = [this](const char* element) { return *hud_rect(world, element); };
    const auto enlarge = [this](const char* element, float scale) {
        kit.hud.set_scale_alpha(element, scale, 1);
    };
    for (const bool lefty : {false, true})
        for (const char* form : {"classic", "A", "B", "C", "D"}) {
            SCOPED_TRACE(fmt::format("{} {}", form, lefty ? "left" : "right"));
            kit.settings.set_value("lefty", lefty);
            kit.settings.set_value("sc_layout", form);
            run(0.1);
            enlarge("combat", 1.1f);
            enlarge("party", 2);
            run(1.7);
            EXPECT_FALSE(place("party").overlaps(place("joystick")));
            press("Чат");
            run(1.2);
            // The cells are checked one by one, because a rectangle around them all would also
            // cover the gaps. Drawing each in by 1 forgives edges that touch.
            for (const Rect& cell : hud_rects(world, "combat"))
                EXPECT_FALSE(cell.shrunk(1).overlaps(place("chat")));
            press("v");
            // Back to its usual size, so that the chat is the only enlarged neighbour in the
            // second half.
            enlarge("party", 1);
            enlarge("chat", 2);
            run(1.2);
            module<ChatFace>(world)->add_line("The tide is out", WHITE);
            run(0.5);
            EXPECT_TRUE(strip.shown());
            EXPECT_FALSE(strip.screen_rect().overlaps(place("chat")));
            enlarge("chat", 1);
            // Otherwise the strip could still be shown because of this line in the next round, and
            // the check for it would prove nothing.
            run(11);  // until the line has gone
        }
}

TEST_F(HudPlacesTest, what_the_system_says_stands_above_a_chat_that_was_moved) {
    const auto& strip = *tree.root().find_below<SystemStrip>();
    say(PartyEnded{});
    for (const bool lefty : {false, true}) {
        kit.settings.set_value("lefty", lefty);
        run(1.7);
        kit.hud.sync();
        // Shifted towards the middle of the screen on either hand, and 60 up, so the strip cannot
        // pass by standing at the chat's usual place.
        kit.hud.put_element("chat", {.shift = {lefty ? -150 : 150, -60}});
        kit.hud.save();
        run(1.2);
        module<ChatFace>(world)->add_line("The tide is out", WHITE);
        run(0.5);
        const Rect chat = *hud_rect(world, "chat"), line = strip.screen_rect();
        EXPECT_TRUE(strip.shown());
        EXPECT_NEAR(line.end().y, chat.at.y, 10);
        // Tests the horizontal position alone: the height is taken from the chat itself, so only
        // the middle of the line can fall outside.
        EXPECT_TRUE(chat.contains({line.centre().x, chat.centre().y}));
        run(11);  // until the line has gone
    }
}

TEST_F(HudPlacesTest, news_of_a_siege_stand_below_a_map_that_was_moved) {
    kit.hud.sync();
    // Moves the map 300 to the left. The banner has to follow to below its last line and not stay
    // under the usual place.
    kit.hud.put_element("minimap", {.shift = {-300, 0}});
    kit.hud.save();
    run(1.2);
    say(TargetCleared{ME});
    say(ServerMessage{844, {{.kind = ServerMessage::Argument::RESIDENCE, .number = 3}}});
    run(0.7);
    const auto* line = find_label(*module<Module>(world, Minimap::MODULE), "PvP: %d  /  PK: %d");
    EXPECT_FALSE(
        tree.root().find_below<SiegeBanner>()->screen_rect().overlaps(line->screen_rect()));
}

TEST_F(HudPlacesTest, a_phone_with_a_notch_has_room_for_the_tabs_of_the_chat) {
    environment.variables["TYV_SAFE"] = "60,0,60,14";
    resize({2400, 1080});
    // The largest scale on the screen with insets leaves the chat the least room, so the tab is
    // most likely to be squeezed out here.
    kit.settings.set_value("ui_scale", 1.25);
    run(1.7);
    press("Чат");
    run(1.2);
    EXPECT_TRUE(button("Личка")->shown());
}

TEST_F(HudPlacesTest, skills_on_the_left_leave_room_for_a_party) {
    kit.settings.set_value("lefty", true);
    for (const char* form : {"classic", "A", "B", "C", "D"}) {
        kit.settings.set_value("sc_layout", form);
        run(1.7);
        // The party is the full one from the fixture. Its list must keep a height of at least 120
        // in every layout.
        EXPECT_GE(module<Module>(world, Party::MODULE)->find_below<List>()->size().y, 120) << form;
    }
}

TEST_F(HudPlacesTest, messages_stand_between_the_corners) {
    resize({2400, 1080});
    module<ScreenMessagesFace>(world)->show_message(
        "Settings for a modest computer: graphics quality “Low”, 3D resolution 75%", 2, 9000, true);
    // Changed while the message is already up, so it has to be laid out again between the two
    // corners.
    kit.settings.set_value("ui_scale", 1.25);
    run(1.7);
    const Rect message =
        module<Module>(world, ScreenMessages::MODULE)->find_below<Label>()->screen_rect();
    for (const char* corner : {"hud", "minimap"})
        EXPECT_FALSE(message.overlaps(*hud_rect(world, corner))) << corner;
}

}  // namespace
}  // namespace kv
