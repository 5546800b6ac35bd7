#pragma once

#include <map>
#include <string>
#include <string_view>

#include "faces/item.h"

namespace kv {

class Clock;
class I18n;

// Items that vanish after a time or after so many kills, by their `obj`. The server tells of them
// in lines that look like those of the chat.
class ItemTime {
public:
    ItemTime(const Clock& clock, const I18n& i18n) : clock_(clock), i18n_(i18n) {}

    // Whether the text is such a line, which nobody wants to read. Only those of the server count:
    // its `speaker` is 0, anybody else has an object id.
    bool take(std::string_view text, std::int32_t speaker = 0);

    // In the player's language; "" for an item that stays.
    std::string line(const ItemRecord& item) const;  // "Исчезнет через: 1 мин 30 с"
    std::string label(const ItemRecord& item) const;  // "1м"

    bool has_time_left(std::int32_t obj) const;
    bool any() const;  // some label may change

    void forget(std::int32_t obj) { limits_.erase(obj); }
    void reset() { limits_.clear(); }

private:
    struct Limit {
        std::int64_t kills = 0, all_kills = 0;  // 0 kills: it is a matter of time
        // The same moment on two clocks. Whichever comes first counts.
        std::int64_t until_ms = 0;
        double until_unix = 0;
    };
    const Limit* limit(std::int32_t obj) const;
    std::int64_t seconds_left(const Limit& limit) const;
    enum class Exact { no, yes };
    std::string duration(std::int64_t seconds, Exact exact) const;

    const Clock& clock_;
    const I18n& i18n_;
    std::map<std::int32_t, Limit> limits_;
};

}  // namespace kv
