#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/node.h"
#include "engine/platform/events.h"
#include "engine/render/canvas_item.h"
#include "engine/ui/style.h"

namespace kv {

class Ui;

// Whether a control takes the pointer. Containers and texts ignore it, panels and buttons stop it.
enum class Catch : std::uint8_t {
    ignore,  // never hit itself; its children are
    pass,    // hit, and its parents too
    stop,
};

// Whether the second of two quick taps at one place presses it, too.
enum class SecondTap : std::uint8_t {
    never,   // once is meant
    same,    // if the first one has
    always,  // even if it has just come there, like the "+" of a line that was made anew
};

// How a control uses the room that its container has for it.
enum class Fill : std::uint8_t { whole, start, centre, end };
struct Sizing {
    Fill x = Fill::whole, y = Fill::whole;
    // Shares of what is left over beside its siblings; 0: it asks for no more than it needs.
    float expand_x = 0, expand_y = 0;
};

// Where a control grows that needs more room than its anchors give it.
enum class Grow : std::uint8_t { end, begin, both };

// The player's own arrangement, laid over the place that the program chose. Outermost transform, in
// the parent's space; the layout never sees it.
struct Overlay {
    Vec2 shift{0, 0};
    float scale = 1;  // from the top left corner
    float opacity = 1;
    bool hidden = false;  // draws nothing and takes no pointer
    bool hold = false;    // the program moves the control itself: ignored for now

    bool hides() const { return hidden && !hold; }
    friend bool operator==(const Overlay&, const Overlay&) = default;
};

// A rectangle of the interface: placed by its container or by anchors, drawn by code, reached by
// the pointer. Sizes are in interface units.
class Control : public Node {
    // Whoever looks for the control under the pointer reads these of every control, and those from
    // `shift` to `hit_pad`: they lie together.
    Rect rect_;
    Overlay overlay_;
    bool visible_ = true;

public:
    Control();
    ~Control() override;

    // --- what costs neither a layout nor a new drawing ---

    Vec2 shift{0, 0};
    Vec2 scale{1, 1};
    float angle = 0;     // radians, clockwise
    bool clips = false;  // its own drawing, and its children to its `view`
    bool behind_parent = false;
    Catch catches = Catch::ignore;
    SecondTap second_tap = SecondTap::same;
    bool steers = false;  // may be dragged before the player has seen it; a tap still waits
    Sides hit_pad;        // enlarges the touch area
    Vec2 pivot{0, 0};     // of scale and angle, in the control
    Colour tint;          // of everything below too
    Colour self_tint;     // of its own drawing

    const Overlay& overlay() const { return overlay_; }
    void set_overlay(const Overlay& overlay);
    void hold_overlay(bool on);

    // --- place ---

    // In a plain parent each side lies at `anchor * parent size + offset`; containers place their
    // children themselves.
    void set_anchors(const Sides& anchors);
    void set_offsets(const Sides& offsets);
    void fill_parent(const Sides& margins = 0);
    // A corner, edge or the centre of the parent (0..1 on both axes); from there the control grows
    // inwards, at this distance.
    void dock(Vec2 place, Vec2 distance = {0, 0});
    void set_position(Vec2 position);
    void set_size(Vec2 size);  // changes the sides on which it grows
    const Sides& anchors() const { return anchors_; }
    const Sides& offsets() const { return offsets_; }

    Vec2 position() const { return rect_.at; }
    Vec2 size() const { return rect_.size; }
    const Rect& rect() const { return rect_; }  // in the parent
    Rect area() const { return {{0, 0}, rect_.size}; }
    virtual Rect view() const { return area(); }  // where its children show

    void set_grow(Grow x, Grow y);
    void set_min_size(Vec2 size);
    Vec2 min_size() const { return min_size_; }
    void set_fits_content(bool on);  // off: it may become smaller than its content
    void set_sizing(const Sizing& sizing);
    const Sizing& sizing() const { return sizing_; }

    // What it needs at this width (0: the width it needs), right after any change, in a tree or
    // not.
    Vec2 measure(float width = 0);

    void set_visible(bool visible);
    bool visible() const { return visible_; }
    bool shown() const;           // visible up to the root
    Signal<> visibility_changed;  // of `shown`

    // In interface units of the screen, with every transform; never forces a layout.
    Transform2 to_screen() const;
    Rect screen_rect() const { return to_screen().bounds(area()); }
    Vec2 to_local(Vec2 screen) const { return to_screen().inverse() * screen; }

    Signal<> resized;  // after the layout

    // --- drawing ---

    void redraw();
    virtual void draw(Canvas& canvas) {}
    // For content far larger than what shows of it: it draws the part that is `seen`, and again
    // when others come into sight.
    bool draws_only_seen = false;
    const Rect& seen() const { return seen_; }

