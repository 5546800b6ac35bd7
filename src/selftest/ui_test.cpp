#include "selftest/self_test.h"

#include <ranges>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "faces/petition.h"
#include "items/augment_messages.h"
#include "items/bag_messages.h"
#include "kit/game_window.h"
#include "kit/settings_ui.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "selftest/finger.h"

namespace kv {
namespace {

GameWindow* top_window(const Node& root) {
    for (Node* node : root.tree().group(GameWindow::GROUP) | std::views::reverse)
        if (auto* window = static_cast<GameWindow*>(node); window->shown()) return window;
    return nullptr;
}

// The place of the finger in the window: its title bar, or the middle of what it shows.
enum class Grip { title, content };

Flow drag(Node& root, Grip grip, Vec2 way, int moves = 10) {
    const GameWindow* window = top_window(root);
    if (!window) co_return;
    const Control& held = grip == Grip::title ? static_cast<const Control&>(window->bar.title)
                                              : static_cast<const Control&>(window->body);
    Finger finger(root);
    const Vec2 from = held.screen_rect().centre();
    finger.down(from);
    for (int i = 1; i <= moves; ++i) {
        co_await frames(1);
        finger.move(from + way * (static_cast<float>(i) / static_cast<float>(moves)));
    }
    finger.up();
    co_await seconds(1);  // it may scroll on
}

bool open(UiRoot& root, const char* id) {
    const bool opened = root.open_window(id);
    if (!opened) log::print("ui test: no window \"{}\"", id);
    return opened;
}

void tell_offset(const UiRoot& root) {
    if (const GameWindow* window = top_window(root))
        log::print("ui test: dragged by {:+} {:+}", window->shift.x, window->shift.y);
}

Flow test_inventory(UiRoot& root, std::string prefix) {
    if (!open(root, "inventory")) co_return;
    co_await finished(shot(root, prefix + "_inv_open.png"));
    co_await finished(drag(root, Grip::title, {-120, 40}));
    co_await finished(shot(root, prefix + "_inv_dragged.png"));
    tell_offset(root);
    co_await finished(drag(root, Grip::content, {0, -200}));
    co_await finished(shot(root, prefix + "_inv_scrolled.png"));
    root.open_window("inventory");
}

Flow test_skills(UiRoot& root, std::string prefix) {
    if (!open(root, "skills")) co_return;
    co_await finished(drag(root, Grip::title, {90, 60}));
    tell_offset(root);
    root.open_window("skills");
    co_await seconds(0.5);
    root.open_window("skills");
    co_await finished(shot(root, prefix + "_skills_reopened.png"));
    root.service<SettingsUi>().reset_layout();
    co_await finished(shot(root, prefix + "_skills_reset.png"));
    tell_offset(root);
    root.open_window("skills");
}

Flow test_board(UiRoot& root, std::string prefix) {
    if (!open(root, "board")) co_return;
    co_await seconds(2);  // the server sends its page
    co_await finished(shot(root, prefix + "_board_top.png"));
    co_await finished(drag(root, Grip::content, {0, -150}, 30));
    co_await finished(shot(root, prefix + "_board_scrolled.png"));
    co_await finished(drag(root, Grip::content, {0, -150}, 4));
    co_await finished(shot(root, prefix + "_board_fling.png"));
}

Flow test_windows(Node& root, std::string prefix) {
    auto& ui = root.service<UiRoot>();
    co_await seconds(9);  // the world has loaded
    co_await finished(test_inventory(ui, prefix));
    co_await finished(test_skills(ui, prefix));
    co_await finished(test_board(ui, prefix));
    root.service<Engine>().quit();
}

Flow test_petition(Node& root, std::string path) {
    co_await seconds(6);
    module<PetitionFace>(root, "86_petition")->report("Проверка окна петиции");  // untranslated
    co_await seconds(0.5);
    co_await finished(shot(root, path));
}

// With things that the server knows nothing of, and with answers in its place.
Flow test_augmentation(Node& root, std::string prefix) {
    constexpr std::int32_t SWORD = -1, STONES = -2, GEMS = -3, AUGMENTED = -4;
    constexpr std::int32_t STONE = 8723, GEM = 2131, OPTION = 1;
    const ItemRecord things[]{{.obj = SWORD, .id = 48, .body = 0x80},
                              {.obj = STONES, .id = STONE, .count = 3, .type2 = 5},
                              {.obj = GEMS, .id = GEM, .count = 30'000, .type2 = 5},
                              {.obj = AUGMENTED, .id = 72, .body = 0x80, .aug1 = OPTION}};
    const auto change = [&](ItemUpdate::Entry::Change how) {
        for (const ItemRecord& thing : things) feed(root, write(ItemUpdate{{{how, thing}}}));
    };
    const struct {
        const char* name;
        std::vector<Packet> said;
    } stages[]{
        {"_stone", {write(AugmentOpen{}), write(AugmentItemAnswer{SWORD, 1})}},
        {"_ready",
         {write(LifeStoneAnswer{STONES, STONE, GEM, 20, 1}), write(GemstonesAnswer{GEMS, 20, 1})}},
        {"_result", {write(AugmentResult{{OPTION}, 1})}},
        {"_removal",
         {write(AugmentRemovalOpen{}),
          write(AugmentRemovalAnswer{AUGMENTED, {OPTION}, 95'000, 1})}}};
    co_await seconds(6);
    const Silence silence(root);
    change(ItemUpdate::Entry::ADDED);
    for (const auto& [name, said] : stages) {
        for (const Packet& packet : said) feed(root, packet);
        co_await seconds(0.5);
        co_await finished(shot(root, prefix + name + ".png"));
    }
    change(ItemUpdate::Entry::REMOVED);
    if (!root.service<Config>().hook("TYV_AUGMENT_QUIT").empty()) root.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_UI_TEST", test_windows},
                           {"TYV_PETITION_SHOT", test_petition},
                           {"TYV_AUGMENT_TEST", test_augmentation}};

}  // namespace

const SelfTests UI_TESTS = TESTS;

}  // namespace kv
