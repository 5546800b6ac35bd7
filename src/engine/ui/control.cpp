/*
 * Holds what controls share: place, measured needs, visibility, style and the way events come in.
 * Setters such as set_anchors or set_min_size do no layout; they leave marks and queue a control
 * with the Ui. Settling a control works out its rectangle, and set_rect passes a new size on to
 * the children through arrange. Needs are asked width first, then height for that width, and are
 * cached until the next mark. Styles are looked up through the tree at each call, and the boxes
 * found are noted with their versions.
 */
#include "engine/ui/control.h"

#include <algorithm>
#include <cmath>

#include "engine/base/tree.h"
#include "engine/ui/ui.h"

namespace kv {

Control::Control() : Node(CONTROL) {}
Control::~Control() = default;

// The service is remembered once the control is in a tree. Before that the latest Ui stands in and
// is not remembered, so that the control still finds the one of its own tree later.
Ui& Control::ui() const {
    if (!ui_ && in_tree()) ui_ = &service<Ui>();
    return ui_ ? *ui_ : Ui::latest();
}

Control* Control::parent_control() const {
    Node* node = parent();
    return node && node->kinds() & CONTROL ? static_cast<Control*>(node) : nullptr;
}

// Passes over nodes that are no controls. Styles and translation are inherited this way, while
// layout and transforms go by the direct parent alone.
Control* Control::control_above() const {
    Node* node = parent();
    while (node && !(node->kinds() & CONTROL)) node = node->parent();
    return static_cast<Control*>(node);
}

// --- place ---

void Control::set_anchors(const Sides& anchors) {
    if (anchors_ == anchors) return;
    anchors_ = anchors;
    mark_place();
}

void Control::set_offsets(const Sides& offsets) {
    if (offsets_ == offsets) return;
    offsets_ = offsets;
    mark_place();
}

void Control::fill_parent(const Sides& margins) {
    set_anchors({0, 0, 1, 1});
    // Offsets count to the right and down from their anchors, so the far sides are negative: a
    // margin of 10 in a parent 200 wide reaches from 10 to 190.
    set_offsets({margins.left, margins.top, -margins.right, -margins.bottom});
}

// The anchors meet in one point and the offsets are equal, so the control has no length but its
// need and grows inwards. With place.x 1 and distance.x 10 in a parent 200 wide, a control that
// needs 50 reaches from 140 to 190.
void Control::dock(Vec2 place, Vec2 distance) {
    const auto inwards = [](float share) {
        return share == 0 ? Grow::end : share == 1 ? Grow::begin : Grow::both;
    };
    set_grow(inwards(place.x), inwards(place.y));
    set_anchors({place.x, place.y, place.x, place.y});
    const Vec2 at{place.x == 1 ? -distance.x : distance.x, place.y == 1 ? -distance.y : distance.y};
    set_offsets({at.x, at.y, at.x, at.y});
}

Vec2 Control::room() const {
    const Control* parent = parent_control();
    return parent ? parent->size() : ui().size();
}

void Control::set_position(Vec2 position) {
    // Not `rect_`, which the next layout may bring up to date.
    const Vec2 by = position - (in_tree() ? anchored_rect(room()).at : offsets_.start());
    if (by == Vec2(0) && position == rect_.at) return;
    // Both ends move by the same amount, which keeps the size.
    offsets_ = {offsets_.left + by.x, offsets_.top + by.y, offsets_.right + by.x,
                offsets_.bottom + by.y};
    rect_.at = position;  // nothing else depends on it
}

// Moves the offsets by what is missing, towards the sides it may grow to. From offsets 0 and 0
// with anchors in one point, a size of 40 gives 0 and 40 for Grow::end, -40 and 0 for Grow::begin,
// -20 and 20 for Grow::both.
void Control::set_size(Vec2 size) {
    const auto stretch = [](float& start, float& end, float by, Grow grow) {
        if (grow != Grow::end) start -= grow == Grow::both ? by / 2 : by;
        if (grow != Grow::begin) end += grow == Grow::both ? by / 2 : by;
    };
    const Vec2 anchored =
        Vec2(anchors_.right - anchors_.left, anchors_.bottom - anchors_.top) * room();
    const Vec2 missing =
        size - anchored - Vec2(offsets_.right - offsets_.left, offsets_.bottom - offsets_.top);
    stretch(offsets_.left, offsets_.right, missing.x, grow_x_);
    stretch(offsets_.top, offsets_.bottom, missing.y, grow_y_);
    if (size == rect_.size && !unarranged_) return;
    // In the tree this does not wait for the queued layout; outside it the size is merely noted.
    if (in_tree())
        settle();
    else
        rect_.size = size;
}

void Control::set_grow(Grow x, Grow y) {
    if (x == grow_x_ && y == grow_y_) return;
    grow_x_ = x, grow_y_ = y;
    mark_place();
}

void Control::set_min_size(Vec2 size) {
    if (size == min_size_) return;
    min_size_ = size;
    mark_layout();
}

void Control::set_fits_content(bool on) {
    if (on == fits_content_) return;
    fits_content_ = on;
    mark_layout();
}

void Control::set_sizing(const Sizing& sizing) {
    sizing_ = sizing;
    mark_place();
}

Vec2 Control::measure(float width) {
    // Zero or less stands for the width the control needs by itself.
    if (width <= 0) width = needed_width();
    return {width, needed_height(width)};
}

float Control::needed_width() {
    if (!needed_width_) {
        // Rounded up because set_rect rounds to the nearest: content of 40.2 would otherwise get
        // 40 and be cut.
        const float content = fits_content_ ? std::ceil(content_width()) : 0;
        needed_width_ = std::max(min_size_.x, content);
    }
    return *needed_width_;
}

float Control::needed_height(float width) {
    // One width is remembered with its height; asking for another width measures again and
    // replaces it.
    if (!needed_height_ || needed_height_->x != width) {
        const float content = fits_content_ ? std::ceil(content_height(width)) : 0;
        needed_height_ = {width, std::max(min_size_.y, content)};
    }
    return needed_height_->y;
}

// The anchors and offsets give a wish, which is raised to the need and then cut to the greatest
// size, so the latter wins. The difference goes where the control grows: from 100 to 100 with a
// need of 40 and Grow::both it starts at 80.
Rect Control::anchored_rect(Vec2 parent_size) {
    const auto fitted = [](float start, float end, float needed, float most, Grow grow) {
        const float length = std::min(std::max(end - start, needed), most);
        const float change = length - (end - start);
        if (grow != Grow::end) start -= grow == Grow::both ? change / 2 : change;
        return Vec2(start, length);
    };
    const Vec2 most = greatest_size();
    const Vec2 x =
        fitted(anchors_.left * parent_size.x + offsets_.left,
               anchors_.right * parent_size.x + offsets_.right, needed_width(), most.x, grow_x_);
    // The height is asked for the final width, so this must follow x.
    const Vec2 y = fitted(anchors_.top * parent_size.y + offsets_.top,
                          anchors_.bottom * parent_size.y + offsets_.bottom, needed_height(x.y),
                          most.y, grow_y_);
    return {{x.x, y.x}, {x.y, y.y}};
}

void Control::settle() {
    const Control* parent = parent_control();
    // Inside a container the rectangle is the container's to decide, so the present one is kept
    // and only what is unarranged below gets laid out.
    set_rect(parent && parent->places_children() ? rect_ : anchored_rect(room()));
}

void Control::set_rect(Rect rect) {
    rect = {glm::round(rect.at), glm::round(rect.size)};
    const bool resizes = rect.size != rect_.size;
    rect_ = rect;
    if (resizes) {
        redraw();
        ui().note_resized(*this);
    }
    // A mere move ends here, since the children's places are relative to this control.
    if (!resizes && !unarranged_) return;
    // Cleared before arranging, so that a mark made meanwhile is not wiped out.
    unarranged_ = false;
    ui().count_layout();
    arrange();
}

void Control::arrange() {
    for (const auto& node : children()) {
        if (!(node->kinds() & CONTROL)) continue;
        auto& child = static_cast<Control&>(*node);
        child.set_rect(child.anchored_rect(size()));
    }
}

// --- marks for the next layout ---

// A mark climbs to the first control that does not depend on this one.
void Control::mark_place() {
    // A plain parent that is already unarranged will place this control along with its other
    // children, so nothing is queued then.
    Control* parent = parent_control();
    if (parent && parent->places_children())
        parent->child_marked();
    else if (!parent || !parent->unarranged_)
        queue_layout();
}

void Control::child_marked() {
    // Where the need follows the children, the cached need must go as well and the mark climbs on.
    // Otherwise the size stands and only the inside is laid out again.
    if (fits_children()) return mark_layout();
    unarranged_ = true;
    queue_layout();
}

void Control::queue_layout() {
    if (in_tree()) ui().queue_layout(*this);
}

void Control::mark_layout() {
    // Must be read before the resets below. A control that was not measured since its last mark
    // does not pass on another, and a hidden one waits until set_visible marks its place.
    const bool marked = !was_measured();
    unarranged_ = true;
    needed_width_.reset();
    needed_height_.reset();
    if (!marked && visible_) mark_place();
}

void Control::children_changed() {
    if (places_children()) mark_layout();
}

void Control::content_changed() {
    redraw();
    // A text of equal size moves nothing around it.
    if (!unarranged_ && !places_children() && needed_width_ && needed_height_) {
        // The old needs are taken out so that the calls below measure anew, the height at the same
        // width as before. If both agree, the caches are filled again and no mark is needed.
        const float width = *std::exchange(needed_width_, {});
        const Vec2 height = *std::exchange(needed_height_, {});
        if (needed_width() == width && needed_height(height.x) == height.y) return;
    }
    mark_layout();
}

// --- visibility ---

void Control::set_visible(bool visible) {
    if (visible == visible_) return;
    visible_ = visible;
    // Comes before the check for the tree, as a container outside it must also forget needs that
    // counted this child differently.
    mark_place();
    if (!in_tree()) return;
    if (!visible) ui().input.cancel_below(*this);
    const Control* parent = parent_control();
    // Below a hidden parent nothing changes to the eye, so nobody is told.
    if (!parent || parent->shown()) tell_visibility();
}

bool Control::shown() const {
    for (const Node* node = this; node; node = node->parent()) {
        if (node->kinds() & CONTROL && !static_cast<const Control*>(node)->visible_) return false;
        if (node->kinds() & CANVAS_LAYER && !static_cast<const CanvasLayer*>(node)->visible())
            return false;
    }
    return in_tree();
}

void Control::tell_visibility() {
    const Ref<Control> self = *this;
    visibility_changed.emit();
    // A listener may have freed the control, and its children with it.
    if (!self) return;
    for_each_control(*this, [](Control& child) {
        // A child hidden by itself stays unseen, so its whole branch is left out.
        if (child.visible_) child.tell_visibility();
    });
}

void Control::set_overlay(const Overlay& overlay) {
    overlay_ = overlay;
    if (overlay.hides() && in_tree()) ui().input.cancel_below(*this);
}

void Control::hold_overlay(bool on) {
    Overlay next = overlay_;
    next.hold = on;
    set_overlay(next);
}

// --- transforms ---

Transform2 Control::to_parent() const {
    Transform2 t = Transform2::around(pivot, scale, angle, rect_.at + shift);
    const Overlay& over = overlay_;
    if (over.hold || (over.scale == 1 && over.shift == Vec2(0))) return t;
    // Scaled from the control's own top left corner.
    const Vec2 corner = rect_.at;
    // The offset keeps the corner fixed: with a corner at 100, a scale of 2 and no shift it is
    // -100, and 100 * 2 - 100 is 100 again.
    return Transform2{{over.scale, 0}, {0, over.scale}, corner + over.shift - corner * over.scale} *
           t;
}

Transform2 Control::to_screen() const {
    Transform2 t = to_parent();
    // Each parent is multiplied from the left, so the innermost transform applies first.
    for (const Control* c = parent_control(); c; c = c->parent_control()) t = c->to_parent() * t;
    return t;
}

// --- looks ---

void Control::redraw() { undrawn_ = true; }

// Redraws only when the part in sight leaves what was last prepared. A part 100 high prepares 50
// more above and below, so scrolling by up to 50 either way costs nothing.
void Control::look_at(const Rect& part) {
    const Rect shown = part.common(area());
    if (shown.empty() || (seen_.contains(shown.at) && seen_.contains(shown.end()))) return;
    const Vec2 around = shown.size / 2.0f;  // so that most steps of scrolling draw nothing anew
    seen_ = shown.grown({around.x, around.y, around.x, around.y});
    redraw();
}

// The control's own style wins, then the nearest theme at or above it that has the slot, then the
// theme of the Ui, and last a default value.
template <class Slot>
Theme::Value<Slot> Control::style(Slot slot) const {
    const auto look_up = [&]() -> Theme::Value<Slot> {
        if (own_style_)
            if (const auto* own = own_style_->find(Widget::any, slot)) return *own;
        for (const Control* c = this; c; c = c->control_above())
            if (c->theme_)
                if (const auto* found = c->theme_->find(widget(), slot)) return *found;
        const auto* found = ui().theme->find(widget(), slot);
        return found ? *found : Theme::Value<Slot>{};
    };
    auto value = look_up();
    if constexpr (std::is_same_v<Slot, Box>) {
        // Callers use the box without asking, so a missing one is replaced.
        if (!value) value = ui().no_box;
        const auto used = [&](const UsedBox& u) { return u.box == value; };
        // Each box is noted once, with its version at first use, for style_outdated to compare.
        if (std::ranges::none_of(used_boxes_, used))
            used_boxes_.push_back({value, value->version()});
    }
    return value;
}

// The template's body is in this file alone, so a further kind of slot needs its own line here to
// link elsewhere.
template StyleBoxPtr Control::style(Box) const;
template Colour Control::style(Tone) const;
template float Control::style(Measure) const;
template Face Control::style(Type) const;

TextStyle Control::text_style(Tone tone) const {
    return {.size = style(Measure::font_size),
            .colour = style(tone),
            .face = style(Type::face),
            .outline = style(Measure::outline),
            .outline_colour = style(Tone::outline),
            .shadow = style(Tone::shadow),
            .shadow_offset = {0, 2}};
}

void Control::set_theme(ThemePtr theme) {
    theme_ = std::move(theme);
    if (in_tree()) ui().refresh_styles(*this, true);
}

bool Control::style_outdated() const {
    return std::ranges::any_of(used_boxes_,
                               [](const UsedBox& u) { return u.box->version() != u.version; });
}

// --- pointer, keys and texts ---

void Control::feed(PointerEvent& event) {
    const Ref<Control> self = *this;
    input.emit(event);
    // Listeners come first: one may take the event, or free the control, and then on_pointer must
    // not run.
    if (self && !event.taken) on_pointer(event);
}

void Control::grab_focus() { ui().input.focus(this); }
void Control::release_focus() {
    if (has_focus()) ui().input.focus(nullptr);
}
bool Control::has_focus() const { return in_tree() && ui().input.focused() == this; }

void Control::set_translates(bool on) {
    if (on == translates_) return;
    translates_ = on;
    if (in_tree()) ui().relabel(*this);
}

std::string Control::translated(const std::string& text) const {
    // One control that does not translate switches it off for everything below it.
    for (const Control* c = this; c; c = c->control_above())
        if (!c->translates_) return text;
    return ui().translate ? ui().translate(text) : text;
}

}  // namespace kv
