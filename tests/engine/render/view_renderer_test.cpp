/*
 * Draws small worlds through a ViewRenderer and judges the result in two ways: by the calls,
 * uploads and programs that a CountingGpu has noted, or by pixels read back from a software
 * screen. Both fixtures wrap their card in a Theatre, which owns the world, the view and all that
 * the renderer needs. A test adds drawables, calls frame(), and then looks at the counters or at
 * single pixels. The noted calls are those of the latest frame, and at() needs a frame before it.
 */
#include "engine/render/view_renderer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

#include "engine/base/log.h"
#include "engine/render/counting_gpu.h"
#include "engine/render/shapes.h"
#include "support/software_screen.h"
#include "support/test_folder.h"

namespace kv {
namespace {

// A world seen by one view, 100 x 100 pixels, from 10 m away along -z.
struct Theatre {
    explicit Theatre(Gpu& card) : gpu(card) {
        world.surroundings.ambient = WHITE;
        // The view points at its neighbour in the same object, so a Theatre must stay where it was
        // built.
        view.world = &world;
        view.form.size = {100, 100};
        view.eye = Eye::looking({0, 0, 10}, {0, 0, 0});
    }

    // Puts a thing into the world and returns the world's own entry, so that a test can change it
    // further before the next frame. The material may be null if the caller sets one before
    // drawing.
    Drawable& add(MeshPtr mesh, MaterialPtr material, const Transform3& place = {}) {
        Drawable drawable{.mesh = mesh.get(), .material = material.get()};
        drawable.move(place);
        // The drawable has bare pointers, taken above before these moves. The two lists keep mesh
        // and material alive for as long as the world may draw them.
        meshes.push_back(std::move(mesh));
        materials.push_back(std::move(material));
        return world[world.add(drawable)];
    }
    void frame() {
        gpu.begin_frame();
        View* views[]{&view};
        renderer.draw(views, 0);
    }
    // After a frame, from the top left corner.
    Colour at(int x, int y) {
        const auto target = gpu.make_target(textures.find(*view.picture())->page, nullptr);
        const Bytes pixels = gpu.read(target);
        Pixel pixel;
        // The rows come from the card bottom up, four bytes a pixel, so y = 0 is row 99. For
        // example at(5, 50) reads row 49, from byte 4 * (49 * 100 + 5) = 19620. The numbers hold
        // for a view of 100 x 100 only.
        std::memcpy(&pixel, &pixels[4 * ((99 - y) * 100 + x)], 4);
        return Colour::of(pixel);
    }

