/*
 * Opens the scene of the world for a test and fills it with solid boxes, players and creatures.
 * `open_world` runs while the member `world` is being initialised: it writes the data files,
 * enters as the player, changes the scene and lays a floor, in that order, since the scene is made
 * from what came before. Later calls add walls or send the packets by which a server announces
 * others.
 */
#include "support/test_world.h"

#include "engine/base/scenes.h"
#include "faces/coordinates.h"
#include "support/world_files.h"
#include "world/own_character.h"

namespace kv {
namespace {

TrianglesPtr box(Vec3 half) {
    std::vector<Vec3> corners;
    // The three bits of `i` choose the signs of x, y and z: 5 is binary 101 and gives (+, -, +).
    // The triangles below rely on this numbering, two for each of the six sides.
    for (int i = 0; i < 8; ++i)
        corners.push_back(half * Vec3(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1));
    return Triangles::make(corners, {0, 1, 3, 0, 3, 2, 4, 6, 7, 4, 7, 5, 0, 4, 5, 0, 5, 1,
                                     2, 3, 7, 2, 7, 6, 0, 2, 6, 0, 6, 4, 1, 5, 7, 1, 7, 3});
}

}  // namespace

TestWorld::TestWorld(Modules m) : modules(std::move(m)) {}

World& TestWorld::open_world() {
    WorldFiles content(files);
    content.write_tables();
    content.write("data/debuffs.json", fmt::format(R"({{"ids": [{}]}})", DEBUFF));
    tree.root().make<OwnCharacter>();
    enter_world({.pos = {0, 0, Z_OFFSET}, .obj_id = ME, .name = "Anna"});
    scenes.add("world", [this] { return make_world_scene(modules); });
    scenes.change("world");
    frame();
    auto& opened = tree.root().service<World>();
    auto& floor = opened.scene.make<Solid>();
    // The box is 2 high and moved down by 1, so its top lies at y = 0.
    floor.add(box({1000, 1, 1000}), "terrain", Transform3::moved({0, -1, 0}));
    for (int i = 0; i < 6; ++i) frame();
    return opened;
}

void TestWorld::add_wall(Vec3 middle, Vec3 size) {
    // `box` wants half the size: a height of 4 around a middle at y = 2 reaches from 0 to 4.
    world.scene.make<Solid>().add(box(size / 2.0f), "bsp", Transform3::moved(middle));
}

void TestWorld::run(double seconds) {
    constexpr double FRAME_MS = 20;
    // Rounds up to whole frames: 0.05 s runs three of them, 60 ms.
    for (double ms = 0; ms < seconds * 1000; ms += FRAME_MS) frame(FRAME_MS);
}

void TestWorld::say_player(std::int32_t obj, Vec3i pos, std::string name) {
    PlayerInfo info;
    info.obj_id = obj;
    // The same lift as the own character gets on entering, so a `pos` with z = 0 means the same
    // height for both.
    info.pos = pos + Vec3i(0, 0, Z_OFFSET);
    info.name = std::move(name);
    info.run_spd = 120;
    info.walk_spd = 80;
    info.patk_spd = 300;
    info.move_mult = 1;
    info.col_radius = 9;
    info.col_height = 24;
    info.standing = info.running = true;
    say(info);
}

void TestWorld::say_npc(std::int32_t obj, Vec3i pos, bool attackable) {
    NpcInfo info;
    info.obj_id = obj;
    info.npc_id = NPC_ID_BASE + 20;
    info.attackable = attackable;
    info.pos = pos + Vec3i(0, 0, Z_OFFSET);
    info.run_spd = 120;
    info.walk_spd = 80;
    info.move_mult = 1;
    info.col_radius = 10;
    info.col_height = 25;
    info.running = true;
    info.name = "Wolf";
    say(info);
}

}  // namespace kv
