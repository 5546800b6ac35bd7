/*
 * Imports a small sample model, whole or altered, and checks what comes out. sample_model takes
 * pairs of texts and exchanges the first for the second in the file it makes, so each case is a
 * tiny edit of the same good model. The tests cover the usual result, damaged files that must give
 * an error, unusual but valid ones that must be read, and pictures supplied by the caller.
 */
#include "engine/scene/gltf.h"

#include <gtest/gtest.h>

#include "engine/scene/animation_player.h"
#include "engine/scene/mesh_node.h"
#include "support/sample_model.h"

namespace kv {
namespace {

TEST(Gltf, gives_nodes_bones_meshes_and_clips) {
    const auto model = import_gltf(sample_model());
    ASSERT_TRUE(model) << model.error();
    const Node3D& root = **model;
    auto* skeleton = root.find_below<Skeleton>();
    ASSERT_TRUE(skeleton);
    EXPECT_EQ(skeleton->parent()->name(), "Body");
    // The file calls this bone "Bip01 Head"; the blank has become an underscore. A name that is
    // not there gives -1, as the next line shows.
    EXPECT_EQ(skeleton->find("Bip01_Head"), 1);
    EXPECT_EQ(skeleton->find("Bip02"), -1);

    const auto* coat = dynamic_cast<MeshNode*>(root.find_below("Coat"));
    ASSERT_TRUE(coat);
    EXPECT_EQ(coat->mesh()->surfaces()[0].name, "cloth");
    EXPECT_NEAR(coat->world_box().most.y, 2, 1e-4f);
    const auto* hat = dynamic_cast<Node3D*>(root.find_below("Hat"));
    ASSERT_TRUE(hat);
    EXPECT_NEAR(hat->world_position().y, 2, 1e-4f);

    const auto& clips = root.find_below<AnimationPlayer>()->clips()->clips;
    ASSERT_EQ(clips.size(), 2u);
    EXPECT_EQ(clips[0].name, "Bow");
    EXPECT_EQ(clips[1].length, 1);
}

TEST(Gltf, refuses_what_does_not_fit_together) {
    // Each pair breaks one thing, such as a count, an index or the tree of nodes. The last one
    // opens 100,000 brackets, so the parser must give up on the depth and not run out of stack.
    const std::pair<std::string, std::string> damages[]{
        {R"("count":289)", R"("count":290)"},              // past its buffer
        {R"("count":289)", R"("count":4000000000)"},       //
        {R"("bufferView":0)", R"("bufferView":99)"},       //
        {R"("byteOffset":0)", R"("byteOffset":9000000)"},  //
        {R"("POSITION":0)", R"("POSITION":77)"},           //
        {R"("POSITION":0)", R"("POSITION":3)"},            // of another kind
        {R"("indices":4)", R"("indices":0)"},              //
        {R"("joints":[1,2])", R"("joints":[1])"},          // corners follow the second
        {R"("joints":[1,2])", R"("joints":[1,50])"},       //
        {R"("children":[2])", R"("children":[0])"},        // a ring
        {R"("children":[4])", R"("children":[1])"},        // two parents
        {R"("material":0)", R"("material":8)"},            //
        {R"([0,1,0],"children":[4])", R"([0,1],"children":[4])"},
        {R"("node":2)", R"("node":20)"},
        {R"("asset")", R"("extensionsRequired":["KHR_draco_mesh_compression"],"asset")"},
        {R"("asset")", std::string(100000, '[') + "\"asset\""},
    };
    for (const auto& damage : damages)
        EXPECT_FALSE(import_gltf(sample_model({damage}))) << damage.second.substr(0, 60);
    const Bytes whole = sample_model();
    // Cuts the file short at every 97th byte, from nothing at all up to just below its full
    // length.
    for (std::size_t size = 0; size < whole.size(); size += 97)
        EXPECT_FALSE(import_gltf(ByteView(whole).first(size))) << size;
}

TEST(Gltf, reads_what_other_programs_write) {
    using Exchanged = std::vector<std::pair<std::string, std::string>>;
    // Imports the altered model and returns the mesh of its coat, or null if there is none. The
    // check of model is needed because a failed EXPECT does not stop the lambda.
    const auto coat = [](const Exchanged& exchanged) {
        const auto model = import_gltf(sample_model(exchanged));
        EXPECT_TRUE(model) << model.error();
        const auto* node = model ? dynamic_cast<MeshNode*>((*model)->find_below("Coat")) : nullptr;
        return node ? node->mesh() : nullptr;
    };
    const MeshPtr usual = coat({});
    const auto& corners = usual->data()->surfaces[0].indices;

    // The texture names no image, so the import goes on and the material is left without a
    // picture.
    const MeshPtr unknown_picture =
        coat({{R"("materials")", R"("textures":[{}],"materials")"},
              {R"("baseColorFactor":[0.1,0.3,0.8,1])", R"("baseColorTexture":{"index":0})"}});
    EXPECT_EQ(unknown_picture->surfaces()[0].material->look()->textures[StandardLook::ALBEDO],
              nullptr);

    const auto strip = coat({{R"("material":0)", R"("material":0,"mode":5)"}});
    // In a strip each index after the second makes a triangle: n indices give n - 2 triangles,
    // with three indices each.
    EXPECT_EQ(strip->data()->surfaces[0].indices.size(), 3 * (corners.size() - 2));
    const auto loop = coat({{R"("material":0)", R"("material":0,"mode":2)"}});
    // A loop closes itself, so its first corner is added again at the end.
    EXPECT_EQ(loop->data()->surfaces[0].indices.back(), corners.front());

    // Replaces a single position. Its number comes from the start of the index data, which is
    // corners[0], and its value from the start of the normals, so that corner must now lie at
    // normals[0].
    const auto sparse = coat({{R"("count":289,)", R"("count":289,"sparse":{"count":1,
        "indices":{"bufferView":4,"componentType":5123},"values":{"bufferView":1}},)"}});
    EXPECT_EQ(sparse->data()->positions[corners[0]], usual->data()->normals[0]);
    // In glTF, an accessor without a bufferView consists of zeros, so all corners fall on one
    // point.
    const auto zeros = coat({{R"("bufferView":0,"comp)", R"("comp)"}});
    EXPECT_EQ(zeros->bounds(), (Box3{Vec3(0), Vec3(0)}));

    // The third corner has 0.71 of the light, which screens show as 0.85.
    const auto coloured = coat({{R"("NORMAL":1)", R"("COLOR_0":1)"}});
    EXPECT_NEAR(coloured->data()->colours[2].r, 218, 1);
    const auto leaf =
        coat({{R"("doubleSided")", R"("alphaMode":"MASK","alphaCutoff":0.25,"doubleSided")"}});
    // The file cuts at 0.25 and the shader at 0.5, so alpha is scaled by 0.5 / 0.25 = 2.
    EXPECT_EQ(leaf->surfaces()[0].material->look()->albedo.a, 2) << "the shader cuts at a half";
}

TEST(Gltf, lets_the_caller_choose_the_pictures) {
    // Gives the hat a picture in place of its plain colour. The name is written with %20 and must
    // reach the caller with a blank.
    const std::pair<std::string, std::string> picture[]{
        {R"("materials")",
         R"("images":[{"uri":"red%20felt.png"}],"textures":[{"source":0}],"materials")"},
        {R"("baseColorFactor":[0.8,0.2,0.1,1])", R"("baseColorTexture":{"index":0})"}};
    std::vector<std::string> asked;
    const auto texture = Texture::make(Image(2, 2));
    const auto model = import_gltf(sample_model({std::begin(picture), std::end(picture)}),
                                   {.texture = [&](const GltfPicture& p) {
                                       asked.push_back(p.name);
                                       return texture;
                                   }});
    ASSERT_TRUE(model) << model.error();
    EXPECT_EQ(asked, std::vector<std::string>{"red felt.png"});
    const auto* hat = dynamic_cast<MeshNode*>((*model)->find_below("Hat"));
    // The very texture that the caller returned, not a copy of it.
    EXPECT_EQ(hat->material(0)->look()->textures[StandardLook::ALBEDO], texture);
}

}  // namespace
}  // namespace kv
