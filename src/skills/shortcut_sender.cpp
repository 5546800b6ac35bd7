/*
 * Queues packets about shortcuts and lets them go in order, within a limit for each opcode.
 */
#include "skills/shortcut_sender.h"

#include <algorithm>

#include "engine/base/clock.h"
#include "net/net.h"
#include "skills/shortcut_messages.h"

namespace kv {
namespace {

struct Limit {
    std::uint8_t op;
    std::size_t most;
    std::int64_t within_ms;
};
constexpr Limit LIMITS[]{{ShortcutRegister::op.code, 2, 360}, {ShortcutDelete::op.code, 1, 650}};

}  // namespace

void ShortcutSender::send(Packet packet) {
    waiting_.push_back(std::move(packet));
    go_on();
}

bool ShortcutSender::has_yet_to(const Packet& packet) const {
    return std::ranges::find(waiting_, packet.data, &Packet::data) != waiting_.end();
}

void ShortcutSender::go_on() {
    const std::int64_t now = clock_.ms();
    for (; !waiting_.empty(); waiting_.pop_front()) {
        const Packet& next = waiting_.front();
        // The result is used unchecked, so every opcode handed to `send` needs its entry in
        // `LIMITS`.
        const Limit& limit = *std::ranges::find(LIMITS, next.data[0], &Limit::op);
        auto& sent = sent_ms_[limit.op];
        while (!sent.empty() && now - sent.front() >= limit.within_ms) sent.pop_front();
        // Stops instead of skipping ahead, which keeps the order: of three registrations at 0 ms,
        // the third leaves at 360, and a deletion behind it waits too.
        if (sent.size() == limit.most) return;
        sent.push_back(now);
        net_.send(next);
    }
}

}  // namespace kv
