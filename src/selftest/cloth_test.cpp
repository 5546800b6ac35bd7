/*
 * Puts up figures that belong to no actor, to show how their cloth swings and what it costs. One
 * flow films a cloaked runner and then times the cloth of a whole group; the other compares cloaks
 * of several enchant levels and a costume. Both move figures through Mannequin and run, steer the
 * number of swinging cloths through the force_count that Cloths holds, and quit the engine when
 * done. The timing reads the counters that Cloths keeps for each frame.
 */
#include <fmt/ranges.h>

#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/scene/animation_player.h"
#include "engine/scene/camera.h"
#include "faces/coordinates.h"
#include "faces/figure.h"
#include "figures/appearance.h"
#include "figures/cloths.h"
#include "figures/visual_states.h"
#include "kit/shot.h"
#include "selftest/look_test.h"
#include "selftest/self_test.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr float PI = std::numbers::pi_v<float>;

// --- figures that are nobody's ---

PlayerLook look_of(const char* model, std::int32_t chest, std::int32_t back = 0) {
    // Each figure holds the same right-hand item. A `back` of 0 leaves the cloak to put_on_cloak,
    // which needs no item.
    PlayerLook look{model};
    look.items[SLOT_RHAND] = 2;
    look.items[SLOT_CHEST] = chest;
    look.items[SLOT_BACK] = back;
    return look;
}

// The direction in which a figure with this yaw runs: 0 gives +x, a quarter turn gives -z.
Vec3 forward(float yaw) { return {std::cos(yaw), 0, -std::sin(yaw)}; }

// A node that stands on the ground and carries the built figure as its first child. The figure is
// made in ready(), so playing a clip or putting on a cloak has to wait until the node is in the
// tree.
class Mannequin : public Node3D {
public:
    Mannequin(World& world, const PlayerLook& look) : world_(world), look_(look) {}

    void ready() override {
        add(service<Appearance>().build_player_model(look_));
        // Shifts the figure by the height of its feet, so that the node's own position, which
        // stand() lays on the floor, is where the soles are.
        figure().set_position({0, -figure().extra<Figure>()->feet, 0});
    }
    // Relies on the figure being the first child, so nothing may be added before it.
    Node3D& figure() const { return static_cast<Node3D&>(*children().front()); }

    void stand(Vec3 at, float yaw) {
        // The ray starts 2 above the wanted place and reaches 6 down, so it finds ground from 2
        // above to 4 below. Without a hit the place stays as given.
        constexpr float ABOVE = 2, REACH = 6;
        if (const auto floor = world_.terrain.cast(at + Vec3(0, ABOVE, 0), {0, -REACH, 0}))
            at = floor->point;
        set_position(at);
        set_yaw(yaw);
    }

    // Without a player or a matching clip nothing changes, and no error is told.
    void play(std::string_view clip) const {  // the first whose name begins so
        auto* player = figure().find_below<AnimationPlayer>();
        if (!player) return;
        for (const Clip& known : player->clips()->clips)
            if (known.name.starts_with(clip)) {
                player->play(known.name, {.loop = true});
                return;
            }
    }

    // Cloaks are looked up by object id, and a mannequin has none. An entry under a made-up id is
    // lent to apply_cloak for the one call and taken out again, so that no trace stays in the
    // shared map.
    void put_on_cloak(int enchant) const {
        constexpr std::int32_t NOBODY = -9000;
        VisualStates& vis = world_.entities.vis;
        vis.cloak_by_obj[NOBODY] = {1, enchant};
        vis.apply_cloak(NOBODY, figure());
        vis.cloak_by_obj.erase(NOBODY);
    }

    // Around him, from a little above.
    void film(float yaw, float distance, float height) const {
        // Aims at a point 0.32 above the soles. The yaw is a direction in the world and does not
        // turn with the figure, so callers add the figure's own yaw where they want to keep to one
        // side of it.
        const Vec3 middle = position() + Vec3(0, 0.32f, 0);
        world_.camera().set_position(middle + forward(yaw) * distance + Vec3(0, height, 0));
        world_.camera().look_at(middle);
    }

private:
    World& world_;
    const PlayerLook look_;
};

// Along a way with a bend and a turn back, which throw the cloth about.
struct Course {
    // With 0.6 and 0.3 for the last two, pictures fall due at 0.6, 0.9, 1.2 seconds and so on
    // until the length is reached.
    double length, first, every;  // seconds; of the pictures
    float side;                   // of the camera, in radians from where he runs
    bool tells_cost = false;
    // A fixed step makes the way the same on a slow and a fast machine; at 1/60, a course of 3.4
    // seconds takes about 204 frames.
    double step = 0;  // of each frame, or 0: as long as it takes
};

