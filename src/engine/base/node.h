#pragma once

#include <any>
#include <cassert>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/base/object.h"
#include "engine/base/schedule.h"
#include "engine/base/signal.h"

namespace kv {

class Tree;

// A part of the running program: it owns its children, is updated once a frame when it asks for it,
// and reaches the services of the program through its tree. Main thread.
class Node : public Object {
public:
    Node() = default;
    ~Node() override;

    // --- the family ---

    Node* parent() const { return parent_; }
    const std::vector<std::unique_ptr<Node>>& children() const { return children_; }

    // Takes the child in before `at` (-1: last) and runs its entering hooks before it returns.
    Node& add(std::unique_ptr<Node> child, int at = -1);
    template <class T, class... A>
    T& make(A&&... args) {
        return static_cast<T&>(add(std::make_unique<T>(std::forward<A>(args)...)));
    }

    std::unique_ptr<Node> take();  // out of its parent, alive
    void free();                   // destroyed at the end of the frame; in the tree until then
    void free_now();               // from within an exit hook: as `free()`
    void free_children();          // out of the tree at once, destroyed at the end of the frame

    int index() const;  // among the siblings
    void move_to(int index);
    void raise();  // becomes the last child: the one drawn on top
    bool is_below(const Node& ancestor) const;
    bool precedes(const Node& other) const;  // in tree order, parents before their children

    // --- names: free text; an equal sibling gets a number ---

    const std::string& name() const { return name_; }
    void set_name(std::string name);
    Node* child(std::string_view name) const;
    Node* find_below(std::string_view name) const;  // depth first
    template <class T>
    T* child() const {
        for (const auto& c : children_)
            if (auto* found = dynamic_cast<T*>(c.get())) return found;
        return nullptr;
    }
    template <class T>
    T* find_below() const {
        for (const auto& c : children_) {
            if (auto* found = dynamic_cast<T*>(c.get())) return found;
            if (auto* found = c->template find_below<T>()) return found;
        }
        return nullptr;
    }
    template <class T>
    T* ancestor() const {
        for (Node* n = parent_; n; n = n->parent_)
            if (auto* found = dynamic_cast<T*>(n)) return found;
        return nullptr;
    }

    // --- life in the tree ---

    bool in_tree() const { return tree_ != nullptr; }
    // Outside the tree: the one that it was in last, so that a parked node can still hear signals.
    Tree& tree() const {
        assert(home_);
        return *home_;
    }
    // A service of the program, for example `service<Clock>()`.
    template <class T>
    T& service() const {
        void* found = find_service(typeid(T));
        assert(found);
        return *static_cast<T*>(found);
    }

    virtual void enter() {}             // each time, parents first
    virtual void ready() {}             // once in a node's life, children first
    virtual void update(double dt) {}   // game seconds; only after `set_updating(true)`
    virtual void exit() {}              // children first, the last sibling first
    virtual void children_changed() {}  // one came, went or moved

    void set_updating(bool on);
    void set_update_priority(int priority);  // low first; default 0

    // What `Tree::node_added` tells apart with one comparison; a node may be of several kinds.
    enum Kind : std::uint32_t {
        CONTROL = 1,
        CANVAS_LAYER = 2,
        NODE_3D = 4,
        LABEL_3D = 8,
        MESH = 16,
    };
    std::uint32_t kinds() const { return kinds_; }

    void join_group(std::string_view group);
    bool in_group(std::string_view group) const;

    Signal<>& child_order_changed();

    // --- calls for later (see Schedule): after the first entry, dropped with this node ---

    void defer(Task task);
    void next_frame(Task task);
    Timer after(double seconds, Task task);
    Timer after_real(double seconds, Task task);
    Timer every(double seconds, Task task);

    // --- data that foreign code hangs on a node, one value a type ---

    template <class T>
    T* extra() const {
        auto* found = find_extra(typeid(T));
        return found ? std::any_cast<T>(found) : nullptr;
    }
    template <class T>
    T& set_extra(T value) {
        return *std::any_cast<T>(&put_extra(typeid(T), std::move(value)));
    }
    template <class T>
    void drop_extra() {
        erase_extra(typeid(T));
    }

protected:
    explicit Node(std::uint32_t kinds) : kinds_(kinds) {}

    virtual void parent_changed() {}  // before any other hook, and outside the tree too

private:
    friend class Tree;

    // What few nodes have.
    struct Rare {
        std::vector<std::string> groups;
        std::vector<std::pair<std::type_index, std::any>> extras;
        Signal<> child_order_changed;
    };
    Rare& rare();

    void* find_service(std::type_index type) const;
    std::any* find_extra(std::type_index type) const;
    std::any& put_extra(std::type_index type, std::any value);
    void erase_extra(std::type_index type);

    void enter_tree(Tree& tree);
    void become_ready();
    void leave_tree();
    void leave_children();
    void count_updating(int change);
    bool updates_now() const { return tree_ && updating_ && !freed_; }
    void tell_children_changed();
    static void destroy(std::unique_ptr<Node> node);  // children first

    Tree* tree_ = nullptr;
    Tree* home_ = nullptr;
    Node* parent_ = nullptr;
    std::vector<std::unique_ptr<Node>> children_;
    std::string name_;
    std::unique_ptr<Rare> rare_;
    std::uint32_t kinds_ = 0;
    int update_priority_ = 0;
    int updating_count_ = 0;  // this node and those below it
    int entries_ = 0;         // how often it has entered a tree
    bool updating_ = false;
    bool ready_ = false;
    bool freed_ = false;
    bool leaving_ = false;
};

// Any number of requests in a frame give one run at its end. A request from within the run gives
// one in the next frame.
//
//     Coalesced redraw{*this, &Bag::rebuild};   // asked as redraw()
class Coalesced {
public:
    template <class T>
    Coalesced(T& owner, void (T::*task)())
        : owner_(owner), task_([&owner, task] { (owner.*task)(); }) {}

    void operator()();

private:
    void run();

    Node& owner_;
    Task task_;
    bool asked_ = false;
    bool running_ = false;
};

}  // namespace kv
