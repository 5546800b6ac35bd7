/*
 * Reports to the server how well the client keeps up with incoming packets. Nothing is sent until
 * the server's wish has set a period; after that, regular polling sends the queue's highest age,
 * its length and the frame rate once per period.
 */
#include "net/budget_report.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "net/fields.h"

namespace kv {
namespace {

struct BudgetWish {
    static constexpr Op op{0xFE, 0x7F01};
    std::uint16_t period_ms{};
    void fields(auto& io) { io.skip(2)(period_ms); }
};

struct BudgetMessage {
    static constexpr Op op{0xD0, 0x6F};
    std::uint16_t queue_age_ms{};  // 65535: in the background
    std::uint8_t frames{};         // in the last second
    std::uint16_t packets{};       // in the queue
    void fields(auto& io) { io(queue_age_ms, frames, packets); }
};

void send(Wire& wire, std::int64_t age_ms, int frames) {
    wire.send(write(BudgetMessage{
                        static_cast<std::uint16_t>(age_ms),
                        static_cast<std::uint8_t>(std::min(frames, 255)),
                        static_cast<std::uint16_t>(std::min(wire.queue.backlog().packets, 65535))})
                  .data);
}

}  // namespace

bool BudgetReport::take(ByteView packet) {
    // Seven bytes are the opcode's 1 and 2, the 2 skipped and the 2 of the period.
    if (!is<BudgetWish>(packet) || packet.size() < 7) return false;
    // A wish for 0 becomes 250, so 0 keeps meaning that no wish has come.
    period_ms_ = std::clamp<int>(read<BudgetWish>(packet).period_ms, 250, 10000);
    due_ms_ = clock_.ms() + period_ms_;
    log::print("[net] сервер ведёт поток с бюджетом, отчёт раз в {:.1f} с", period_ms_ / 1000.0);
    return true;
}

void BudgetReport::poll(Wire& wire) {
    if (period_ms_ == 0) return;
    const std::int64_t now = clock_.ms();
    // Measured on every poll, even when no report is due, so a short peak between two reports is
    // still told.
    highest_age_ms_ = std::max(highest_age_ms_, wire.queue.age_ms(now));
    if (now < due_ms_) return;
    due_ms_ = now + period_ms_;
    // The peak starts again from 0 for the next period. An age of 70000 is sent as 65534, because
    // 65535 is kept for the background.
    send(wire, std::min<std::int64_t>(std::exchange(highest_age_ms_, 0), 65534),
         clock_.frames_last_second());
}

void BudgetReport::paused(Wire& wire) {
    if (period_ms_ > 0) send(wire, 65535, 0);
}

}  // namespace kv
