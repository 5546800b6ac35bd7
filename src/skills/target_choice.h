#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "engine/base/node.h"
#include "engine/base/space.h"
#include "engine/ui/phrase.h"

namespace kv {

struct ActorTargetSelected;
struct DeleteObject;
struct TargetCleared;
struct TargetSelected;
struct TeleportNotice;

// Finds the player another target.
class TargetChoice : public Node {
public:
    // Somebody else nearby. Who asks again and again meets them all, the nearest first.
    void next(std::int32_t target);
    void assist(std::int32_t target);  // against the target's own one
    void assist_party(std::int32_t target);
    // The nearest whose name begins so, but rather the one whose whole name it is.
    void choose(const std::string& name);

    Signal<const Phrase&> told;  // to the player

    void ready() override;

private:
    void take_target(const TargetSelected& target);
    void take_selected(const ActorTargetSelected& selected);
    void take_cleared(const TargetCleared& cleared);
    void take_deleted(const DeleteObject& gone);
    void take_teleport(const TeleportNotice& notice);
    std::int32_t target_of(std::int32_t obj) const;  // 0: none but perhaps the player
    void select(std::int32_t obj);

    std::map<std::int32_t, std::int32_t> targets_;  // of others

    // One walk through those nearby.
    struct Round {
        std::set<std::int32_t> met;
        std::int32_t last = 0;
        bool answered = false;       // `last` has been the target since
        std::int64_t last_ms = 0;    // somebody was asked for
        std::int64_t chosen_ms = 0;  // `last` was
        Vec3 from{0};
    } round_;
};

}  // namespace kv
