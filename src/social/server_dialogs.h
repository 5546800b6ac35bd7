/*
 * Declares the module that queues questions with a yes or no answer for the player and holds the
 * panel shown at his death. Other code reaches it through QuestionsFace, and the server's messages
 * come in by the take_ methods.
 */
#pragma once

#include <cstdint>
#include <deque>
#include <optional>

#include "faces/go_back.h"
#include "faces/questions.h"
#include "kit/module.h"

namespace kv {

class DeathPanel;
class Label;
class ModalFrame;
struct AllianceInvitation;
struct ChannelInvitation;
struct ClanInvitation;
struct ConfirmRequest;
struct DuelInvitation;
struct FriendInvitation;
struct OwnDeath;
struct Revived;

class ServerDialogs : public Module, public QuestionsFace, public GoBack {
public:
    ServerDialogs();
    void ready() override;

    // Calls on_answer once the player chooses or the time is up, which counts as no. With 0
    // seconds there is no limit.
    void ask(Phrase text, int seconds, std::function<void(bool)> on_answer,
             Phrase title = {}) override;
    void answer_question(bool yes);
    bool on_go_back() override;  // says no

private:
    void take_clan(const ClanInvitation& invitation);
    void take_alliance(const AllianceInvitation& invitation);
    void take_friend(const FriendInvitation& invitation);
    void take_channel(const ChannelInvitation& invitation);
    void take_duel(const DuelInvitation& invitation);
    void take_request(const ConfirmRequest& request);
    void take_death(const OwnDeath& death);
    void take_revival(const Revived& revived);
    bool is_me(std::int32_t obj) const;

    struct Waiting {
        Phrase text, title;
        std::function<void(bool)> on_answer;
        std::optional<std::int64_t> left_ms;  // none: there is time
    };
    void show_next();
    void show_time();
    void count_down();

    std::deque<Waiting> questions_;  // the first one is shown
    // One mark for the whole queue: count_down() takes the time since then from each question that
    // has a limit.
    std::int64_t counted_ms_ = 0;    // when their time was last looked at
    Ref<Control> panel_;
    // Valid only while panel_ is set; show_next() replaces it with each new panel.
    Label* status_ = nullptr;  // in it
    DeathPanel& death_;
    std::vector<Ref<ModalFrame>> asked_while_dead_;
};

}  // namespace kv
