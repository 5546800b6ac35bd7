/*
 * Puts large texts at one of nine places on the screen and lets them fade away. Messages from the
 * server wait in unseen_ while the loading screen covers the world; a half-second timer and each
 * new arrival try to show them. Both these and the texts from Power end in show_message(), where a
 * new text replaces the one at the same place.
 */
#include "hud/screen_messages.h"

#include <algorithm>

#include "core/platform.h"
#include "core/power.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "kit/hud_guest.h"
#include "kit/palette.h"
#include "kit/server_message.h"
#include "net/net.h"

namespace kv {
namespace {

struct Spot {
    Align align;
    float row, top;  // of the screen's height, and from there down to its first line
};
// Indexed by place. The first line stands at row * height + top: on a screen 1080 high, {0.5,
// -170} gives 370 and {1, -260} gives 820.
constexpr Spot SPOTS[]{
    {Align::centre, 0, 118},  {Align::start, 0, 118},     {Align::centre, 0, 118},
    {Align::end, 0, 118},     {Align::start, 0.5f, -170}, {Align::centre, 0.5f, -170},
    {Align::end, 0.5f, -170}, {Align::centre, 1, -260},   {Align::end, 1, -260}};

}  // namespace

void ScreenMessages::ready() {
    every(0.5, [this] { show_unseen(); });
    service<Net>().on(*this, &ScreenMessages::take);
    service<Power>().message.connect(*this, [this](Power::Message& message) {
        constexpr int MS = 10'000;
        // Waiting messages go first if the world can be seen. The text from Power is shown in
        // either case, as show_message() does not ask about the loading screen.
        show_unseen();
        show_message(message.text, TOP, MS, true);
        message.shown = true;
    });
}

void ScreenMessages::take(const ScreenMessage& message) {
    unseen_.push_back(message);
    show_unseen();
}

// In their order, once the loading screen has gone.
void ScreenMessages::show_unseen() {
    if (service<Power>().world.covered) return;
    // The list is emptied before the walk, so that no message is shown twice. One whose words turn
    // out empty is dropped.
    for (const ScreenMessage& message : std::exchange(unseen_, {})) {
        const std::string text = words_of(*this, message);
        if (!text.empty()) show_message(text, message.place, message.ms, message.small != 0);
    }
}

void ScreenMessages::show_message(const std::string& text, std::int32_t place, int ms, bool small) {
    constexpr int MOST_LINES = 5;       // the player wants to see the world, too
    constexpr float FROM_MIDDLE = 560;  // that the outer columns begin
    static_assert(std::size(SPOTS) == PLACES);
    // Numbers outside the table share entry 0: both -1 and 9 end there, and so replace each
    // other's texts.
    const auto at = place > 0 && place < std::ssize(SPOTS) ? static_cast<std::size_t>(place) : 0;
    if (shown_[at])
        shown_[at]->set_visible(false), shown_[at]->free();  // its place is free at once
    const auto& [align, row, top] = SPOTS[at];

    constexpr Colour LIGHT = Colour::hex(0xffe08a);
    auto& label = make<Paragraph>(text, small ? 22.0f : 30.0f, LIGHT);
    label.set_style(Measure::outline, 6);
    label.set_wrap(true, MOST_LINES);
    label.set_ellipsis(true);
    label.set_align(align, Align::start);
    shown_[at] = label;
    const Vec2 screen = service<Platform>().safe_rect().size;
    // On a screen 1920 wide the outer columns begin 400 from the edge; at 1120 or less they begin
    // at the edge itself.
    const float aside = std::max(0.0f, screen.x / 2 - FROM_MIDDLE);
    const float need = ui().fonts().width(label.shown_text(), label.style(Measure::font_size)) + 12;
    // Makes one layout per greatest width, from wide to narrow, and none wider than the text
    // needs: for a need of 500 they set 500, 500, 400 and 280.
    const auto look = [&label, need](float most) {
        return [&label, width = std::min(need, most)] { label.set_min_size({width, 0}); };
    };
    label.make<HudGuest>(Vec2(align == Align::start    ? 0
                              : align == Align::centre ? 0.5f
                                                       : 1,
                              0),
                         Vec2(align == Align::centre ? 0 : aside, row * screen.y + top),
                         std::vector<Task>{look(760), look(560), look(400), look(280)});

    constexpr double LEAST = 1, MOST = 20, FADE = 0.6;  // seconds
    // The time asked for is held between 1 and 20 seconds: 300 ms count as 1 second, 60000 ms as
    // 20. The label frees itself after the fade.
    Tween(label)
        .to(label.tint.a, 0, {FADE, Curve::linear, std::clamp(ms / 1000.0, LEAST, MOST)})
        .then([&label] { label.free(); });
}

}  // namespace kv
