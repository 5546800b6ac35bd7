#pragma once

#include <cstdint>
#include <string>

namespace kv {

// What the player can ask of another one. Modules "61_trade", "83_duel" and "62_private_store".
struct TradeFace {
    virtual void request_trade(std::int32_t obj) = 0;

protected:
    ~TradeFace() = default;
};

struct DuelFace {
    virtual void request_duel(const std::string& name, bool whole_party) = 0;

protected:
    ~DuelFace() = default;
};

struct StoresFace {
    virtual bool has_store(std::int32_t obj) const = 0;

protected:
    ~StoresFace() = default;
};

}  // namespace kv
