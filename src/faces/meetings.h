#pragma once

#include <cstdint>
#include <string>

#include "engine/base/signal.h"

namespace kv {

// What the player can ask of another one.
struct TradeFace {
    static constexpr std::string_view MODULE = "61_trade";

    virtual void request_trade(std::int32_t obj) = 0;

protected:
    ~TradeFace() = default;
};

struct DuelFace {
    static constexpr std::string_view MODULE = "83_duel";

    virtual void request_duel(const std::string& name, bool whole_party) = 0;

protected:
    ~DuelFace() = default;
};

struct StoresFace {
    static constexpr std::string_view MODULE = "62_private_store";

    virtual bool has_store(std::int32_t obj) const = 0;
    virtual std::string store_text(std::int32_t obj) const = 0;  // what the owner says of it
    Signal<std::int32_t> store_closed;                           // whose

protected:
    ~StoresFace() = default;
};

}  // namespace kv
