#include "hud/screen_messages.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/power.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "kit/palette.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {

void ScreenMessages::ready() {
    service<Net>().on(*this, &ScreenMessages::take);
    service<Power>().message.connect(*this, [this](Power::Message& message) {
        constexpr int MS = 10'000;
        show_message(message.text, TOP, MS, true);
        message.shown = true;
    });
}

void ScreenMessages::take(const ScreenMessage& message) {
    std::string text;
    auto& data = service<GameData>();
    if (message.type == 0 && message.message > 0 &&
        !data.entry("sysmsg", message.message).is_null())
        text = data.sysmsg(message.message);
    if (text.empty()) text = message.text;
    if (!text::trim(text).empty())
        show_message(text, message.place, message.ms, message.small != 0);
}

void ScreenMessages::show_message(const std::string& text, std::int32_t place, int ms, bool small) {
    constexpr float WIDTH = 760, MARGIN = 12;
    constexpr int MOST_LINES = 5;  // the player wants to see the world, too
    struct Spot {
        float x;  // from the middle of the screen
        Align align;
        float anchor, y;  // of the top edge, from there
    };
    constexpr Spot LEFT{-560, Align::start, 0, 118}, CENTRE{-380, Align::centre, 0, 118},
        RIGHT{-200, Align::end, 0, 118};
    constexpr auto lowered = [](Spot spot, float anchor, float y) {
        spot.anchor = anchor, spot.y = y;
        return spot;
    };
    constexpr std::array<Spot, PLACES> SPOTS{CENTRE,
                                             LEFT,
                                             CENTRE,
                                             RIGHT,
                                             lowered(LEFT, 0.5f, -170),
                                             lowered(CENTRE, 0.5f, -170),
                                             lowered(RIGHT, 0.5f, -170),
                                             lowered(CENTRE, 1, -260),
                                             lowered(RIGHT, 1, -260)};
    const auto at = place > 0 && place < std::ssize(SPOTS) ? static_cast<std::size_t>(place) : 0;
    const Spot& spot = SPOTS[at];
    if (shown_[at]) shown_[at]->free();

    constexpr Colour LIGHT = Colour::hex(0xffe08a);
    auto& label = make<Paragraph>(text, small ? 22.0f : 30.0f, LIGHT);
    label.set_style(Measure::outline, 6);
    label.set_wrap(true, MOST_LINES);
    label.set_ellipsis(true);
    label.set_align(spot.align, Align::start);
    label.set_anchors({0.5f, spot.anchor, 0.5f, spot.anchor});
    const float room = ui().size().x / 2 - MARGIN;  // to both sides; little in a large interface
    const float left = std::clamp(spot.x, -room, room - WIDTH);
    label.set_offsets({left, spot.y, left + WIDTH, spot.y});
    shown_[at] = label;

    constexpr double LEAST = 1, MOST = 20, FADE = 0.6;  // seconds
    Tween(label)
        .to(label.tint.a, 0, {FADE, Curve::linear, std::clamp(ms / 1000.0, LEAST, MOST)})
        .then([&label] { label.free(); });
}

}  // namespace kv
