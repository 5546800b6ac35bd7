#include "hud/screen_messages.h"

#include <algorithm>

#include "core/platform.h"
#include "core/power.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "kit/hud_element.h"
#include "kit/news_line.h"
#include "kit/palette.h"
#include "kit/server_message.h"
#include "net/net.h"

namespace kv {
namespace {

struct Spot {
    float x;  // from the middle of the screen
    Align align;
    float anchor, y;  // of the top edge, from there
};
constexpr Spot LEFT{-560, Align::start, 0, 118}, CENTRE{-380, Align::centre, 0, 118},
    RIGHT{-200, Align::end, 0, 118};

constexpr Spot lowered(Spot spot, float anchor, float y) {
    spot.anchor = anchor, spot.y = y;
    return spot;
}
constexpr Spot SPOTS[]{CENTRE,
                       LEFT,
                       CENTRE,
                       RIGHT,
                       lowered(LEFT, 0.5f, -170),
                       lowered(CENTRE, 0.5f, -170),
                       lowered(RIGHT, 0.5f, -170),
                       lowered(CENTRE, 1, -260),
                       lowered(RIGHT, 1, -260)};

struct Span {
    float left, right;
};

// Of what is free at this height: a large interface brings closer what stands in the corners.
Span free_between(const Node& from, float y) {
    constexpr float MARGIN = 12, LEAST = 300;
    const Rect safe = from.service<Platform>().safe_rect();
    const Span all{safe.at.x + MARGIN, safe.end().x - MARGIN};
    Span free = all;
    for (const char* corner : {"hud", "minimap"}) {
        const auto rect = hud_rect(from, corner);
        if (!rect || rect->end().y <= y) continue;
        if (rect->centre().x < safe.centre().x)
            free.left = std::max(free.left, rect->end().x + MARGIN);
        else
            free.right = std::min(free.right, rect->at.x - MARGIN);
    }
    return free.right - free.left < LEAST ? all : free;
}

}  // namespace

void ScreenMessages::ready() {
    // The corners may come, grow and go while a message stands.
    every(0.5, [this] {
        for (std::size_t at = 0; at < shown_.size(); ++at)
            if (shown_[at]) place(at);
        if (service<Power>().world.covered) return;
        for (const ScreenMessage& message : std::exchange(unseen_, {})) take(message);
    });
    service<Net>().on(*this, &ScreenMessages::take);
    service<Power>().message.connect(*this, [this](Power::Message& message) {
        constexpr int MS = 10'000;
        show_message(message.text, TOP, MS, true);
        message.shown = true;
    });
}

void ScreenMessages::take(const ScreenMessage& message) {
    if (service<Power>().world.covered) return unseen_.push_back(message);
    const std::string text = words_of(*this, message);
    if (!text.empty()) show_message(text, message.place, message.ms, message.small != 0);
}

void ScreenMessages::show_message(const std::string& text, std::int32_t place, int ms, bool small) {
    constexpr int MOST_LINES = 5;  // the player wants to see the world, too
    const auto at = place > 0 && place < std::ssize(SPOTS) ? static_cast<std::size_t>(place) : 0;
    if (shown_[at]) shown_[at]->free();

    constexpr Colour LIGHT = Colour::hex(0xffe08a);
    auto& label = make<Paragraph>(text, small ? 22.0f : 30.0f, LIGHT);
    label.set_style(Measure::outline, 6);
    label.set_wrap(true, MOST_LINES);
    label.set_ellipsis(true);
    label.set_align(SPOTS[at].align, Align::start);
    shown_[at] = label;
    this->place(at);

    constexpr double LEAST = 1, MOST = 20, FADE = 0.6;  // seconds
    Tween(label)
        .to(label.tint.a, 0, {FADE, Curve::linear, std::clamp(ms / 1000.0, LEAST, MOST)})
        .then([&label] { label.free(); });
}

void ScreenMessages::place(std::size_t at) {
    constexpr float WIDEST = 760;
    static_assert(std::size(SPOTS) == PLACES);
    const Spot& spot = SPOTS[at];
    const Vec2 screen = ui().size();
    const float middle = screen.x / 2;
    const Rect wanted{{middle + spot.x, spot.y}, {WIDEST, 0}};
    const float top = spot.anchor == 0 ? below_news(*this, wanted) : spot.y;
    const Span free = free_between(*this, spot.anchor * screen.y + top);
    const float width = std::min(WIDEST, free.right - free.left);
    const float left = std::max(free.left, std::min(middle + spot.x, free.right - width)) - middle;
    shown_[at]->set_anchors({0.5f, spot.anchor, 0.5f, spot.anchor});
    shown_[at]->set_offsets({left, top, left + width, top});
}

}  // namespace kv
