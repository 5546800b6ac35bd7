#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/containers.h"
#include "kit/settings_table.h"

namespace kv {

class Slider;

// What a tab of the settings window shows: rows that read their values when they are made.
class SettingsPage : public Column {
public:
    SettingsPage() : Column(10) {}
    Signal<> outdated;  // other rows than those that the player has touched

protected:
    using Options = std::vector<Setting::Option>;

    void section(std::string title);
    void explain(std::string text);
    Row& line(std::string title);  // its controls follow the title

    // One button for each option.
    void choice(std::string title, const Options& options, const Value& current,
                std::function<void(const Value&)> pick);
    Slider& slider(std::string title, const Setting::Range& percent, double value,
                   std::function<void(int)> changed);
    // One of kit/settings_table.h.
    void setting(std::string title, std::string_view key);

    // Of an element of the HUD.
    void hud_size(const std::string& id, std::string title);
    void hud_opacity(const std::string& id, std::string title);
};

std::unique_ptr<SettingsPage> graphics_page();
std::unique_ptr<SettingsPage> sound_page();
std::unique_ptr<SettingsPage> interface_page();
std::unique_ptr<SettingsPage> controls_page();
std::unique_ptr<SettingsPage> hud_page();
std::unique_ptr<SettingsPage> game_page();

}  // namespace kv
