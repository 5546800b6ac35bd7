#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>

#include "engine/files/image_codec.h"
#include "engine/scene/animation_player.h"
#include "faces/figure.h"
#include "figure_stage.h"
#include "support/model_viewer.h"

// With PICTURES=/tmp in the environment these tests keep what they see.
namespace kv {
namespace {

struct FigureViewer : ModelViewer, FigureStage {
    FigureViewer() : ModelViewer({400, 560}), FigureStage(static_cast<Engine&>(*this)) {}
    ~FigureViewer() { leave(); }

    void shoot() { strip_.push_back(picture()); }
    // All that were shot since the last time, side by side.
    void keep(const std::string& name) {
        const auto shots = std::exchange(strip_, {});
        const char* folder = std::getenv("PICTURES");
        if (!folder || shots.empty()) return;
        const int width = shots[0].width();
        Image strip(width * static_cast<int>(shots.size()), shots[0].height());
        for (std::size_t i = 0; i < shots.size(); ++i)
            strip.copy(shots[i], shots[i].area(), width * static_cast<int>(i), 0);
        const Bytes png = encode_png(strip, 1);
        std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary)
            .write(reinterpret_cast<const char*>(png.data()),
                   static_cast<std::streamsize>(png.size()));
    }
    void wait(int ms) {
        for (; ms > 0; ms -= 16) {
            clock.advance(16);
            frame();
        }
    }
    void look_from(Vec3 at, Vec3 point) {
        camera.set_position(at);
        camera.look_at(point);
    }

private:
    std::vector<Image> strip_;
};

TEST(FigurePictures, shows_a_dressed_player) {
    FigureViewer viewer;
    PlayerLook look{.model = "human_male_fighter", .hair_style = 3, .hair_color = 3, .face = 1};
    look.items[SLOT_CHEST] = MAIL;
    look.items[SLOT_RHAND] = SABRE;
    look.items[SLOT_LHAND] = BUCKLER;
    look.items[SLOT_BACK] = CLOAK;
    Node3D& figure = viewer.show(viewer.figures.look.build_player_model(look));
    auto* player = figure.find_below<AnimationPlayer>();
    ASSERT_TRUE(player->play("Wait_1HS_MFighter", {.loop = true}));
    viewer.camera.lens.field = 0.6f;
    viewer.look_from({1.1f, 0.3f, 0.5f}, {0, 0.02f, 0});
    viewer.wait(1000);
    viewer.shoot();
    viewer.look_from({-1.1f, 0.3f, 0.6f}, {0, 0.02f, 0});
    viewer.wait(16);
    viewer.shoot();

    player->play("Run_1HS_MFighter", {.loop = true});
    for (int i = 0; i < 90; ++i) {
        figure.set_position(figure.position() + Vec3(1.25f * 0.016f, 0, 0));
        viewer.look_from(figure.position() + Vec3(-0.5f, 0.3f, 1.1f), figure.position());
        viewer.wait(16);
        if (i % 30 == 29) viewer.shoot();
    }
    viewer.keep("dressed");
}

}  // namespace
}  // namespace kv