// Moves the runner one step a frame: first the turn, then the place, then the camera, which reads
// the new place. When a picture is due, the flow waits for it before the next step.
Flow run(Mannequin& runner, Course course, std::string prefix) {
    constexpr float SPEED = 1.25f;
    // Caps a long frame, such as one held up by saving a picture, so that the runner moves at most
    // 0.125 at once instead of leaping.
    constexpr double MOST = 0.1;  // seconds a frame
    // Each turn is spread over its time in proportion to the frame: within the first one, a step
    // of 0.1 seconds adds a sixth of the quarter turn, 15 degrees.
    const struct {
        double from, to;
        float by;
    } turns[]{{1.2, 1.8, PI / 2}, {3, 3.6, PI}};
    const Clock& clock = runner.tree().clock();
    runner.play("Run_1HS");
    float yaw = 0;
    double next = course.first;
    for (double time = 0; time < course.length;) {
        co_await frames(1);
        const double dt = course.step > 0 ? course.step : std::min(clock.dt(), MOST);
        time += dt;
        for (const auto& [from, to, by] : turns)
            if (time > from && time < to) yaw += by * static_cast<float>(dt / (to - from));
        runner.stand(runner.position() + forward(yaw) * SPEED * static_cast<float>(dt), yaw);
        runner.film(yaw + course.side, 1.2f, 0.25f);
        if (time < next) continue;
        // Counted from the due time, with a half added before the cut, because a sum such as 0.6 +
        // 0.3 may come out a little low and would otherwise lose a number.
        const int number = static_cast<int>((next - course.first) / course.every + 0.5);
        // Moves on from the due time and not from now, so a late picture does not push back those
        // after it.
        next += course.every;
        if (course.tells_cost)
            log::print("cloth demo: кадр {} t {:.2f} ткань мкс {}", number, time,
                       runner.service<Cloths>().frame_us);
        co_await finished(shot(runner, fmt::format("{}run_{:02}.png", prefix, number), SAVED));
    }
}

// --- what cloth costs ---

Flow measure(World& world, int count) {
    // Lets the new count settle for a second and clears the phase times after that, so they cover
    // just the two seconds measured.
    constexpr std::int64_t LENGTH_US = 2'000'000;
    Cloths& cloths = world.service<Cloths>();
    cloths.force_count = count;
    co_await seconds(1);
    cloths.prof = {};
    const Clock& clock = world.tree().clock();
    const std::int64_t start = clock.us();
    std::int64_t us = 0;
    int swinging = 0, frames = 0;
    while (clock.us() - start < LENGTH_US) {
        co_await frame_drawn();
        us += cloths.frame_us;
        swinging += cloths.frame_n;
        ++frames;
    }
    // Cloths summed over frames, so that a division gives the cost of one cloth in one frame: 8
    // cloths in 120 frames make 960, and 480000 µs become 500 each. At least 1, since a count of 0
    // would divide by zero.
    const double each = std::max(swinging, 1);
    std::vector<int> work;
    for (const double part : cloths.prof) work.push_back(static_cast<int>(part / each));
    log::print(
        "cloth demo: тканей {}: кадров/с {:.1f}, ткань {:.0f} мкс/кадр, {:.0f} мкс на персонажа "
        "фазы на персонажа: {}",
        count, frames * 1e6 / static_cast<double>(clock.us() - start),
        static_cast<double>(us) / std::max(frames, 1), static_cast<double>(us) / each, work);
}

Flow show_cloth(World& world, std::string prefix) {
    if (!has_character(world, "cloth demo: нет персонажа")) co_return;
    constexpr std::int32_t CHEST = 2381, CLOAK = 621;
    const Studio studio(world);
    // A reference, so writing to it below changes the count that Cloths itself holds.
    int& swinging = world.service<Cloths>().force_count;
    const Forced usual(swinging, -1);
    const Vec3 start = world.entities.own.at();
    auto& first = world.make<Mannequin>(world, look_of("pc_0_0_fighter", CHEST, CLOAK));
    first.stand(start, PI);
    first.play("Wait_1HS");
    first.film(0.3f * PI, 1.1f, 0.12f);
    const auto* player = first.find_below<AnimationPlayer>();
    log::print("cloth demo: модификатор {} анимации {}",
               first.Node::find_below("CloakCloth") ? "CloakCloth" : "null",
               player ? player->clips()->clips.size() : 0);
    // The same pose with no cloth and with four allowed. The 4 stays in force for the run that
    // follows.
    for (const auto& [count, name] : {std::pair(0, "stand_off"), std::pair(4, "stand_on")}) {
        swinging = count;
        co_await seconds(2);
        co_await finished(shot(world, prefix + name + ".png", SAVED));
    }
    co_await finished(run(first, {4.2, 0.6, 0.3, -0.62f * PI, true}, prefix));

    const char* others[]{"pc_0_0_fighter", "pc_1_1_fighter", "pc_3_0_fighter", "pc_4_0_fighter"};
    const Vec3 place = first.position();
    // Seven more beside the first make eight, the largest count measured below. They fill rows of
    // four: number 5 stands in column 1 of row 1, at x -0.3 and z 1.6 from the first. They run on
    // the spot.
    for (int i = 0; i < 7; ++i) {
        auto& one = world.make<Mannequin>(world, look_of(others[i % 4], CHEST, CLOAK));
        one.stand(place + Vec3(0.7f * static_cast<float>(i % 4) - 1, 0,
                               0.8f + 0.8f * static_cast<float>(i / 4)),
                  PI / 2);
        one.play("Run_1HS");
    }
    world.camera().set_position(place + Vec3(0, 1.4f, 3));
    world.camera().look_at(place + Vec3(0, 0, 1));
    // No cloth at all is measured at the start, in between and at the end, which gives the other
    // counts something to be held against.
    for (const int count : {0, 8, 0, 1, 3, 8, 0}) co_await finished(measure(world, count));
    co_await finished(shot(world, prefix + "many.png", SAVED));
    log::print("cloth demo: done");
    world.service<Engine>().quit();
}

