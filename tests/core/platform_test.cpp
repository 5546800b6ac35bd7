/*
 * Checks how the system's safe area becomes margins, how a control is fitted into them, and what
 * differs from system to system. margins_from() is plain arithmetic; the other tests change the
 * answers of the fake process under a living Platform.
 */
#include "core/platform.h"

#include <gtest/gtest.h>

#include "support/test_client.h"

namespace kv {

// GoogleTest finds this by the namespace of Sides, so it cannot move into the unnamed namespace
// below.
void PrintTo(const Sides& s, std::ostream* out) {
    *out << s.left << " " << s.top << " " << s.right << " " << s.bottom;
}

namespace {

TEST(Platform, margins_follow_the_safe_area_up_to_an_eighth_of_the_window) {
    constexpr Vec2 WINDOW{2000, 1000}, VISIBLE{1000, 500};
    struct {
        Rect safe;
        // Window pixels are halved here, as 2000 of them show 1000 units. In the first case the
        // right margin is 2000 - (100 + 1800) = 100 pixels, so 50, and the bottom one 40 pixels,
        // so 20. The notch of 200 pixels would give 100 but is held at 60.
        Sides margins;
    } const CASES[] = {
        {{{100, 0}, {1800, 960}}, {50, 0, 50, 20}},
        {{{0, 200}, {2000, 800}}, {0, 60, 0, 0}},  // a notch that is too large
        {{{0, 0}, {2001, 1001}}, {}},              // rounded by the system
        {{{100, 0}, {1902, 1000}}, {}},            // beyond the window
        {{{-1, 10}, {1000, 900}}, {}},
        {{}, {}},
    };
    for (const auto& [safe, margins] : CASES)
        EXPECT_EQ(Platform::margins_from(WINDOW, safe, VISIBLE), margins);
    EXPECT_EQ(Platform::margins_from({}, {{0, 0}, {1, 1}}, VISIBLE), Sides());
}

TEST(Platform, a_fitted_control_follows_the_safe_area) {
    TestClient client;
    client.process.answers.safe_area = {{64, 0}, {1216, 720}};
    Control& screen = client.open<Control>();
    client.core.platform.fit_safe(screen);
    client.frame();
    EXPECT_EQ(screen.rect(), (Rect{{0, 0}, {1280, 720}})) << "a desktop has no notches";

    client.process.answers.machine.system = "Android";
    // The area is looked at from time to time and not in each frame, so a change needs this
    // advance to arrive.
    client.advance(600);
    EXPECT_EQ(screen.rect(), (Rect{{64, 0}, {1216, 720}}));
    EXPECT_EQ(screen.rect(), client.core.platform.safe_rect());

    client.environment.variables["TYV_SAFE"] = "1,2,3.5,4";
    client.advance(600);
    EXPECT_EQ(client.core.platform.safe_insets(), Sides(1, 2, 3.5, 4));
    // Three numbers are no valid setting, so the system's area counts again.
    client.environment.variables["TYV_SAFE"] = "1,2,3";
    client.advance(600);
    EXPECT_EQ(client.core.platform.safe_insets(), Sides(64, 0, 0, 0));
}

TEST(Platform, knows_its_system) {
    struct {
        const char* system;
        // A desktop has a manifest of its own, "pc", but shares the update address of Android.
        bool mobile, can_quit;
        const char *manifest, *url;
    } const CASES[] = {{"Linux", false, true, "pc", "http://up/android/x"},
                       {"Android", true, true, "android", "http://up/android/x"},
                       {"iOS", true, false, "ios", "http://up/ios/x"}};
    TestClient client;
    const Platform& platform = client.core.platform;
    for (const auto& [system, mobile, can_quit, manifest, url] : CASES) {
        client.process.answers.machine.system = system;
        EXPECT_EQ(platform.is_mobile(), mobile);
        EXPECT_EQ(platform.can_quit(), can_quit);
        EXPECT_EQ(platform.manifest_platform(), manifest);
        EXPECT_EQ(platform.resolve_update_url("http://up/{platform}/x"), url);
    }
    EXPECT_EQ(platform.ios_build(), 0);
}

}  // namespace
}  // namespace kv
