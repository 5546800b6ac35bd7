#pragma once

#include <string>
#include <utility>

#include "engine/base/fill.h"
#include "engine/ui/phrase.h"

namespace kv {

// Why a connection is over: in words that support can search the log for, and in those of the
// player.
struct EndReason {
    EndReason() = default;
    EndReason(const char* text) : log(text), player(text) {}
    EndReason(const std::string& text) : log(text), player(text) {}
    template <class... A>
    EndReason(const char* log_pattern, const char* player_pattern, const A&... values)
        : log(fill(log_pattern, values...)), player(player_pattern, values...) {}

    bool empty() const { return log.empty(); }

    std::string log;
    Phrase player;
};

}  // namespace kv
