#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "net/packet.h"

namespace kv {

struct CharacterSummary;

// The way of one character into the world. It watches whether the server answers, tries again once
// where that may help, and tells the player when it has failed. Who has arrived is told by `Net`.
class WorldEntry : public Node {
public:
    void begin(int slot, const std::string& name);
    void stop();

    bool under_way() const { return state_ != State::idle; }
    bool reconnecting() const { return state_ == State::reconnecting; }

    Signal<const std::string&> status;  // both in the player's language
    Signal<const std::string&> failed;

    // While it is under way, of each packet. True when nobody else is to see it.
    bool inspect(ByteView packet);
    // With the first list after the reconnection. Answers the character's place in it, who goes on;
    // none when he has vanished.
    std::optional<int> resume(const std::vector<CharacterSummary>& list);
    void connection_failed(const std::string& text);

    void ready() override { set_updating(true); }
    void update(double dt) override;

private:
    enum class State { idle, entering, reconnecting };

    void select();
    void refused();
    void reconnect(const std::string& reason);
    void reconnect_after(int seconds);
    void fail(const std::string& shown, const std::string& reason);
    void note(const std::string& text);

    State state_ = State::idle;
    int slot_ = 0;
    std::string name_;
    double elapsed_ = 0;  // seconds since the server was asked last
    Timer next_step_;
    bool retried_ = false;      // after a refusal without a word; once for each connection
    bool reconnected_ = false;  // once for each press of the player
    bool inspecting_ = false;   // the server may still explain a refusal

    // What the server has said last.
    struct Explanation {
        std::string text, reason;  // the player's and the log's
        Bytes packet;
    };
    std::optional<Explanation> explanation_;
};

}  // namespace kv
