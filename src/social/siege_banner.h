#pragma once

#include <optional>

#include "engine/base/ordered_map.h"
#include "engine/ui/button.h"

namespace kv {

struct ServerMessage;

// At the top of the screen: which sieges go on, and for how long.
class SiegeBanner : public Button {
public:
    SiegeBanner();
    void ready() override;

    // None: nobody fights there.
    std::optional<std::int64_t> seconds_left(std::int32_t residence) const;
    Signal<> changed;  // others go on, or until another time
    Signal<std::int32_t> chosen;

    void cover(bool on);  // a window tells the same

private:
    void take_message(const ServerMessage& message);
    void begin(std::int32_t residence);
    void renew();
    void show();

    OrderedMap<std::int32_t, std::int64_t> ends_;  // ms of the clock, by residence
    bool covered_ = false;
};

std::string time_until(const Node& from, std::int64_t seconds);  // "2 д 4 ч"

}  // namespace kv
