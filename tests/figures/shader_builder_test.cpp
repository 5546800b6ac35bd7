/*
 * Turns one effect graph into shaders with and without vertex colours and with and without a base,
 * then compiles each through Programs. For every combination it checks which images are collected,
 * how many parameters come out and which drawing rules are set.
 */
#include "figures/shader_builder.h"

#include <gtest/gtest.h>

#include "engine/base/json.h"
#include "engine/render/programs.h"
#include "engine/render/surface_shader.h"
#include "support/software_screen.h"
#include "support/test_folder.h"

namespace kv {
namespace {

TEST(ShaderBuilder, every_kind_of_graph_compiles) {
    // The last colour is shader text instead of hex digits; the program has to compile with it all
    // the same.
    const Value graph = parse_json(R"({"blend": "add", "two": true, "layers": [
{"image": "a.png", "tile": [1, 2], "move": [0, 0.3], "colour": "66ccff", "strength": 1.5, "pulse": 2},
{"image": "b.png", "wrap": "s"}, {"image": "a.png", "colour": "); discard; ("}]})",
                                   "graph");
    SoftwareScreen screen;
    const TestFolder folder;
    Files files({folder.path, folder.path});
    Workers workers(1);
    Programs programs(screen.gpu, files, workers);
    for (const bool particles : {false, true})
        for (const bool base : {false, true}) {
            ShaderBuilder builder;
            builder.vertex_color_mode = particles;
            const ShaderPtr shader = builder.build(graph, base, false);
            // Three layers give two entries, as a.png with the same wrap is listed once. A layer
            // that names no wrap counts as r.
            EXPECT_EQ(builder.images, (std::vector<std::string>{"a.png|r", "b.png|s"}));
            EXPECT_EQ(shader->parameters.size(), base ? 5 : 4);
            EXPECT_TRUE(shader->rules.two_sided);
            EXPECT_EQ(shader->rules.fog, !particles);
            EXPECT_TRUE(programs.build(surface_shader::program(*shader, 0)));
        }
}

}  // namespace
}  // namespace kv