    // Looks: the control's own, else of the nearest theme above, else the default theme's.
    virtual Widget widget() const { return Widget::any; }
    template <class Slot>
    Theme::Value<Slot> style(Slot slot) const;
    template <class Slot>
    void set_style(Slot slot, Theme::Value<Slot> value) {
        if (!own_style_) own_style_ = std::make_unique<Theme>();
        const auto* old = own_style_->find(Widget::any, slot);
        if (old && *old == value) return;
        own_style_->set(Widget::any, slot, std::move(value));
        if constexpr (std::is_same_v<Slot, Box>) used_boxes_.clear();
        std::is_same_v<Slot, Tone> ? redraw() : content_changed();
    }
    // Text in the look of the theme, for example `text_style(Tone::text_hover)`.
    TextStyle text_style(Tone tone = Tone::text) const;
    template <class Slot>
    bool has_own_style(Slot slot) const {
        return own_style_ && own_style_->find(Widget::any, slot);
    }
    void set_theme(ThemePtr theme);
    const ThemePtr& theme() const { return theme_; }

    // --- pointer and keys ---

    Signal<PointerEvent&> input;  // before the control's own handling

    virtual bool contains(Vec2 local) const { return area().grown(hit_pad).contains(local); }
    // By what the player knows it again, see `Sight`; 0: it says nothing.
    virtual std::size_t reads() const { return 0; }
    virtual void on_pointer(PointerEvent& event) {}
    virtual void on_key(KeyEvent& event) {}
    virtual void on_text(TextEvent& event) {}
    virtual void on_hover(bool inside) {}  // the mouse only: a finger leaves no hover look behind
    virtual void on_focus(bool focused) {}
    // Whether a drag that way is its own: it scrolls no area around it then.
    virtual bool keeps_drag(Vec2 way) const { return false; }

    // Straight into this control: no hit test, no capture, no focus.
    void feed(PointerEvent& event);
    void grab_focus();  // keys and typed text come here
    void release_focus();
    bool has_focus() const;

    // --- texts ---

    void set_tooltip(std::string text) { tooltip_ = std::move(text); }
    const std::string& tooltip() const { return tooltip_; }
    // Off for names, filled patterns and server texts; counts for everything below.
    void set_translates(bool on);
    std::string translated(const std::string& text) const;

    // Whether it gives its children their places, and whether its own need depends on theirs.
    virtual bool places_children() const { return false; }
    virtual bool fits_children() const { return places_children(); }
    float needed_width();
    float needed_height(float width);

    Ui& ui() const;
    Control* parent_control() const;
    // Looks and language are inherited from this one, also across a layer.
    Control* control_above() const;

protected:
    // --- for kinds of controls ---

    virtual float content_width() { return 0; }
    virtual float content_height(float width) { return 0; }
    // Stays as small as this outside containers, whatever its anchors and its content ask for.
    virtual Vec2 greatest_size() const { return Vec2(1e9f); }
    virtual void arrange();  // places the children; the plain way is by their anchors
    void place(Control& child, const Rect& rect) { child.set_rect(rect); }

    void content_changed();  // it may need another size, and draws anew
    bool layout_pending() const { return unarranged_; }
    virtual void on_language() {}

private:
    friend class CanvasLayer;
    friend class Input;
    friend class Ui;

    Vec2 room() const;  // in which its anchors lie
    Rect anchored_rect(Vec2 parent_size);
    Transform2 to_parent() const;
    Vec2 from_parent(Vec2 point) const {
        const bool only_moved =
            scale == Vec2(1) && angle == 0 && overlay_.scale == 1 && overlay_.shift == Vec2(0);
        return only_moved ? point - rect_.at - shift : to_parent().inverse() * point;
    }
    bool is_touched(Vec2 local) const { return catches != Catch::ignore && contains(local); }
    void set_rect(Rect rect);
    void settle();      // finds its place again
    void mark_place();  // its place must be found again
    void mark_layout();
    void child_marked();  // one of the children it places needs another place
    void queue_layout();
    void children_changed() final;
    void tell_visibility();
    bool was_measured() const { return !unarranged_ || needed_width_ || needed_height_; }
    bool style_outdated() const;
    void look_at(const Rect& part);

    struct UsedBox {
        StyleBoxPtr box;
        std::uint32_t version;
    };

    Sides anchors_, offsets_;
    Vec2 min_size_{0, 0};
    Sizing sizing_;
    Grow grow_x_ = Grow::end, grow_y_ = Grow::end;
    bool fits_content_ = true;
    bool translates_ = true;

    // What it needs, once asked; a change forgets it.
    std::optional<float> needed_width_;
    std::optional<Vec2> needed_height_;  // for a width: (width, height)
    bool unarranged_ = true;

    ThemePtr theme_;
    std::uint32_t theme_version_ = 0;
    std::unique_ptr<Theme> own_style_;
    mutable std::vector<UsedBox> used_boxes_;  // whose edits change its looks

    CanvasItem item_;
    bool undrawn_ = true;
    Rect seen_;
    std::string tooltip_;
    mutable Ui* ui_ = nullptr;  // of its tree
};

// Marks a control that takes a share of what its siblings leave over; returns it.
template <class T>
T& expand(T& control, float x = 1, float y = 0) {
    Sizing sizing = control.sizing();
    sizing.expand_x = x, sizing.expand_y = y;
    control.set_sizing(sizing);
    return control;
}

}  // namespace kv
