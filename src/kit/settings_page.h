#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/value.h"
#include "engine/ui/containers.h"

namespace kv {

class Slider;

// What a tab of the settings window shows: rows that read their values when they are made.
class SettingsPage : public Column {
public:
    SettingsPage() : Column(10) {}
    Signal<> outdated;  // other rows than those that the player has touched

protected:
    struct Option {
        std::string text;
        Value value;
    };
    using Options = std::vector<Option>;
    static const Options ON_OFF;

    void section(std::string title);
    void explain(std::string text);
    Row& line(std::string title);  // its controls follow the title

    // One button for each option.
    void choice(std::string title, const Options& options, const Value& current,
                std::function<void(const Value&)> pick);
    // `otherwise` is what counts while nothing is stored and the store has no default.
    void setting(std::string title, const std::string& key, const Options& options,
                 const Value& otherwise = {});

    struct Range {
        int least, most, step = 1;  // percent
    };
    Slider& slider(std::string title, const Range& range, double value,
                   std::function<void(int)> changed);
    Slider& setting(std::string title, const std::string& key, const Range& range);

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
