#include "kit/module.h"

#include <algorithm>
#include <ranges>

#include "engine/base/tree.h"
#include "kit/modal.h"
#include "kit/ui_root.h"

namespace kv {

void Module::register_window(std::string id, Task open) {
    if (!open) open = [this] { toggle(); };
    service<UiRoot>().register_window(std::move(id), *this, std::move(open));
}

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
    const auto top = std::ranges::find_if(
        module->children() | std::views::reverse,
        [](const auto& child) { return !dynamic_cast<ModalFrame*>(child.get()); });
    if (top->get() != window) window->move_to((*top)->index());
}

}  // namespace kv
