/*
 * Runs the whole session, from login through the character list to the world and back, against
 * scripted servers and a window that listens. Packets for the game wait in a backlog until the
 * world is drained, then reach listeners in their order. Much of it is about listeners that close
 * or restart the session while it is still calling them. The rest covers how pauses and the back
 * key of the system are taken.
 */
#include "net/net.h"

#include <gmock/gmock.h>

#include "faces/go_back.h"
#include "support/test_session.h"

namespace kv {
namespace {

using testing::ElementsAre;
using Texts = std::vector<std::string>;

// A small message of the tests' own. Its one list of fields serves both say, which writes it, and
// the listener, which gets it read.
struct TargetSelected {
    static constexpr Op op{0xA6};
    std::int32_t obj{};
    void fields(auto& io) { io(obj); }
};

class NetTest : public testing::Test, protected TestSession {
protected:
    // A window of the game that listens.
    struct Window : Node {
        void select(const TargetSelected& target) { targets.push_back(target.obj); }
        std::vector<int> targets;
    };
    // The tree owns the window; this is only a reference to it.
    Window& window_ = tree.root().make<Window>();
};

TEST_F(NetTest, keeps_packets_until_the_world_stands) {
    net.on(window_, &Window::select);
    reach_characters();
    say(TargetSelected{1});
    say(TargetSelected{2});
    // No listener has been called yet, even though one was registered before the packets came.
    EXPECT_EQ(net.backlog.size(), 2u);
    EXPECT_THAT(window_.targets, ElementsAre());
    net.drain();
    say(TargetSelected{3});
    net.drain();
    EXPECT_THAT(window_.targets, ElementsAre(1, 2, 3));

    // Once the world is left, a new packet no longer reaches the window.
    net.leave_world();
    say(TargetSelected{4});
    EXPECT_THAT(window_.targets, ElementsAre(1, 2, 3));
}

TEST_F(NetTest, lets_a_listener_end_the_session) {
    enter_world();
    int calls = 0;
    net.packet.connect(window_, [&](ByteView) {
        ++calls;
        net.close();
    });
    // Both packets are there before the frame runs, so the second is already waiting when the
    // first one's listener closes the session. It must not be delivered, but the logout must still
    // go out.
    lines.back().say(Packet(0x01));
    lines.back().say(Packet(0x02));
    frame();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(net.game(), nullptr);
    EXPECT_EQ(heard<Logout>().size(), 1u);

    reach_characters();
    // The same again from the backlog: of three packets only the first is delivered, which brings
    // the calls from 1 to 2.
    for (const int op : {1, 2, 3}) say(Packet(op));
    net.drain();
    EXPECT_EQ(calls, 2);
    EXPECT_FALSE(net.world_ready());
}

TEST_F(NetTest, starts_over_from_within_a_failure) {
    Texts told;
    net.connection_lost.connect(window_, [&](const std::string& reason) {
        told.push_back(reason);
        // The session is replaced while its own signal is still running, so nothing of the old one
        // may be used or reported after this call.
        net.reconnect();
    });
    net.failed.connect(window_, [&](const std::string& reason) { told.push_back(reason); });
    // There has been no session yet to return to.
    EXPECT_FALSE(net.reconnect());
    enter_world();
    lines.back().server.become(Peer::Status::none);
    frame();
    EXPECT_EQ(told, Texts{"сервер закрыл соединение"}) << "the old session is silent";
    ASSERT_TRUE(net.login());
    // The character is kept over the loss, so that the way back can lead to the same one.
    EXPECT_EQ(net.me.name, "Anna");
    grant_play();
    EXPECT_TRUE(net.game());
}

TEST_F(NetTest, takes_a_lost_focus_for_a_pause_on_phones_only) {
    // On Linux a lost focus is just another window in front, while an explicit pause counts
    // everywhere. After a real pause exactly one packet goes out, otherwise none.
    const struct {
        std::string system;
        Notice away, back;
        bool was_paused;  // the client then asks whether the server still lives
    } cases[]{{"Linux", Notice::focus_lost, Notice::focus_gained, false},
              {"Linux", Notice::paused, Notice::resumed, true},
              {"Android", Notice::focus_lost, Notice::focus_gained, true}};
    for (const auto& [system, away, back, was_paused] : cases) {
        process.answers.machine.system = system;
        enter_world();
        window.input.push(away);
        frame();
        window.input.push(back);
        advance(1000);
        EXPECT_EQ(lines.back().heard().size(), was_paused ? 1u : 0u) << system;
    }
}

struct Screen : Node, GoBack {
    // Says true once, for closing the overlay, and false from then on.
    bool on_go_back() override { return std::exchange(overlay, false); }
    bool overlay = true;
};

TEST_F(NetTest, goes_back_step_by_step) {
    scenes.add("lobby", [] { return std::make_unique<Screen>(); });
    scenes.change("lobby");
    process.answers.is_phone = true;
    enter_world();
    const auto press = [this](Key key) {
        window.input.push(KeyEvent{.key = key});
        frame();
    };
    // The screen uses this press for its overlay, so the program stays in front.
    press(Key::back);
    EXPECT_FALSE(process.in_background);
    press(Key::escape);  // there is nothing left to close
    EXPECT_FALSE(process.in_background);
    // Escape found nothing to close and did no more, but the back key in the same state sends the
    // program to the background.
    press(Key::back);
    EXPECT_TRUE(process.in_background);
}

}  // namespace
}  // namespace kv
