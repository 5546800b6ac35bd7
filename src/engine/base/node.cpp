/*
 * Keeps the family of nodes and their life in the tree. Adding links the child first, then runs
 * the entering hooks from the top down and the ready hooks from the bottom up; taking runs the
 * exit hooks before it unlinks. Hooks and signals may change the family at nearly any step, so the
 * code holds Refs and checks again after such calls whether a node still lives, is in the tree and
 * is in the same entry. A count of updating nodes is carried up the parents with each change.
 * Freeing within the tree only marks and queues a node.
 */
#include "engine/base/node.h"

#include <algorithm>
#include <utility>

#include "engine/base/tree.h"

namespace kv {
namespace {

// Hooks may add, take, move or free any node, so every walk goes over a copy of the handles.
std::vector<Ref<Node>> handles(const std::vector<std::unique_ptr<Node>>& nodes) {
    std::vector<Ref<Node>> refs;
    refs.reserve(nodes.size());
    for (const auto& node : nodes) refs.emplace_back(*node);
    return refs;
}

int depth(const Node* node) {
    int steps = 0;
    for (; node; node = node->parent()) ++steps;
    return steps;
}

}  // namespace

Node::~Node() = default;

// --- the family ---

Node& Node::add(std::unique_ptr<Node> child, int at) {
    assert(child && !child->parent_ && child.get() != this);
    const Ref<Node> self = *this;
    Node& added = *child;
    added.parent_ = this;
    // The name may be taken among the new siblings, so it is set again to get a number if needed.
    if (!added.name_.empty()) added.set_name(added.name_);
    added.parent_changed();
    const bool last = at < 0 || at > static_cast<int>(children_.size());
    children_.insert(last ? children_.end() : children_.begin() + at, std::move(child));
    count_updating(added.updating_count_);

    if (tree_) {
        const Ref<Node> ref = added;
        added.enter_tree(*tree_);
        // The entering hooks may have destroyed the child or taken it out again.
        if (ref && added.tree_) added.become_ready();
    }
    if (self) tell_children_changed();
    return added;
}

std::unique_ptr<Node> Node::take() {
    assert(parent_);
    if (tree_) leave_tree();
    if (!parent_) return nullptr;  // one of its own hooks was faster
    Node& family = *parent_;
    // The whole branch goes with this node, so its sum leaves the family's count and that of the
    // parents above.
    family.count_updating(-updating_count_);
    // The place is looked up only after the exit hooks, which may have moved the siblings.
    const auto place = family.children_.begin() + index();
    auto self = std::move(*place);
    family.children_.erase(place);
    parent_ = nullptr;
    parent_changed();
    family.tell_children_changed();
    return self;
}

void Node::tell_children_changed() {
    const Ref<Node> self = *this;
    if (tree_) ++tree_->structure_version_;
    children_changed();
    // Needs both checks: the hook may have destroyed this node, and without `rare_` nobody has
    // asked for the signal.
    if (self && rare_) rare_->child_order_changed.emit();
}

void Node::free() {
    if (freed_) return;
    // Outside the tree there is no queue to wait in, so the node goes at once. It needs a parent,
    // as take() does.
    if (!tree_) return free_now();
    // Stops its updates from now on, though it stays in the tree until the queue is worked off.
    freed_ = true;
    tree_->freed_.emplace_back(*this);
}

void Node::free_now() {
    // Whoever is leaving may stand below this node, in the middle of a hook.
    if (tree_ && tree_->leaving_nodes_ > 0) return free();
    destroy(take());
}

void Node::free_children() {
    // Asks anew each round, since the exit hooks run by take() may add or remove children.
    while (!children_.empty()) {
        auto child = children_.back()->take();
        if (tree_)
            tree_->dispose(std::move(child));
        else
            destroy(std::move(child));
    }
}

void Node::destroy(std::unique_ptr<Node> node) {
    // Left to the destructors alone, a derived node's own part would be gone before its children.
    // Here the last child goes first, and each is off the list before it is destroyed.
    while (node && !node->children_.empty()) {
        auto last = std::move(node->children_.back());
        node->children_.pop_back();
        destroy(std::move(last));
    }
}

int Node::index() const {
    assert(parent_);
    const auto& siblings = parent_->children_;
    const auto self =
        std::ranges::find_if(siblings, [this](const auto& n) { return n.get() == this; });
    return static_cast<int>(self - siblings.begin());
}

void Node::move_to(int to) {
    auto& siblings = parent_->children_;
    const int from = index();
    to = std::clamp(to, 0, static_cast<int>(siblings.size()) - 1);
    if (from == to) return;
    const auto first = siblings.begin();
    // `to` is the index after the move. In A B C D, moving 1 to 3 gives A C D B, and moving 3 to 1
    // gives A D B C.
    if (from < to)
        std::rotate(first + from, first + from + 1, first + to + 1);
    else
        std::rotate(first + to, first + from, first + from + 1);
    parent_->tell_children_changed();
}

void Node::raise() { move_to(static_cast<int>(parent_->children_.size()) - 1); }

bool Node::is_below(const Node& ancestor) const {
    for (const Node* node = parent_; node; node = node->parent_)
        if (node == &ancestor) return true;
    return false;
}

bool Node::precedes(const Node& other) const {
    const Node *a = this, *b = &other;
    const int depth_a = depth(a), depth_b = depth(b);
    // Lifts the deeper node to the depth of the other. If both then meet, one is above the other
    // and the shallower comes first; a node does not precede itself.
    for (int i = depth_a; i > depth_b; --i) a = a->parent_;
    for (int i = depth_b; i > depth_a; --i) b = b->parent_;
    if (a == b) return depth_a < depth_b;
    while (a->parent_ != b->parent_) a = a->parent_, b = b->parent_;
    // Without a common root both climbs end at null parents, and the answer is false.
    return a->parent_ && a->index() < b->index();
}

// --- names ---

void Node::set_name(std::string name) {
    std::string free_name = name;
    const auto is_taken = [&] {
        return std::ranges::any_of(parent_->children_, [&](const auto& sibling) {
            return sibling.get() != this && sibling->name_ == free_name;
        });
    };
    // The number is added to the name asked for: with "Slot" and "Slot2" taken, the result is
    // "Slot3". An empty name may repeat.
    for (int number = 2; parent_ && !name.empty() && is_taken(); ++number)
        free_name = name + std::to_string(number);
    name_ = std::move(free_name);
}

Node* Node::child(std::string_view name) const {
    for (const auto& node : children_)
        if (node->name_ == name) return node.get();
    return nullptr;
}

Node* Node::find_below(std::string_view name) const {
    for (const auto& node : children_) {
        if (node->name_ == name) return node.get();
        if (Node* found = node->find_below(name)) return found;
    }
    return nullptr;
}

// --- life in the tree ---

void Node::enter_tree(Tree& tree) {
    const Ref<Node> self = *this;
    const int entry = ++entries_;  // a hook may take this node out and add it again
    tree_ = home_ = &tree;
    tree.entered(*this);
    enter();
    for (const auto& [kinds, signal] : tree.node_added_) {
        // `tree_` alone is not enough: if a hook took this node out and added it again, the inner
        // call has done the whole entry, and going on would announce the node twice.
        if (!self || !tree_ || entry != entries_) return;
        if (kinds & kinds_) signal.emit(*this);
    }
    if (!self || entry != entries_) return;
    for (const auto& node : handles(children_)) {
        if (!self || !tree_ || entry != entries_) return;
        // Children that a hook has added are in the tree already and must not enter again.
        if (node && node->parent_ == this && !node->tree_) node->enter_tree(tree);
    }
}

void Node::become_ready() {
    const Ref<Node> self = *this;
    for (const auto& node : handles(children_)) {
        if (!self || !tree_) return;
        if (node && node->parent_ == this && node->tree_) node->become_ready();
    }
    // A node that comes back to the tree stops here, but its children were visited above, since
    // new ones may be among them.
    if (!self || !tree_ || ready_) return;
    ready_ = true;
    ready();
}

void Node::leave_tree() {
    // A hook may call take() on the node that is leaving. The inner call then returns here at once
    // and unlinks the node, and the outer take() finds no parent.
    if (std::exchange(leaving_, true)) return;
    Tree& tree = *tree_;
    // While this is above 0, free_now() only queues, so no node is destroyed by it under a running
    // hook.
    ++tree.leaving_nodes_;
    leave_children();
    for (const auto& [kinds, signal] : tree.node_leaving_)
        if (kinds & kinds_) signal.emit(*this);
    exit();
    leave_children();  // whom the hooks have added or moved
    tree.left(*this);
    --tree.leaving_nodes_;
    // Cleared after the hooks, which can still use the tree.
    tree_ = nullptr;
    leaving_ = false;
}

// Whole worlds leave in one frame, so this allocates nothing. Whom it misses because a hook has
// moved the others is found in the second round.
void Node::leave_children() {
    // Hooks may shrink the list. If index 4 of 5 children was just handled and 2 are left, `i`
    // becomes 2 and the next index is 1.
    for (std::size_t i = children_.size(); i-- > 0; i = std::min(i, children_.size()))
        if (children_[i]->tree_) children_[i]->leave_tree();
}

void Node::set_updating(bool on) {
    if (updating_ == on) return;
    updating_ = on;
    count_updating(on ? 1 : -1);
}

void Node::set_update_priority(int priority) { update_priority_ = priority; }

void Node::count_updating(int change) {
    if (change == 0) return;
    // Keeps the count of each parent equal to its own flag plus the counts of its children.
    for (Node* node = this; node; node = node->parent_) node->updating_count_ += change;
}

// --- what few nodes have ---

Node::Rare& Node::rare() {
    if (!rare_) rare_ = std::make_unique<Rare>();
    return *rare_;
}

void Node::join_group(std::string_view group) {
    if (in_group(group)) return;
    rare().groups.emplace_back(group);
    // Outside the tree only the node's own list remembers the group.
    if (tree_) tree_->groups_[std::string(group)].push_back(this);
}

bool Node::in_group(std::string_view group) const {
    return rare_ && std::ranges::find(rare_->groups, group) != rare_->groups.end();
}

Signal<>& Node::child_order_changed() { return rare().child_order_changed; }

void* Node::find_service(std::type_index type) const {
    const auto& services = tree().services_;
    const auto found = services.find(type);
    return found == services.end() ? nullptr : found->second;
}

std::any* Node::find_extra(std::type_index type) const {
    if (!rare_) return nullptr;
    for (auto& [key, value] : rare_->extras)
        if (key == type) return &value;
    return nullptr;
}

std::any& Node::put_extra(std::type_index type, std::any value) {
    // The reference lasts until an extra of a new type is added or one is erased, as either can
    // move the entries.
    if (auto* found = find_extra(type)) return *found = std::move(value);
    return rare().extras.emplace_back(type, std::move(value)).second;
}

void Node::erase_extra(std::type_index type) {
    if (rare_) std::erase_if(rare_->extras, [&](const auto& extra) { return extra.first == type; });
}

// --- calls for later ---

void Node::defer(Task task) { tree().schedule().defer(*this, std::move(task)); }
void Node::next_frame(Task task) { tree().schedule().next_frame(*this, std::move(task)); }
Timer Node::after(double seconds, Task task) {
    return tree().schedule().after(*this, seconds, std::move(task));
}
Timer Node::after_real(double seconds, Task task) {
    return tree().schedule().after_real(*this, seconds, std::move(task));
}
Timer Node::every(double seconds, Task task) {
    return tree().schedule().every(*this, seconds, std::move(task));
}

void Coalesced::operator()() {
    if (asked_) return;
    asked_ = true;
    // A task that asks for itself again waits for the next frame, so it cannot keep the current
    // one from ending.
    if (running_)
        owner_.next_frame([this] { run(); });
    else
        owner_.defer([this] { run(); });
}

void Coalesced::run() {
    const Ref<Node> owner = owner_;
    // Cleared before the task, so that a request from within it counts as a new one.
    asked_ = false;
    running_ = true;
    task_();
    // The task may destroy the owner, and this object with it if it is a member.
    if (owner) running_ = false;
}

}  // namespace kv
