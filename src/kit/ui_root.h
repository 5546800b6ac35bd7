#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/base/flow.h"
#include "faces/go_back.h"
#include "kit/module.h"

namespace kv {

class ModalFrame;

// The interface of the world: one module above the other, those with higher names on top at first.
class UiRoot : public Control, public GoBack {
public:
    explicit UiRoot(Modules modules);
    bool complete() const { return complete_; }  // all modules are there

    // --- windows that the menu opens, by their ids ---

    void register_window(std::string id, Module& module, Task open);
    Module* window(const std::string& id) const;  // null when there is none
    std::vector<std::string> windows() const;     // all that there are
    bool open_window(const std::string& id);      // closes most when they are open
    Signal<> buttons_changed;                     // ask again which there are

    // --- order ---

    void raise_module(Module& module);
    void lift(Module& module);                      // see `lift_module`
    Coalesced keep_order{*this, &UiRoot::restack};  // some may have a reason no more
    bool on_go_back() override;                     // closes or answers what is on top
    bool is_asking() const { return top_modal(); }  // and covers the rest of the screen

    void ready() override;
    void exit() override;

private:
    struct WindowEntry {
        Ref<Module> module;
        Task open;
    };

    Flow make_modules();
    void add_module(const std::string& name, Modules::mapped_type make);
    void follow_features();
    void restack();
    bool ask(std::string_view module);
    ModalFrame* top_modal() const;
    bool dismiss_modal();
    bool leave_text();
    bool close_foremost();
    bool close_window();

    const Modules modules_;
    bool complete_ = false;
    std::map<std::string, WindowEntry> windows_;
    std::vector<Module*> usual_;  // in the order without those that are in front for a while
};

}  // namespace kv
