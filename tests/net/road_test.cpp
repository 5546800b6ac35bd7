#include <gtest/gtest.h>

#include "net/actor_info.h"
#include "net/game_client.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "realm/realm.h"
#include "support/loopback_server.h"
#include "support/test_client.h"

namespace kv {
namespace {

using realm::Fault;
using Texts = std::vector<std::string>;

// The whole way from the login into the world, through the real tunnel to the realm.
class RoadTest : public testing::Test, protected TestClient {
protected:
    RoadTest() {
        net.failed.connect(net, [this](const std::string& text) { failed_.push_back(text); });
        net.connection_lost.connect(net, [this](const std::string&) { ++lost_; });
        net.packet.connect(
            net, [this](ByteView body) { heard_.emplace_back(body.begin(), body.end()); });
    }

    bool until(const std::function<bool()>& test, double frame_ms = 1) {
        return eventually([&] {
            frame(frame_ms);
            return test();
        });
    }
    template <class Message>
    bool hears(const std::function<bool(const Message&)>& fits) {
        return until([&] {
            return std::ranges::any_of(heard_, [&](const Bytes& body) {
                return is<Message>(body) && fits(read<Message>(body));
            });
        });
    }

    bool reach_characters(const std::string& login = "anna",
                          const std::string& password = "lantern") {
        net.char_list.clear();
        net.connect_to("", 443, login, password);
        return until([&] { return !net.char_list.empty() || !failed_.empty(); }) && failed_.empty();
    }
    bool enter_world() {
        if (!reach_characters()) return false;
        net.game()->select_character(0);
        if (!until([&] { return net.game()->in_world() || !failed_.empty(); }) || !failed_.empty())
            return false;
        net.drain();
        return true;
    }
    bool hears_itself() {
        net.send(write(Say2{"Hello"}));
        return hears<CreatureSay>([](const CreatureSay& said) { return said.text == "Hello"; });
    }

    realm::Realm realm_{clock};
    Net& net = [this]() -> Net& {
        const auto folder = files.system_path("user:/");
        core.config.deployment =
            Deployment::read(files, realm_.write_deployment(folder).string(), true);
        return tree.root().make<Net>(tree);
    }();
    Texts failed_;
    int lost_ = 0;
    std::vector<Bytes> heard_;
};

TEST_F(RoadTest, leads_into_the_world) {
    ASSERT_TRUE(enter_world()) << failed_.at(0);
    EXPECT_EQ(net.me.name, "Anna");
    EXPECT_TRUE(hears_itself());
}

}  // namespace
}  // namespace kv
