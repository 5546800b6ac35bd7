#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "faces/go_back.h"
#include "kit/module.h"

namespace kv {

class Flow;
class Net;
struct CharacterSummary;
struct Me;

// Module "99_disconnect", and made in any other scene when the connection is lost there. Tells the
// player, reconnects, and brings him back to where he was.
class DisconnectDialog : public Module, public GoBack {
public:
    DisconnectDialog();
    ~DisconnectDialog() override;

    void show_lost(const std::string& reason);
    bool is_open() const override { return view_ != nullptr; }
    bool on_go_back() override { return is_open(); }  // the player must choose what it offers

    void ready() override;

private:
    struct View;

    bool can_auto_reconnect() const;
    void auto_reconnect();
    Flow reconnect();
    void set_busy(bool busy);
    void give_up(const std::string& reason);  // this attempt

    void take_failure(const std::string& reason);
    bool take_next_address();  // of the realm's login servers
    void take_characters(const std::vector<CharacterSummary>& list);
    void change_scene(const char* scene);
    void back_to_login();
    void copy_log();

    Net* net_ = nullptr;
    View* view_ = nullptr;     // while it shows
    std::int32_t obj_id_ = 0;  // of the character to return to; 0: none
    std::string name_;         // likewise

    bool busy_ = false;
    int auto_tries_ = 0;
    Timer watchdog_;  // of an attempt that tells nothing
    std::set<std::string> tried_addresses_;
    std::string last_error_;
};

}  // namespace kv
