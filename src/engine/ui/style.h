#pragma once

#include <any>
#include <initializer_list>
#include <map>
#include <memory>
#include <tuple>
#include <utility>

#include "engine/render/canvas.h"

namespace kv {

// How the background of a control looks. Shared by many controls; an edit redraws them all.
class StyleBox {
public:
    enum class Kind : std::uint8_t { empty, flat, picture };

    struct Look {
        Kind kind = Kind::empty;
        Sides margins;       // between the edge and the content
        BoxShape shape;      // flat, or in place of a picture that has yet to come
        TexturePtr texture;  // picture
        Sides patch;         // borders of the texture that are not stretched, in its pixels
        Sides expand;        // drawn outside the control; part of neither its size nor its hit area
        Colour tint;         // picture
    };

    StyleBox() = default;
    explicit StyleBox(Look look) : look_(std::move(look)) {}
    StyleBox(const StyleBox& other) : note(other.note), look_(other.look_) {}

    const Look& operator*() const { return look_; }
    const Look* operator->() const { return &look_; }
    Look& edit() {
        ++version_;
        ++edits_;
        return look_;
    }

    void draw(Canvas& canvas, const Rect& area) const;

    std::uint32_t version() const { return version_; }
    // Of all boxes and themes ever: tells the interface when it has to look for changes.
    static std::uint64_t edits() { return edits_; }

    std::any note;  // for whoever made the box

private:
    friend class Theme;
    static inline std::uint64_t edits_ = 0;

    Look look_;
    std::uint32_t version_ = 0;
};

using StyleBoxPtr = std::shared_ptr<StyleBox>;

StyleBoxPtr flat_box(const BoxShape& shape, const Sides& margins = 0);
StyleBoxPtr picture_box(TexturePtr texture, const Sides& patch = 0, const Sides& margins = 0,
                        Colour tint = WHITE);

// What a theme can tell about a control: its boxes, colours, measures and pictures.
enum class Widget : std::uint8_t {
    any,
    panel,
    label,
    button,
    check_box,
    option_list,
    text_field,
    text_area,
    rich_text,
    slider,
    progress_bar,
    scroll_area,
    tooltip,
    popup,
    window,
    title_bar,
    close_button,
    tab,
    list_row,
    item_row,
    slot,  // where a picture lies
};
enum class Box : std::uint8_t {
    panel,
    normal,
    hover,
    pressed,
    hover_pressed,
    disabled,
    focus,
    read_only,
    background,
    fill,
    slider,
    scroll,
    scroll_focus,
    grabber,
    grabber_highlight,
    grabber_pressed,
};
enum class Tone : std::uint8_t {
    text,
    text_hover,
    text_pressed,
    text_hover_pressed,
    text_disabled,
    text_focus,
    read_only,
    outline,
    shadow,
    placeholder,
    caret,
    selection,
};
enum class Measure : std::uint8_t { font_size, outline, gap, bar_width };
enum class Type : std::uint8_t { face };

template <class Slot>
struct ThemeValue;
template <>
struct ThemeValue<Box> : std::type_identity<StyleBoxPtr> {};
template <>
struct ThemeValue<Tone> : std::type_identity<Colour> {};
template <>
struct ThemeValue<Measure> : std::type_identity<float> {};
template <>
struct ThemeValue<Type> : std::type_identity<Face> {};

// Looks by widget and slot. Shared by the controls below whoever holds it.
class Theme {
public:
    template <class Slot>
    using Value = typename ThemeValue<Slot>::type;

    template <class Slot>
    void set(Widget widget, Slot slot, Value<Slot> value) {
        entries<Slot>()[{widget, slot}] = std::move(value);
    }
    template <class Slot>
    void set(std::initializer_list<Widget> widgets, std::initializer_list<Slot> slots,
             const Value<Slot>& value) {
        for (const Widget widget : widgets)
            for (const Slot slot : slots) set(widget, slot, value);
    }
    template <class Slot>
    void erase(Widget widget, Slot slot) {
        entries<Slot>().erase({widget, slot});
    }
    void clear() { entries_ = {}; }

    // The entry of the widget, else the one of `Widget::any`, else null.
    template <class Slot>
    const Value<Slot>* find(Widget widget, Slot slot) const {
        const auto& all = std::get<Entries<Slot>>(entries_);
        auto found = all.find({widget, slot});
        if (found == all.end()) found = all.find({Widget::any, slot});
        return found == all.end() ? nullptr : &found->second;
    }

    // All changes since the last call show at the end of the frame, with every holder.
    void changed() {
        ++version_;
        ++StyleBox::edits_;
    }
    std::uint32_t version() const { return version_; }

private:
    template <class Slot>
    using Entries = std::map<std::pair<Widget, Slot>, Value<Slot>>;
    template <class Slot>
    Entries<Slot>& entries() {
        return std::get<Entries<Slot>>(entries_);
    }

    std::tuple<Entries<Box>, Entries<Tone>, Entries<Measure>, Entries<Type>> entries_;
    std::uint32_t version_ = 0;
};

using ThemePtr = std::shared_ptr<Theme>;

}  // namespace kv
