/*
 * Prepares a world whose content has a handful of tiny effects and two indexes that assign them to
 * skills. The module writes these files when it gets ready and only then starts the real effects,
 * and the constructor waits until the first reading is over. Tests then send packets, let time
 * pass and ask by name which effects are alive.
 */
#pragma once

#include "effects/effects_module.h"
#include "effects/fx_store.h"
#include "engine/files/image_codec.h"
#include "support/test_world.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {

// The world of a test with a few effects, each a single spark that lasts as long as it is told:
// "spark" 1 s, "bolt" flies, "orb" for ever.
class EffectsWorld : public TestWorld {
public:
    EffectsWorld() : TestWorld(modules_of<Prepared>()) { read_all(); }

    // Set up before the body of the constructor runs, which read_all there depends on.
    Effects& effects = *world.find_below<Effects>();

    // Until the worker has read what was asked for.
    void read_all() {
        wait_until([this] {
            frame();
            return effects.store.waiting() == 0;
        });
    }

    // The names of those that live.
    std::vector<std::string> live() const {
        std::vector<std::string> names;
        // The cast is unchecked and relies on the children of effects being Fx; another kind of
        // node among them would break it.
        for (const auto& fx : effects.children())
            names.push_back(static_cast<const Fx&>(*fx).act.fx);
        return names;
    }
    // Gives the first effect of that name or null. The pointer does not outlive the effect, so
    // hold it in a Ref to ask after its end.
    Fx* find(const std::string& name) const {
        for (const auto& child : effects.children())
            if (auto& fx = static_cast<Fx&>(*child); fx.act.fx == name) return &fx;
        return nullptr;
    }

private:
    static std::string effect(const std::string& more, const std::string& emitter = "") {
        // The text in more opens the object and must end with a comma, while emitter follows the
        // last key and must begin with one.
        return "{" + more +
               R"("emitters": [{"type": "sprite", "tex": "spark.png", "blend": "add", "max": 1, "auto": false,
            "ipps": 100, "respawn": false, "life": [1, 1], "loc_off": [0, 0, 0],
            "loc_box": [[0, 0], [0, 0], [0, 0]], "vel": [[0, 0], [0, 0], [0, 0]],
            "size": [[0.1, 0.1], [0.1, 0.1], [0.1, 0.1]],
            "color_mult": [[1, 1], [1, 1], [1, 1]])" +
               emitter + "}]}";
    }

    struct Prepared : EffectsModule {
        void ready() override {
            WorldFiles content(service<Files>());
            const Bytes picture = encode_png(Image(4, 4, WHITE), 1);
            content.write("effects/spark.png",
                          {reinterpret_cast<const char*>(picture.data()), picture.size()});
            for (const char* name : {"spark", "glow", "blast", "hit", "e_u004_a", "e_u056_a",
                                     "m_u003_c", "m_u003_b", "s_u013_x"})
                content.write(fmt::format("effects/fx/{}.json", name), effect(""));
            content.write("effects/fx/bolt.json", effect(R"("speed": 10,)"));
            // Their "respawn" comes after the one in the common text and has to win over it, so
            // that the spark is renewed for ever.
            for (const char* orb : {"s_u013_a", "s_u013_b", "s_u013_c", "s_u013_d", "e_u096_cubic",
                                    "etc_noctilucence_bait"})
                content.write(fmt::format("effects/fx/{}.json", orb),
                              effect("", R"(, "respawn": true)"));
            // Skill 2 borrows its effects from 1, 3 bursts on many targets, 4 shoots half a second
            // late, and 9 has an entry under "shots" that replaces its glow.
            content.write("effects/index.json", R"({"special": {"hit": "hit", "shot": "spark"},
                "shots": {"9": "shot"},
                "skills": {
                    "1": {"cast": [{"fx": "glow"}], "shot": [{"fx": "bolt"}],
                          "exp": [{"fx": "blast"}]},
                    "2": {"as": 1}, "3": {"exp": [{"fx": "blast", "multi": true}]},
                    "4": {"shot": [{"fx": "bolt", "delay": 0.5}], "exp": [{"fx": "blast"}]},
                    "9": {"cast": [{"fx": "glow"}]}}})");
            content.write("effects/engine_fx.json", R"({"trans": {"5": ["spark"]},
                "skills": {"6": {"cast": ["glow"], "shot": ["spark"], "exp": ["blast"]},
                           "10": {"shot": ["bolt"], "exp": ["blast"]}},
                "drop": {"a": [[50, 60], [70, 70]], "b": []}})");
            // Comes last, as the module has to find the content in place.
            EffectsModule::ready();
        }
    };
};

}  // namespace kv
