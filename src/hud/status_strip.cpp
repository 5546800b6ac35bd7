/*
 * Shows battery, frame rate and the client's delay as small icons with numbers in one line.
 * StatusStrip gathers the values on two timers, the battery less often than the rest, and hands
 * them to Line, which turns them into a list of items and redraws if something has changed.
 * Measuring and drawing walk the same items with the same advance(), so the panel fits its
 * content. While the line is hidden, neither battery nor values are brought up to date.
 */
#include "hud/status_strip.h"

#include <array>

#include "core/config.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "hud/ping_probe.h"
#include "kit/hud_element.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "kit/ui_style.h"

namespace kv {

class StatusStrip::Line : public Control {
public:
    Line() {
        constexpr float RIGHT = 96, TOP = 2;
        dock({1, 0}, {RIGHT, TOP});
    }

    struct Values {
        Battery battery;
        int fps = 0;
        std::optional<int> delay_ms;
        friend bool operator==(const Values& a, const Values& b) {
            return a.battery.percent == b.battery.percent &&
                   a.battery.charging == b.battery.charging && a.fps == b.fps &&
                   a.delay_ms == b.delay_ms;
        }
    };
    void show(const Values& values) {
        // Stores the new values and compares the old ones in one step; when they are equal,
        // neither the layout nor the drawing is touched.
        if (std::exchange(values_, values) == values) return;
        items_.clear();
        // A negative percentage means that there is no battery to show.
        if (values.battery.percent >= 0) add_battery();
        // 50 frames and more are good, 25 to 49 a warning, fewer bad. For the delay below, less is
        // better: 39 is good, 40 a warning, 100 bad.
        items_.push_back({&Line::draw_screen, std::to_string(values.fps), ICON,
                          judged(values.fps >= 50, values.fps >= 25)});
        if (values.delay_ms)
            items_.push_back({&Line::draw_clock, service<I18n>().t("%d мс", *values.delay_ms), ICON,
                              judged(*values.delay_ms < 40, *values.delay_ms < 100)});
        float width = 10;
        for (const Item& item : items_) width += advance(item);
        set_min_size({width, HEIGHT});
        redraw();
    }

    void draw(Canvas& canvas) override {
        UiStyle::panel(0.5f, 0, false)->draw(canvas, area());
        Vec2 at{8, HEIGHT / 2};
        for (const Item& item : items_) {
            (this->*item.draw_icon)(canvas, at, item.colour);
            // Icons are drawn around the middle line, but text sits on its baseline, hence the
            // shift down by about 5 units.
            canvas.text(at + Vec2(item.icon_width, FONT * 0.36f), item.text,
                        {.size = FONT, .colour = item.colour, .outline = 3});
            at.x += advance(item);
        }
    }

private:
    static constexpr float HEIGHT = 22, FONT = 14, ICON = 22, GAP = 12;
    static constexpr Colour WARNING = GOLD;

    // One icon with its number, both in the same colour. The icon's method gets the middle of its
    // left edge and has icon_width to itself before the text begins.
    struct Item {
        void (Line::*draw_icon)(Canvas& canvas, Vec2 at, Colour colour);  // left middle
        std::string text;
        float icon_width;
        Colour colour;
    };

    float advance(const Item& item) {
        return item.icon_width + ui().fonts().width(item.text, FONT) + GAP;
    }
    static Colour judged(bool good, bool fair) { return good ? GOOD : fair ? WARNING : BAD; }

    void add_battery() {
        constexpr int LOW = 15;
        constexpr float BOLT = 10;
        const auto& [percent, charging] = values_.battery;
        // Charging widens the icon from 22 to 32 to make room for the bolt, and its colour wins
        // over the low one: 10 % is GOOD on the charger and BAD off it.
        items_.push_back({&Line::draw_battery, std::to_string(percent) + "%",
                          charging ? ICON + BOLT : ICON,
                          charging         ? GOOD
                          : percent <= LOW ? BAD
                                           : TEXT});
    }

    void draw_battery(Canvas& canvas, Vec2 at, Colour colour) {
        canvas.frame({at + Vec2(0, -5), {16, 10}}, colour, 1.5f);
        canvas.rect({at + Vec2(16, -2.5f), {2, 5}}, colour);
        // The filling has 12 of the frame's 16 units, 2 being left free on either side: 50 % fills
        // 6. The cap keeps a larger percentage inside the frame.
        const float share = static_cast<float>(std::min(values_.battery.percent, 100)) / 100;
        canvas.rect({at + Vec2(2, -3), {12 * share, 6}}, colour);
        if (!values_.battery.charging) return;
        std::array<Vec2, 6> bolt{{{4, -7}, {-1, 1}, {2, 1}, {0, 7}, {6, -1}, {3, -1}}};
        for (Vec2& corner : bolt) corner += at + Vec2(21, 0);
        // The dark outline comes first, so that the filled bolt covers its inner half.
        canvas.line(bolt, BLACK, 2, true);
        canvas.polygon(bolt, WARNING);
    }
    void draw_screen(Canvas& canvas, Vec2 at, Colour colour) {
        canvas.frame({at + Vec2(0, -6), {16, 10}}, colour, 1.5f);
        canvas.rect({at + Vec2(6, 5), {4, 2}}, colour);
    }
    void draw_clock(Canvas& canvas, Vec2 at, Colour colour) {
        const Vec2 centre = at + Vec2(8, 0);
        canvas.ring(centre, 6.5f, colour, 1.5f);
        canvas.line(centre, centre + Vec2(0, -4.5f), colour, 1.5f);
        canvas.line(centre, centre + Vec2(3.5f, 0), colour, 1.5f);
    }

    Values values_;
    std::vector<Item> items_;
};

void StatusStrip::ready() {
    constexpr double REFRESH_EVERY = 1.5, BATTERY_EVERY = 10;  // seconds
    // Made whatever the setting says, so the delay goes on being measured while the line is
    // hidden.
    probe_ = &make<PingProbe>();
    auto& area = make<Control>();
    service<Platform>().fit_safe(area);
    line_ = &area.make<Line>();
    mark_hud(*line_, {.id = "status"});
    auto& settings = service<SettingsUi>();
    // The order matters: both calls return early on a hidden line, and refresh() shows the battery
    // that was read just before it.
    const auto follow = [this, &settings] {
        line_->set_visible(settings.status_bar());
        read_battery();
        refresh();
    };
    settings.value_changed.connect(*this, [follow](const std::string& key) {
        if (key == "status_bar") follow();
    });
    follow();
    every(REFRESH_EVERY, [this] { refresh(); });
    every(BATTERY_EVERY, [this] { read_battery(); });
}

void StatusStrip::read_battery() {
    if (!line_->visible()) return;
    const auto& config = service<Config>();
    // A whole number in this hook replaces the device's battery, and the second hook then decides
    // on charging; otherwise the real state is asked for.
    const auto made_up = strict_int(config.hook("TYV_STATUS_BATTERY"));
    battery_ = made_up
                   ? Battery{saturated<int>(*made_up), config.hook("TYV_STATUS_CHARGING") == "1"}
                   : service<Process>().battery();
}

void StatusStrip::refresh() {
    service<HangWatch>().at(HangWatch::PHASE_STATUS);
    if (!line_->visible()) return;
    std::optional<int> delay;
    // The fraction is cut off, 39.9 becoming 39, so changes below a millisecond often cause no
    // redraw.
    if (probe_->delay_ms) delay = static_cast<int>(*probe_->delay_ms);
    line_->show(
        {.battery = battery_, .fps = tree().clock().frames_last_second(), .delay_ms = delay});
}

}  // namespace kv
