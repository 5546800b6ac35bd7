/*
 * Builds the core services one from another, then offers them to the tree, where nodes get them
 * through `service`. Members are built in the order of the struct, whatever the order of this
 * list, so a service may use in its constructor only what is declared above it: `assets` takes its
 * key from the deployment that `config` has just read. They go in the reverse order.
 */
#include "core/core.h"

#include "engine/engine.h"

namespace kv {

Core::Core(Engine& engine)
    : config(engine.files, engine.environment),
      assets(engine.files, config.deployment.container_key),
      mask(config),
      errors(mask),
      report_file(engine.files, engine.clock, mask),
      hang_watch(report_file, engine),
      i18n(config, engine),
      platform(config, engine),
      device(config, platform, engine),
      frames(config, platform, engine),
      frame_report(config, platform, device, engine),
      diag(config, platform, device, engine),
      report(config, platform, mask, errors, report_file, device, engine),
      support(config, report, engine),
      login_servers(config, engine.clock),
      tables(assets, device),
      data(engine, tables, i18n),
      zones(tables),
      memory(config, platform, device, engine),
      power(config, platform, device, memory, hang_watch, engine) {
    // Offered only when all of them stand. `mask`, `report_file` and `diag` are not provided here.
    engine.tree.provide(config);
    engine.tree.provide(assets);
    engine.tree.provide(errors);
    engine.tree.provide(hang_watch);
    engine.tree.provide(i18n);
    engine.tree.provide(platform);
    engine.tree.provide(device);
    engine.tree.provide(frames);
    engine.tree.provide(frame_report);
    engine.tree.provide(report);
    engine.tree.provide(support);
    engine.tree.provide(login_servers);
    engine.tree.provide(tables);
    engine.tree.provide(data);
    engine.tree.provide(zones);
    engine.tree.provide(memory);
    engine.tree.provide(power);
}

}  // namespace kv