    // The order of the members matters: textures, programs and renderer are built from references
    // to those above them, and are destroyed before them.
    Gpu& gpu;
    Clock clock;
    TestFolder folder;
    Files files{{folder.path, folder.path}};
    Workers workers;
    Textures textures{gpu, clock};
    Programs programs{gpu, files, workers};
    ViewRenderer renderer{gpu, textures, programs};
    DrawnWorld world;
    View view;
    std::vector<MeshPtr> meshes;
    std::vector<MaterialPtr> materials;
};

// Unlit unless told otherwise, so that a pixel shows the very colour given here. Tests of light
// and shadow pass {} to get a surface that is lit.
MaterialPtr plain(Colour colour, SurfaceRules rules = {.lit = false}) {
    return std::make_shared<Material>(StandardLook{.albedo = colour, .rules = rules});
}

// --- by counts ---

struct ViewCounts : testing::Test {
    // Must come before the theatre, which keeps a reference to it.
    CountingGpu gpu;
    Theatre theatre{gpu};
};

TEST_F(ViewCounts, things_alike_are_one_draw_and_only_living_instances_go_up) {
    std::vector<Instance> sparks(3200);
    auto& batch = theatre.add(shapes::quad(), plain(WHITE));
    batch.instances = &sparks;
    theatre.frame();
    // The second frame is the one that is judged. The counters cover one frame, and the first one
    // also has to bring up the quad itself, which would add to the uploads.
    theatre.frame();
    EXPECT_EQ(gpu.calls.size(), 2u);  // and one for the effects
    EXPECT_EQ(gpu.calls[0].instances, 3200);
    EXPECT_EQ(gpu.counts().uploads, 1);

    const auto all = gpu.counts().uploaded_bytes;
    sparks.resize(3);
    theatre.frame();
    // An instance takes 80 bytes, so going from 3200 to 3 saves 3197 * 80 = 255,760 bytes, give or
    // take a little.
    EXPECT_NEAR(all - gpu.counts().uploaded_bytes, 3197 * 80, 256);
    sparks.clear();
    theatre.frame();
    // A list of instances that is there but empty means no draw at all, not a single plain quad.
    // The call that is left is the one for the effects.
    EXPECT_EQ(gpu.calls.size(), 1u);
}

TEST_F(ViewCounts, depth_is_kept_only_for_the_far_blur) {
    theatre.frame();
    EXPECT_EQ(gpu.dropped_depths, 1);
    theatre.view.eye.far_blur = {0.05f, 5, 14};
    theatre.frame();
    // This counter runs on from frame to frame, so the same 1 as before means that the second
    // frame kept its depth.
    EXPECT_EQ(gpu.dropped_depths, 1);
}

TEST_F(ViewCounts, an_effect_draws_in_its_own_order_whatever_the_boxes_say) {
    const SurfaceRules blended{.blend = Blend::mix, .lit = false, .depth_write = false};
    const Vec3 centre(0);
    // Three meshes with different numbers of indices, so that a call can be told by its count.
    const std::array sizes{shapes::quad(), shapes::box(), shapes::sphere()};
    for (int i = 0; i < 3; ++i) {
        // Each part lies 1 m farther away than the one before. Sorted by their own distance, the
        // last would be drawn first; the shared centre makes them equal, and order decides.
        auto& part = theatre.add(sizes[i], plain(WHITE, blended), Transform3::moved({0, 0, -i}));
        part.group_centre = &centre;
        part.order = i;
    }
    theatre.add(shapes::disc(), plain(WHITE, blended), Transform3::moved({0, 0, -1}));
    theatre.frame();
    ASSERT_EQ(gpu.calls.size(), 5u);
    // Call 0 is the disc: at 11 m it lies behind the common centre of the parts at 10 m and goes
    // first. The parts follow as calls 1 to 3, and the effects come last.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(gpu.calls[i + 1].count, sizes[i]->surfaces()[0].count);
}

TEST_F(ViewCounts, only_what_can_be_seen_is_drawn) {
    const auto material = plain(WHITE);
    theatre.add(shapes::box(), material, {Mat3(0.001f), {0, 0, 9}});  // tiny: warms its program
    theatre.add(shapes::sphere(), material, Transform3::moved({0, 0, 20}));  // behind
    theatre.add(shapes::disc(), material, Transform3::moved({30, 0, 0}));    // beside
    // The view below shows layer 1. 2 and 1 have no bit in common, so the quad is left out.
    theatre.add(shapes::quad(), material).layers = 2;
    auto& far = theatre.add(shapes::cylinder(), material);
    // The cylinder stands 10 m from the eye and is shown up to 8 m, so it is gone until it gets a
    // margin.
    far.end = 8;
    theatre.view.layers = 1;
    theatre.frame();
    ASSERT_EQ(gpu.calls.size(), 2u);
    EXPECT_EQ(gpu.calls[0].count, shapes::box()->surfaces()[0].count);

    // The margin stretches the end from 8 m to 12 m, and 10 m is the middle of that. A half faded
    // thing has to be blended, so it comes after the solid box, as call 1.
    far.margin = 4;  // half faded at 10 m
    theatre.frame();
    ASSERT_EQ(gpu.calls.size(), 3u);
    EXPECT_EQ(gpu.calls[1].state.blend, Blend::mix);

    // A hidden view costs nothing, not even the draw for the effects.
    theatre.view.shown = false;
    theatre.frame();
    EXPECT_TRUE(gpu.calls.empty());
}

TEST_F(ViewCounts, each_instance_is_culled_by_itself) {
    std::vector<Instance> chests;
    // At 10 m the view reaches 10 * tan(0.6) = 6.8 m to each side, so the chests at 0 and 2 are
    // seen and those at 50 and -50 are not.
    for (const float x : {0, 2, 50, -50})
        chests.push_back(Instance::at(Transform3::moved({x, 0, 0})));
    auto& batch = theatre.add(shapes::box(), plain(WHITE));
    batch.instances = &chests;
    // Tried with the default box and with one that encloses all four chests. That box is in view
    // as a whole, and still the two outer chests must not go up.
    for (const Box3& whole : {Box3{}, Box3{{-51, -1, -1}, {51, 1, 1}}}) {
        batch.bounds = whole;
        theatre.frame();
        ASSERT_EQ(gpu.calls.size(), 2u);
        EXPECT_EQ(gpu.calls[0].instances, 2);
    }
}

TEST_F(ViewCounts, a_mesh_may_be_empty_for_a_while) {
    const auto line = Mesh::make({.surfaces = {{.primitive = Primitive::lines}}});
    // The box is given by hand, so that it is the lack of corners and not the culling that keeps
    // the line from being drawn.
    theatre.add(line, plain(WHITE)).bounds = {{-1, -1, -1}, {1, 1, 1}};
    theatre.frame();
    EXPECT_EQ(gpu.calls.size(), 1u);  // the effects

    MeshData data;
    data.positions = {{0, 0, 0}, {1, 0, 0}};
    data.surfaces.push_back({.indices = {0, 1}, .primitive = Primitive::lines});
    // The mesh is refilled in place: the drawable still points at the same object and needs no
    // change.
    line->rewrite(data);
    theatre.frame();
    EXPECT_EQ(gpu.calls.size(), 2u);
}

TEST_F(ViewCounts, views_of_different_sizes_keep_their_pictures) {
    theatre.world.surroundings.glow = true;
    View small;
    small.world = &theatre.world;
    small.form.size = {50, 40};
    // Draws both views in one frame and returns the texture that each call read, in order.
    const auto pictures = [&] {
        gpu.begin_frame();
        View* views[]{&small, &theatre.view};
        theatre.renderer.draw(views, 0);
        std::vector<std::uint32_t> names;
        for (const auto& call : gpu.calls) names.push_back(call.texture);
        return names;
    };
    const auto first = pictures();
    EXPECT_EQ(first.size(), 6u);  // two steps of the glow and the whole, for each
    // The same names again mean that neither view had its pictures made anew because the other has
    // a different size.
    EXPECT_EQ(pictures(), first);
}

TEST_F(ViewCounts, smooth_edges_take_memory_only_while_they_are_wanted) {
    const auto memory_with = [&](int samples) {
        theatre.view.form.samples = samples;
        theatre.frame();
        theatre.frame();  // what was dropped has left the card
        return gpu.memory();
    };
    const std::size_t before = memory_with(1);
    EXPECT_GT(memory_with(4), before);
    // Back at one sample, the memory must return to the very same number of bytes, so nothing from
    // the smooth frames may stay behind.
    EXPECT_EQ(memory_with(1), before);
}

TEST_F(ViewCounts, drawing_keeps_nobody_alive) {
    auto texture = Texture::make(Image(8, 8), Sampling::mipmaps);
    auto material =
        std::make_shared<Material>(StandardLook{.textures = {texture}, .rules = {.lit = false}});
    theatre.add(shapes::quad(), material);
    theatre.frame();
    // Takes away the theatre's share, leaving the drawable with a pointer it does not own. A count
    // of 1 is then the local variable alone; a renderer that held on to the material would show up
    // as a second owner.
    theatre.materials.clear();
    EXPECT_EQ(material.use_count(), 1);
    material.reset();
    EXPECT_EQ(texture.use_count(), 1);
}

TEST_F(ViewCounts, programs_are_taken_from_the_disk_at_the_next_start) {
    theatre.add(shapes::quad(), plain(WHITE));
    theatre.frame();
    const int built = gpu.programs_from_text();
    EXPECT_GT(built, 0);
    // Programs are stored by the workers, so wait for them before another Programs looks for the
    // files.
    theatre.workers.finish([] {});  // what is stored is on the disk

    const Shader& shader = *theatre.materials[0]->shader();
    // A new object with equal text, as a fresh start would have it; nothing can be remembered for
    // it by its address.
    const Shader again(shader.vertex, shader.fragment, shader.parameters, shader.rules);
    const int programs = gpu.programs();
    Programs next_start(gpu, theatre.files, theatre.workers);
    EXPECT_TRUE(next_start.find(again, 0));
    EXPECT_EQ(gpu.programs(), programs + 1);
    // One more program on the card but none more from text: it came out of the stored file.
    EXPECT_EQ(gpu.programs_from_text(), built);

    // What the driver refuses is replaced.
    const auto stored = theatre.files.list("user:/shader_cache");
    const auto path = [](const Files::Entry& file) { return "user:/shader_cache/" + file.name; };
    // Overwrites every stored file with a byte that this card does not accept, so the next find
    // must fall back to the text and store the result again.
    for (const auto& file : stored) theatre.files.write_whole(path(file), Bytes{7});
    Programs after_an_update(gpu, theatre.files, theatre.workers);
    const Shader last(shader.vertex, shader.fragment, shader.parameters, shader.rules);
    EXPECT_TRUE(after_an_update.find(last, 0));
    EXPECT_EQ(gpu.programs_from_text(), built + 1);
    const auto is_good = [&](const Files::Entry& file) {
        return theatre.files.read(path(file), 9) == Bytes{1};
    };
    theatre.workers.finish([] {});
    // One shader was asked for, so one good file is enough; those of the others still hold the 7.
    EXPECT_TRUE(std::ranges::any_of(stored, is_good));
}

TEST_F(ViewCounts, equal_shaders_are_built_once_and_not_kept) {
    const auto texture = Texture::make(Image(8, 8), Sampling::mipmaps);
    // Draws once with a shader made just for this call and returns how many programs the card has.
    // The second call brings a different object with the same text.
    const auto draw = [&] {
        const Material material(std::make_shared<Shader>(
            "", "void fragment(Frag f, inout Surface s) { s.colour = texture(tex, f.uv).rgb; }",
            std::vector<Shader::Parameter>{{"tex", texture}}, SurfaceRules{}));
        theatre.add(shapes::quad(), nullptr).material = &material;
        theatre.frame();
        // The drawable points at the local material, so it has to leave the world before the
        // material goes.
        theatre.world.remove(0);
        return gpu.programs();
    };
    const int built = draw();
    EXPECT_EQ(draw(), built);
    // The texture was a parameter of both shaders. Being its only owner again shows that neither
    // shader was kept along with the program.
    EXPECT_EQ(texture.use_count(), 1);
}

// --- by pixels ---

struct ViewPixels : testing::Test {
    SoftwareScreen screen;
    Theatre theatre{screen.gpu};
};

TEST_F(ViewPixels, blends_give_what_effects_expect) {
    // Worked out over a background of 0.25. Mix gives 1 * 0.4 + 0.25 * 0.6 = 0.55; premul adds its
    // colour as it is, 0.4 + 0.25 * 0.6 = 0.55; add ignores alpha, 0.5 + 0.25 = 0.75; multiply
    // gives 2 * 1 * 0.25 = 0.5 and 2 * 0.5 * 0.25 = 0.25.
    const struct {
        Blend blend;
        Vec4 drawn;  // colour and alpha that the shader gives
        float result;
    } cases[]{
        {Blend::off, {0.5f, 0.5f, 0.5f, 0.3f}, 0.5f},
        {Blend::mix, {1, 1, 1, 0.4f}, 0.55f},
        {Blend::premul, {0.4f, 0.4f, 0.4f, 0.4f}, 0.55f},
        {Blend::add, {0.5f, 0.5f, 0.5f, 0.1f}, 0.75f},
        {Blend::multiply, {1, 1, 1, 1}, 0.5f},  // doubles
        {Blend::multiply, {0.5f, 0.5f, 0.5f, 1}, 0.25f},
    };
    theatre.world.surroundings.background = {0.25f, 0.25f, 0.25f, 1};
    auto& quad = theatre.add(shapes::quad(), plain(WHITE), {Mat3(20), Vec3(0)});
    for (const auto& [blend, drawn, result] : cases) {
        const SurfaceRules rules{.blend = blend, .lit = false, .fog = false};
        const Material material(std::make_shared<Shader>(
            "", "void fragment(Frag f, inout Surface s) { s.colour = c.rgb; s.alpha = c.a; }",
            std::vector<Shader::Parameter>{{"c", drawn}}, rules));
        // Points at a material that lives for this round of the loop, so the frame must be drawn
        // within it.
        quad.material = &material;
        theatre.frame();
        EXPECT_NEAR(theatre.at(50, 50).r, result, 0.01f) << static_cast<int>(blend);
    }
}

TEST_F(ViewPixels, the_sky_lies_behind_what_is_far) {
    const Colour red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    theatre.view.eye.far = 100;
    theatre.world.surroundings.sky =
        plain(blue, {.lit = false, .fog = false, .depth_write = false, .two_sided = true});
    // 95 m from the eye, just inside the far end at 100 m. A sky placed at any nearer depth would
    // cover it.
    theatre.add(shapes::quad(), plain(red), {Mat3(10), {0, 0, -85}});
    theatre.frame();
    EXPECT_EQ(theatre.at(50, 50), red);
    // The picture is about 130 m wide at that distance, and this pixel lies some 58 m left of the
    // middle, well beside the quad.
    EXPECT_EQ(theatre.at(5, 50), blue);
}

TEST_F(ViewPixels, the_sun_casts_shadows) {
    auto& surroundings = theatre.world.surroundings;
    surroundings.ambient = {0.2f, 0.2f, 0.2f, 1};
    surroundings.lights = {{{0, 0, 1}, Colour{0.8f, 0.8f, 0.8f, 1}}};
    surroundings.shadows = {true, 8, 512};
    theatre.add(shapes::quad(), plain(WHITE, {}), {Mat3(20), {0, 0, -1}});
    // Casts a shadow but is not drawn itself, so the middle pixel shows the wall behind it.
    theatre.add(shapes::box(), plain(WHITE, {})).shadow = ShadowMode::only;
    theatre.frame();
    EXPECT_NEAR(theatre.at(50, 50).r, 0.2f, 0.02f);
    // Out of the shadow the wall gets 0.2 from around and 0.8 from the sun, together 1; in the
    // shadow the 0.2 remains.
    EXPECT_NEAR(theatre.at(20, 50).r, 1, 0.02f);
}

// In a ring before a wall, all as far from the eye.
TEST_F(ViewPixels, many_lamps_give_no_less_light_than_one) {
    theatre.world.surroundings.ambient = BLACK;
    theatre.add(shapes::quad(), plain(WHITE, {}), {Mat3(20), {0, 0, -1}});
    const auto light_of = [&](int count) {
        auto& lamps = theatre.world.surroundings.lamps;
        lamps.clear();
        for (int i = 0; i < count; ++i) {
            const float angle = 6.2832f * static_cast<float>(i) / static_cast<float>(count);
            // Each lamp is half a metre off the axis and 1 m before the wall, so about 1.12 m from
            // its middle. All give that point the same light, whichever of them a renderer picks.
            lamps.push_back(
                {{std::cos(angle) / 2, std::sin(angle) / 2, 0}, Colour::hex(0x808080), 5});
        }
        theatre.frame();
        return theatre.at(50, 50).g;
    };
    const float one = light_of(1);
    EXPECT_GT(one, 0.2f);
    EXPECT_GT(light_of(14), one * 0.9f);
}

// Not a comb, however coarse the map of the sun is.
TEST_F(ViewPixels, an_almost_level_edge_casts_an_even_shadow) {
    auto& surroundings = theatre.world.surroundings;
    surroundings.ambient = BLACK;
    surroundings.lights = {{{0, 1, 1}, WHITE}};
    surroundings.shadows = {true, 20, 160};
    theatre.add(shapes::quad(), plain(WHITE, {}), {Mat3(20), {0, 0, -1}});
    const float slope = 0.05f;
    // A board tilted by 1 in 20: its long axis (30, 1.5) and its short one (-0.2, 4) stay at right
    // angles, since -6 + 6 = 0.
    const Mat3 board(30, 30 * slope, 0, -4 * slope, 4, 0, 0, 0, 0.1f);
    theatre.add(shapes::box(), plain(WHITE, {}), {board, {0, 3, 0}}).shadow = ShadowMode::only;
    theatre.frame();
    // A pixel in full sun, by which the others are divided so that a lit one counts as 1.
    const float day = theatre.at(50, 95).r;
    std::vector<float> lit;  // pixels below the shadow in each column, without the slope
    for (int x = 25; x < 75; x += 2) {
        // The edge rises by 0.05 pixels a column, which adds as much to the lit part below it: 2.4
        // pixels from x = 25 to 73. Taking that off leaves the same sum for each column if the
        // edge is even.
        float sum = -slope * static_cast<float>(x);
        for (int y = 40; y < 60; ++y) sum += theatre.at(x, y).r / day;
        lit.push_back(sum);
    }
    const auto [least, most] = std::ranges::minmax(lit);
    EXPECT_LT(most - least, 1.4f);  // where a texel is 1.8 pixels wide
}

TEST_F(ViewPixels, bones_move_a_skinned_mesh) {
    MeshData data;
    data.positions = {{-1, -1, 0}, {1, -1, 0}, {0, 1, 0}};
    // All three corners follow bone 1 with full weight, so moving that bone moves the whole
    // triangle.
    data.joints.assign(3, {1, 0, 0, 0});
    data.weights.assign(3, {1, 0, 0, 0});
    data.surfaces.push_back({.indices = {0, 1, 2}});
    auto& drawable = theatre.add(Mesh::make(data), plain(WHITE));
    Pose pose;
    pose.bones.resize(2);
    pose.bones[1].x.w = 3;  // to the right
    drawable.pose = &pose;
    theatre.frame();
    EXPECT_EQ(theatre.at(50, 52), BLACK);
    // 3 m at a distance of 10 m are 3 / 13.7 * 100 = 22 pixels, from column 50 to 72.
    EXPECT_EQ(theatre.at(72, 52), WHITE);
}

TEST_F(ViewPixels, a_mirrored_mesh_keeps_its_outside) {
    // Negative x turns the winding of the triangles round. Without allowing for that, the front
    // would be culled as a back.
    theatre.add(shapes::quad(), plain(WHITE), {Mat3(-1, 0, 0, 0, 1, 0, 0, 0, 1), Vec3(0)});
    theatre.frame();
    EXPECT_EQ(theatre.at(50, 50), WHITE);
}

TEST_F(ViewPixels, a_transparent_view_is_premultiplied_and_stays_so_when_adjusted) {
    theatre.view.form.transparent = true;
    theatre.world.surroundings.contrast = 1.5f;
    theatre.add(shapes::quad(), plain({1, 1, 1, 0.5f}, {.blend = Blend::mix, .lit = false}));
    theatre.frame();
    const Colour half = theatre.at(50, 50);
    EXPECT_NEAR(half.a, 0.5f, 0.01f);
    // White at half cover is stored as 1 * 0.5. Without premultiplying, this would read 1.
    EXPECT_NEAR(half.r, 0.5f, 0.01f);
    // Where nothing was drawn, the contrast must not lift the empty picture from zero.
    EXPECT_EQ(theatre.at(5, 5), CLEAR);
}

TEST_F(ViewPixels, an_offset_moves_the_eye_and_not_the_picture) {
    // Small enough that a shift of 7 pixels takes it clear of the middle.
    theatre.add(shapes::quad(), plain(WHITE), {Mat3(0.2f), Vec3(0)});
    theatre.view.eye.offset = {1, 0};
    theatre.frame();
    EXPECT_EQ(theatre.at(50, 50), BLACK);
    // 1 m to the left, 10 m away, in a picture that is 2 * 10 * tan(0.6) = 13.7 m wide there
    EXPECT_EQ(theatre.at(50 - 7, 50), WHITE);
}

TEST_F(ViewPixels, a_wrong_shader_draws_nothing_and_warns_once_with_its_line) {
    std::vector<std::string> warnings;
    log::Catcher catcher([&](const log::Entry& entry) { warnings.push_back(entry.text); });
    theatre.add(shapes::quad(), std::make_shared<Material>(std::make_shared<Shader>(
                                    "", "void fragment(Frag f, inout Surface s) {\n  nonsense;\n}",
                                    std::vector<Shader::Parameter>{}, SurfaceRules{})));
    theatre.frame();
    // A second frame with the same broken shader, to catch a warning that comes again.
    theatre.frame();
    EXPECT_EQ(theatre.at(50, 50), BLACK);
    ASSERT_EQ(warnings.size(), 1u);
    EXPECT_NE(warnings[0].find(":2"), std::string::npos) << warnings[0];
}

}  // namespace
}  // namespace kv
