#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "engine/base/ordered_map.h"
#include "figures/enchanted_cloaks.h"
#include "figures/state_signs.h"
#include "figures/visual_state.h"
#include "figures/weapon_glow.h"

namespace kv {

struct ActorRecord;
struct Actors;
class Node3D;
struct StatusUpdate;

// Shows what has hold of everybody in sight: lights on weapons, signs over heads, rings of teams,
// colours of names. The registry of the world makes it.
class VisualStates : public Node {
public:
    explicit VisualStates(Actors& actors) : actors_(actors) {}

    // Before the actor is there, too.
    void set_state(std::int32_t obj, VisualState state);
    // By id; an entry goes with its actor. May be changed from outside.
    OrderedMap<std::int32_t, VisualState> states;

    // The player's team while there are opponents in sight, else 0.
    int event_team() const;
    enum class Side { none, friendly, enemy };
    Side event_side_of(std::int32_t obj) const;

    // Enchanted cloaks by who wears them.
    std::map<std::int32_t, EnchantedCloak> cloak_by_obj;
    const Value& cloak_visual(const EnchantedCloak& cloak) const;  // "note" describes it
    // On any figure, in sight or not. Answers what was added.
    std::vector<Node3D*> apply_cloak(std::int32_t obj, Node3D& figure) const;

    // What is shown on somebody now; null when there is nothing.
    struct Shown {
        std::string key;
        Ref<Node3D> node;
    };
    const std::vector<Shown>* shown(std::int32_t obj) const;

    void ready() override;

private:
    struct Applied {
        Ref<Node3D> figure;
        VisualState state;
        bool signs = true;  // the player wants to see them
        bool frozen = false;
        std::vector<Shown> things;
    };

    void take_own(const UserInfo& info);
    void take_relation(const RelationChanged& relation);
    void take_status(const StatusUpdate& status);
    void judge(std::int32_t obj, std::int32_t karma, std::int32_t pvp_flag);

    const Value& cloak_table() const;
    void refresh();
    void apply(std::int32_t obj, ActorRecord& actor);
    void undo(std::int32_t obj, Applied& applied);
    const MaterialPtr& light_of(const WeaponGlow& glow);

    Actors& actors_;
    std::map<std::int32_t, Applied> applied_;
    std::map<const SignKind*, SignLook> looks_;
    std::vector<std::pair<WeaponGlow, MaterialPtr>> glows_;
};

}  // namespace kv
