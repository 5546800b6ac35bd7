/*
 * Decides where the chat stands and how large it is: a collapsed panel, an expanded one, a round
 * button alone when compact, or a panel above the keyboard. Two timers feed it: `keep_clear`
 * measures the shortcut bar and the HUD parts above, and `watch_keyboard` follows the keyboard.
 * Both store what they find in members such as `bar_`, `highest_`, `fit_width_` and `keyboard_`,
 * from which `form`, `bottom` and the spots are worked out. `lay_out` then applies everything at
 * once, so a change of that state must be followed by it.
 */
#include "social/chat_place.h"

#include <algorithm>
#include <cmath>

#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "faces/shortcuts.h"
#include "kit/game_window.h"
#include "kit/hud_element.h"
#include "kit/hud_guest.h"
#include "kit/keyboard_room.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "kit/ui_royal.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr float LEFT = 12, BOTTOM = 14, ABOVE = 6, WIDEST = 520, LEAST = 300;
constexpr float TABS = 446;  // the longest, in Spanish
constexpr Vec2 OPEN_SIZE{76, 48}, ROUND_SIZE{60, 60};

// Distances from the lower left corner, with y upwards: spot 0 is {12, 14}, 1 is above it at {12,
// 84}, 2 is beside it at {82, 14}. Any other number counts as 0, so a spot 3 left over from the
// wide button does no harm.
Vec2 round_spot(int spot) {
    constexpr float STEP = 60 + 10;
    return {LEFT + (spot == 2 ? STEP : 0), BOTTOM + (spot == 1 ? STEP : 0)};
}

constexpr int MOST_LINES = 5;  // while it is collapsed

