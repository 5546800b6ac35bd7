/*
 * Follows a look from plain numbers to a figure in the scene: its key and body model, the clothes
 * that stay visible, the files they need and the node tree built from them. The later tests drop
 * figures and check which cached models a trim lets go. A built figure carries a Figure record as
 * an extra, and the tests read its model, look key, stance and animation player from there. Each
 * test that loads models makes its own FigureClient, so load counts, cache and clock start fresh.
 */
#include "figures/appearance.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <set>

#include "engine/base/json.h"
#include "engine/scene/animation_player.h"
#include "engine/scene/mesh_node.h"
#include "faces/figure.h"
#include "figures/meshes.h"
#include "figures/outfit.h"
#include "support/figure_client.h"

namespace kv {
namespace {

constexpr const char* MALE = "human_male_fighter";

// Walks the tree depth first, a node before its children, so the order of the result is fixed and
// whole lists can be compared. A marked node counts only if its parent is an Attachment, and that
// Attachment must lie below a Skeleton, which is dereferenced to name the bone.
std::vector<std::pair<std::int32_t, std::string>> weapons_of(const Node& node) {
    std::vector<std::pair<std::int32_t, std::string>> found;
    if (const auto* mark = node.extra<WeaponMark>())
        if (const auto* hand = dynamic_cast<const Attachment*>(node.parent()))
            found.emplace_back(mark->item, node.ancestor<Skeleton>()->bones()[hand->bone()].name);
    for (const auto& child : node.children())
        for (auto& weapon : weapons_of(*child)) found.push_back(std::move(weapon));
    return found;
}

TEST(Appearance, equal_looks_have_equal_keys) {
    // Only two items are given, yet the key lists twelve numbers: empty slots are written as 0, so
    // each place in the list keeps its slot. The h part is absent while hair and face are at their
    // defaults and appears once face is 3.
    PlayerLook look{.model = "m", .items = {1, 2}};
    EXPECT_EQ(look.key(), "m:1,2,0,0,0,0,0,0,0,0,0,0");
    look.face = 3;
    EXPECT_EQ(look.key(), "m:1,2,0,0,0,0,0,0,0,0,0,0:h0.0.3");
    // Seventeen numbers shrink to twelve: the first stays, the second to sixth are dropped, and
    // the seventh to last move up by five places.
    EXPECT_EQ(paperdoll_slots({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}),
              (VisualItems{1, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}));
}

TEST(Appearance, a_body_follows_from_class_then_race_then_sex) {
    FigureClient client;
    // The first key joins class and sex, the second race, sex and body. Class 10 with sex 1 hits
    // "10_1" and wins; class 10 with sex 0 has no class entry and falls to "0_0_fighter"; race 3
    // with class 5 is in neither table, so sex alone decides.
    client.own.write(
        "characters/players_index.json",
        R"({"class_to_model": {"10_1": "mystic"}, "by_race_sex_body": {"0_0_fighter": "islander"}})");
    EXPECT_EQ(client.look.player_model(0, 1, 10), "mystic");
    EXPECT_EQ(client.look.player_model(0, 0, 10), "islander");
    EXPECT_EQ(client.look.player_model(3, 1, 5), "human_female_fighter");
    EXPECT_EQ(client.look.player_model(3, 0, 5), MALE);
}

TEST(Outfit, shows_what_lies_on_top) {
    // Item 3 fills both upper and lower, which is how one robe can hide separate trousers. Item 8
    // has parts for "other" only, so on the body "m" it must show nothing.
    const Value items = parse_json(R"({
"1": {"type": "armor", "body_part": 10, "parts": {"m": [{"glb": "coat", "slot": "upper"}]}},
"2": {"type": "armor", "body_part": 11, "parts": {"m": [{"glb": "trousers", "slot": "lower"}]}},
"3": {"type": "armor", "body_part": 15, "parts": {"m": [{"glb": "robe", "slot": "upper"}, {"glb": "hem", "slot": "lower"}]}},
"4": {"type": "armor", "body_part": 16, "parts": {"m": [{"glb": "bear", "slot": "upper"}]}, "hair": "none"},
"5": {"type": "armor", "body_part": 0, "parts": {"m": [{"glb": "shirt", "slot": "upper"}, {"glb": "socks", "slot": "boots"}]}},
"6": {"type": "armor", "body_part": 9, "parts": {"m": [{"glb": "gauntlets", "slot": "gloves"}, {"glb": "sleeves", "slot": "upper"}]}},
"7": {"type": "armor", "body_part": 6, "parts": {"m": [{"glb": "hat", "slot": "head"}]}, "hair": "ah"},
"8": {"type": "armor", "body_part": 1, "parts": {"other": [{"glb": "x", "slot": "head"}]}}
})",
                                   "items");
    const auto index = [&](std::int32_t id) {
        return std::make_shared<const Value>(items[std::to_string(id)]);
    };
    struct Case {
        const char* what;
        std::vector<std::pair<VisualSlot, std::int32_t>> worn;
        std::vector<std::string> seen;
        // Expected hair mode for the cases that don't name one, where nothing worn asks for a
        // change.
        const char* hair = "bh";
    };
    // The order in seen counts as well. In the gloves case the coat takes "upper" first, then item
    // 6 brings "gauntlets" and its own "upper" piece, so the sleeves push the coat out. Underwear
    // yields instead: its shirt loses "upper" to the coat, while the socks keep the free "boots".
    // Under the costume the hat is hidden and its hair mode "ah" is ignored, too.
    const Case cases[]{
        {"both halves", {{SLOT_CHEST, 1}, {SLOT_LEGS, 2}}, {"coat", "trousers"}},
        {"a robe hides trousers", {{SLOT_CHEST, 3}, {SLOT_LEGS, 2}}, {"robe", "hem"}},
        {"a costume hides all but cloaks",
         {{SLOT_CHEST, 4}, {SLOT_LEGS, 2}, {SLOT_HEAD, 7}},
         {"bear"},
         "none"},
        {"a whole cloak hides the chest, too", {{SLOT_CHEST, 1}, {SLOT_BACK, 4}}, {"bear"}, "none"},
        {"underwear only where nothing covers it",
         {{SLOT_CHEST, 1}, {SLOT_UNDER, 5}},
         {"coat", "socks"}},
        {"later things replace earlier ones",
         {{SLOT_CHEST, 1}, {SLOT_GLOVES, 6}},
         {"gauntlets", "sleeves"}},
        {"a hat changes the hair", {{SLOT_HEAD, 7}}, {"hat"}, "ah"},
        {"made for other bodies", {{SLOT_HEAD, 8}}, {}}};
    for (const Case& c : cases) {
        // Zeroed for each case, so slots that a case doesn't mention are empty and nothing is left
        // from the case before.
        VisualItems worn{};
        for (const auto& [slot, item] : c.worn) worn[slot] = item;
        Outfit outfit;
        outfit.dress("m", worn, index);
        std::vector<std::string> seen;
        for (const auto& part : outfit.parts) seen.push_back(part.glb);
        EXPECT_EQ(seen, c.seen) << c.what;
        EXPECT_EQ(outfit.hair_mode, c.hair) << c.what;
    }
}

