#pragma once

#include <set>
#include <string>
#include <vector>

#include "engine/ui/canvas_layer.h"

namespace kv {

class Flow;
class Net;
struct CharacterSummary;

// Tells the player that the connection is lost, reconnects, and brings him back to where he was. It
// belongs to the session and lies above every screen, also when one follows another meanwhile.
class DisconnectDialog : public CanvasLayer {
public:
    static void follow(Net& net);  // opens one for each loss

    DisconnectDialog(Net& net, const std::string& reason);
    ~DisconnectDialog() override;

    void ready() override;

private:
    struct Form;

    bool can_auto_reconnect() const;
    void auto_reconnect();
    Flow reconnect();
    void set_busy(bool busy);
    void give_up(const std::string& reason);  // this attempt

    void take_failure(const std::string& reason);
    bool take_next_address();  // of the realm's login servers
    void take_characters(const std::vector<CharacterSummary>& list);
    void enter_world(int slot);
    void take_refusal(int slot);
    void close();
    void back_to_login();
    void copy_log();

    Net& net_;
    Form& form_;

    bool busy_ = false;
    int auto_tries_ = 0;
    bool by_hand_ = false;  // the present attempt
    Timer next_step_;    // the end of an attempt that tells nothing, or the start of the next one
    Connection answer_;  // of the server to the character
    Timer second_entry_;
    int entries_ = 0;   // of the character, in this attempt
    std::string said_;  // by the server since then, perhaps why it refuses him
    std::set<std::string> tried_addresses_;
    std::string last_error_;
};

}  // namespace kv
