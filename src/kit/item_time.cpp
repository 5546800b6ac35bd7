/*
 * Keeps what the server tells of items that vanish, and words what is left as a line or a short
 * label. take() fills a map from object id to limit, which the other methods read against the two
 * clocks. A limit with kills counts those, otherwise it is a matter of time. One that has run out
 * stays in the map until forget() or reset(), so that line() can say so. Items without a limit
 * fall back on their mana, counted in minutes.
 */
#include "kit/item_time.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "engine/base/clock.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"

namespace kv {
namespace {

constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;  // seconds

}  // namespace

bool ItemTime::take(std::string_view text, std::int32_t speaker) {
    constexpr std::string_view MARK = "#TI_META";
    if (!text.starts_with(MARK)) return false;
    // A marked line from another speaker is swallowed as well, but changes no limit.
    if (speaker != 0) return true;

    std::map<std::string, std::int64_t> told;
    // Takes "objectId=7 leftSec=90" apart into numbers by key. Pieces without "=" are skipped, and
    // of a repeated key the last one counts.
    for (const auto& piece : text::split(text.substr(MARK.size()), " ", text::Empty::drop))
        if (const auto sign = piece.find('='); sign != piece.npos)
            told[piece.substr(0, sign)] = leading_int(piece.substr(sign + 1));
    // A missing id reads as 0 and ends here, like a negative one.
    const auto obj = saturated<std::int32_t>(told["objectId"]);
    if (obj <= 0) return true;
    // Seconds go before kills when a line has both. Zero or fewer seconds leave an earlier limit
    // as it was.
    if (told.contains("leftSec")) {
        const std::int64_t seconds = told["leftSec"];
        if (seconds > 0)
            limits_[obj] = {
                .until_ms = saturated_sum(clock_.ms(), saturated_product(seconds, 1000)),
                .until_unix = clock_.unix_time() + static_cast<double>(seconds)};
    } else if (told["leftKills"] > 0) {
        limits_[obj] = {.kills = told["leftKills"], .all_kills = told["maxKills"]};
    }
    return true;
}

const ItemTime::Limit* ItemTime::limit(std::int32_t obj) const {
    const auto found = limits_.find(obj);
    return found == limits_.end() ? nullptr : &found->second;
}

std::int64_t ItemTime::seconds_left(const Limit& limit) const {
    // The smaller rest counts: with 1.5 s on one clock and 1.2 s on the other the answer is 2.
    // Rounding up keeps the last part of a second from reading as run out.
    const double left = std::min(static_cast<double>(limit.until_ms - clock_.ms()) / 1000,
                                 limit.until_unix - clock_.unix_time());
    return std::max<std::int64_t>(saturated<std::int64_t>(std::ceil(left)), 0);
}

bool ItemTime::has_time_left(std::int32_t obj) const {
    const Limit* limit = this->limit(obj);
    return limit && seconds_left(*limit) > 0;
}

bool ItemTime::any() const {
    return std::ranges::any_of(limits_, [this](const auto& entry) {
        // Kills are asked first, because a limit by kills has no moment set and its seconds come
        // out as 0.
        return entry.second.kills > 0 || seconds_left(entry.second) > 0;
    });
}

std::string ItemTime::duration(std::int64_t seconds, Exact exact) const {
    if (seconds >= DAY) return i18n_.t("%d д %d ч", seconds / DAY, seconds % DAY / HOUR);
    if (seconds >= HOUR) return i18n_.t("%d ч %d мин", seconds / HOUR, seconds % HOUR / MINUTE);
    // Without seconds, 90 reads "1 мин" instead of "1 мин 30 с", and less than a minute still
    // reads as one.
    if (exact == Exact::no) return i18n_.t("%d мин", std::max<std::int64_t>(seconds / MINUTE, 1));
    if (seconds >= MINUTE) return i18n_.t("%d мин %02d с", seconds / MINUTE, seconds % MINUTE);
    return i18n_.t("%d с", seconds);
}

std::string ItemTime::line(const ItemRecord& item) const {
    const Limit* limit = this->limit(item.obj);
    if (!limit && item.mana <= 0) return "";
    if (!limit) return i18n_.t("Исчезнет через: %s", duration(item.mana * MINUTE, Exact::no));
    if (limit->kills > 0 && limit->all_kills > 0)
        return i18n_.t("Осталось убийств: %d из %d", limit->kills, limit->all_kills);
    if (limit->kills > 0) return i18n_.t("Осталось убийств: %d", limit->kills);
    const std::int64_t seconds = seconds_left(*limit);
    if (seconds == 0) return i18n_.t("Срок предмета истёк");
    return i18n_.t("Исчезнет через: %s", duration(seconds, Exact::yes));
}

std::string ItemTime::label(const ItemRecord& item) const {
    const Limit* limit = this->limit(item.obj);
    if (!limit && item.mana <= 0) return "";
    if (limit && limit->kills > 0) return i18n_.t("%dу", limit->kills);
    const std::int64_t seconds = limit ? seconds_left(*limit) : item.mana * MINUTE;
    // One unit, rounded down: 7199 seconds give "1ч".
    return seconds >= DAY      ? i18n_.t("%dд", seconds / DAY)
           : seconds >= HOUR   ? i18n_.t("%dч", seconds / HOUR)
           : seconds >= MINUTE ? i18n_.t("%dм", seconds / MINUTE)
                               : i18n_.t("<1м");
}

}  // namespace kv
