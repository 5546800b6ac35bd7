#pragma once

#include <optional>
#include <vector>

#include "kit/game_window.h"

namespace kv {

class ScrollArea;
class Tabs;

// Where the player changes the settings. Whoever uses a setting learns of it from the store, by
// `SettingsUi::value_changed`; the window knows none of them.
class SettingsWindow : public GameWindow {
public:
    enum Tab : std::uint8_t { GRAPHICS, SOUND, INTERFACE, CONTROLS, HUD, GAME };
    static inline const std::vector<Tab> ALL{GRAPHICS, SOUND, INTERFACE, CONTROLS, HUD, GAME};

    explicit SettingsWindow(std::vector<Tab> tabs = ALL);

    void open(std::optional<Tab> tab = {});  // else the one that was open last
    bool is_open() const { return visible(); }
    void close() { set_visible(false); }

private:
    void fill();

    const std::vector<Tab> tabs_;
    Tab current_;
    Tabs* buttons_;
    ScrollArea* content_;
    Coalesced refill_{*this, &SettingsWindow::fill};
};

}  // namespace kv
