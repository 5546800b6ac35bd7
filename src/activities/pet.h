#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "activities/pet_messages.h"
#include "engine/base/node.h"
#include "faces/pet.h"
#include "kit/lasting_effect.h"

namespace kv {

struct PartySpelled;
struct StatusUpdate;
struct SummonRemoved;

// The player's creature as the server describes it, and what he has it do. He has one at most.
class Pet : public Node {
public:
    const PetInfo* info() const { return info_ ? &*info_ : nullptr; }     // null: he has none
    bool is_pet() const { return info_ && info_->type == PetInfo::PET; }  // else a servitor
    bool is_dead() const { return info_ && info_->dead; }
    bool is_target() const;
    std::string name() const;  // as players read it
    const Items& items() const { return items_; }
    const std::vector<LastingEffect>& effects() const { return effects_; }

    Signal<> changed;
    Signal<> items_changed;
    Signal<> effects_changed;
    Signal<> opened;  // by the server

    std::vector<PetAction> commands() const;
    std::vector<PetAction> skills() const;  // that its level allows
    void order(std::int32_t action);
    void pick_up();
    void select();

    void ready() override;

private:
    void take_info(const PetInfo& info);
    void take_status(const PetStatus& status);
    void take_fed(const PetFed& fed);
    void take_gauges(const StatusUpdate& news);
    void take_items(const PetItems& all);
    void take_item_update(const PetItemUpdate& news);
    void take_effects(const PartySpelled& news);
    void take_removal(const SummonRemoved& gone);
    void take_opening(const PetWindowOpen&);
    void show_effects(std::int32_t owner, std::vector<LastingEffect> effects);

    std::optional<PetInfo> info_;
    Items items_;
    std::vector<LastingEffect> effects_;
    std::int32_t effects_owner_ = 0;
    std::map<std::int32_t, std::int64_t> removed_ms_;  // by object
};

}  // namespace kv
