/*
 * Shows player figures in small worlds of their own, for two pages of the gallery. A page
 * describes each figure as a subject, makes a portrait of it and then calls set_up(), which builds
 * the model, its camera and its lights and hands the visual state to the same class the portrait
 * serves as a list of actors. After that update() moves the figure by the time gone by. One actor
 * record links the model, its movement and its effects.
 */
#include "gallery/pages.h"

#include <fmt/format.h>

#include "engine/base/tree.h"
#include "engine/scene/animation_player.h"
#include "engine/scene/camera.h"
#include "engine/ui/world_picture.h"
#include "faces/actor.h"
#include "faces/figure.h"
#include "figures/appearance.h"
#include "figures/visual_states.h"
#include "gallery/parts.h"

namespace kv {
namespace {

// One figure in a world of its own. It turns, or runs in a circle.
class Portrait : public WorldPicture, public Actors {
public:
    struct Subject {
        const char* name;
        PlayerLook look;
        bool run = false;
        int enchant = 0;
        bool hero = false;
        std::int32_t abnormal = 0;
        std::int32_t mount = 0;  // NPC
        float face = 0;          // its height: seen near by
    };
    // Only keeps the subject; there is no figure until set_up() has run.
    explicit Portrait(const Subject& subject)
        : WorldPicture({.transparent = true, .samples = 4}), subject_(subject) {}

    void update(double dt) override {
        seconds_ += dt;
        const auto now = static_cast<float>(seconds_);
        // A lap on the circle of radius 0.5 takes about 2.6 seconds, 2π / 2.4. The yaw runs
        // against the angle with a quarter turn added, so the figure keeps the same side to the
        // centre.
        if (subject_.run) {
            const float turn = now * 2.4f;
            record_.node->set_yaw(-turn - 1.57f);
            record_.node->set_position(Vec3(std::cos(turn), 0, std::sin(turn)) * 0.5f);
        } else {
            // Swings around 0.4, between -0.4 and 1.2, so the figure never shows its back fully
            // turned.
            record_.node->set_yaw(0.4f + 0.8f * std::sin(now * 0.6f));
        }
    }

    // Must run once before update(), which moves the node that is put into the record here.
    void set_up() {
        auto& surroundings = world.surroundings();
        surroundings.ambient = {0.5f, 0.5f, 0.56f, 1};
        surroundings.lights = {{{1, 2, 1.5f}, {0.75f, 0.72f, 0.64f, 1}}};
        surroundings.glow = true;
        auto& camera = world.make<Camera>();
        const float away = subject_.mount ? 1.9f : subject_.run ? 1.8f : 1.2f;
        camera.lens.field = 0.6f;
        // A face is seen from 0.42 away and slightly above. This comes before the distance chosen
        // for a mount or a run.
        if (subject_.face > 0) {
            camera.set_position({0.42f, subject_.face + 0.02f, 0});
            camera.look_at({0, subject_.face, 0});
        } else {
            camera.set_position({away, 0.35f, 0});
            camera.look_at({0, subject_.mount ? 0.1f : 0.05f, 0});
        }
        camera.make_current();

        auto& look = service<Appearance>();
        auto figure = look.build_player_model(subject_.look);
        // The mounted figure replaces the plain one, so the record and the clips below belong to
        // rider and mount together.
        if (subject_.mount) figure = look.mount_rider(std::move(figure), subject_.mount);
        record_ = {.node = *figure, .height = 0.46f};
        // Copied before the model is moved into the world, as the local pointer cannot be used
        // after that.
        const Figure who = *figure->extra<Figure>();
        world.add(std::move(figure));
        play(who);

        VisualState state;
        state.npc = false;
        state.enchant = subject_.enchant;
        state.hero = subject_.hero;
        state.abnormal = subject_.abnormal;
        // The id 1 is arbitrary: actor() answers any id with the one record.
        world.make<VisualStates>(*this).set_state(1, state);
        set_updating(true);
    }

private:
    ActorRecord* actor(std::int32_t) override { return &record_; }
    std::int32_t my_obj_id() const override { return 0; }
    void set_own_repute(std::int32_t, std::int32_t) override {}

