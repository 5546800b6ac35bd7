/*
 * Declares the friends window, which holds local copies of both lists, gives other code read
 * access to them and takes block requests through FriendsFace. Each tab has its own Page of
 * widgets and its own selection, both going by tab_.
 */
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "faces/friends.h"
#include "kit/window_module.h"
#include "net/friend_messages.h"

namespace kv {

class List;
class ListRow;
struct ServerMessage;

// The player's friends, and those whom he does not want to hear. The server
// keeps both lists.
class FriendsWindow : public WindowModule, public FriendsFace {
public:
    FriendsWindow();
    void ready() override;
    void open() override;

    void block(const std::string& name) override;

    using Friend = FriendList::Friend;
    const std::vector<Friend>& friends() const { return friends_; }
    const std::vector<std::string>& blocked() const { return blocked_; }

private:
    void take_list(const FriendList& list);
    void take_update(const FriendUpdate& update);
    void take_status(const FriendStatus& status);
    void take_message(const ServerMessage& message);
    void end_lists();
    void set_friend(Friend who);
    // A reference, so callers also set or clear the selection through it; it is that of the tab in
    // front, never of the other.
    std::string& chosen() { return chosen_[tab_]; }

    void show_tab(int tab);
    void fill();
    void fill_friends();
    void fill_blocked();
    ListRow& add_row(List& list, const std::string& name, float height);

    void invite();
    void remove();
    void ask_whom_to_block();
    void unblock();
    void block_all();
    void ask_blocked();  // for the list
    void ask_blocked_soon();

    std::vector<Friend> friends_;
    std::vector<std::string> blocked_;
    bool all_blocked_ = false;
    std::array<std::string, 2> chosen_;  // of each tab; "": nobody
    int tab_ = 0;

    // Lists that come as runs of messages.
    bool reads_friends_ = false;
    // Absent means that no block list is being read, which differs from one begun and still empty.
    // Names gather here so that blocked_ stays whole until the end mark.
    std::optional<std::vector<std::string>> read_blocked_;

    struct Page {
        Column* all;
        List* list;
        Row* buttons;
    };
    Page make_page(const char* when_empty);

    Label *count_, *nobody_heard_;
    Page friend_page_, block_page_;
    // The buttons that need a friend in the game.
    std::vector<Button*> for_online_;  // friends
    Button *remove_, *unblock_, *block_all_;
    Coalesced fill_{*this, &FriendsWindow::fill};
};

}  // namespace kv
