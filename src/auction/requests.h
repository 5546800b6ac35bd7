#pragma once

#include <string>

#include "engine/base/node.h"
#include "engine/base/ordered_map.h"

namespace kv {

// What the auction asks of its server, as commands of text.
//
// A question is answered by some lines and an "end" with its name. Questions go out one after the
// other, and again when no end comes. An order is answered by a result; there is one of each name
// at a time.
class AuctionRequests : public Node {
public:
    static constexpr const char* COMMAND = "interface?auc_";  // all begin so

    void send(const std::string& command) const;

    // Takes the place of a question with this name.
    void ask(const std::string& name, std::string command);
    void end(const std::string& name);  // answered
    void drop_questions() { questions_.clear(); }
    void drop(const std::string& name);  // nobody waits for it any more
    bool awaits(const std::string& name) const { return questions_.contains(name); }
    bool awaits(const std::string& name, const std::string& command) const;  // sent like this
    Signal<const std::string&, const std::string&> sent;                     // name and command
    static constexpr const char* NO_ANSWER = "Сервер не ответил - попробуйте ещё раз";
    Signal<const std::string&> gave_up;

    bool order(const std::string& name, const std::string& command);  // false: one is under way
    void settle(const std::string& name);                             // its result has come
    bool is_ordered(const std::string& name) const { return orders_.contains(name); }
    Signal<> orders_changed;

    void update(double dt) override;

private:
    struct Question {
        std::string command;
        std::int64_t sent_ms = 0;  // 0: it waits
        int tries = 0;
    };
    void send_next();

    OrderedMap<std::string, Question> questions_;
    OrderedMap<std::string, Timer> orders_;
    std::int64_t last_sent_ms_ = 0;
};

}  // namespace kv
