#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

namespace kv {

class Config;
class Control;
class Tree;

// Which optional features the game server offers. The window of one that is off does not exist for
// the player.
class UiFeatures : public Object {
public:
    UiFeatures(const Config& config, Tree& tree);

    bool enabled(std::string_view key) const;
    bool window_on(std::string_view id) const;  // of a window button

    // The server's announcement, as in "FEATURES:mail=1;tr=0". False for any other text.
    bool parse(std::string_view text);
    void reset();  // until the next one
    Signal<> changed;

    // Shows the control only while the feature is on.
    void bind(Control& control, std::string key);

    struct Feature {
        std::string_view key;
        std::string_view window = {}, module = {};  // that it belongs to
        enum { OFFERED, ON_DEMAND, NEVER } at_first = OFFERED;
        bool is_extension = false;  // of the product's own servers
    };
    static std::span<const Feature> all();  // others are on unless the server says no

private:
    const Config& config_;
    OrderedMap<std::string, bool> flags_;  // as announced
};

}  // namespace kv
