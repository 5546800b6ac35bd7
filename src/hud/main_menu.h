#pragma once

#include <string>

#include "kit/module.h"

namespace kv {

class Column;
class Leaving;
class MenuPanel;
class Row;
class SettingsWindow;

// The menu button in the corner, below it those that the player has chosen, and
// the menu itself. Whatever has a window in the game is opened here, by its id.
class MainMenu : public Module {
public:
    static constexpr std::string_view MODULE = "90_menu";

    MainMenu();

    void open_window(const std::string& id);
    bool offers(const std::string& id) const;
    float quick_buttons_left() const;  // x of the screen from which on they stand

    bool is_open() const override;
    void close() override;
    void toggle() override { is_open() ? close() : open(); }

    void ready() override;

private:
    struct Action;
    static const Action* find_action(const std::string& id);

    void open();
    void build_column();
    void make_keyboard_room();
    void fill_quick_buttons();
    void follow_setting(const std::string& key);
    void scale_interface();

    void open_settings();
    void open_party();
    void sit_or_stand();
    void ask_for_help();
    void open_telegram();
    void open_professions();
    void restart();
    void leave();

    Column* first_ = nullptr;  // of the quick buttons, below the menu's
    Row* others_ = nullptr;    // columns to the left of it
    MenuPanel* panel_ = nullptr;
    SettingsWindow* settings_ = nullptr;
    Leaving* leaving_ = nullptr;
    Coalesced refill_{*this, &MainMenu::fill_quick_buttons};
};

}  // namespace kv
