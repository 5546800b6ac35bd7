#pragma once

#include <cstdint>
#include <string>

#include "engine/base/signal.h"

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
    virtual std::string store_text(std::int32_t obj) const = 0;  // what the owner says of it
    Signal<std::int32_t> store_closed;                           // whose

protected:
    ~StoresFace() = default;
};

}  // namespace kv