TEST(Appearance, tells_which_files_a_player_needs) {
    FigureClient client;
    // No files exist under this model name, so the paths below are those of the male fighter.
    PlayerLook look{.model = "nobody_has_it", .hair_style = 2, .hair_color = 1, .face = 2};
    look.items[SLOT_CHEST] = COAT;
    // A two-handed thing is reported in both slots, but its file must be listed once.
    look.items[SLOT_RHAND] = look.items[SLOT_LRHAND] = PAIR;
    const std::string root = Appearance::ROOT, own = root + MALE + "/";
    std::vector<std::string> files{own + MALE + ".glb", own + MALE + ".json",
                                   root + "items/armor/upper_belted_m__s84.glb",
                                   root + "items/weapons/w_duals__a.glb"};
    EXPECT_EQ(client.look.player_files(look), files);

    // Hair and face files can be named only after the body's JSON is known. The first list
    // therefore stops at four files, and storing that JSON adds three more.
    client.look.store(files[1], client.look.load(files[1]));
    files.insert(files.end(),
                 {own + "parts/hair_2_bh.glb", own + "hair/fair.png", own + "face/2.png"});
    EXPECT_EQ(client.look.player_files(look), files);
    for (const auto& file : files) EXPECT_TRUE(client.files.exists(file)) << file;

    // An unknown style, a negative colour and face 0 add no files, so the list is back to the
    // first four although the JSON is still stored.
    look.hair_style = 99;
    look.hair_color = -1;
    look.face = 0;
    EXPECT_EQ(client.look.player_files(look).size(), 4);
}

TEST(Appearance, knows_what_can_be_seen_on_a_body) {
    FigureClient client;
    constexpr std::int32_t MONEY = 57;
    // The unknown model is in the list to show that the answer comes from the body that stands in
    // for it.
    for (const char* model : {MALE, "pc_1_0_fighter", "nobody_has_it"}) {  // who all wear the same
        for (const std::int32_t item : {COAT, HELMET, SWORD})
            EXPECT_TRUE(client.look.can_wear(model, item)) << model << item;
        for (const std::int32_t item : {MONEY, 0, -1})
            EXPECT_FALSE(client.look.can_wear(model, item)) << model << item;
    }
}

