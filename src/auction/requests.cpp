/*
 * Queues questions to the server, spaces and repeats them, and keeps track of the orders under
 * way. ask() queues a question, send_next() sends one at a time, and update() watches for silence
 * until none is left. Orders go out at once and hold their name until settle().
 */
#include "auction/requests.h"

#include <vector>

#include "engine/base/tree.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {

void AuctionRequests::send(const std::string& command) const {
    service<Net>().send(BypassRequest{command});
}

// --- questions ---

void AuctionRequests::ask(const std::string& name, std::string command) {
    questions_[name] = {std::move(command)};
    send_next();
    set_updating(true);
}

// A question that still waits to go out stays: an end that comes now was not caused by this
// sending.
void AuctionRequests::end(const std::string& name) {
    const Question* question = questions_.find(name);
    if (question && question->sent_ms > 0) questions_.erase(name);
}

void AuctionRequests::drop(const std::string& name) { questions_.erase(name); }

bool AuctionRequests::awaits(const std::string& name, const std::string& command) const {
    const Question* question = questions_.find(name);
    return question && question->sent_ms > 0 && question->command == command;
}

void AuctionRequests::send_next() {
    constexpr std::int64_t GAP_MS = 300;
    const std::int64_t now = tree().clock().awake_ms();
    if (now - last_sent_ms_ < GAP_MS) return;
    for (auto&& [name, question] : questions_) {
        if (question.sent_ms > 0) continue;
        question.sent_ms = last_sent_ms_ = now;
        ++question.tries;
        send(question.command);
        // Leaves the loop with the signal, since a listener may ask or drop and so change the map.
        return sent.emit(name, question.command);
    }
}

void AuctionRequests::update(double) {
    constexpr std::int64_t PATIENCE_MS = 3000;
    constexpr int MOST_TRIES = 3;
    const std::int64_t now = tree().clock().awake_ms();
    std::vector<std::string> lost;
    for (auto&& [name, question] : questions_)
        if (question.sent_ms > 0 && now - question.sent_ms > PATIENCE_MS) {
            // After three sendings of 3 seconds each the question is lost; before that, 0 puts it
            // back among the waiting ones.
            if (question.tries >= MOST_TRIES) lost.push_back(name);
            question.sent_ms = 0;
        }
    // Erasing inside the loop above would disturb it. All names go before the first signal, so a
    // listener can ask again under the same name and that question stays.
    for (const std::string& name : lost) questions_.erase(name);
    for (const std::string& name : lost) gave_up.emit(name);
    send_next();
    if (questions_.empty()) set_updating(false);
}

// --- orders ---

bool AuctionRequests::order(const std::string& name, const std::string& command) {
    if (is_ordered(name) || command.empty()) return false;
    constexpr double PATIENCE = 12;  // seconds
    // Without a result the name is free again after 12 seconds; the order is not repeated.
    orders_[name] = after_real(PATIENCE, [this, name] { settle(name); });
    send(command);
    orders_changed.emit();
    return true;
}

// Serves both the result and the timer; a call for a name already settled does nothing and emits
// nothing.
void AuctionRequests::settle(const std::string& name) {
    if (Timer* timer = orders_.find(name)) {
        timer->stop();
        orders_.erase(name);
        orders_changed.emit();
    }
}

}  // namespace kv
