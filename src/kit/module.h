#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/ui/control.h"

namespace kv {

// A part of the interface in the world, like the chat or the inventory. It covers the screen, lets
// the pointer through and holds its windows. `ready()` sets it up: modules with lower names are
// ready then, those with higher ones do not exist yet.
class Module : public Control {
public:
    Module() { fill_parent(); }

    virtual bool is_open() const { return false; }
    virtual void close() {}
    virtual void toggle() {}
    virtual bool stays_in_front() const { return false; }  // of what opens meanwhile

    // Under this id the menu opens it; `open` is `toggle` when not given.
    void register_window(std::string id, Task open = {});

    std::string next_window_id();  // "66_friends", "66_friends#2"

private:
    int windows_ = 0;
};

// Makers of modules by their names, each of which stands in the class as its `MODULE`, or in the
// face that it offers to others: `modules_of<Chat, Party>()`.
using Modules = std::map<std::string_view, std::unique_ptr<Module> (*)()>;
constexpr bool all_differ(auto names) {
    std::ranges::sort(names);
    return std::ranges::adjacent_find(names) == names.end();
}
template <class... T>
Modules modules_of() {
    static_assert(all_differ(std::array<std::string_view, sizeof...(T)>{T::MODULE...}),
                  "two modules have the same name");
    return {{T::MODULE, []() -> std::unique_ptr<Module> { return std::make_unique<T>(); }}...};
}

Node* find_module(const Node& from, std::string_view name);

// What another module offers, or null while it does not exist:
// `if (auto* chat = module<ChatFace>(*this)) ...`
template <class Face>
Face* module(const Node& from, std::string_view name = Face::MODULE) {
    return dynamic_cast<Face*>(find_module(from, name));
}

Module* module_of(Node& node);  // the one that it is or belongs to
// That one comes to the front, and in it the window that the node is or belongs to.
void raise_module(Node& node);
// That one stands above the others as long as it asks something or `stays_in_front`, and goes back
// to its place when it is lowered.
void lift_module(Node& node);
void lower_module(Node& node);

}  // namespace kv
