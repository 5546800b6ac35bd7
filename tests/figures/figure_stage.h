#pragma once

#include <filesystem>
#include <map>

#include "core/core.h"
#include "engine/engine.h"
#include "faces/actor.h"
#include "figures/figures.h"
#include "support/test_client.h"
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

// The same in a test that needs no pictures.
struct FigureClient : TestClient {
    FigureClient() { files.mount(figure_content().string()); }
    ~FigureClient() { leave(); }

    Figures figures{core, *this};
    Appearance& look = figures.look;
};

// The registry of the world, as far as figures need it.
struct Crowd final : Actors {
    std::map<std::int32_t, ActorRecord> all;
    std::int32_t own = 0;
    std::int32_t karma = 0, pvp_flag = 0;

    ActorRecord* actor(std::int32_t obj) override {
        const auto found = all.find(obj);
        return found == all.end() ? nullptr : &found->second;
    }
    std::int32_t my_obj_id() const override { return own; }
    void set_own_repute(std::int32_t k, std::int32_t p) override {
        karma = k;
        pvp_flag = p;
    }
};

}  // namespace kv
