/*
 * Runs the frame's work over a tree of nodes: `update` first lists the updating nodes and then
 * calls them by priority, while `destroy_freed` destroys what was freed or disposed of. Both work
 * from lists made beforehand and check that a listed node is still there before using it.
 * `entered` and `left` keep the node count, the groups and the endings bound to an owner in step
 * with the tree.
 */
#include "engine/base/tree.h"

#include <algorithm>
#include <utility>

namespace kv {

Tree::Tree(Clock& clock, Schedule& schedule)
    : clock_(clock), schedule_(schedule), root_(std::make_unique<Node>()) {
    provide(clock);
    provide(schedule);
    root_->enter_tree(*this);
}

Tree::~Tree() {
    clear();
    root_->leave_tree();
    while (!disposed_.empty()) destroy_freed();
}

void Tree::clear() {
    while (!root_->children_.empty()) root_->children_.back()->free_now();
}

std::vector<Node*> Tree::group(std::string_view name) const {
    const auto found = groups_.find(name);
    if (found == groups_.end()) return {};
    auto nodes = found->second;
    std::ranges::sort(nodes, [](const Node* a, const Node* b) { return a->precedes(*b); });
    return nodes;
}

void Tree::dispose(std::unique_ptr<Node> node) { disposed_.push_back(std::move(node)); }

void Tree::update(double dt) {
    updates_.clear();
    plan_updates(*root_);
    // The sort is stable, so nodes of equal priority keep tree order: with priorities 0, 5, 0 the
    // first runs, then the third, then the second.
    if (!std::ranges::is_sorted(updates_, {}, &Planned::priority))
        std::ranges::stable_sort(updates_, {}, &Planned::priority);
    for (const auto& planned : updates_)
        if (Node* node = planned.node.get(); node && node->updates_now()) node->update(dt);
}

void Tree::plan_updates(Node& node) {
    // Zero skips the whole branch, so the count must be above zero wherever this node or one below
    // it is updating.
    if (node.updating_count_ == 0) return;
    if (node.updating_) updates_.push_back({node.update_priority_, node});
    for (const auto& child : node.children_) plan_updates(*child);
}

void Tree::destroy_freed() {
    // The list is swapped out first, so nodes freed while this loop runs go into a new one and
    // wait for the next call.
    for (const auto& node : std::exchange(freed_, {})) {
        if (!node) continue;
        node->freed_ = false;
        if (node->parent_) node->free_now();  // else somebody took it and keeps it
    }
    for (auto& node : std::exchange(disposed_, {})) Node::destroy(std::move(node));
}

void Tree::entered(Node& node) {
    ++node_count_;
    if (node.rare_)
        for (const auto& group : node.rare_->groups) groups_[group].push_back(&node);
}

void Tree::left(Node& node) {
    --node_count_;
    if (node.rare_)
        for (const auto& group : node.rare_->groups) {
            auto& members = groups_[group];
            // From the end, since of a whole scene the last to come is the first to go.
            const auto found = std::find(members.rbegin(), members.rend(), &node);
            if (found != members.rend()) members.erase(std::prev(found.base()));
        }
    // Cancelling runs destructors, which may start or end others.
    while (true) {
        // Looked up afresh each round, as `cancel` may change the map. The entry is erased before
        // the call so that it can't be met twice.
        const auto found = endings_.find(node.id());
        if (found == endings_.end()) break;
        Ending& ending = *found->second;
        endings_.erase(found);
        ending.cancel();
    }
}

void Tree::forget(Id owner, Ending& ending) {
    const auto [first, last] = endings_.equal_range(owner);
    for (auto entry = first; entry != last; ++entry)
        if (entry->second == &ending) return void(endings_.erase(entry));
}

}  // namespace kv
