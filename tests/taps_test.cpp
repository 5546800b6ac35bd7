/*
 * Checks that a quick second tap on the same spot sends nothing and leaves the settings as they
 * are, in the windows of the village and on the screens before it. A walk over the node tree
 * collects the buttons, and the tests go through them by index, so each round opens or builds the
 * same screen again and relies on the same order of buttons. Effects are read from the packets on
 * the lines and the revision of the settings, and before the world from the saved accounts, too.
 */
#include "engine/base/scenes.h"
#include "faces/scene_names.h"
#include "kit/settings_ui.h"
#include "lobby/lobby_screen.h"
#include "login/accounts.h"
#include "login/login_screen.h"
#include "support/village.h"

namespace kv {
namespace {

// What a finger can press, but for amounts and pages.
std::vector<Button*> buttons(TestUi& ui) {
    std::vector<Button*> found;
    // The lambda is handed to itself as `self`, for it cannot call itself by name while its type
    // is being deduced. A hidden control ends the walk there, and its children are skipped with
    // it.
    const auto look = [&](const auto& self, Node& node) -> void {
        const auto* control = dynamic_cast<Control*>(&node);
        if (control && !control->visible()) return;
        // A button counts if a press at its own centre reaches it, so one that lies under
        // something else is left out.
        auto* button = dynamic_cast<Button*>(&node);
        if (button && !button->disabled() && button->second_tap == SecondTap::never &&
            ui.ui.hit(button->screen_rect().centre()) == button)
            found.push_back(button);
        for (const auto& child : node.children()) self(self, *child);
    };
    look(look, ui.tree.root());
    return found;
}

struct Timing {
    double answer_ms;  // after the first tap
    double ms;         // from tap to tap
};

class Taps : public testing::TestWithParam<Timing> {};

TEST_P(Taps, the_second_of_two_does_nothing) {
    const auto [answer_ms, ms] = GetParam();
    auto village = std::make_unique<Village>();
    int heeded = 0;
    const auto windows = village->windows();
    ASSERT_GT(windows.size(), 30);
    for (const auto& id : windows) {
        for (std::size_t i = 0;; ++i) {
            // The tap before may have led out of the world, and the next button needs a village.
            if (!village->net.in_world()) village = std::make_unique<Village>();
            village->open(id);
            const auto all = buttons(*village);
            if (i >= all.size()) break;
            const std::string name = id + ": " + std::to_string(i) + " " + all[i]->text();
            const Vec2 at = all[i]->screen_rect().centre();
            const auto tap = [&] {
                // Takes what was sent earlier off the line, so that `sent` holds this press alone.
                village->lines.back().heard();
                village->down(at), village->up();
                const auto sent = village->lines.back().heard();  // in a frame timers send, too
                village->frame(1);
                return sent;
            };
            const auto sent = tap();
            heeded += !sent.empty();
            // Read after the first tap, which may change a setting; the second may not.
            const int settings = village->tree.root().service<SettingsUi>().rev();
            // With {100, 150} there are 100 ms, the answer, and 50 ms more. With {200, 150} the
            // second tap comes after 150 ms, with no answer yet.
            village->frame(std::min(answer_ms, ms));
            if (answer_ms < ms) village->answer(sent), village->frame(ms - answer_ms);
            const auto again = tap();
            // The message is put together only on failure, when there is a packet to look into.
            EXPECT_TRUE(again.empty()) << name << " sends " << int(again[0][0]);
            EXPECT_EQ(village->tree.root().service<SettingsUi>().rev(), settings) << name;
        }
    }
    // If the first taps sent nothing either, the silence of the second would prove nothing.
    EXPECT_GT(heeded, 30);
}

// Before the world: a saved account, and an account with two characters.
class Entrance : public TestSession {
public:
    explicit Entrance(const char* screen) {
        expected_warnings = ANY;
        WorldFiles content(files);
        for (const char* table : {"data/sysstring", "characters/players_index",
                                  "characters/items_index", "characters/npc_index"})
            content.write(table + std::string(".json"), "{}");
        content.write("maps/22_22/actors.json", "[]");
        content.write("maps/22_22/square.json", "{}");
        Accounts accounts(*this);
        accounts.load_file();
        accounts.remember_login(
            {.login = "anna", .sid = LoginServers::MAIN_REALM_ID, .password = "lantern"});
        scenes.add(scene::LOGIN, [] { return std::make_unique<LoginScreen>(); });
        scenes.add(scene::CHARACTERS, [] { return std::make_unique<LobbyScreen>(); });
        scenes.add(scene::WORLD, [] { return std::make_unique<Node>(); });
        if (screen == scene::CHARACTERS) reach_characters({{.name = "Anna"}, {.name = "Torvin"}});
        scenes.change(screen);
        advance(1000);
        hasty = true;
    }
    // Members are destroyed after this body, so `figures_` is still there while the session
    // leaves.
    ~Entrance() { leave(); }

    // What has been sent and saved so far.
    std::string state() {
        // Adds to a running total, so two states are equal only if nothing was sent between them.
        for (auto& line : lines) sent_ += line.heard().size();
        // A save that is still being written has to be in the file before it is read.
        files.finish_writing();
        return fmt::format("{} lines, {} packets, {} {}", lines.size(), sent_,
                           files.read_text(Accounts::PATH, 100'000),
                           tree.root().service<SettingsUi>().rev());
    }

private:
    Figures figures_{core, *this};
    std::size_t sent_ = 0;
};

TEST_P(Taps, the_second_of_two_does_nothing_before_the_world) {
    const double ms = GetParam().ms;
    for (const char* screen : {scene::LOGIN, scene::CHARACTERS}) {
        // One round is sure to run; it finds the real count, which the loop then goes by.
        std::size_t count = 1;
        for (std::size_t i = 0; i < count; ++i) {
            // A tap may change the scene or the saved account, so each button gets an entrance of
            // its own.
            Entrance entrance(screen);
            const auto all = buttons(entrance);
            count = all.size();
            ASSERT_GT(count, 4) << screen;
            const std::string name = fmt::format("{}: {} {}", screen, i, all[i]->text());
            const Vec2 at = all[i]->screen_rect().centre();
            entrance.down(at), entrance.up();
            entrance.advance(ms);
            const std::string before = entrance.state();
            entrance.down(at), entrance.up();
            entrance.frame(1);
            EXPECT_EQ(entrance.state(), before) << name;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Quick, Taps,
                         testing::Values(Timing{20, 60}, Timing{100, 150}, Timing{40, 280},
                                         Timing{200, 150}));

}  // namespace
}  // namespace kv
