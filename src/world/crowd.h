#pragma once

#include <map>

#include "world/actor.h"
#include "world/crowd_rules.h"

namespace kv {

class BatchNode;
class Entities;
class LiteFigures;
class MeshNode;
class World;

// Keeps the game fluent where many players meet: shows the nearest, and less of the others. The
// target, the party, attackers and own servants are never reduced.
class Crowd : public Node {
public:
    Crowd(World& world, Entities& entities);

    bool on() const;                                  // phones always shed effects and far players
    float fx_radius() const;                          // of ordinary actors' effects; 0: no limit
    int live_limit() const { return limits().live; }  // of figures that move; 0: none
    float chest_top() const { return chest_top_; }    // above a seller's feet
    void look_soon(double seconds = 0);               // earlier than its half second
    void set_loading(bool on) { loading_ = on; }      // behind the loading screen
    void reset();                                     // after a teleport
    bool short_far_names;  // on trial: what far names cost can be told apart with it

    void ready() override;
    void update(double dt) override;

private:
    void greet(Actor& actor);
    void note_attacker(std::int32_t source, std::int32_t target);
    bool matters(const Actor& actor) const;
    void pass();
    CrowdRules::Limits limits() const;
    float view_radius() const;
    std::vector<CrowdRules::Member> members() const;
    void apply(Actor& actor, CrowdLevel level);
    bool is_dear(const Actor& actor);
    void undress(Actor& actor);
    void show_plain(Actor& actor, CrowdLevel level);
    void forget_plain(std::int32_t obj);
    void place_chests();
    void assign_shadows();
    void shorten_far_names();
    void tell_changes();

    World& world_;
    Entities& entities_;
    LiteFigures& figures_;
    CrowdRules rules_;
    std::map<std::int32_t, CrowdLevel> levels_;
    std::map<std::int32_t, std::int64_t> attackers_;  // until when, ms
    std::map<std::int32_t, Ref<MeshNode>> plain_;     // those who stand still
    Ref<BatchNode> chests_;
    float chest_top_ = 0.6f;
    struct Told {
        float radius = 0;
        int live = 0;
    } told_;                               // in the player's report
    double next_ = 0;                      // seconds
    std::int64_t revealed_ms_ = -100'000;  // when newcomers last appeared
    int undressings_left_ = 0;             // in this pass
    bool loading_ = false;
    const std::string fixed_, detail_, auto_view_, soft_;  // test hooks
};

}  // namespace kv
