/*
 * Checks how settings, graphics quality and deployment come together from files under user:/ and
 * from environment variables. Each start() builds a fresh Config over the same files, which stands
 * for the next run of the game; a value it shows has therefore been stored. The later tests read
 * deployment files, directly or through a Config, and check which entries count for players.
 */
#include "core/config.h"

#include <gtest/gtest.h>

#include "engine/files/config_file.h"
#include "support/test_engine.h"

namespace kv {
namespace {

class ConfigTest : public testing::Test {
protected:
    // Files and environment are read when the Config is made, so tests write theirs before calling
    // this.
    Config start() { return {engine.files, engine.environment}; }
    void write(const std::string& path, std::string_view text) {
        ASSERT_TRUE(engine.files.write_whole(path, bytes_of(text)));
    }
    std::string read(const std::string& path) { return engine.files.read_text(path, 1000); }

    TestEngine engine;
};

TEST_F(ConfigTest, the_graphics_quality_comes_from_its_file_or_a_test_hook) {
    // Without a value the quality is 1. A file's 9 is brought down to 2; a hook goes before the
    // file and is kept within 0 to 2 as well, so 7 gives 2 and -1 gives 0. A hook that is no
    // number leaves the file's value.
    struct {
        const char *file, *hook;
        int quality;
    } const CASES[] = {{"", "", 1},   {"2", "", 2},   {"9", "", 2},
                       {"0", "7", 2}, {"2", "-1", 0}, {"2", "low", 2}};
    for (const auto& [file, hook, quality] : CASES) {
        write(Config::GFX_PATH, *file ? std::string("[gfx]\nquality=") + file : "");
        engine.environment.variables["TYV_GFX"] = hook;
        EXPECT_EQ(start().gfx_quality(), quality) << file << " " << hook;
    }
}

TEST_F(ConfigTest, a_new_graphics_quality_is_told_once_and_stored) {
    Config config = start();
    std::vector<int> told;
    config.gfx_quality_changed.connect(config, [&](int quality) { told.push_back(quality); });
    // Becomes 2 and is told as 2. The next call changes nothing and stays silent, and -1 becomes
    // 0, which makes two signals for three calls.
    config.set_gfx_quality(5);
    config.set_gfx_quality(2);
    config.set_gfx_quality(-1);
    EXPECT_EQ(told, (std::vector{2, 0}));
    // No save() was called: setting the quality stores it by itself.
    EXPECT_EQ(start().gfx_quality(), 0);
}

TEST_F(ConfigTest, the_login_is_remembered_and_old_files_are_brought_up_to_date) {
    EXPECT_EQ(start().login, "");
    // A mere start must not create the settings file.
    EXPECT_EQ(read("user:/settings.cfg"), "");

    const std::string now = "[login]\nlogin=\"Ива\\\"н\"\n\n[update]\nurl=\"\"\nv=2\n";
    write("user:/settings.cfg", "[login]\nlogin=\"Ива\\\"н\"\n[update]\nurl=\"http://old\"\nv=1\n");
    // This start also rewrites the file, so it has to come before the comparison below: the old
    // URL is emptied and v goes from 1 to 2, while the login with its escaped quote survives.
    EXPECT_EQ(start().login, "Ива\"н");
    EXPECT_EQ(read("user:/settings.cfg"), now);

    Config config = start();
    config.login = "Пётр";
    config.save();
    EXPECT_EQ(start().login, "Пётр");
}

TEST_F(ConfigTest, hosts_and_keys_come_from_the_deployment_file) {
    const auto folder = engine.files.system_path("user:/");
    write("user:/anchor.pem", "a certificate");
    write("user:/link.pem", "a public key");
    // The ca_file entry is a path of the system and link_key_file one under user:/; both forms
    // must be read. Some keys are deliberately malformed.
    write("user:/own.cfg", fmt::format(R"(
        [gateway]
        primary="play.example"
        backups=["b1.example", "b2.example"]
        port=8443
        ca_file="{}"
        [keys]
        login_key="000102030405060708090a0b0c0d0e0f"
        game_key_tail="short"
        request_hmac="0123"
        access_token="token"
        channel_master="not hexadecimal"
        channel_labels=["a", "b", "c", "d", "e"]
        link_labels=["f", "g", "h", "i"]
        link_key_file="user:/link.pem"
        containers="0a")",
                                       (folder / "anchor.pem").string()));
    engine.environment.variables["TYV_DEPLOYMENT"] = folder / "own.cfg";

    const Deployment own = start().deployment;
    EXPECT_EQ(own.gateway.primary, "play.example");
    EXPECT_EQ(own.gateway.backups, (std::vector<std::string>{"b1.example", "b2.example"}));
    EXPECT_EQ(own.gateway.port, 8443);
    EXPECT_EQ(own.gateway.trust_anchor, "a certificate");
    // Taken as text, whereas the container key below is decoded from hexadecimal: "0a" becomes the
    // one byte 10.
    EXPECT_EQ(own.gateway.hmac_key, "0123");
    EXPECT_EQ(own.gateway.access_token, "token");
    EXPECT_EQ(own.channel.master, Bytes{});
    EXPECT_EQ(own.channel.labels.identity, "e");
    EXPECT_EQ(own.link.labels[3], "i");
    EXPECT_EQ(own.link.public_key_pem, "a public key");
    EXPECT_EQ(own.container_key, Bytes{10});
    EXPECT_EQ(own.login_key[15], 15);
    EXPECT_EQ(own.game_key_tail, Deployment().game_key_tail) << "what is no key counts for nothing";

    // With false as the last argument the same file no longer sets port or trust anchor, since its
    // hosts are not on this machine.
    const auto players = Deployment::read(engine.files, folder / "own.cfg", false);
    EXPECT_EQ(players.gateway.port, 443);
    EXPECT_EQ(players.gateway.trust_anchor, "");
}

TEST_F(ConfigTest, a_deployment_file_with_a_mistake_counts_and_stays_as_it_is) {
    // The faulty line stands before primary, so the reader has to go on past it.
    const std::string text = "# From Mirta\n[gateway]\nbackups=[b1, ?]\nprimary=\"play.example\"\n";
    write("user:/own.cfg", text);
    EXPECT_EQ(Deployment::read(engine.files, "user:/own.cfg", false).gateway.primary,
              "play.example");
    EXPECT_EQ(engine.files.read_text("user:/own.cfg", 1000), text);
    // Unlike the settings, which are rewritten at a start, this file is left alone and no copy is
    // set aside.
    EXPECT_FALSE(engine.files.exists("user:/own.cfg.bad"));
}

TEST_F(ConfigTest, players_may_have_a_gateway_of_their_own_on_their_machine_only) {
    // Port and extensions count if the primary and the backups are all loopback addresses. One
    // outside backup is enough to lose both, and a host name that merely begins with 127 is no
    // such address.
    const std::pair<const char*, int> CASES[]{
        {"primary=\"127.0.0.1\"\nbackups=[\"127.0.0.2\"]", 8443},
        {"primary=\"127.0.0.1\"\nbackups=[\"play.example\"]", 443},
        {"primary=\"127.example.org\"", 443}};
    for (const auto& [hosts, port] : CASES) {
        write("user:/own.cfg", fmt::format("[gateway]\n{}\nport=8443\nextensions=true", hosts));
        const auto gateway = Deployment::read(engine.files, "user:/own.cfg", false).gateway;
        EXPECT_EQ(gateway.port, port);
        EXPECT_EQ(gateway.extensions, port == 8443);
    }
}

}  // namespace
}  // namespace kv
