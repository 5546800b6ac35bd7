/*
 * Feeds announcements of a server to the feature list and checks what is on afterwards, which
 * windows that allows and how bound controls follow. The state lives in the client's kit, and each
 * test gets a fresh one.
 */
#include "kit/ui_features.h"

#include <gtest/gtest.h>

#include "support/test_client.h"

namespace kv {
namespace {

class FeaturesTest : public testing::Test {
protected:
    FeaturesTest() { client.core.config.build.meta_extensions = true; }

    TestClient client;
    UiFeatures& features = client.kit.features;
};

TEST_F(FeaturesTest, an_announcement_replaces_the_one_before) {
    struct {
        const char *text, *on;  // of mail, auction, tr, ability, autofarm
    } const CASES[] = {
        {"FEATURES:", "...+."},
        {"FEATURES: Mail = 1 ;;TR=0", "+..+."},
        {"FEATURES:tr=1", "..++."},
        {"FEATURES:mail=;=1;auction=yes;ability=0", ".+..."},
        {"FEATURES:autofarm=1;mail=0;mail=1", "+..+."},
    };
    // The rows run against one object, so anything left over from the row before would show.
    // Ability is on unless switched off, an empty value counts as off, a value without a key is
    // skipped, and of two values for mail the last one counts.
    for (const auto& [text, on] : CASES) {
        EXPECT_TRUE(features.parse(text));
        std::string now;
        for (const char* key : {"mail", "auction", "tr", "ability", "autofarm"})
            now += features.enabled(key) ? '+' : '.';
        EXPECT_EQ(now, on) << text;
    }
    // A prefix in small letters is refused, and mail keeps its state from the last row.
    EXPECT_FALSE(features.parse("features:mail=0"));
    EXPECT_TRUE(features.enabled("mail"));
}

TEST_F(FeaturesTest, other_servers_have_no_extensions) {
    client.core.config.build.meta_extensions = false;
    features.parse("FEATURES:mail=1;tr=1");
    EXPECT_FALSE(features.window_on("mail"));
    EXPECT_FALSE(features.window_on("talents"));
    EXPECT_TRUE(features.window_on("inventory"));
    // The announced value is still kept; only window_on() takes the build setting into account.
    EXPECT_TRUE(features.enabled("tr"));
}

TEST_F(FeaturesTest, a_bound_control_shows_while_its_feature_is_on) {
    Control& control = client.open<Control>();
    // Binding applies the current state at once, so the control hides before any announcement.
    features.bind(control, "mail");
    EXPECT_FALSE(control.visible());
    features.parse("FEATURES:mail=1");
    EXPECT_TRUE(control.visible());
    features.reset();
    EXPECT_FALSE(control.visible());
}

}  // namespace
}  // namespace kv
