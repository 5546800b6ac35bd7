#pragma once

#include <functional>
#include <vector>

#include "trade/store_prices.h"

namespace kv {

class Node;

// Shows the player all that his store will sell or buy before it opens. Prices that look like
// mistakes make him wait a little.
struct StoreDraft {
    StoreKind kind{};
    bool all_at_once = false;
    std::int32_t money = 0;  // of the player
    std::vector<StoreLine> lines;
};
void check_store(Node& module, const StoreDraft& store, const SeenPrices& seen,
                 std::function<void()> on_yes);

}  // namespace kv
