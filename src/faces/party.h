#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/geometry.h"

namespace kv {

struct PartyMember {
    std::int32_t obj{};
    std::string name;
    std::optional<Vec3i> pos;  // where the server has seen him last, if it has told
};

struct PartyFace {
    static constexpr std::string_view MODULE = "60_party";

    virtual bool in_party() const = 0;
    virtual std::vector<PartyMember> members() const = 0;  // without the player
    virtual std::int32_t leader() const = 0;               // 0: there is no party
    virtual void invite(const std::string& name) = 0;
    virtual void leave() = 0;

    // How what is found is shared out: one of a few ways, by its number.
    virtual int loot() const = 0;               // in the present party
    virtual int invite_loot() const = 0;        // in those that the player founds
    virtual void set_invite_loot(int way) = 0;  // beyond the last follows the first; for good
    virtual std::string loot_name(int way) const = 0;

protected:
    ~PartyFace() = default;
};

struct PartyMatchFace {
    static constexpr std::string_view MODULE = "81_party_match";

    virtual void invite_to_channel() = 0;  // the player whom this one has chosen, with his party

protected:
    ~PartyMatchFace() = default;
};

}  // namespace kv
