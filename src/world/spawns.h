#pragma once

#include <map>

#include "engine/base/node.h"

namespace kv {

class Entities;
struct Actor;
struct MountChange;
struct NpcInfo;
struct PlayerInfo;
struct SummonInfo;
struct SummonRemoved;

// Takes what the server tells of players, NPCs and the player's servants, and has them appear.
class Spawns : public Node {
public:
    explicit Spawns(Entities& entities) : entities_(entities) {}
    void ready() override;

private:
    void take_npc(const NpcInfo& npc);
    void take_player(const PlayerInfo& player);
    void take_summon(const SummonInfo& summon);
    void take_summon_removed(const SummonRemoved& gone);
    void take_mount(const MountChange& mount);
    void name_anew();  // in another language
    void wear_badge(Actor& actor);
    void set_state(Actor& actor, bool combat, bool dead, bool sitting);

    Entities& entities_;
    std::map<std::int32_t, std::int64_t> gone_ms_;  // summons that have left; late words follow
};

}  // namespace kv
