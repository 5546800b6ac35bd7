/*
 * Builds the services of the interface and ties the settings to the core's power control in both
 * directions: it reads the frame rate and 3D resolution from them, and writes a lowered resolution
 * back.
 */
#include "kit/kit.h"

#include "core/core.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"

namespace kv {

// Members are built in the order of the struct, so `settings` must stay before `style` and `hud`,
// and `style` before `royal` and `lobby`.
Kit::Kit(Core& core, Engine& engine)
    : settings(core.platform, engine),
      features(core.config, engine.tree),
      style(engine, settings),
      royal(style, engine),
      lobby(style, engine),
      icons(engine),
      page_pictures(engine),
      crests(engine),
      hud(settings, core.platform, core.i18n, engine),
      item_time(engine.clock, core.i18n) {
    engine.tree.provide(body_masks);
    engine.tree.provide(item_time);
    core.power.settings = [this] {
        const auto number = [this](auto key) {
            return saturated<int>(settings.value(key).as_int());
        };
        Power::Settings wanted{.fps = number("fps")};
        // Left at its default unless the setting was set.
        if (settings.is_set("res3d")) wanted.res3d = number("res3d");
        return wanted;
    };
    settings.value_changed.connect(settings, [&core](const std::string& key) {
        if (key == "fps" || key == "res3d") core.power.refresh();
    });
    core.power.res3d_lowered.connect(settings,
                                     [this](int percent) { settings.set_value("res3d", percent); });
}

}  // namespace kv
