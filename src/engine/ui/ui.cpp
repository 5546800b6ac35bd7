/*
 * Keeps the list of outermost controls and takes them through styles, layout, drawing and hit
 * tests. Changes are gathered first and handled later: controls queue themselves for lay_out(),
 * and movement sets moved_, which has the hover looked up again at the next frame start. Drawing
 * goes from back to front, and hit() walks the same order backwards, so the two must be changed
 * together.
 */
#include "engine/ui/ui.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "engine/render/canvas_renderer.h"

namespace kv {

Ui::Ui(Tree& tree, Fonts& fonts, CanvasRenderer& renderer)
    : sight(tree.clock()), tree_(tree), fonts_(fonts), renderer_(renderer) {
    tree.provide(*this);
    theme->set(Widget::any, Measure::font_size, 16);
    theme->set(Widget::any, Measure::gap, 8);
    theme->set(Widget::any, Tone::outline, BLACK);
    theme->set(Widget::any, Tone::shadow, CLEAR);
    tree.node_added(Node::CONTROL).connect(*this, [this](Node& node) {
        auto& control = static_cast<Control&>(node);
        if (control.was_measured()) {  // perhaps with other looks or in another language
            control.used_boxes_.clear();
            control.on_language();
            control.content_changed();
        }
        control.mark_place();
        // The layer is not looked up here; roots() fills it in and sorts the list when it is next
        // asked for.
        if (!control.parent_control()) roots_.push_back({control, 0});
    });
    tree.node_leaving(Node::CONTROL).connect(*this, [this](Node& node) {
        input.cancel_below(static_cast<Control&>(node));
    });
    tree.frame_start.connect(*this, [this] {
        if (std::exchange(moved_, false)) input.renew_hover();
    });
}

// --- the screen ---

float Ui::pixels_per_unit() const {
    // The tighter axis decides: 1600 x 720 pixels give min(1.25, 1) = 1, so the interface is 1600
    // units wide and still 720 high. A content scale of 2 makes that 800 x 360.
    return std::min(pixels_.x / 1280, pixels_.y / 720) * content_scale_;
}

void Ui::set_pixels(Vec2 pixels) {
    pixels = glm::max(pixels, Vec2(1));  // a hidden window may have none
    if (pixels != pixels_) update_size(pixels, content_scale_);
}

void Ui::set_content_scale(float scale) {
    if (scale != content_scale_) update_size(pixels_, scale);
}

void Ui::update_size(Vec2 pixels, float content_scale) {
    const float before = pixels_per_unit();
    pixels_ = pixels;
    content_scale_ = content_scale;
    // The factor from old units to new, which is why the old value is taken before the members
    // change: going from 1 pixel a unit to 2 gives 0.5.
    input.change_units(before / pixels_per_unit());
    size_ = pixels_ / pixels_per_unit();
    for (const auto& root : roots())
        if (root.control) queue_layout(*root.control);
    size_changed.emit();
}

void Ui::receive(Event event) {
    if (const auto* window = std::get_if<WindowResized>(&event)) set_pixels(window->size);
    if (auto* pointer = std::get_if<PointerEvent>(&event)) {
        // From here on the pointer is in interface units. A resize is handled above, so an event
        // is always converted with the current scale.
        pointer->screen /= pixels_per_unit();
        pointer->relative /= pixels_per_unit();
    }
    input.push(std::move(event));
}

const std::vector<Ui::Root>& Ui::roots() {
    // Sorted again only after the tree has changed its structure. Callers still check each
    // reference for null.
    if (roots_version_ == tree_.structure_version()) return roots_;
    roots_version_ = tree_.structure_version();
    std::erase_if(roots_, [](const Root& root) {
        return !root.control || !root.control->in_tree() || root.control->parent_control();
    });
    for (auto& root : roots_) root.layer = layer_of(*root.control);
    // By layer, then by order in the tree. This also puts double entries side by side, as unique
    // below needs them.
    std::ranges::sort(roots_, [](const Root& a, const Root& b) {
        if (a.layer != b.layer) return a.layer < b.layer;
        return a.control->precedes(*b.control);
    });
    // One that left and came back stands here twice.
    const auto twice = std::ranges::unique(roots_, {}, &Root::control);
    roots_.erase(twice.begin(), twice.end());
    return roots_;
}

// --- looks and texts ---

void Ui::language_changed() {
    for (const auto& root : roots())
        if (root.control) relabel(*root.control);
}

void Ui::relabel(Control& control) {
    control.on_language();
    for_each_control(control, [this](Control& child) { relabel(child); });
}

void Ui::refresh_styles() {
    // One counter of edits spares the walk through all controls in frames where no style was
    // touched.
    if (style_edits_ == StyleBox::edits()) return;
    style_edits_ = StyleBox::edits();
    const bool all = std::exchange(theme_version_, theme->version()) != theme->version();
    for (const auto& root : roots())
        if (root.control) refresh_styles(*root.control, all);
}

void Ui::refresh_styles(Control& control, bool theme_changed) {
    // A control with a changed theme of its own passes the change on to everything below it, but
    // not to its siblings, as the flag is a copy.
    if (control.theme_ && control.theme_version_ != control.theme_->version()) {
        control.theme_version_ = control.theme_->version();
        theme_changed = true;
    }
    if (theme_changed || control.style_outdated()) {
        control.used_boxes_.clear();
        control.content_changed();
    }
    for_each_control(control, [&](Control& child) { refresh_styles(child, theme_changed); });
}

// --- layout ---

void Ui::lay_out() {
    refresh_styles();
    constexpr int MOST_PASSES = 4;
    // Settling a control or answering `resized` may queue more work. Each pass takes the lists out
    // first, so such additions land in the next pass. After four passes the rest stays queued, and
    // the warning is not repeated until a layout has come to an end.
    for (int pass = 0; !queue_.empty() || !resized_.empty(); ++pass) {
        if (pass == MOST_PASSES) {
            if (!std::exchange(restless_, true))
                log::warn("[ui] the layout changes itself; the rest waits for the next frame");
            return;
        }
        for (const auto& control : std::exchange(queue_, {}))
            if (control && control->in_tree()) control->settle();
        for (const auto& control : std::exchange(resized_, {}))
            if (control) control->resized.emit();
    }
    restless_ = false;
}

// --- drawing ---

void Ui::draw() {
    renderer_.begin(size_, pixels_);
    sight.begin_frame();
    for (const auto& root : roots())
        if (root.control && root.control->shown()) draw(*root.control, {}, WHITE, {{0, 0}, size_});
    sight.end_frame();
    moved_ |= renderer_.end();
}

void Ui::draw(Control& control, const Transform2& parent, Colour tint, const Rect& clip) {
    const Overlay& overlay = control.overlay_;
    if (!control.visible_ || overlay.hides()) return;
    const Transform2 at = parent * control.to_parent();
    tint = tint * control.tint;
    if (!overlay.hold) tint.a *= overlay.opacity;

    // The control itself is cut to its area, its children to its view. With nothing left of the
    // area, the children are skipped too.
    const Rect own = control.clips ? clip.common(at.bounds(control.area())) : clip;
    if (own.empty()) return;
    const Rect inner = control.clips ? clip.common(at.bounds(control.view())) : clip;
    draw_children(control, true, at, tint, inner);
    if (tint.a > 0) {
        // Comes before the check below, so that a redraw asked for here still happens in this
        // frame.
        if (control.draws_only_seen) control.look_at(at.inverse().bounds(own));
        // The flag is cleared before draw() runs; if it is set again during the drawing, it lasts
        // until the next frame.
        if (std::exchange(control.undrawn_, false) || control.item_.outdated()) {
            ++work_.recordings;
            control.draw(renderer_.record(control.item_));
        }
        // Place, tint and clip are given anew each frame, so moving or fading a control needs no
        // new recording. self_tint enters here alone and does not reach the children.
        renderer_.place(control.item_, {at, tint * control.self_tint, own});
    }
    sight.show(control, at.bounds(control.area()),
               clip.common(at.bounds(control.area().grown(control.hit_pad))));
    draw_children(control, false, at, tint, inner);
}

void Ui::draw_children(Control& control, bool behind, const Transform2& at, Colour tint,
                       const Rect& clip) {
    for (const auto& node : control.children()) {
        if (!(node->kinds() & Node::CONTROL)) continue;
        auto& child = static_cast<Control&>(*node);
        if (child.behind_parent != behind) continue;
        // Rows of a list keep to their places, so those out of sight need no look at their parts.
        if (control.places_children() && !clip.overlaps(at.bounds(child.rect_.grown(64)))) continue;
        draw(child, at, tint, clip);
    }
}

// --- hit test: the reverse of drawing ---

Control* Ui::hit(Vec2 screen) {
    const auto& all = roots();
    for (auto root = all.rbegin(); root != all.rend(); ++root)
        if (root->control && root->control->shown())
            if (Control* found = hit(*root->control, screen)) return found;
    return nullptr;
}

Control* Ui::hit(Control& control, Vec2 point) {
    if (!control.visible_ || control.overlay_.hides()) return nullptr;
    point = control.from_parent(point);
    if (!control.children().empty()) return hit_family(control, point);
    return control.is_touched(point) ? &control : nullptr;
}

Control* Ui::hit_family(Control& parent, Vec2 point) {
    // Outside the view of a clipping parent no child is asked, though the parent itself may still
    // be touched there.
    const bool in_view = !parent.clips || parent.view().contains(point);
    // Children in front come first, then the parent, then those behind it. Within a group the last
    // child is drawn on top, so it is asked first.
    for (const bool behind : {false, true}) {
        const auto& children = parent.children();
        for (auto node = children.rbegin(); in_view && node != children.rend(); ++node) {
            if (!((*node)->kinds() & Node::CONTROL)) continue;
            auto& child = static_cast<Control&>(**node);
            if (child.behind_parent != behind) continue;
            if (Control* found = hit(child, point)) return found;
        }
        if (!behind && parent.is_touched(point)) return &parent;
    }
    return nullptr;
}

}  // namespace kv
