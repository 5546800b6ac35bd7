#pragma once

#include <map>

#include "engine/scene/camera.h"
#include "faces/actor.h"
#include "figures/figures.h"
#include "sampleworld/creatures.h"
#include "sampleworld/players.h"
#include "sampleworld/wardrobe.h"
#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {

// Of the sample world.
constexpr std::int32_t SWORD = 2, PAIR = 6580, COAT = 2381, HELMET = 7836, CLOAK = 621;
constexpr std::int32_t TROLL = 20005, STEED = 20600;

// The figures of the sample world, written once.
inline std::string figure_content() {
    static const TestFolder folder;
    [[maybe_unused]] static const bool written = [] {
        const auto characters = folder.path / "characters";
        sample::write_players(characters);
        sample::write_wardrobe(characters);
        sample::write_creatures(characters);
        return true;
    }();
    return folder.path.string();
}

struct FigureClient : TestClient {
    FigureClient() { files.mount(figure_content()); }
    ~FigureClient() { leave(); }

    WorldFiles own{files};  // in place of the sample world's
    Figures figures{core, *this};
    Appearance& look = figures.look;
};

// The registry of the world, as far as figures need it.
struct StandIns final : Actors {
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
