/*
 * Splits round trips into time on the network and time the client added. The order is sent(),
 * answered(), then take() with the whole time measured. The probe under way and both windows of
 * samples are shared between threads under one mutex.
 */
#include "net/ping_meter.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

namespace kv {
namespace {

constexpr std::size_t PING_WINDOW = 24;

void add(std::deque<int>& samples, int ms) {
    samples.push_back(ms);
    if (samples.size() > PING_WINDOW) samples.pop_front();
}

// The samples must not be empty, or this divides by zero; stats() checks both windows first.
int average(const std::deque<int>& samples) {
    return std::accumulate(samples.begin(), samples.end(), 0) / static_cast<int>(samples.size());
}

}  // namespace

void PingMeter::sent(std::int64_t now_ms) {
    const std::lock_guard lock(mutex_);
    sent_ms_ = now_ms;
    // A result not taken by now is given up, or take() could set it against the wrong probe.
    net_ms_ = -1;
}

void PingMeter::answered(std::int64_t now_ms) {
    const std::lock_guard lock(mutex_);
    if (sent_ms_ == 0) return;
    // Setting sent_ms_ to 0 makes a second answer to the same probe do nothing.
    net_ms_ = static_cast<int>(now_ms - std::exchange(sent_ms_, 0));
    add(net_, net_ms_);
}

int PingMeter::waiting() const {
    const std::lock_guard lock(mutex_);
    return net_ms_;
}

int PingMeter::take(int client_ms) {
    const std::lock_guard lock(mutex_);
    // A whole time of 80 with 50 on the network adds 30; a negative difference counts as 0.
    if (net_ms_ >= 0) add(client_, std::max(0, client_ms - net_ms_));
    return std::exchange(net_ms_, -1);
}

std::optional<PingStats> PingMeter::stats() const {
    const std::lock_guard lock(mutex_);
    if (net_.empty()) return {};
    std::vector<int> sorted(net_.begin(), net_.end());
    std::ranges::sort(sorted);
    // With 24 samples the index is 24 * 95 / 100 = 22, the second largest.
    const std::size_t p95 = std::min(sorted.size() - 1, sorted.size() * 95 / 100);
    PingStats stats{.samples = static_cast<int>(sorted.size()),
                    .net_min = sorted.front(),
                    .net_avg = average(net_),
                    .net_p95 = sorted[p95],
                    .net_max = sorted.back()};
    if (!client_.empty()) {
        stats.client_avg = average(client_);
        stats.client_max = *std::ranges::max_element(client_);
    }
    return stats;
}

}  // namespace kv
