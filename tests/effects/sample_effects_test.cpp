/*
 * Writes the sample world's effects with their pictures, models and a mesh into a test client's
 * files, then reads each effect back through EffectReader. While reading, it gathers which emitter
 * types, blends and scales occur, so that the samples together are known to exercise the whole
 * format. A new type or blend needs a sample that uses it and a higher count at the end.
 */
#include <gtest/gtest.h>

#include "effects/effect_reader.h"
#include "engine/base/json.h"
#include "engine/files/files.h"
#include "figures/model_reader.h"
#include "sampleworld/effects.h"
#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

TEST(SampleEffects, are_whole_and_use_everything_that_an_effect_can_be) {
    TestClient client;
    WorldFiles content(client.files);
    const auto write = [&](const std::string& name, const Value& value) {
        content.write("effects/" + name, to_text(value, Notation::json));
    };
    const auto all = sample::effects();
    for (const auto& [name, effect] : all) write("fx/" + name + ".json", effect);
    for (const auto& files : {sample::effect_pictures(), sample::effect_models()})
        for (const auto& [name, file] : files) content.write("effects/" + name, text_of(file));
    write("meshes/light_wall.json", sample::light_wall());

    const ModelReader models(client.core.assets, client.graphics.textures);
    EffectReader reader(models);
    std::set<EmitterData::Type> types;
    std::set<FxBlend> blends;
    int moving = 0, sized = 0, coloured = 0, turning = 0;
    for (const auto& [name, file] : all) {
        const auto effect = reader.read(name);
        ASSERT_TRUE(effect) << name;
        // Compared with the JSON it came from, so an emitter that the reader drops is noticed even
        // when the effect as a whole is read.
        EXPECT_EQ(effect->emitters.size(), file.find("emitters")->list().size()) << name;
        for (const EmitterData& emitter : effect->emitters) {
            types.insert(emitter.type);
            blends.insert(emitter.blend.value_or(FxBlend::mix));
            moving += !emitter.vel_scale.empty();
            sized += !emitter.size_scale.empty();
            coloured += !emitter.color_scale.empty();
            turning += !emitter.rev_scale.empty();
        }
    }
    EXPECT_EQ(types.size(), 4);
    EXPECT_EQ(blends.size(), 6);
    // The smallest of the four counts must be above 0, so no kind of scale may go unused.
    EXPECT_GT(std::min({moving, sized, coloured, turning}), 0);
}

}  // namespace
}  // namespace kv
