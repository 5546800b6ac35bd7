#pragma once

#include <map>
#include <string>
#include <vector>

#include "faces/preparation.h"
#include "figures/figure_files.h"
#include "world/actor.h"

namespace kv {

class Entities;
class World;

// Gets the files of figures off the main thread and dresses whom they belong to: the nearest first,
// and only so many in a frame. Until then nobody is seen there but a name.
class FigureLoader : public Node, public Preparation {
public:
    FigureLoader(World& world, Entities& entities);

    // True: he looks so already. Else he will, unless he is told to look otherwise meanwhile.
    bool dress_player(Actor& actor, const PlayerLook& look, const Ride& mount);
    void dress_npc(Actor& actor, std::int32_t npc_id, std::int32_t rhand, std::int32_t lhand);
    void hold(Actor& actor, bool held);  // he is not to be seen: his files can wait
    void forget(std::int32_t obj) { waits_.erase(obj); }

    // --- for whoever builds figures besides ---

    // Whether everything is there; asks for what is missing.
    bool prepare(const std::vector<std::string>& files);
    // Runs it, unless figures have taken enough time of late. Answers whether it has.
    bool build_in_time(const Task& build);

    // --- progress ---

    // Everybody but the player is gone. Answers how many files were asked for.
    int forget_requests();
    const char* what() const override { return "модели"; }  // untranslated
    int waiting() const override;                           // figures and files
    float progress() const override { return files_.progress(); }
    void set_fast(bool on) override;

    void update(double dt) override;

private:
    struct Wait {
        Ref<Actor> actor;
        std::string key;
        bool held = false;
        PlayerLook look;  // of a player; without a model it is an NPC
        Ride mount;
        std::int32_t npc_id = 0, rhand = 0, lhand = 0;
        std::vector<std::string> files;
    };

    void await(Wait wait);
    bool is_ready(Wait& wait);
    bool has_time() const;
    void build_some();
    std::vector<std::string> files_of(const Wait& wait) const;
    void dress(const Wait& wait);
    std::unique_ptr<Node3D> build_player(const Wait& wait);

    World& world_;
    Entities& entities_;
    Appearance& look_;
    std::map<std::int32_t, Wait> waits_;  // by object
    FigureFiles files_;
    bool due_ = false;  // somebody may be dressed now
    bool fast_ = false;
    std::int64_t spent_us_ = 0;       // on figures, in this frame
    std::int64_t rest_until_us_ = 0;  // after one that took long
};

}  // namespace kv
