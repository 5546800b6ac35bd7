#pragma once

#include "kit/game_window.h"
#include "kit/module.h"

namespace kv {

// A module that is one window, perhaps with others beside it.
class WindowModule : public Module {
public:
    explicit WindowModule(Phrase title, GameWindow::Size size = GameWindow::Size::content)
        : window(make<GameWindow>(std::move(title), size)) {
        window.closed.connect(*this, [this] { close(); });
    }

    bool is_open() const override { return window.visible(); }
    virtual void open() { window.open(); }
    void close() override { window.set_visible(false); }
    void toggle() override { is_open() ? close() : open(); }

protected:
    GameWindow& window;
};

}  // namespace kv
