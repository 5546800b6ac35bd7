#include "core/core.h"

#include "engine/engine.h"

namespace kv {

Core::Core(Engine& engine)
    : config(engine.files, engine.environment), platform(config, engine), device(engine) {
    engine.tree.provide(config);
    engine.tree.provide(platform);
    engine.tree.provide(device);
}

}  // namespace kv