TEST(Appearance, builds_a_player_from_what_is_there) {
    FigureClient client;
    PlayerLook look{.model = MALE, .face = 1};
    look.items[SLOT_CHEST] = COAT;
    look.items[SLOT_RHAND] = look.items[SLOT_LRHAND] = PAIR;
    // With leave_out nothing is loaded: the tree has no meshes, but its Figure already carries the
    // key of the complete look.
    const auto empty = client.look.build_player_model(look, Appearance::Missing::leave_out);
    EXPECT_FALSE(empty->find_below<MeshNode>());
    EXPECT_EQ(empty->extra<Figure>()->look, look.key());
    EXPECT_EQ(client.look.loads, 0);

    const auto figure = client.look.build_player_model(look);
    const Figure& told = *figure->extra<Figure>();
    EXPECT_EQ(told.model, MALE);
    EXPECT_EQ(told.look, look.key());
    EXPECT_EQ(told.anim_suffix, "Dual");
    EXPECT_FLOAT_EQ(told.feet, -0.25f);
    EXPECT_EQ(told.player, figure->find_below<AnimationPlayer>());
    // The coat's "upper" takes the place of the body's own "body_upper"; with both present the
    // skin would lie under the cloth.
    EXPECT_TRUE(figure->find_below("upper"));
    EXPECT_FALSE(figure->find_below("body_upper"));
    // The pair fills two slots but gives one weapon per hand, not two.
    EXPECT_EQ(weapons_of(*figure), (std::vector<std::pair<std::int32_t, std::string>>{
                                       {PAIR, "Bip01_R_Hand"}, {PAIR, "Bip01_L_Hand"}}));
    const auto* skeleton = figure->find_below<Skeleton>();
    EXPECT_EQ(figure->find_below<MeshNode>()->skin(),
              static_cast<MeshNode*>(figure->find_below("upper"))->skin())
        << "poses are worked out once";
    EXPECT_NEAR(figure->family_box().most.y, 0.28f, 0.03f);
    // The bone is listed as "Bip01_R_Hand", so find has to accept spaces where the name has
    // underscores.
    EXPECT_GE(skeleton->find("Bip01 R Hand"), 0);
}

TEST(Appearance, clothes_of_one_cut_share_their_picture) {
    FigureClient client;
    const auto picture = [&](const char* file) {
        const auto node =
            client.look.copy(fmt::format("{}items/armor/{}.glb", Appearance::ROOT, file));
        return node->find_below<MeshNode>()->material(0)->look()->textures[StandardLook::ALBEDO];
    };
    // Without this check two absent pictures would be equal and the next comparison would prove
    // nothing.
    EXPECT_TRUE(picture("upper_belted_m"));
    EXPECT_EQ(picture("upper_belted_m"), picture("upper_belted_f__s84"));
    EXPECT_NE(picture("upper_belted_m"), picture("upper_robe_m"));
}

TEST(Appearance, builds_an_npc_or_another_in_its_place) {
    FigureClient client;
    const auto troll = client.look.build_npc_model(client.look.npc_model(TROLL), TROLL);
    const Figure& told = *troll->extra<Figure>();
    EXPECT_EQ(told.model, "npc_troll");
    EXPECT_GT(told.scale, 1);
    // The feet lie 0.25 below the origin at scale 1, and this distance must grow with the figure.
    EXPECT_FLOAT_EQ(told.feet, -0.25f * told.scale);
    EXPECT_TRUE(told.player->clips()->find(told.basic.wait)) << told.basic.wait;
    EXPECT_EQ(weapons_of(*troll).size(), 1);
    EXPECT_EQ(client.look.npc_files(TROLL).size(), 3);

    // The model's name is returned by value, because the figure it is read from is destroyed at
    // the end of the statement.
    const auto model = [&](const char* wanted) {
        return client.look.build_npc_model(wanted, 0)->extra<Figure>()->model;
    };
    // As many warnings as there are substitutions below: a variant falls back to the name before
    // "__", the others to different models.
    client.expected_warnings = 3;
    EXPECT_EQ(model("npc_troll__green"), "npc_troll");
    EXPECT_EQ(model("npc_fisherwoman"), "human_female_fighter");
    EXPECT_EQ(model("npc_cloud"), "npc_gremlin_m00");
}

