#pragma once

#include <map>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/base/node.h"

namespace kv {

// Something that ends when its owner leaves the tree.
struct Ending {
    virtual void cancel() = 0;

protected:
    ~Ending() = default;
};

// All living nodes below one root, with the services they reach and the signals of the frame.
class Tree {
public:
    Tree(Clock& clock, Schedule& schedule);
    ~Tree();

    Node& root() { return *root_; }
    Clock& clock() { return clock_; }
    Schedule& schedule() { return schedule_; }
    int node_count() const { return node_count_; }
    // Rises whenever a node comes, goes or moves among its siblings.
    std::uint64_t structure_version() const { return structure_version_; }

    // --- services: one object a type, owned elsewhere and living as long as the tree ---

    template <class T>
    void provide(T& service) {
        services_[typeid(T)] = &service;
    }
    template <class T>
    void withdraw() {
        services_.erase(typeid(T));
    }
    template <class T>
    T* find_service() const {
        const auto found = services_.find(typeid(T));
        return found == services_.end() ? nullptr : static_cast<T*>(found->second);
    }
    template <class T>
    T& service() const {
        T* found = find_service<T>();
        assert(found);
        return *found;
    }

    // --- signals of the frame, in this order ---

    Signal<> frame_start;  // before node updates
    Signal<> fixed_tick;   // once a frame, at any time scale
    Signal<> before_draw;  // all places are final; listeners move, show and fill, but add nothing
    Signal<> after_draw;   // the frame is on the screen, unless the window is minimised

    Signal<> leaving;  // the application ends; everything still stands

    // --- nodes ---

    // Raised for every node of any of these kinds, each time it enters, its parents already inside.
    Signal<Node&>& node_added(std::uint32_t kinds) { return node_added_[kinds]; }
    // Raised before such a node leaves, its parents still inside.
    Signal<Node&>& node_leaving(std::uint32_t kinds) { return node_leaving_[kinds]; }

    std::vector<Node*> group(std::string_view name) const;  // in tree order

    // Destroys a node that is outside the tree at the end of the frame.
    void dispose(std::unique_ptr<Node> node);

    void cancel_with(const Node& owner, Ending& ending) { endings_.emplace(owner.id(), &ending); }
    void forget(Id owner, Ending& ending);

    // The steps of the frame.
    void update(double dt);
    void destroy_freed();
    bool has_freed() const { return !freed_.empty() || !disposed_.empty(); }

    void clear();  // everything below the root leaves, the last child first

private:
    friend class Node;

    struct Planned {
        int priority;
        Ref<Node> node;
    };

    void entered(Node& node);
    void left(Node& node);
    void plan_updates(Node& node);

    Clock& clock_;
    Schedule& schedule_;
    std::unordered_map<std::type_index, void*> services_;
    std::map<std::uint32_t, Signal<Node&>> node_added_, node_leaving_;
    std::map<std::string, std::vector<Node*>, std::less<>> groups_;
    std::unordered_multimap<Id, Ending*> endings_;  // by owner
    std::vector<Planned> updates_;                  // kept to spare allocations
    std::vector<Ref<Node>> freed_;
    std::vector<std::unique_ptr<Node>> disposed_;
    int node_count_ = 0;
    int leaving_nodes_ = 0;  // whose hooks are running
    std::uint64_t structure_version_ = 0;
    std::unique_ptr<Node> root_;
};

}  // namespace kv
