#pragma once

#include <algorithm>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>

#include "engine/base/object.h"

namespace kv {

enum class Once { no, yes };

// One listener of one signal.
class Connection {
public:
    Connection() = default;
    void cut();
    bool connected() const;
    friend bool operator==(const Connection& a, const Connection& b) { return a.link_ == b.link_; }

private:
    template <class...>
    friend class Signal;
    struct Link {
        Id owner;
        Once once;
        bool connected = true;
    };
    explicit Connection(std::shared_ptr<Link> link) : link_(std::move(link)) {}
    std::shared_ptr<Link> link_;
};

inline void Connection::cut() {
    if (link_) link_->connected = false;
}
inline bool Connection::connected() const {
    return link_ && link_->connected && Object::find(link_->owner);
}

// Calls its listeners in order of connection. While it does so, new listeners wait for the next
// emission, cut ones are not called any more, and the signal itself may be destroyed.
template <class... A>
class Signal {
public:
    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;

    // The listener vanishes with its owner.
    Connection connect(const Object& owner, std::function<void(A...)> listener,
                       Once once = Once::no) {
        if (!list_) list_ = std::make_shared<List>();
        list_->make_room();
        auto link = std::make_shared<Connection::Link>(owner.id(), once);
        list_->listeners.push_back({link, std::move(listener)});
        return Connection(std::move(link));
    }

    template <class T>
    Connection connect(T& owner, void (T::*listener)(A...), Once once = Once::no) {
        return connect(
            owner, [&owner, listener](A... a) { (owner.*listener)(a...); }, once);
    }

    void emit(A... args) const {
        if (!list_) return;
        const auto list = list_;  // survives this signal
        ++list->depth;
        bool gone = false;
        for (std::size_t i = 0, count = list->listeners.size(); i < count; ++i) {
            Listener& listener = list->listeners[i];
            Connection::Link& link = *listener.link;
            if (link.connected && !Object::find(link.owner)) link.connected = false;
            if (link.connected) {
                if (link.once == Once::yes) link.connected = false;
                listener.call(args...);
            }
            gone |= !link.connected;
        }
        if (--list->depth == 0 && gone) list->forget_gone();
    }

private:
    struct Listener {
        std::shared_ptr<Connection::Link> link;
        std::function<void(A...)> call;
    };
    struct List {
        std::deque<Listener> listeners;  // a deque: adding moves no listener that is being called
        int depth = 0;
        std::size_t room = 16;

        void forget_gone() {
            std::erase_if(listeners, [](const Listener& l) {
                return !l.link->connected || !Object::find(l.link->owner);
            });
        }
        // A signal that is hardly ever emitted must not collect the listeners of dead owners.
        void make_room() {
            if (depth > 0 || listeners.size() < room) return;
            forget_gone();
            room = std::max<std::size_t>(16, listeners.size() * 2);
        }
    };
    std::shared_ptr<List> list_;
};

}  // namespace kv
