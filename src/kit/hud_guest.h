#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/node.h"

namespace kv {

class Control;

// Finds room for the control that it is made in, which comes by itself, like an invitation: each
// time that shows, it gets the free place that is nearest to the wanted one. There it stays until
// something else comes to lie on it. All others keep clear of it.
//
//     panel.make<HudGuest>(Vec2(0.5f, 0), Vec2(0, 132));
class HudGuest : public Node {
public:
    // `place` and `distance` as of `dock`, in the safe part of the screen. `looks` give the control
    // its usual look and smaller ones, for screens that have no room for the first.
    explicit HudGuest(Vec2 place, Vec2 distance = {0, 0}, std::vector<Task> looks = {});

    Vec2 place, distance;  // count the next time that it looks for room
    // It is drawn above open windows, and so keeps clear of them, too.
    bool above_windows = false;

    void ready() override;
    // Lets the player drag it by `handle`. How far is kept in the settings, as of a window.
    void let_drag(Control& handle, const std::string& id);

private:
    Control& guest() const;
    void settle();
    void put();
    Rect wanted(const Rect& room) const;
    Rect find(const Rect& room) const;

    const std::vector<Task> looks_;
    std::optional<Rect> rect_;  // on the screen; none: it has yet to come
    struct Others {
        std::vector<Rect> firm, soft;  // these make way for it
        friend bool operator==(const Others&, const Others&) = default;
    } others_;            // among which it has found that
    Vec2 dragged_{0, 0};  // by the player, from the wanted place
    Coalesced settle_{*this, &HudGuest::settle};
};

}  // namespace kv
