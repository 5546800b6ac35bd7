/*
 * Checks what stands on the lobby's stage: the figure, the obstacles before the camera, the
 * squares of the map and the background read from a text. Figures load over several frames, so the
 * tests run frames until a key appears and record the keys on the way. The map tests write tiny
 * content files first, because the stage picks its squares while it is made.
 */
#include <gmock/gmock.h>

#include "faces/figure.h"
#include "lobby/lobby_stage.h"
#include "support/figure_client.h"
#include "support/loopback_server.h"

namespace kv {
namespace {

class FigureOnStage : public testing::Test, protected FigureClient {
protected:
    World3D& world = tree.root().make<World3D>();
    StageFigure& figure = world.make<StageFigure>(world);

    void show(const std::string& model) { figure.show({.model = model}, model); }
    // Notes the key whenever it changes between frames, so a figure that appears only briefly on
    // the way is seen too.
    std::vector<std::string> shown_until(const std::string& last) {
        std::vector<std::string> keys;
        EXPECT_TRUE(eventually([&] {
            frame();
            if (keys.empty() || keys.back() != figure.key()) keys.push_back(figure.key());
            return figure.key() == last;
        }));
        return keys;
    }
};

TEST_F(FigureOnStage, is_the_last_one_that_was_asked_for) {
    // All three are asked for before the first frame; the empty key is the bare stage, and neither
    // earlier model may show.
    for (const char* model : {"human_male_fighter", "pc_1_0_fighter", "human_female_fighter"})
        show(model);
    EXPECT_THAT(shown_until("human_female_fighter"),
                testing::ElementsAre("", "human_female_fighter"));
}

TEST_F(FigureOnStage, stays_when_the_player_comes_back_to_it) {
    show("human_male_fighter");
    shown_until("human_male_fighter");
    const Node3D* body = figure.body();
    show("human_female_fighter");
    show("human_male_fighter");
    // Gives the abandoned figure time to finish loading, so that it would be noticed if it still
    // replaced the first one.
    for (int i = 0; i < 100; ++i) frame();
    EXPECT_EQ(figure.body(), body);
}

TEST_F(FigureOnStage, is_the_usual_one_when_the_model_is_missing) {
    show("nobody");
    shown_until("nobody");
    // The key stays the one asked for even though the body is a substitute.
    EXPECT_EQ(figure.body()->extra<Figure>()->model, "human_male_fighter");
}

TEST(Obstacles, are_gone_as_long_as_they_stand_in_the_way) {
    TestEngine engine;
    auto& map = engine.tree.root().make<World3D>().make<Node3D>();
    MeshData crate;
    crate.positions = {Vec3(-0.2f), Vec3(0.2f), {-0.2f, 0.2f, 0}};
    crate.surfaces = {{.indices = {0, 1, 2}}};
    auto& crates = map.make<MapMeshes>();
    crates.join_group("tyv_vis");
    // The first place lies between the eye at z 1.5 and the origin; the second is 2 to the side,
    // out of the line of sight.
    const std::vector places{Instance::at(Transform3::moved({0, 0.2f, 1.2f})),
                             Instance::at(Transform3::moved({2, 0.2f, 1.2f}))};
    crates.batches = {{.forms = {{Mesh::make(crate)}}, .instances = places}};
    // A cleared crate stays in the list with a changed place, so it is compared with where it
    // first stood.
    const auto is_there = [&](int place) {
        return crates.batches[0].instances[place].place() == places[place].place();
    };

    Obstacles obstacles(map);
    obstacles.clear_view({0, 0.2f, 1.5f}, Vec3(0));
    EXPECT_FALSE(is_there(0));
    EXPECT_TRUE(is_there(1));
    // Seen from z -1.5, the crate at z 1.2 lies beyond the point looked at and has to return.
    obstacles.clear_view({0, 0.2f, -1.5f}, Vec3(0));
    EXPECT_TRUE(is_there(0));
}

TEST(LobbyStage, loads_the_squares_that_the_camera_looks_towards) {
    TestClient client;
    Figures figures{client.core, client};
    WorldFiles content(client.files);
    for (const char* square : {"22_22", "21_21", "21_23", "22_21", "23_22"}) {
        content.write(fmt::format("maps/{}/actors.json", square), "[]");
        content.write(fmt::format("maps/{}/square.json", square), "{}");
    }
    const auto& stage = client.tree.root().make<LobbyStage>();
    std::vector<std::string> loaded;
    for (const auto& square : stage.child("lobby")->children()) loaded.push_back(square->name());
    // Five squares have files, but 22_21 and 23_22 are not looked towards and must stay unloaded.
    EXPECT_THAT(loaded, testing::ElementsAre("21_21", "22_22", "21_23"));
    client.leave();
}

TEST(LobbyStage, stands_on_a_map_of_its_own_where_the_world_has_no_such_town) {
    TestClient client;
    Figures figures{client.core, client};
    WorldFiles content(client.files);
    content.write("maps/lobby/actors.json", "[]");
    content.write("maps/lobby/square.json", "{}");
    const auto& stage = client.tree.root().make<LobbyStage>();
    EXPECT_EQ(stage.child("lobby")->children().size(), 1u);
    client.leave();
}

TEST(StageBackground, needs_a_square_a_spot_and_a_side) {
    // Four parts lack the side. The fifth completes the text, and a sixth sets the hour, which is
    // 18.5 without it.
    EXPECT_FALSE(StageBackground::of("17_25:1:2:3"));
    const auto chosen = StageBackground::of("17_25:1:-2:3:90");
    EXPECT_EQ(chosen->square, "17_25");
    EXPECT_EQ(chosen->spot, Vec3(1, -2, 3));
    EXPECT_EQ(chosen->hour, 18.5);
    EXPECT_EQ(StageBackground::of("17_25:1:-2:3:90:7")->hour, 7);
}

}  // namespace
}  // namespace kv
