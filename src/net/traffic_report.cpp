/*
 * Sums up the game's traffic as text for the device report. TrafficReport gathers handling time by
 * opcode between two calls of take(), which turns it into lines and starts over. EntryReport
 * counts what arrives from start() until the packet with key USER_INFO, so that summary() and
 * quiet_ms() can tell how far an entry got. Both rank their opcodes through highest().
 */
#include "net/traffic_report.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

namespace kv {
namespace {

constexpr int MIN_QUEUE = 50;  // packets; fewer are not worth a line
constexpr int USER_INFO = 0x04;

struct Row {
    std::int64_t rank;
    std::string text;
};

// Equal ranks keep the order they came in: ranks 5, 9, 5 with a top of 2 give the 9 and then the
// first 5.
std::string highest(std::vector<Row> rows, int top) {
    std::ranges::stable_sort(rows, std::greater(), &Row::rank);
    std::string line;
    for (const Row& row : rows) {
        if (top-- <= 0) break;
        line += (line.empty() ? "" : ", ") + row.text;
    }
    return line;
}

}  // namespace

void TrafficReport::handled(std::uint8_t op, std::int64_t us) {
    // The opcode is a single byte, so it cannot run past the 256 entries.
    costs_[op].us += us;
    ++costs_[op].packets;
}

std::vector<std::string> TrafficReport::take(const Wire& wire, std::int64_t now_ms, int top) {
    std::vector<std::string> lines;

    std::vector<Row> handled;
    Cost total;
    for (std::size_t op = 0; op < costs_.size(); ++op) {
        const auto& [us, packets] = costs_[op];
        if (packets == 0) continue;
        handled.push_back({us, fmt::format("0x{:02X} {} мс x{}", op, us / 1000, packets)});
        total.us += us;
        total.packets += packets;
    }
    if (total.packets > 0)
        lines.push_back(fmt::format("пакеты: {} за {} мс; дороже всех: {}", total.packets,
                                    total.us / 1000, highest(std::move(handled), top)));
    costs_ = {};

    // The wire keeps a running total, so the last one seen is subtracted: 15 now after 12 before
    // gives 3.
    const int dropped = wire.dropped_late - std::exchange(dropped_before_, wire.dropped_late);
    const int skipped = std::exchange(skipped_, 0);
    if (skipped > 0 || dropped > 0)
        lines.push_back(fmt::format("события: устарело до разбора {}, не принято в догонке {}",
                                    skipped, dropped));

    std::vector<Row> waiting;
    int count = 0;
    for (const auto& [op, packets] : wire.queue.ops()) {
        waiting.push_back({packets, fmt::format("0x{:02X} x{}", op, packets)});
        count += packets;
    }
    if (count >= MIN_QUEUE)
        lines.push_back(fmt::format("очередь: {} пакетов, {} мс; состав: {}", count,
                                    wire.queue.age_ms(now_ms), highest(std::move(waiting), top)));
    return lines;
}

void EntryReport::start(std::int64_t now_ms) {
    *this = {};
    // The assignment above has cleared the counts of an earlier entry; a start of 0 stands for not
    // started.
    start_ms_ = now_ms;
}

bool EntryReport::received(int key, std::size_t bytes, std::int64_t now_ms) {
    constexpr int SELECT_LOG_PACKETS = 12;
    // Looked up before this packet is counted, so the USER_INFO packet itself is still recorded
    // and later ones are not. A second opcode of 0x04 comes as 0xFE04 and does not end the count.
    const bool has_arrived = counts_.contains(USER_INFO);
    if (start_ms_ == 0 || has_arrived) return false;
    last_ms_ = now_ms;
    last_key_ = key;
    bytes_ += bytes;
    ++counts_[key];
    // The twelfth packet still gives true; the thirteenth gives false but has been counted all the
    // same.
    return ++packets_ <= SELECT_LOG_PACKETS;
}

std::string EntryReport::summary(const PacketQueue& queue, std::int64_t now_ms) const {
    constexpr int TOP = 8;
    if (start_ms_ == 0) return "выбор персонажа не отправлялся";  // untranslated
    std::vector<Row> rows;
    for (const auto& [key, count] : counts_)
        rows.push_back({count, fmt::format("0x{:X} x{}", key, count)});
    const auto backlog = queue.backlog();
    return fmt::format(
        "пакетов {}, байт {} за {:.1f} с; коды: {}; последний 0x{:X} {:.1f} с назад; UserInfo {}; "
        "в очереди {} пакетов, {} байт",
        packets_, bytes_, static_cast<double>(now_ms - start_ms_) / 1000,
        rows.empty() ? "нет" : highest(std::move(rows), TOP), last_key_,
        static_cast<double>(packets_ > 0 ? now_ms - last_ms_ : 0) / 1000,
        counts_.contains(USER_INFO) ? "был" : "не приходил", backlog.packets, backlog.bytes);
}

std::int64_t EntryReport::quiet_ms(std::int64_t now_ms) const {
    // The -1 keeps "nothing yet" apart from 0, a packet in this very millisecond.
    return packets_ > 0 ? now_ms - last_ms_ : -1;
}

}  // namespace kv
