#pragma once

#include "kit/awaited.h"
#include "kit/game_window.h"
#include "social/match_messages.h"

namespace kv {

class List;

// The parties that fight side by side, and who belongs to each.
class ChannelWindow : public GameWindow {
public:
    ChannelWindow();
    void ready() override;
    void toggle();

private:
    void take_info(const ChannelInfo& info);
    void take_members(const ChannelMembers& members);
    void enter_channel(const ChannelEntered&);
    void leave_channel(const ChannelLeft&);

    void fill();
    void show_members();
    void ask_members(std::int32_t leader);
    void command(std::int32_t command);

    ChannelInfo info_;
    std::vector<ChannelMembers::Member> members_;  // of the party asked for last
    std::int32_t asked_ = 0;                       // its leader
    bool in_channel_ = false;
    Awaited awaited_{*this};  // news of it
    Ref<Node> question_;      // whether to leave it
    Label* about_;
    Button *leave_, *dissolve_;
    List* list_;
};

}  // namespace kv
