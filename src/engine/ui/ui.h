#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/tree.h"
#include "engine/ui/canvas_layer.h"
#include "engine/ui/control.h"
#include "engine/ui/input.h"
#include "engine/ui/sight.h"

namespace kv {

class Button;

// Calls `fn` with each control that has no other control between itself and the node.
template <class Fn>
void for_each_control(const Node& node, const Fn& fn) {
    for (std::size_t i = 0; i < node.children().size(); ++i) {
        Node& child = *node.children()[i];
        if (child.kinds() & Node::CONTROL)
            fn(static_cast<Control&>(child));
        else
            for_each_control(child, fn);
    }
}

// The interface of the program: the units of the screen, layout, drawing and input of all controls.
class Ui : public Object {
public:
    Ui(Tree& tree, Fonts& fonts, CanvasRenderer& renderer);
    ~Ui() override { latest_ = before_; }

    // By which controls outside any tree measure themselves.
    static Ui& latest() { return *latest_; }

    // --- the screen ---

    // The interface is laid out for 1280 x 720 units; another shape shows more along one axis, a
    // content scale above 1 shows less.
    void set_pixels(Vec2 pixels);
    void set_content_scale(float scale);
    float content_scale() const { return content_scale_; }
    Vec2 pixels() const { return pixels_; }
    float pixels_per_unit() const;
    Vec2 size() const { return size_; }
    Signal<> size_changed;  // may be raised by hand to have everything placed again

    // --- looks and texts ---

    const ThemePtr theme = std::make_shared<Theme>();         // where no other has an answer
    const StyleBoxPtr no_box = std::make_shared<StyleBox>();  // what nobody set
    Fonts& fonts() { return fonts_; }

    std::function<std::string(const std::string&)> translate;
    void language_changed();

    // --- input ---

    Sight sight;
    Input input{*this};
    void receive(Event event);  // from the window, in its pixels
    // The control at a point of the screen that takes the pointer, or null.
    Control* hit(Vec2 screen);

    Signal<Button&> button_down;  // of any button, for example to vibrate

    // --- steps of the frame ---

    void lay_out();
    void draw();

    struct Work {
        int layouts = 0, recordings = 0;
    };
    const Work& work() const { return work_; }  // since the start

private:
    friend class Control;
    friend class CanvasLayer;

    struct Root {
        Ref<Control> control;
        int layer;
    };

    void queue_layout(Control& control) { queue_.emplace_back(control); }
    void note_resized(Control& control) {
        resized_.emplace_back(control);
        moved_ = true;
    }
    void count_layout() { ++work_.layouts; }
    void relabel(Control& control);
    void refresh_styles();
    void refresh_styles(Control& control, bool theme_changed);
    void update_size(Vec2 pixels, float content_scale);
    const std::vector<Root>& roots();

    void draw(Control& control, const Transform2& parent, Colour tint, const Rect& clip);
    void draw_children(Control& control, bool behind, const Transform2& at, Colour tint,
                       const Rect& clip);
    Control* hit(Control& control, Vec2 point);  // of its parent
    Control* hit_family(Control& parent, Vec2 point);

    static inline Ui* latest_ = nullptr;
    Ui* const before_ = std::exchange(latest_, this);

    Tree& tree_;
    Fonts& fonts_;
    CanvasRenderer& renderer_;

    Vec2 pixels_{1280, 720}, size_{1280, 720};
    float content_scale_ = 1;
    bool moved_ = false;     // a control, since the last look at what the mouse rests on
    bool restless_ = false;  // the last layout had no end

    std::vector<Ref<Control>> queue_, resized_;
    std::vector<Root> roots_;  // controls outside any other, in drawing order
    std::uint64_t roots_version_ = 0;
    std::uint64_t style_edits_ = 0;
    std::uint32_t theme_version_ = 0;
    Work work_;
};

}  // namespace kv
