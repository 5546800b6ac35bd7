/*
 * Hands packets from the wire's queue to the main thread's listeners under a time budget, and runs
 * wires on threads of their own. poll() announces the connection once, delivers what waits, and
 * reports the wire's end when the queue is empty; close() cuts this short.
 */
#include "net/server_connection.h"

#include <algorithm>
#include <system_error>

#include "engine/base/tree.h"
#include "net/lag.h"

namespace kv {
namespace {

constexpr int FLUSH_MS = 1000;

}  // namespace

ServerConnection::~ServerConnection() { wire_->stop(FLUSH_MS); }

void ServerConnection::close(const EndReason& reason) {
    if (finished_) return;
    wire_->stop(FLUSH_MS);
    finish(reason);
}

void ServerConnection::finish(const EndReason& reason) {
    finished_ = true;
    disconnected.emit(reason);
}

void ServerConnection::poll() {
    if (finished_) return;
    // Taken before the queue is drained: if the wire ends during the loop, the next poll sees it,
    // and packets queued just before the end still go out first.
    const Wire::State state = wire_->state();
    if (state.up && !announced_) {
        announced_ = true;
        connected.emit();
    }

    Clock& clock = tree().clock();
    Lag& lag = service<Lag>();
    const auto frame_us = static_cast<std::int64_t>(std::clamp(clock.real_dt(), 0.0, 1.0) * 1e6);
    const std::int64_t start_us = clock.us();
    const PacketQueue::Entry* entry = nullptr;
    while (!finished_ && (entry = wire_->queue.next())) {
        const std::int64_t age_ms = clock.ms() - entry->arrived_ms;
        if (!entry->fast) lag.queue_delay_ms = age_ms;
        lag.packet_age_ms = clock.ms() - entry->updated_ms;
        body_received.emit(entry->body);
        // Checked after the delivery, so a waiting packet gets through however small the budget.
        // Fast packets never end the loop.
        if (!entry->fast && clock.us() - start_us > delivery_budget_us(age_ms, frame_us)) break;
    }
    // Null means the queue ran dry; after a break or a close() entry still points to the last
    // packet.
    if (!entry) lag.queue_delay_ms = 0;
    lag.packet_age_ms = 0;
    if (state.over && !finished_ && !entry) finish(state.reason);
}

// The older the packet, the larger the share of the frame. With a frame of 100000 us, an age of
// 500 ms gives 50000 and 1500 ms gives 75000.
std::int64_t delivery_budget_us(std::int64_t age_ms, std::int64_t frame_us) {
    constexpr std::int64_t MOST = 150000;
    if (age_ms <= 100) return 8000;
    if (age_ms > 1000) return std::clamp<std::int64_t>(frame_us * 3 / 4, 60000, MOST);
    return std::clamp<std::int64_t>(frame_us / 2, 30000, MOST);
}

NetworkThreads::~NetworkThreads() {
    for (const Running& running : running_)
        if (const auto wire = running.wire.lock()) wire->stop(FLUSH_MS);
}

void NetworkThreads::run(const std::shared_ptr<Wire>& wire, const std::string& host) {
    running_.remove_if([](const Running& running) { return running.wire.expired(); });
    auto thread = Thread::start("net " + wire->tag(), [wire, host] { wire->run(host); });
    if (thread)
        running_.push_back({std::move(*thread), wire});
    else
        wire->fail({"No se pudo iniciar el transporte KV: %s", "не удалось начать соединение (%s)",
                    std::make_error_code(std::errc::resource_unavailable_try_again).message()});
}

}  // namespace kv
