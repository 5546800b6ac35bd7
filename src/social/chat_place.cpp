#include "social/chat_place.h"

#include <algorithm>
#include <cmath>

#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "faces/shortcuts.h"
#include "kit/hud_element.h"
#include "kit/keyboard_room.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "kit/ui_royal.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr float LEFT = 12, BOTTOM = 14, ABOVE = 6, WIDEST = 520;
constexpr Vec2 OPEN_SIZE{76, 48}, ROUND_SIZE{60, 60};

// Where a button may stand, from the lower left corner of the screen up to its lower left corner.
Vec2 open_spot(int spot, float width, float panel_height) {
    const float above = BOTTOM + panel_height + ABOVE;
    if (spot == 0) return {LEFT + width + ABOVE, BOTTOM};
    return {spot == 1 ? LEFT : LEFT + width - OPEN_SIZE.x, above};
}

Vec2 round_spot(int spot) {
    constexpr float STEP = 60 + 10;
    return {LEFT + (spot == 2 ? STEP : 0), BOTTOM + (spot == 1 ? STEP : 0)};
}

void make_round(Button& button) {
    constexpr Colour FACE = Colour::hex(0x1c1812, 0.85f), EDGE = Colour::hex(0x7a5c34);
    const auto face = [&](Colour fill) {
        return flat_box(
            {.fill = fill, .border = EDGE, .border_width = 2, .radius = {30, 30, 30, 30}});
    };
    for (const Box box : {Box::normal, Box::hover}) button.set_style(box, face(FACE));
    for (const Box box : {Box::pressed, Box::hover_pressed})
        button.set_style(box, face(FACE.lightened(0.2f)));
    button.set_style(Tone::text, GOLD);
}

}  // namespace

ChatPlace::ChatPlace() : panel(make<ChatPanel>()), strip(make<SystemStrip>()) {
    fill_parent();
    const auto open = [this] { set_expanded(true); };
    open_ = &make<PushButton>("Чат", open, OPEN_SIZE, 18.0f);
    round_ = &make<PushButton>("Чат", open, ROUND_SIZE, 17.0f);
    make_round(*round_);
    bubble_ = &make<Button>("", open);
    bubble_->set_ellipsis(true);
    bubble_->set_style(Box::normal, UiStyle::panel(0.7f, 8, false));
    panel.left.connect(*this, [this] { set_expanded(false); });
    mark_hud(panel, {.id = "chat", .part = "_panel"});
    mark_hud(*round_, {.id = "chat", .part = "_round_btn"});
    mark_hud(*bubble_, {.id = "chat", .part = "_bubble"});
    mark_hud(*open_, {.id = "chat", .part = "_open_btn"});
}

void ChatPlace::ready() {
    const auto follow = [this](const std::string& key) {
        if (key == "chat_alpha") set_background();
    };
    service<SettingsUi>().value_changed.connect(*this, follow);
    ui().size_changed.connect(*this, [this] { lay_out(); });
    every(0.5, [this] { keep_clear(); });
    every(0.1, [this] { watch_keyboard(); });
    set_updating(true);
    set_background();
    lay_out();
}

void ChatPlace::update(double dt) {
    if (strip.visible()) place_strip();
    bubble_left_ -= dt;
    if (bubble_left_ <= 0) bubble_->set_visible(false);
}

// --- forms ---

void ChatPlace::set_expanded(bool on) {
    expanded_ = on;
    panel.close_channels();
    if (!on) {
        panel.stop_writing();
        set_keyboard(0);
    }
    lay_out();
}

void ChatPlace::set_compact(bool on) {
    compact_ = on;
    lay_out();
}

ChatPanel::Form ChatPlace::form() {
    if (!expanded_) return {.width = fit_width_};
    constexpr float AIR = 8, LEAST_SCALE = 0.1f;
    const float screen = ui().size().y;
    if (keyboard_ <= 0) {
        const float scale = service<HudLayout>().element_values("chat").scale;
        const float room = (screen - BOTTOM - AIR) / std::max(scale, LEAST_SCALE);
        return {WIDEST, ChatPanel::lines_in(room, true), true, true};
    }
    const float room = screen - keyboard_ - ABOVE - AIR;
    const bool has_tabs = ChatPanel::lines_in(room, true) > 2;
    return {WIDEST, ChatPanel::lines_in(room, has_tabs), has_tabs, true};
}

void ChatPlace::lay_out() {
    const bool button_only = compact_ && !expanded_;
    panel.take(form());
    panel.set_visible(!button_only);
    round_->set_visible(button_only);
    open_->set_visible(!expanded_ && !compact_);
    bubble_->set_visible(button_only && bubble_left_ > 0);
    strip.cover(expanded_);
    set_background();
    place_panel();
    place_strip();
    changed.emit();
}