TEST(Appearance, a_rider_sits_on_the_mount) {
    FigureClient client;
    auto rider = client.look.build_player_model({.model = MALE});
    // Key and animation player are taken before the rider is moved away. The pointer stays good
    // because mounting keeps the rider's nodes and hangs them below the mount.
    const std::string key = rider->extra<Figure>()->look;
    const auto* player = rider->find_below<AnimationPlayer>();
    const auto mounted = client.look.mount_rider(std::move(rider), STEED);
    const Figure& told = *mounted->extra<Figure>();
    EXPECT_EQ(mounted->name(), "mounted");
    EXPECT_EQ(told.model, "npc_steed");
    EXPECT_EQ(told.look, key + "|mount:20600");
    EXPECT_EQ(told.player, mounted->find_below<AnimationPlayer>());
    EXPECT_EQ(told.rider.get(), player);
    EXPECT_EQ(player->clip()->name, "Ride");
    const auto* steed = player->ancestor<Skeleton>();
    ASSERT_TRUE(steed);
    // The search starts at the rider's own root, since one from the top of the tree could meet the
    // steed's skeleton first.
    const auto* body = static_cast<const Node3D*>(player->parent())->find_below<Skeleton>();
    const Vec3 hips = body->world_bone_place(body->find("Bip01_Pelvis")).origin;
    const Vec3 seat = steed->world_bone_place(steed->find("Seat")).origin;
    EXPECT_NEAR(glm::distance(hips, seat), 0, 0.001f);
}

TEST(Appearance, forgets_models_that_nobody_uses) {
    FigureClient client;
    auto& look = client.look;
    PlayerLook who{.model = MALE};
    who.items[SLOT_CHEST] = COAT;
    auto figure = look.build_player_model(who);
    who.items = {};
    who.items[SLOT_HEAD] = HELMET;
    // The returned figure is dropped at once, but its models stay cached: body and coat from
    // before, now helmet and hair as well.
    look.build_player_model(who);
    ASSERT_EQ(look.model_count(), 4);
    client.clock.advance(10'000);
    EXPECT_EQ(look.trim(20'000), 0);
    // Both models without a user have been idle for 10,000 ms, which is past the 5,000 of the
    // first argument, but the third asks for 20,000.
    EXPECT_EQ(look.trim(5000, 3000, 20'000), 0) << "too young";
    EXPECT_EQ(look.trim(5000), 2) << "the helmet, and the hair below it";
    figure.reset();
    // The clock hasn't moved since the reset, so the idle time isn't counted from the moment the
    // last user let go.
    EXPECT_EQ(look.trim(5000), 2);
    EXPECT_EQ(look.trimmed_total, 4);
    EXPECT_FALSE(look.is_cached(std::string(Appearance::ROOT) + MALE + "/" + MALE + ".json"));
}

TEST(Appearance, a_sweep_without_time_goes_on_where_the_last_one_ended) {
    FigureClient client;
    const auto who_stays = client.look.build_player_model({.model = MALE});
    PlayerLook who_goes{.model = MALE};
    who_goes.items[SLOT_CHEST] = COAT;
    client.look.build_player_model(who_goes);
    ASSERT_EQ(client.look.model_count(), 2);
    // With no time to spend, one call gets through only part of the cache. If each call began at
    // the front, the body, which is still in use, could keep the coat from being reached.
    for (int i = 0; i < 2; ++i) client.look.trim(0, 0);
    EXPECT_EQ(client.look.model_count(), 1) << "the coat";
}

TEST(Appearance, painted_surfaces_go_with_their_model) {
    FigureClient client;
    const auto materials_of = [](const Node3D& figure) {
        std::set<MaterialPtr> materials;
        each_mesh(figure, [&](const MeshNode& mesh) {
            for (int i = 0; i < std::ssize(mesh.mesh()->surfaces()); ++i)
                materials.insert(mesh.material(i));
        });
        return materials;
    };
    const auto who_stays = client.look.build_player_model({.model = MALE});
    auto who_goes =
        client.look.build_player_model({.model = MALE, .hair_style = 2, .hair_color = 1});
    // Weak pointers watch the materials without keeping them alive. Only those that the remaining
    // figure doesn't share are watched, as the shared ones have to survive.
    std::vector<std::weak_ptr<Material>> hair;
    for (const auto& material : materials_of(*who_goes))
        if (!materials_of(*who_stays).contains(material)) hair.push_back(material);
    // With an empty list the loop at the end would pass without testing anything.
    ASSERT_FALSE(hair.empty());
    who_goes.reset();
    client.clock.advance(1);
    EXPECT_EQ(client.look.trim(0), 1);
    for (const auto& material : hair) EXPECT_TRUE(material.expired());
}

TEST(Appearance, forgets_them_when_a_phone_runs_short_of_memory) {
    FigureClient client;
    client.look.build_player_model({.model = MALE});
    client.clock.advance(21'000);
    client.window.input.push(Notice::memory_low);
    // The notice is only queued by the push; it takes a frame to act on it.
    client.frame();
    EXPECT_EQ(client.look.model_count(), 0);
}

}  // namespace
}  // namespace kv
