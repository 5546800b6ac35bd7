#pragma once

#include "net/wire.h"

namespace kv {

// Tells the server how well the game keeps up, when the server asks for it, so that it can send
// less. Main thread.
class BudgetReport {
public:
    explicit BudgetReport(const Clock& clock) : clock_(clock) {}

    bool take(ByteView packet);  // whether it was the server's wish
    void stop() { period_ms_ = 0; }

    void poll(Wire& wire);  // every frame in the world
    void paused(Wire& wire);
    void resumed() { due_ms_ = 0; }

private:
    const Clock& clock_;
    std::int64_t period_ms_ = 0;  // 0: nobody asks
    std::int64_t due_ms_ = 0;
    std::int64_t highest_age_ms_ = 0;  // of the queue, since the last report
};

}  // namespace kv
