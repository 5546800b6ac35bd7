#include "kit/module.h"

#include "engine/base/tree.h"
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
    if (Module* module = module_of(node); root && module) root->raise_module(*module);
}

}  // namespace kv
