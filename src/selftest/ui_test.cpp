#include "selftest/self_test.h"

#include <ranges>

#include "engine/base/log.h"
#include "engine/engine.h"
#include "faces/petition.h"
#include "kit/game_window.h"
#include "kit/settings_ui.h"
#include "kit/shot.h"
#include "kit/ui_root.h"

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
    auto& input = root.service<Engine>().ui.input;
    PointerEvent finger{.kind = PointerEvent::Kind::down,
                        .pointer = PointerEvent::FIRST,
                        .touch = true,
                        .screen = held.screen_rect().centre()};
    input.push(finger);
    finger.kind = PointerEvent::Kind::move;
    finger.relative = way / static_cast<float>(moves);
    for (int i = 0; i < moves; ++i) {
        co_await frames(1);
        finger.screen += finger.relative;
        input.push(finger);
    }
    finger.kind = PointerEvent::Kind::up;
    input.push(finger);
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

constexpr SelfTest TESTS[]{{"TYV_UI_TEST", test_windows}, {"TYV_PETITION_SHOT", test_petition}};

}  // namespace

const SelfTests UI_TESTS = TESTS;

}  // namespace kv
