#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/schedule.h"
#include "engine/base/signal.h"
#include "engine/files/config_file.h"
#include "kit/hud_place.h"
#include "kit/settings_table.h"

namespace kv {

class Engine;
class Platform;

// What the player has chosen and arranged. Reading is one look into memory, so readers ask each
// time, or again when `rev` has changed. Writing is as cheap: a worker puts it on the disk.
class SettingsUi : public Object {
public:
    SettingsUi(const Platform& platform, Engine& engine);

    static constexpr auto PATH = "user:/settings_ui.cfg";

    // A setting of the table: what the player has chosen, else what is usual on this device.
    const Value& value(std::string_view key) const;
    bool is_set(std::string_view key) const { return file_.has("ui", key); }
    void set_value(std::string_view key, Value value);
    Signal<const std::string&> value_changed;  // by its key, for whoever it concerns at once
    const Setting& row(std::string_view key) const;
    int rev() const { return rev_; }  // rises with the settings and the HUD, not with the rest

    // What a module has found out or noted for itself; null at first. The table has no row for it.
    const Value& kept(std::string_view key) const { return file_.get("ui", key); }
    void keep(std::string_view key, Value value);

    // Of one character, for the module that stores them.
    const Value& char_value(std::string_view character, std::string_view key) const;
    void set_char_value(std::string_view character, std::string_view key, Value value);

    // How far the player has dragged a window.
    Vec2 win_offset(std::string_view id) const { return file_.get("win", id).as_point(); }
    void set_win_offset(std::string_view id, Vec2 offset);

    HudPlaces hud_data(Hand hand) const;
    void set_hud_data(Hand hand, const HudPlaces& places);

    void reset_layout();    // windows, HUD, quick buttons and hand as at first
    Signal<> layout_reset;  // open windows go back

    void stop_keeping();  // what changes from now on ends with the program

    // --- what the screen always offers ---

    struct Quick {
        std::string_view id, title;
    };
    static const std::vector<Quick>& quick();  // all windows that may have a quick button
    static std::string_view quick_title(std::string_view id);
    std::vector<std::string> quick_list() const;
    void set_quick_list(const std::vector<std::string>& ids);

    bool status_bar() const { return value("status_bar").as_bool(); }
    // How the world is shown: "pic_bright", "pic_gamma", "pic_contrast" or "pic_sat".
    int picture_percent(std::string_view key) const;

private:
    const Setting* find(std::string_view key) const;
    void changed();  // is written within a second, with all that follows until then
    void save_in(double seconds);
    void save();
    void finish();  // all is on the disk

    Engine& engine_;
    const std::vector<Setting> table_;
    ConfigFile file_;
    int rev_ = 0;
    bool keeps_ = true;

    Timer waiting_;
    std::int64_t saved_at_ = 0;   // ms
    bool in_background_ = false;  // where the system may end the program at any time
};

}  // namespace kv
