#pragma once

#include <map>
#include <set>
#include <vector>

#include "effects/effects.h"

namespace kv {

struct AttackHits;
struct SocialAction;
struct VisualState;

// What players have around them: cubics that circle above their heads and cast by themselves, and
// the light of a cursed weapon.
class ActorFx : public Node {
public:
    explicit ActorFx(Effects& effects);

    static bool is_cubic_skill(std::int32_t skill);
    void play_cubic_skill(Actor& caster, Actor* target, std::int32_t skill, int hit_ms);

    void ready() override;
    void update(double dt) override;

private:
    struct Bearer {
        float distance;  // from the camera
        Actor* actor;
        const VisualState* state;
        bool near = false;
    };
    struct Orbit {
        Ref<Actor> actor;
        std::vector<int> ids;  // of the cubics
        std::vector<HeldFx> orbs;
        float phase = 0;
    };
    struct Glow {
        int stage = 0;
        Ref<Node3D> weapon;
        std::vector<HeldFx> lights;
    };

    void pass();
    std::vector<Bearer> bearers() const;
    int sync_cubics(const Bearer& bearer, int budget);  // answers what is left for others
    void sync_cursed_weapon(const Bearer& bearer);
    void orbit_cubics();
    std::vector<std::string> prefetch_names() const;

    void take_social(const SocialAction& social);
    void take_attack(const AttackHits& attack);

    Effects& effects_;
    std::map<std::int32_t, Orbit> orbits_;  // by object
    std::map<std::int32_t, Glow> glows_;
};

}  // namespace kv
