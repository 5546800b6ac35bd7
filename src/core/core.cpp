#include "core/core.h"

#include "engine/engine.h"

namespace kv {

Core::Core(Engine& engine)
    : config(engine.files, engine.environment),
      i18n(config, engine),
      platform(config, engine),
      device(config, platform, engine),
      tables(engine.files, device),
      data(engine.files, tables, i18n),
      zones(tables),
      memory(config, platform, device, engine),
      power(config, platform, device, memory, engine) {
    engine.tree.provide(config);
    engine.tree.provide(i18n);
    engine.tree.provide(platform);
    engine.tree.provide(device);
    engine.tree.provide(tables);
    engine.tree.provide(data);
    engine.tree.provide(zones);
    engine.tree.provide(memory);
    engine.tree.provide(power);
}

}  // namespace kv