    // Starts the first clip whose name begins with the wanted text, and leaves the figure without
    // one if none does. A mounted figure takes its waiting clip from its own set instead of
    // building the name.
    void play(const Figure& who) const {
        if (!who.player) return;
        const std::string wanted =
            subject_.mount ? who.basic.wait : (subject_.run ? "Run_" : "Wait_") + who.anim_suffix;
        for (const Clip& clip : who.player->clips()->clips)
            if (clip.name.starts_with(wanted)) {
                who.player->play(clip.name, {.loop = true});
                return;
            }
    }

    // A copy, since the subjects are locals of the page functions and the portrait outlives those.
    const Subject subject_;
    ActorRecord record_;
    double seconds_ = 0;
};

// Slots not named stay 0. If a slot is named twice, the later item stays.
VisualItems wear(std::initializer_list<std::pair<VisualSlot, std::int32_t>> things) {
    VisualItems items{};
    for (const auto& [slot, item] : things) items[slot] = item;
    return items;
}

}  // namespace

// Five races of two sexes make ten portraits, one row of the grid: faces first, whole figures
// below. FACES holds the height of the face by race, and 0 in its place asks for the whole figure.
void show_peoples(Control& page) {
    auto& grid = section(page, "Peoples").make<Grid>(10, Vec2(4));
    expand(grid, 1, 1);
    constexpr float FACES[]{0.22f, 0.25f, 0.25f, 0.3f, 0.13f};
    for (const bool near : {true, false})
        for (int race = 0; race < 5; ++race)
            for (int sex = 0; sex < 2; ++sex)
                expand(grid.make<Portrait>(
                           Portrait::Subject{.name = "",
                                             .look = {fmt::format("pc_{}_{}_fighter", race, sex)},
                                             .face = near ? FACES[race] : 0}),
                       1, 1)
                    .set_up();
}

void show_figures(Control& page) {
    const auto soldier = wear({{SLOT_RHAND, 2},
                               {SLOT_LHAND, 110},
                               {SLOT_CHEST, 2381},
                               {SLOT_LEGS, 1147},
                               {SLOT_BACK, 621},
                               {SLOT_GLOVES, 5722},
                               {SLOT_FEET, 5738}});
    // Fields are given by position, so a subject that needs a late one spells out those before it:
    // the rider passes false, 0, false, 0 to reach its mount.
    const Portrait::Subject subjects[]{
        {"A blade of light",
         {"pc_0_0_fighter",
          wear({{SLOT_LRHAND, 121}, {SLOT_CHEST, 2381}, {SLOT_LEGS, 1147}, {SLOT_BACK, 621}}), 1, 1,
          1}},
        {"A cloak in the wind", {"pc_1_1_fighter", soldier, 3, 2}, true},
        {"+16, a hero",
         {"pc_3_0_fighter", wear({{SLOT_LRHAND, 81}, {SLOT_CHEST, 1146}}), 2},
         false,
         16,
         true},
        {"On horseback", {"pc_0_1_fighter", soldier, 2, 3}, false, 0, false, 0, 20600},
        {"A bow +7",
         {"pc_1_0_fighter", wear({{SLOT_LRHAND, 7575}, {SLOT_CHEST, 425}}), 3, 4},
         false,
         7},
        {"Two blades +10",
         {"pc_2_1_fighter", wear({{SLOT_LRHAND, 6580}, {SLOT_CHEST, 30142}}), 4, 2},
         false,
         10},
        {"Stunned", {"pc_4_0_fighter", soldier}, false, 0, false, 64},
        {"Turned to stone", {"pc_4_1_fighter", soldier, 2}, false, 4, false, 2048}};
    auto& grid = section(page, "Figures").make<Grid>(4, Vec2(16));
    expand(grid, 1, 1);
    for (const auto& subject : subjects) {
        auto& cell = expand(grid.make<Column>(8), 1, 1);
        expand(cell.make<Portrait>(subject), 0, 1).set_up();
        cell.make<Label>(subject.name, 14, DIM).set_align(Align::centre);
    }
}

}  // namespace kv