// --- enchanted cloaks ---

Flow show_cloaks(World& world, std::string prefix) {
    if (!has_character(world, "cloak demo: нет персонажа")) co_return;
    constexpr std::int32_t CHEST = 2381, COSTUME = 30142, CLOAK = 621;
    const Studio studio(world);
    const Forced swinging(world.service<Cloths>().force_count, 8);
    const Vec3 start = world.entities.own.at();
    // Four enchant levels without a back item, then one figure that wears the cloak item as well.
    const struct {
        const char* model;
        int enchant;
        std::int32_t back;
    } row[]{{"pc_0_0_fighter", 0, 0},
            {"pc_1_1_fighter", 3, 0},
            {"pc_3_0_fighter", 7, 0},
            {"pc_2_1_fighter", 10, 0},
            {"pc_0_0_fighter", 5, CLOAK}};
    std::vector<Ref<Mannequin>> people;
    for (const auto& [model, enchant, back] : row) {
        auto& one = world.make<Mannequin>(world, look_of(model, CHEST, back));
        // The number of people so far gives the place, so the five stand at x -1, -0.5, 0, 0.5 and
        // 1, centred on the start. Their yaw turns them to +z.
        one.stand(start + Vec3(0.5f * static_cast<float>(people.size()) - 1, 0, 0), -PI / 2);
        one.play("Wait_1HS");
        one.put_on_cloak(enchant);
        log::print("cloak demo: плащ +{} на {}: визуал {}", enchant, model,
                   world.entities.vis.cloak_visual({1, enchant})["note"].text());
        people.emplace_back(one);
    }
    // On the -z side, behind the row, because the cloaks hang on the backs.
    world.camera().set_position(start + Vec3(0, 0.75f, -1.7f));
    world.camera().look_at(start + Vec3(0, 0.25f, 0));
    co_await seconds(1.5);
    co_await finished(shot(world, prefix + "plain.png", SAVED));
    // The lowest and the highest enchant of the row, 0 and 10.
    for (const std::size_t i : {0, 3}) {
        people[i]->film(PI / 2 - 0.2f, 0.75f, 0.3f);
        co_await seconds(0.4);
        co_await finished(shot(world, fmt::format("{}plain_{}.png", prefix, i), SAVED));
    }
    // Cleared away, since the runners start from the middle of the same place.
    for (const auto& one : people) one->free();

    const struct {
        const char* name;
        PlayerLook look;
        bool cloak;
    } runners[]{{"plain", look_of("pc_2_1_fighter", CHEST), true},
                {"costume", look_of("pc_0_0_fighter", COSTUME), false}};
    for (const auto& [name, look, cloak] : runners) {
        auto& one = world.make<Mannequin>(world, look);
        one.stand(start, -PI / 2);
        if (cloak) one.put_on_cloak(10);
        log::print("cloak demo: {} ткань CloakCloth={} CapeCloth={}", name,
                   one.Node::find_below("CloakCloth") != nullptr,
                   one.Node::find_below("CapeCloth") != nullptr);
        one.play("Wait_1HS");
        one.film(PI / 4, 1.1f, 0.15f);
        co_await seconds(1.2);
        co_await finished(shot(world, fmt::format("{}{}_stand.png", prefix, name), SAVED));
        // The fixed step gives both runners the same course. Pictures fall due from 0.5 to 3.2
        // seconds, seven in all, and the end at 3.4 comes while the half turn is still under way.
        co_await finished(run(one, {3.4, 0.5, 0.45, -0.7f * PI, false, 1.0 / 60},
                              fmt::format("{}{}_", prefix, name)));
        one.free();
    }
    log::print("cloak demo: done");
    world.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_CLOTH_DEMO", once_shown<show_cloth>},
                           {"TYV_CLOAK_DEMO", once_shown<show_cloaks>}};

}  // namespace

const SelfTests CLOTH_TESTS = TESTS;

}  // namespace kv
