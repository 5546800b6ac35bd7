#pragma once

#include <deque>

#include "kit/bag.h"
#include "net/game_client.h"
#include "net/login_client.h"
#include "net/net.h"
#include "support/scripted_peer.h"
#include "support/test_client.h"

namespace kv {

// A connection as the server at its other end sees it.
class ServerLine {
public:
    ServerLine(Wire::Settings settings, std::string to, const Clock& clock);

    void say(const Packet& packet);
    std::vector<Bytes> heard();  // packets since the last call, deciphered

    void turn();  // the network thread's

    const std::string route, host;
    ScriptedServer server;
    std::shared_ptr<Wire> wire;
    std::unique_ptr<Link> link;  // once both sides encipher

private:
    bool going_on_ = true;
};

// The client's session with servers that the test plays: packets travel at the start of each frame.
//
//     TestSession session;
//     session.enter_world();
//     session.say(TargetSelected{7});
//     EXPECT_EQ(session.heard<ActionRequest>().at(0).obj_id, 7);
class TestSession : public TestClient {
public:
    TestSession();

    std::deque<ServerLine> lines;  // all that the client has opened
    Net& net = make_net();
    Bag& bag = tree.root().make<Bag>();

    void reach_characters(const std::vector<CharacterSummary>& characters = {{.name = "Anna"}});
    void enter_world(const Me& me = {.obj_id = 1, .name = "Anna"});

    // On the last line. What the server says has been heard on return.
    void say(const Packet& packet);
    template <class Message>
    requires requires { Message::op; }
    void say(const Message& message) { say(write(message)); }
    template <class Message>
    std::vector<Message> heard() {
        std::vector<Message> messages;
        for (const Bytes& packet : lines.back().heard())
            if (is<Message>(packet)) messages.push_back(read<Message>(packet));
        return messages;
    }

    // One step of the servers each.
    void say_init();
    void grant_play();  // from Init to PlayOk
    void say_key();

private:
    Net& make_net();
};

}  // namespace kv