void ChatPlace::place_panel() {
    const Vec2 screen = ui().size();
    const Rect safe = service<Platform>().safe_rect();
    const float height = ChatPanel::height(form());
    float left = LEFT, bottom = BOTTOM;
    if (keyboard_ > 0) {
        left = std::max(LEFT, safe.at.x);
        if (service<HudLayout>().hand == Hand::left)
            left = std::min(screen.x - LEFT, safe.end().x) - WIDEST;
        bottom = keyboard_ + ABOVE;
    }
    panel.dock({0, 1}, {left, bottom});
    open_->dock({0, 1}, open_spot(spot_, fit_width_, height));
    round_->dock({0, 1}, round_spot(spot_));
    bubble_->dock({0, 1}, {round_spot(spot_).x + ROUND_SIZE.x + ABOVE, round_spot(spot_).y});
}

void ChatPlace::place_strip() {
    constexpr float GAP = 4, LEAST = 260;
    const float screen = ui().size().y;
    const Rect beside = panel.screen_rect();
    const bool alone = !panel.visible() || beside.empty();
    const Vec2 at = alone ? Vec2(80, 10) : Vec2(beside.at.x, screen - beside.at.y + GAP);
    strip.dock({0, 1}, at);
    strip.set_min_size({alone ? 480 : std::clamp(beside.size.x, LEAST, WIDEST), 0});
}

void ChatPlace::set_background() {
    const auto alpha = static_cast<float>(service<SettingsUi>().value("chat_alpha").as_real());
    panel.self_tint.a = std::clamp(alpha / 100, 0.0f, 1.0f);
    const auto box = UiStyle::panel(expanded_ ? 0.7f : 0.35f, 6, false);
    service<UiRoyal>().adapt_flat(*box);
    panel.set_style(Box::panel, box);
}

float ChatPlace::top() const {
    const Control& lowest = compact_ && !expanded_ ? *round_ : static_cast<const Control&>(panel);
    const float top = lowest.position().y;
    return open_->visible() && spot_ > 0 ? std::min(top, open_->position().y) : top;
}

void ChatPlace::show_bubble(const std::string& text, Colour colour) {
    constexpr float MOST = 460, SHARE = 0.4f, SIZE = 17, MARGINS = 2 * 8 + 4;
    if (!compact_ || expanded_) return;
    bubble_->set_text(as_is(text));
    bubble_->set_style(Tone::text, colour);
    bubble_->set_style(Measure::font_size, SIZE);
    const float most = std::min(MOST, SHARE * ui().size().x);
    bubble_->set_min_size({std::min(ui().fonts().width(text, SIZE) + MARGINS, most), ROUND_SIZE.y});
    bubble_left_ = 8;
    bubble_->set_visible(true);
}

// --- clear of the shortcut bar ---

void ChatPlace::keep_clear() {
    constexpr float LEAST = 300, AIR = 8;
    const auto* bar = module<ShortcutsFace>(*this);
    const Rect taken = bar ? bar->panel() : Rect();
    float width = WIDEST;
    if (taken.size.x > 0 && taken.at.y < ui().size().y)
        width = std::clamp(taken.at.x - LEFT - ABOVE - OPEN_SIZE.x - AIR, LEAST, WIDEST);
    if (std::exchange(fit_width_, width) != width) lay_out();
    if (bar && keyboard_ <= 0 && !expanded_) choose_spot();
}

// The first place where the button lies on the screen and on no shortcut.
void ChatPlace::choose_spot() {
    constexpr float AIR = 4;
    constexpr int SPOTS = 3;
    const Control& button = compact_ ? *round_ : *open_;
    const float height = ChatPanel::height(form());
    const auto place = [&](int spot) {
        return compact_ ? round_spot(spot) : open_spot(spot, fit_width_, height);
    };
    const float mirror = service<HudLayout>().hand == Hand::left ? -1 : 1;
    const auto taken = module<ShortcutsFace>(*this)->occupied();
    const Rect screen{{0, 0}, ui().size()};
    for (int spot = 0; spot < SPOTS; ++spot) {
        const Vec2 way = (place(spot) - place(spot_)) * button.overlay().scale;
        const Rect there = button.screen_rect().moved({mirror * way.x, -way.y});
        if (there.clamped_into(screen) != there) continue;
        if (std::ranges::any_of(taken,
                                [&](const Rect& cell) { return cell.grown(AIR).overlaps(there); }))
            continue;
        if (std::exchange(spot_, spot) != spot) place_panel();
        return;
    }
}

// --- above the keyboard ---

void ChatPlace::watch_keyboard() {
    constexpr float SAME = 1;
    if (keyboard_ <= 0 && !panel.is_writing()) return;
    const float height = expanded_ && panel.is_writing() ? keyboard_height(*this) : 0;
    // While it slides in, each reading is another one.
    const bool rests = std::abs(height - std::exchange(read_keyboard_, height)) <= SAME;
    if (!rests || std::abs(height - keyboard_) <= SAME) return;
    panel.close_channels();
    set_keyboard(height);
    lay_out();
}

void ChatPlace::set_keyboard(float height) {
    const bool was_up = std::exchange(keyboard_, height) > 0, is_up = height > 0;
    if (was_up == is_up) return;
    panel.hold_overlay(is_up);
    auto* module = ancestor<Module>();
    if (is_up) {
        usual_index_ = module->index();
        module->raise();
    } else {
        const auto last = static_cast<int>(module->parent()->children().size()) - 1;
        module->move_to(std::min(usual_index_, last));
    }
}

}  // namespace kv
