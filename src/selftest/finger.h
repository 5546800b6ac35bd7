#pragma once

#include "engine/base/node.h"
#include "engine/engine.h"

namespace kv {

// One that the player does not have.
class Finger {
public:
    static constexpr int NUMBER = 99;

    explicit Finger(const Node& node) : input_(node.service<Engine>().ui.input) {}

    void down(Vec2 at) { send(PointerEvent::Kind::down, at); }
    void move(Vec2 to) { send(PointerEvent::Kind::move, to); }
    void up() { send(PointerEvent::Kind::up, at_); }
    void tap(Vec2 at) {
        down(at);
        up();
    }

private:
    void send(PointerEvent::Kind kind, Vec2 to) {
        const Vec2 way = kind == PointerEvent::Kind::down ? Vec2(0) : to - at_;
        at_ = to;
        input_.push(PointerEvent{
            .kind = kind, .pointer = NUMBER, .touch = true, .screen = to, .relative = way});
    }

    Input& input_;
    Vec2 at_{0, 0};
};

}  // namespace kv
