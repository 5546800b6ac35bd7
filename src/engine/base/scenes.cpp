/*
 * Changes screens with one deferred apply: the first request of a frame arranges it, and later
 * ones only replace the name it will read.
 */
#include "engine/base/scenes.h"

#include <utility>

namespace kv {

void Scenes::change(std::string name) {
    assert(factories_.contains(name));
    if (asked_.empty()) tree_.root().defer([this] { apply(); });
    asked_ = std::move(name);
}

void Scenes::leave() {
    if (Node* old = current_.get()) old->free_now();
}

void Scenes::apply() {
    leave();
    // Emptied before the factory runs, so a change asked for in there defers a new apply.
    current_name_ = std::exchange(asked_, {});
    auto scene = factories_.at(current_name_)();
    current_ = *scene;
    tree_.root().add(std::move(scene));
}

}  // namespace kv
