/*
 * Draws models, labels, sprites and an inset world into real pictures and judges them by their
 * pixels. The tests mostly reduce a picture to the rectangle that differs from its background and
 * compare such rectangles before and after a change, which leaves room for small differences in
 * drawing. Two environment variables choose another model and a folder for the pictures; without
 * them the sample model is used and nothing is written.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <iterator>

#include "engine/files/image_codec.h"
#include "engine/render/shapes.h"
#include "engine/scene/animation_player.h"
#include "engine/scene/gltf.h"
#include "engine/scene/label3d.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/sprite3d.h"
#include "engine/ui/world_picture.h"
#include "support/model_viewer.h"
#include "support/sample_model.h"

namespace kv {
namespace {

// Also shows any other model and keeps the pictures:
//
//     MODEL=body.glb PICTURES=/tmp build/dev/tests --gtest_filter='Viewer.*'
void keep(const Image& picture, const std::string& name) {
    const char* folder = std::getenv("PICTURES");
    // Without a folder this does nothing. The folder must exist already, as a file stream creates
    // none.
    if (!folder) return;
    const Bytes png = encode_png(picture, 1);
    std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary)
        .write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
}

Bytes chosen_model() {
    const char* path = std::getenv("MODEL");
    if (!path) return sample_model();
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Where something else than the background is seen, in shares of the picture.
Rect seen(const Image& picture) {
    const Pixel background = picture.row(0)[0];
    // The bounds start inside out, so the first differing pixel sets both. The + 1 makes the far
    // edge exclusive: a single pixel at {2, 3} of an 8 x 8 picture gives the place {0.25, 0.375}
    // and the size 0.125. If nothing differs the size stays negative.
    glm::ivec2 least(picture.width(), picture.height()), most(0);
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            if (picture.row(y)[static_cast<std::size_t>(x)] != background) {
                least = glm::min(least, {x, y});
                most = glm::max(most, {x + 1, y + 1});
            }
    const Vec2 size(picture.width(), picture.height());
    return {Vec2(least) / size, Vec2(most - least) / size};
}

TEST(Viewer, shows_a_model_with_its_clips_from_all_sides) {
    ModelViewer viewer;
    const auto file = import_gltf(chosen_model());
    ASSERT_TRUE(file) << file.error();
    Node3D& model = viewer.show(copy_of(**file));
    const Rect upright = seen(viewer.picture());
    EXPECT_NEAR(upright.centre().x, 0.5f, 0.02f);
    EXPECT_GT(upright.size.y, 0.4f);
    auto* player = model.find_below<AnimationPlayer>();
    // The sheets are drawn even when keep writes nothing, so each clip is played through the
    // viewer in any case.
    for (const Clip& clip : player->clips()->clips) keep(viewer.sheet(clip.name), clip.name);

    // What follows relies on a clip and a pose of the sample model.
    if (std::getenv("MODEL")) return;
    // At speed 0 the clip stands still, so seek alone decides the pose and the picture doesn't
    // depend on passing time.
    player->play("Nod", {.speed = 0});
    player->seek(1);
    const Rect bent = seen(viewer.picture());
    EXPECT_LT(bent.size.y, upright.size.y * 0.75f);
    EXPECT_LT(bent.at.x, upright.at.x - 0.1f);
}

TEST(Viewer, shows_labels_and_sprites_that_face_the_camera) {
    ModelViewer viewer;
    Node3D& post = viewer.show(std::make_unique<MeshNode>(shapes::cylinder()));
    static_cast<MeshNode&>(post).set_material(std::make_shared<Material>(StandardLook{}));
    // The camera is set before the first picture, so that only the label and the sprite can change
    // the rectangle.
    viewer.camera.set_position({2, 1.5f, 2});
    viewer.camera.look_at({0, 0.6f, 0});
    const Rect alone = seen(viewer.picture());

    auto& name = post.make<Label3D>(
        "Хранитель\nберега", Label3D::Look{.text = {.size = 44, .outline = 6}, .pixel = 0.006f});
    name.set_position({0, 1, 0});
    auto& crest = name.make<Sprite3D>(Texture::make(Image(8, 8, {1, 0, 0, 1})),
                                      Sprite3D::Look{.pixel = 0.03f});
    crest.set_position({-0.9f, 0, 0});
    const Image picture = viewer.picture();
    keep(picture, "label");
    const Rect all = seen(picture);
    EXPECT_LT(all.at.y, alone.at.y - 0.1f);
    EXPECT_LT(all.at.x, alone.at.x - 0.1f);
}

TEST(Viewer, shows_a_world_of_its_own_in_a_control) {
    ModelViewer viewer({1280, 720});
    viewer.world.surroundings().background = WHITE;
    auto& inset = viewer.tree.root().make<WorldPicture>(
        WorldPicture::Kind{.transparent = true, .samples = 4});
    inset.set_position({100, 100});
    inset.set_size({200, 200});
    auto& camera = inset.world.make<Camera>();
    camera.set_position({0, 0, 3});
    camera.make_current();
    auto& ball = inset.world.make<MeshNode>(shapes::sphere());
    // Unlit, so the ball keeps its exact colour and can be compared without any tolerance.
    ball.set_material(
        std::make_shared<Material>(StandardLook{.albedo = {1, 1, 1, 1}, .rules = {.lit = false}}));
    Image picture = viewer.picture();
    // Edge pixels are only partly covered; blended wrongly with the transparent background they
    // would come out grey and be seen here.
    EXPECT_TRUE(seen(picture).empty());  // white edges over white stay white

    ball.set_material(
        std::make_shared<Material>(StandardLook{.albedo = {1, 0, 0, 1}, .rules = {.lit = false}}));
    picture = viewer.picture();
    keep(picture, "inset");
    // The middle of the inset, 100 + 200 / 2, shows the ball; near its corner the white behind it
    // shows through.
    EXPECT_EQ(picture.at(200, 200), (Colour{1, 0, 0, 1}));
    EXPECT_EQ(picture.at(105, 105), WHITE);

    const int draws = viewer.graphics.statistics().draws;
    inset.set_visible(false);
    viewer.picture();
    viewer.picture();
    EXPECT_LT(viewer.graphics.statistics().draws, draws);
    EXPECT_EQ(viewer.graphics.statistics().objects, 0);
}

}  // namespace
}  // namespace kv
