#pragma once

#include <filesystem>

#include "core/core.h"
#include "engine/engine.h"
#include "figures/figures.h"
#include "support/test_folder.h"

namespace kv {

// Content with the players of the sample world, what a test needs to dress and arm them, and a
// beast to ride on. Made once.
const std::filesystem::path& figure_content();

constexpr std::int32_t SABRE = 2, BUCKLER = 14, DUAL = 81, MAIL = 23, HELMET = 41, CLOAK = 621;
constexpr std::int32_t BEAST = 42000, GUARD = 30001, GHOST = 30002;

// The services of figures around any engine.
struct FigureStage {
    explicit FigureStage(Engine& engine) : core(engine), figures(core, engine) {
        engine.files.mount(figure_content().string());
    }
    Core core;
    Figures figures;
};

}  // namespace kv
