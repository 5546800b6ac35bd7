#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/base/tree.h"

namespace kv {

// The screens of the program, of which one stands at a time below the root. Main thread.
class Scenes {
public:
    using Factory = std::function<std::unique_ptr<Node>()>;

    explicit Scenes(Tree& tree) : tree_(tree) { tree.provide(*this); }

    void add(std::string name, Factory make) { factories_[std::move(name)] = std::move(make); }

    // At the end of the frame, so running handlers finish first. The last request of a frame wins.
    void change(std::string name);
    void reload() { change(current_name_); }
    void leave();  // at once; no scene stands then

    Node* current() const { return current_.get(); }
    const std::string& current_name() const { return current_name_; }

private:
    void apply();

    Tree& tree_;
    std::map<std::string, Factory> factories_;
    std::string asked_;
    std::string current_name_;
    Ref<Node> current_;
};

}  // namespace kv