// A low screen has no room for more beside the stick and the party.
int collapsed_lines(float height) {
    constexpr float LOWEST = 400, STEP = 50;
    // A height of 560 gives 160 / 50, so 3 lines; from 650 on there are 5.
    return std::clamp(static_cast<int>((height - LOWEST) / STEP), 2, MOST_LINES);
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

ChatPlace::ChatPlace()
    : panel(make<ChatPanel>()), strip(make<SystemStrip>()), strip_place_(make_strip_place()) {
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

HudGuest& ChatPlace::make_strip_place() {
    std::vector<Task> looks;
    // From the widest to the narrowest. The guest is made from `strip`, which therefore has to be
    // initialised before `strip_place_`.
    for (const float width : {WIDEST, 400.0f, 300.0f, 220.0f})
        looks.push_back([this, width] { strip.set_min_size({width, 0}); });
    return strip.make<HudGuest>(Vec2(0, 1), Vec2(0), std::move(looks));
}

void ChatPlace::ready() {
    service<Platform>().fit_safe(*this);
    const auto follow = [this](const std::string& key) {
        if (key == "chat_alpha") set_background();
    };
    service<SettingsUi>().value_changed.connect(*this, follow);
    ui().size_changed.connect(*this, [this] { lay_out(); });
    panel.resized.connect(*this, [this] { place_strip(); });
    every(0.5, [this] { keep_clear(); });
    every(0.1, [this] { watch_keyboard(); });
    set_updating(true);
    set_background();
    lay_out();
}

void ChatPlace::update(double dt) {
    // Runs on below zero when no bubble is shown; `lay_out` takes anything above zero as a bubble
    // still due.
    bubble_left_ -= dt;
    if (bubble_left_ <= 0) bubble_->set_visible(false);
}

// --- forms ---

Rect ChatPlace::room() const { return service<Platform>().safe_rect(); }

void ChatPlace::set_expanded(bool on) {
    expanded_ = on;
    panel.close_channels();
    if (!on) {
        panel.stop_writing();
        // Dropped at once instead of waiting for `watch_keyboard`, because `lay_out` below would
        // otherwise still place the collapsed panel above the keyboard.
        set_keyboard(0);
    }
    lay_out();
}

void ChatPlace::set_compact(bool on) {
    compact_ = on;
    lay_out();
}

ChatPanel::Form ChatPlace::form() {
    const float screen = room().size.y;
    if (!expanded_) return {.width = fit_width_, .lines = collapsed_lines(screen)};
    constexpr float AIR = 8, LEAST_SCALE = 0.1f;
    if (keyboard_ <= 0) {
        const float scale = service<HudLayout>().element_values("chat").scale;
        // The panel is drawn scaled, so the room is converted into its own units: at a scale of
        // 0.5, 300 on the screen hold 600 of the panel. The least scale keeps the divisor from
        // being zero.
        const float height = (screen - bottom() - highest_) / std::max(scale, LEAST_SCALE);
        const float width = expanded_width();
        const bool has_tabs = width >= TABS;
        return {width, ChatPanel::lines_in(height, has_tabs), has_tabs, true};
    }
    const float height = screen - bottom() - AIR;
    // `lines_in` never returns less than 2, so 2 may mean that the tabs don't fit. A height of 190
    // gives 2 lines with tabs, so they are dropped and 4 lines fit.
    const bool has_tabs = ChatPanel::lines_in(height, true) > 2;
    return {WIDEST, ChatPanel::lines_in(height, has_tabs), has_tabs, true};
}

// Beside the shortcut bar, without tabs if it must, or above that.
float ChatPlace::expanded_width() const {
    constexpr float WITHOUT_TABS = 330, LOW = 250;
    // A bar that begins at x = 500 leaves 482 beside it, enough for tabs. At 400 it leaves 382:
    // with room above the bar the chat takes 520 and goes up there, without it the chat stays
    // beside and `form` drops the tabs.
    const float beside = bar_.empty() ? WIDEST : std::min(bar_.at.x - LEFT - ABOVE, WIDEST);
    const bool no_room_above = bar_.at.y - ABOVE - highest_ < LOW;
    return beside >= (no_room_above ? WITHOUT_TABS : TABS) ? beside : WIDEST;
}

// How far down it may reach up: other panels stay in sight, also the first of a party.
float ChatPlace::highest() const {
    constexpr float EDGE = 8, PARTY = 95;
    float highest = EDGE;
    for (const char* part :
         {"hud", "target", "buffs", "minimap", "menu", "tutorial_mark", "party"}) {
        const auto rect = hud_rect(*this, part);
        if (!rect) continue;
        const Rect place = as_planned(*this, *rect).moved(-room().at);
        const float end = part == std::string_view("party") ? place.at.y + PARTY : place.end().y;
        // Parts that begin to the right of the widest chat are passed over. Of the rest, the one
        // that reaches lowest decides.
        if (place.at.x < LEFT + WIDEST + ABOVE) highest = std::max(highest, end + ABOVE);
    }
    return highest;
}

// How far up it begins: above a shortcut bar that is too wide to lie beside it.
float ChatPlace::bottom() const {
    // The chat is placed within the safe area, which already ends above the lower inset: a
    // keyboard of 300 with an inset of 20 gives 286.
    if (keyboard_ > 0) return keyboard_ + ABOVE - service<Platform>().safe_insets().bottom;
    // Collapsed, the least width is tested, since `fit_width_` can shrink to that before the panel
    // has to move up.
    const float width = expanded_ ? expanded_width() : LEAST, height = room().size.y;
    const bool lies_low = bar_.at.y > height / 2;  // unless the player has moved it
    // On a height of 720, a low bar at {200, 640} is in the way of a collapsed chat, as 12 + 300 +
    // 6 is more than 200. The chat then begins at 720 - 640 + 6 = 86 instead of 14.
    return bar_.empty() || !lies_low || LEFT + width + ABOVE <= bar_.at.x
               ? BOTTOM
               : height - bar_.at.y + ABOVE;
}

void ChatPlace::lay_out() {
    const bool button_only = compact_ && !expanded_;
    // The form sets the panel's size, so it comes before the placing below, and the strip comes
    // last because it stands on the panel. `changed` is emitted when all of it is in place.
    panel.take(form());
    panel.set_visible(!button_only);
    // Above the keyboard the HUD leaves it where it is put, and nobody writes unseen.
    panel.hold_overlay(keyboard_ > 0 || (expanded_ && panel.overlay().hidden));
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
    const bool on_right = keyboard_ > 0 && service<HudLayout>().hand == Hand::left;
    panel.dock({on_right ? 1.0f : 0.0f, 1}, {LEFT, bottom()});
    open_->dock({0, 1}, open_spot(spot_));
    round_->dock({0, 1}, round_spot(spot_));
    bubble_->dock({0, 1}, {round_spot(spot_).x + ROUND_SIZE.x + ABOVE, round_spot(spot_).y});
}

// Where the button may stand, from the lower left corner up to its own one.
Vec2 ChatPlace::open_spot(int spot) {
    // On a low screen spot 1 may move above the bar; on others it is the same as spot 0.
    const bool low_screen = collapsed_lines(room().size.y) < MOST_LINES;
    constexpr float HIGHEST = 180;
    const float above = bottom() + ChatPanel::height(form()) + ABOVE;
    const float beside = LEFT + fit_width_ + ABOVE, above_bar = room().size.y - bar_.at.y + ABOVE;
    switch (spot) {
        case 0:
            return {beside, bottom()};
        case 1:  // and above a low shortcut bar, where there is no room for it above the panel
            return {beside, low_screen && above_bar < HIGHEST ? above_bar : bottom()};
        case 2:
            return {LEFT, above};
        default:
            return {LEFT + fit_width_ - OPEN_SIZE.x, above};
    }
}

// Above the chat, wherever the player has that.
void ChatPlace::place_strip() {
    const Rect screen = room();
    const Rect chat = hud_rect(*this, "chat").value_or(panel.screen_rect());
    const bool lefty = service<HudLayout>().hand == Hand::left;
    const float bottom = chat.at.y - ABOVE;
    // The distance is counted from the lower corner on the chosen side. On a screen from 0 to 720
    // with the chat's top at 500, the strip ends at 494, which is 226 from below.
    strip_place_.place = {lefty ? 1 : 0, 1};
    strip_place_.distance = {lefty ? screen.end().x - chat.end().x : chat.at.x - screen.at.x,
                             screen.end().y - bottom};
    // Kept in screen coordinates for `is_covered`, as the lower left corner of a strip of the
    // least width.
    strip_corner_ = {lefty ? chat.end().x - LEAST : chat.at.x, bottom};
}

bool ChatPlace::is_covered() const {
    constexpr Vec2 INSIDE{20, -10};
    if (keyboard_ > 0) return false;
    // One point stands for the whole chat: the middle of the expanded panel, or a spot just inside
    // the strip's corner. A window that covers other parts alone doesn't count.
    const Vec2 point = expanded_ ? panel.screen_rect().centre() : strip_corner_ + INSIDE;
    return std::ranges::any_of(tree().group(GameWindow::GROUP), [&](const Node* node) {
        // The cast is unchecked, so nothing but controls may join this group.
        const auto& window = static_cast<const Control&>(*node);
        return window.shown() && window.screen_rect().contains(point);
    });
}

void ChatPlace::set_background() {
    // A percentage: 50 becomes 0.5. It tints the panel's own look, on top of the opacity of the
    // box, which is higher while expanded.
    const auto alpha = static_cast<float>(service<SettingsUi>().value("chat_alpha").as_real());
    panel.self_tint.a = std::clamp(alpha / 100, 0.0f, 1.0f);
    const auto box = UiStyle::panel(expanded_ ? 0.7f : 0.35f, 6, false);
    service<UiRoyal>().adapt_flat(*box);
    panel.set_style(Box::panel, box);
}

float ChatPlace::top() const {
    const Control& lowest = compact_ && !expanded_ ? *round_ : static_cast<const Control&>(panel);
    const float top = lowest.position().y;
    const bool above = open_->visible() && spot_ >= ABOVE_PANEL;
    // Smaller y is higher, so the lesser one wins. The button counts only while it stands above
    // the panel rather than beside it.
    return room().at.y + (above ? std::min(top, open_->position().y) : top);
}

void ChatPlace::show_bubble(const std::string& text, Colour colour) {
    constexpr float MOST = 460, SHARE = 0.4f, SIZE = 17, MARGINS = 2 * 8 + 4;
    // While the panel is visible it shows the lines itself.
    if (!compact_ || expanded_) return;
    bubble_->set_text(as_is(text));
    bubble_->set_style(Tone::text, colour);
    bubble_->set_style(Measure::font_size, SIZE);
    // At most 460 or 40% of the width: on a screen 1000 wide that is 400, and longer text ends in
    // an ellipsis.
    const float most = std::min(MOST, SHARE * room().size.x);
    bubble_->set_min_size({std::min(ui().fonts().width(text, SIZE) + MARGINS, most), ROUND_SIZE.y});
    // Seconds; each new text starts them anew.
    bubble_left_ = 8;
    bubble_->set_visible(true);
}

// --- clear of the shortcut bar ---

// The bar, with what stands on it in the way of the chat once the player has made it larger.
Rect ChatPlace::shortcuts() const {
    const auto* bar = module<ShortcutsFace>(*this);
    // An empty rectangle means that there is no bar, which `expanded_width`, `bottom` and
    // `keep_clear` test for.
    if (!bar) return {};
    const auto planned = [this](const Rect& place) {
        return as_planned(*this, place).moved(-room().at);
    };
    Rect all = planned(bar->panel());
    for (const Rect& cell : hud_rects(*this, "combat"))
        if (const Rect place = planned(cell); place.at.x < LEFT + WIDEST + ABOVE)
            all = all.united(place);
    return all;
}

void ChatPlace::keep_clear() {
    constexpr float AIR = 8;
    const auto* bar = module<ShortcutsFace>(*this);
    const Rect place = shortcuts();
    const float top = highest();
    const bool moved = std::exchange(bar_, place) != place || std::exchange(highest_, top) != top;
    // Leaves room for the button between panel and bar: a bar at x = 500 gives 500 - 12 - 6 - 76 -
    // 8 = 398. It must be set before `lay_out`, which reads it.
    fit_width_ = bar_.empty()
                     ? WIDEST
                     : std::clamp(bar_.at.x - LEFT - ABOVE - OPEN_SIZE.x - AIR, LEAST, WIDEST);
    if (moved) lay_out();
    place_strip();
    // `choose_spot` uses the shortcuts module without a check, so it may be called only when there
    // is one.
    if (bar && keyboard_ <= 0 && !expanded_) choose_spot();
}

// The first place where the button lies on the screen and on no shortcut.
void ChatPlace::choose_spot() {
    constexpr float AIR = 4;
    const int spots = compact_ ? 3 : 4;
    const Control& button = compact_ ? *round_ : *open_;
    const auto place = [&](int spot) { return compact_ ? round_spot(spot) : open_spot(spot); };
    const float mirror = service<HudLayout>().hand == Hand::left ? -1 : 1;
    const auto taken = module<ShortcutsFace>(*this)->occupied();
    const Rect screen{{0, 0}, ui().size()};
    for (int spot = 0; spot < spots; ++spot) {
        // The spots are compared by their difference, applied to where the button really is on the
        // screen, so a shift by the player is kept. Spots count upwards and the screen downwards,
        // hence the minus; for the left hand x is mirrored. From round spot 0 to 1 the button
        // moves up by 70 times its scale.
        const Vec2 way = (place(spot) - place(spot_)) * button.overlay().scale;
        const Rect there = button.screen_rect().moved({mirror * way.x, -way.y});
        // Clamping changes a rectangle that sticks out of the screen, so such a spot is skipped.
        if (there.clamped_into(screen) != there) continue;
        if (std::ranges::any_of(taken,
                                [&](const Rect& cell) { return cell.grown(AIR).overlaps(there); }))
            continue;
        // If no spot is free, the loop ends without coming here and the button stays where it is.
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
    // Acts when two readings in a row agree: of 0, 120, 300, 300 it is the second 300 that moves
    // the chat. A height that is already applied changes nothing, which spares a layout on each
    // tick.
    if (!rests || std::abs(height - keyboard_) <= SAME) return;
    panel.close_channels();
    set_keyboard(height);
    lay_out();
}

void ChatPlace::set_keyboard(float height) {
    const bool was_up = std::exchange(keyboard_, height) > 0, is_up = height > 0;
    // Lifting and lowering have to come in pairs, so a keyboard that merely changes its height,
    // say from 300 to 340, updates `keyboard_` and does no more.
    if (was_up == is_up) return;
    is_up ? lift_module(*this) : lower_module(*this);
}

}  // namespace kv
