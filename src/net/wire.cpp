/*
 * Runs the network side of a connection as a loop of passes over a peer. Other threads leave
 * packets and wishes under `mutex_`; each pass copies the wishes into `Orders`, sends from
 * `sending_`, gathers bytes in `received_`, and cuts them into packets that go through the link
 * and the policy into `queue`. Peer and policy are called without the lock, so a policy may itself
 * call `send` or other methods that take it. `open` has to succeed before the first `pass`.
 */
#include "net/wire.h"

#include <fmt/format.h>

#include <chrono>
#include <thread>
#include <utility>

#include "engine/base/fill.h"
#include "engine/base/log.h"

namespace kv {
namespace {

constexpr std::size_t LENGTH = 2, MAX_FRAME = 0xFFFF;
constexpr std::int64_t STALL_MS = 2000, DROP_BEHIND_MS = 2000;
constexpr int CONNECTING_PAUSE_MS = 5, FLUSHING_PAUSE_MS = 2;
constexpr int IDLE_PAUSE_MS = 3, BACKGROUND_PAUSE_MS = 20;

}  // namespace

Wire::Wire(Settings settings, std::unique_ptr<Peer> peer, const Clock& clock)
    : settings_(std::move(settings)), peer_(std::move(peer)), clock_(clock) {
    // Left at zero, the first pass would look like the end of a long stall and lift a deadline set
    // before it.
    state_.passed_ms = clock_.ms();
}

void Wire::send(ByteView packet) {
    const std::lock_guard lock(mutex_);
    if (state_.over || stop_) return;
    // The length counts itself: without a link a packet of 10 bytes has the size 12, and the
    // largest that fits has 65,533 bytes. A larger one is dropped and the connection goes on.
    const std::size_t size =
        LENGTH + (link_ ? link_->encrypted_size(packet.size()) : packet.size());
    if (size > MAX_FRAME)
        return log::error("[net] {}: a packet of {} bytes fits no frame", settings_.tag,
                          packet.size());
    const std::size_t start = output_.size();
    output_.resize(start + LENGTH);
    store(&output_[start], static_cast<std::uint16_t>(size));
    // Done under the lock, so that packets are encrypted in the very order in which they enter the
    // stream.
    if (link_)
        link_->encrypt(packet, output_);
    else
        output_.insert(output_.end(), packet.begin(), packet.end());
}

void Wire::set_link(std::unique_ptr<Link> link) {
    const std::lock_guard lock(mutex_);
    link_ = std::move(link);
}

void Wire::expect_reply(int ms) {
    const std::lock_guard lock(mutex_);
    // Zero stands for no deadline.
    if (reply_until_ms_ == 0) reply_until_ms_ = clock_.ms() + ms;
}

void Wire::cancel_reply() {
    const std::lock_guard lock(mutex_);
    reply_until_ms_ = 0;
}

void Wire::set_background(bool on) {
    const std::lock_guard lock(mutex_);
    background_ = on;
}

void Wire::stop(int flush_ms, const EndReason& reason) {
    const std::lock_guard lock(mutex_);
    // A second stop can neither lengthen nor shorten the flush, though it may still give a reason
    // if there was none.
    if (!stop_) flush_ms_ = flush_ms;
    stop_ = true;
    if (state_.reason.empty()) state_.reason = reason;
}

Wire::State Wire::state() const {
    const std::lock_guard lock(mutex_);
    return state_;
}

void Wire::run(const std::string& host) {
    // A pause of 0 is still a value and keeps the loop going; an empty result alone ends it.
    if (open(host))
        while (const auto pause_ms = pass())
            std::this_thread::sleep_for(std::chrono::milliseconds(*pause_ms));
    peer_->close();
    // Marks the connection as over after an orderly stop too; the text is kept just when no
    // earlier reason exists.
    fail("закрыто клиентом");
}

bool Wire::open(const std::string& host) {
    started_ms_ = clock_.ms();
    if (peer_->open(host, settings_.tag)) return true;
    note("connect_to_host: " + peer_->detail().log);
    fail_in_peer({"No se pudo conectar al túnel de Korvane.", "не удалось подключиться"});
    return false;
}

std::optional<int> Wire::pass() {
    const Peer::Status status = peer_->poll();
    const Orders orders = take_orders(status == Peer::Status::connected);
    if (status == Peer::Status::connecting) {
        // A stop while still connecting ends at once, whatever flush time was given, as nothing
        // can be sent yet.
        if (!orders.stop && now_ms_ - started_ms_ <= settings_.connect_timeout_ms)
            return CONNECTING_PAUSE_MS;
        if (!orders.stop)
            note(fmt::format("TCP не подключился за {} мс", settings_.connect_timeout_ms));
        return fail_in_peer({"El túnel de Korvane no respondió a tiempo.", "сервер не отвечает"});
    }
    if (status != Peer::Status::connected) {
        if (!orders.stop) note(fmt::format("разрыв: статус TCP {}", static_cast<int>(status)));
        return fail_in_peer(status == Peer::Status::error ? "ошибка сети"
                                                          : "сервер закрыл соединение");
    }

    // `send` refuses packets after a stop, so an empty `sending_` means that everything has gone.
    if (orders.stop && (sending_.empty() || flushed_ms_ >= orders.flush_ms)) return {};
    const auto taken = peer_->send(ByteView(sending_).subspan(sent_));
    if (!taken) {
        note("отправка: " + peer_->detail().log);
        return fail_in_peer({"No se pudieron enviar datos por el túnel de Korvane.",
                             "не удалось отправить данные"});
    }
    sent_ += *taken;
    if (orders.stop) {
        // Counts the pauses and not the clock: a `flush_ms` of 100 allows 50 more passes, and 0
        // allows none.
        flushed_ms_ += FLUSHING_PAUSE_MS;
        return FLUSHING_PAUSE_MS;
    }

    // May already hold the start of a frame from an earlier pass, so what is new is the
    // difference.
    const std::size_t before = received_.size();
    peer_->receive(received_);
    const std::size_t got = received_.size() - before;
    received_bytes_ += static_cast<std::int64_t>(got);
    if (got > 0 && !cut_frames(orders)) return {};
    // Any bytes prove that the server is alive, even a part of a frame.
    if (got > 0 && orders.reply_until_ms) cancel_reply();
    if (got == 0 && orders.reply_until_ms && now_ms_ > orders.reply_until_ms) {
        note("нет ответа сервера на запрос - канал мёртв");
        return fail("сервер не отвечает");
    }
    if (got > 0 || *taken > 0) return 0;
    return orders.background ? BACKGROUND_PAUSE_MS : IDLE_PAUSE_MS;
}

Wire::Orders Wire::take_orders(bool connected) {
    now_ms_ = clock_.ms();
    const std::lock_guard lock(mutex_);
    // A process that was suspended says nothing about the server.
    if (now_ms_ - std::exchange(state_.passed_ms, now_ms_) > STALL_MS) reply_until_ms_ = 0;
    state_.up |= connected;
    // New output is taken over when the old has gone completely, which keeps the stream in order
    // and lets the peer read `sending_` without the lock.
    if (sent_ == sending_.size()) {
        sending_.clear();
        sent_ = 0;
        if (connected) sending_.swap(output_);
    }
    // The link is used after the lock is released, so replacing it during a pass would leave this
    // pointer dangling.
    return {stop_, background_, flush_ms_, reply_until_ms_, link_.get()};
}

bool Wire::cut_frames(const Orders& orders) {
    std::size_t at = 0;
    // With 9 bytes waiting and a first frame of size 7, a packet of 5 bytes is taken, `at` becomes
    // 7, and the 2 bytes left wait for the rest of their frame.
    while (received_.size() - at >= LENGTH) {
        const std::size_t size = load<std::uint16_t>(&received_[at]);
        // A smaller size would wrap around in `size - LENGTH`, and 0 would never move `at`
        // forward.
        if (size < LENGTH) {
            fail("неверный кадр от сервера");
            return false;
        }
        if (received_.size() - at < size) break;
        if (!take_packet(std::span(received_).subspan(at + LENGTH, size - LENGTH), orders))
            return false;
        at += size;
    }
    // Erased once for all frames, so the remaining bytes move a single time.
    received_.erase(received_.begin(), received_.begin() + static_cast<std::ptrdiff_t>(at));
    return true;
}

bool Wire::take_packet(std::span<std::uint8_t> packet, const Orders& orders) {
    if (orders.link) {
        packet = orders.link->decrypt(packet);
        if (packet.empty()) {
            fail("пакет сервера не прошёл проверку");
            return false;
        }
    }
    ReceivePolicy& policy = *settings_.policy;
    // The filter comes before any dropping, so it also sees packets that are then discarded for
    // being late.
    if (policy.filter(packet, *this)) return true;
    const bool behind = orders.background || queue.age_ms(now_ms_) > DROP_BEHIND_MS;
    if (behind && policy.drop(packet)) {
        ++dropped_late;
        return true;
    }
    if (queue.add(packet, policy.place(packet), now_ms_) <= BACKLOG_LIMIT_MB << 20) return true;

    // Read before the queue is cleared, for the log line below.
    const int packets = queue.backlog().packets;
    queue.clear();
    log::print("[net] {}: накоплено больше {} МБ необработанных пакетов (записей {}) - разрыв",
               settings_.tag, BACKLOG_LIMIT_MB, packets);
    fail({BACKLOG_REASON, BACKLOG_REASON, BACKLOG_LIMIT_MB});
    return false;
}

std::nullopt_t Wire::fail(const EndReason& reason) {
    // The mutex is not recursive: whoever calls this must not hold it.
    const std::lock_guard lock(mutex_);
    if (state_.reason.empty()) state_.reason = reason;
    state_.over = true;
    return std::nullopt;
}

std::nullopt_t Wire::fail_in_peer(const EndReason& reason) {
    // What the peer knows is more exact, so the given reason serves when it has none.
    const EndReason detail = peer_->detail();
    return fail(detail.empty() ? reason : detail);
}

void Wire::note(const std::string& event) const {
    settings_.note(fmt::format("сеть {}: {}, {} мс, получено {} байт", settings_.tag, event,
                               clock_.ms() - started_ms_, received_bytes_));
}

}  // namespace kv
