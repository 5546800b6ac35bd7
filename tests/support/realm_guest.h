#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "realm/accounts.h"
#include "realm/bag.h"
#include "realm/world.h"

namespace kv::realm {

// The realm without a network, its time as fast as it can pass.
struct Place {
    explicit Place(Scene scene) : world(std::move(scene), clock) { clock.hold(); }
    void pass(int ms) {
        constexpr int STEP_MS = 250;
        for (; ms > 0; ms -= STEP_MS) {
            clock.advance(std::min(ms, STEP_MS));
            world.tick();
        }
    }
    Clock clock;
    World world;
};

// A player in it, whose things the test may touch.
class Guest : Line {
public:
    Guest(Place& place, const std::string& name, int level = 1, int class_id = 0)
        : Line({}, "", place.clock, none_),
          place_(place),
          who_(make_character({.name = name, .class_id = class_id}, level)) {
        who_.obj_id = place.world.new_obj_id();
        place.world.characters[name] = who_.obj_id;
        come();
    }
    ~Guest() { go(); }

    void come() { self = &place_.world.enter(who_, *this); }
    void go() {
        if (self) place_.world.leave(*std::exchange(self, nullptr));
    }
    void say(const auto& message) { say(write(message).data); }
    void say(const Bytes& packet) { place_.world.receive(*self, packet); }

    // The next such message that fits; what came before it is forgotten.
    template <class Message>
    std::optional<Message> hears(const std::function<bool(const Message&)>& fits = [](const auto&) {
        return true;
    }) {
        for (; !heard_.empty(); heard_.pop_front())
            if (is<Message>(heard_.front()))
                if (const auto message = read<Message>(heard_.front()); fits(message))
                    return heard_.pop_front(), message;
        return {};
    }

    std::deque<Bytes> hears_all() { return std::exchange(heard_, {}); }  // since the last call

    ItemRecord* thing(std::int32_t kind) {
        for (auto& [obj, item] : self->extra<Bag>().items)
            if (item.id == kind) return &item;
        return nullptr;
    }

    Actor* self = nullptr;  // null: he is away

private:
    void send(const Packet& packet) override { heard_.push_back(packet.data); }

    Fault none_;
    Place& place_;
    CharacterSummary who_;
    std::deque<Bytes> heard_;
};

}  // namespace kv::realm
