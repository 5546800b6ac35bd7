#pragma once

#include <string>

#include "engine/ui/button.h"
#include "engine/ui/label.h"

namespace kv {

// The back key presses it, too.
class CloseButton : public Button {
public:
    CloseButton();
    Widget widget() const override { return Widget::close_button; }
};

// The strip at the top of a window or form.
class TitleBar : public Panel {
public:
    explicit TitleBar(Phrase text);
    Widget widget() const override { return Widget::title_bar; }

    Row& head;  // the title, and what a window adds to its right
    Label& title;
    CloseButton& close;
};

// The surface of a window or form. It stays within the part of the screen without notches: what
// needs more room, in a large interface, is shown smaller.
class Sheet : public Panel {
public:
    Widget widget() const override { return Widget::window; }
    void ready() override;

protected:
    Vec2 greatest_size() const override;
    virtual Rect room() const;  // in which it finds its place
    virtual void place();       // before each frame is drawn
    Rect placed() const;        // as large as it is shown, before the player drags it
};

// A window of a module, hidden at first. The player drags it by its title bar; how far is kept in
// the settings and added to the place that the program gives it.
class GameWindow : public Sheet {
public:
    enum class Size : std::uint8_t {
        content,  // in the middle
        screen,   // all but the menu
        whole,    // also that
    };

    // The id stands for it in the settings; without one it comes from the module.
    explicit GameWindow(Phrase title, Size size = Size::content, std::string id = {});

    TitleBar& bar;
    Column& body;
    Signal<> closed;  // by its button

    void open();  // in front of the others
    void ready() override;

    static constexpr auto GROUP = "windows";  // of nodes: all there are

protected:
    Rect room() const override;
    void place() override;

private:
    Sides margins() const;  // within the safe part of the screen
    void fill_height();
    void drag(PointerEvent& event);

    const Size size_;
    std::string id_;
    Vec2 dragged_{0, 0};  // by the player, from where the program has placed it
};

}  // namespace kv
