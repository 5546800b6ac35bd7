/*
 * Gives modules numbered window ids and menu entries, and finds and orders them through the UiRoot
 * service. The free functions start from a node and do nothing, or return null, when the tree has
 * no UiRoot yet.
 */
#include "kit/module.h"

#include <algorithm>
#include <ranges>

#include "engine/base/tree.h"
#include "kit/game_window.h"
#include "kit/ui_root.h"

namespace kv {

void Module::register_window(std::string id, Task open) {
    if (!open) open = [this] { toggle(); };
    service<UiRoot>().register_window(std::move(id), *this, std::move(open));
}

// The counter is kept per module and never goes back, so an id is not given twice even after its
// window has closed.
std::string Module::next_window_id() {
    return ++windows_ == 1 ? name() : name() + "#" + std::to_string(windows_);
}

Module* module_of(Node& node) {
    auto* self = dynamic_cast<Module*>(&node);
    return self ? self : node.ancestor<Module>();
}

Node* find_module(const Node& from, std::string_view name) {
    const auto* root = from.tree().find_service<UiRoot>();
    return root ? root->child(name) : nullptr;
}

void raise_module(Node& node) {
    auto* root = node.tree().find_service<UiRoot>();
    Module* module = module_of(node);
    if (!root || !module) return;
    root->raise_module(*module);
    auto* window = dynamic_cast<GameWindow*>(&node);
    if (!window) window = node.ancestor<GameWindow>();
    if (!window || window->parent() != module) return;
    // Not above what is no window, like a thing that is dragged.
    const auto others = module->children() | std::views::drop(window->index());
    const auto end = std::ranges::find_if_not(
        others, [](const auto& child) { return dynamic_cast<GameWindow*>(child.get()); });
    // The window counts itself among `others`, hence the minus one: raised from index 0 with
    // windows at 0 to 2 and a dragged thing at 3, it goes to 2.
    window->move_to(window->index() + static_cast<int>(end - others.begin()) - 1);
}

void lift_module(Node& node) {
    auto* root = node.tree().find_service<UiRoot>();
    Module* module = module_of(node);
    if (root && module) root->lift(*module);
}

void lower_module(Node& node) {
    if (auto* root = node.tree().find_service<UiRoot>()) root->keep_order();
}

}  // namespace kv
