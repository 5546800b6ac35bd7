/*
 * Keeps the end time of each running siege, learnt from the server's system messages, and shows
 * them as a button with a countdown. A message adds, corrects or removes an entry in ends_; a
 * timer redraws the text and drops entries that are long over. Listeners hear `changed` when the
 * set or an end time may differ, and `chosen` when the player presses the button.
 */
#include "social/siege_banner.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/residences.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "kit/hud_guest.h"
#include "kit/server_message.h"
#include "kit/sound_event.h"
#include "kit/ui_style.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr std::int64_t SECOND_MS = 1000, MINUTE_MS = 60 * SECOND_MS, HOUR_MS = 60 * MINUTE_MS;

// What the server's messages say of a siege.
struct News {
    enum Kind : std::uint8_t { begins, lasts, ends };
    std::int32_t message;
    Kind kind;
    std::int64_t unit_ms = 0;  // of the time that it still lasts
};
// Only the entries that tell the time left have a unit: message 359 with the number 30 gives 30 *
// 60000 = 1800000 ms.
constexpr News NEWS[]{{844, News::begins},
                      {2238, News::begins},
                      {358, News::lasts, HOUR_MS},
                      {359, News::lasts, MINUTE_MS},
                      {360, News::lasts, SECOND_MS},
                      {843, News::ends},
                      {846, News::ends},
                      {856, News::ends},
                      {291, News::ends},
                      {295, News::ends}};

}  // namespace

// Shows the two largest units that fit and cuts off the rest: 7500 s gives "2 ч 05 мин". Negative
// time counts as 0.
std::string time_until(const Node& from, std::int64_t seconds) {
    constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
    const auto& i18n = from.service<I18n>();
    seconds = std::max<std::int64_t>(seconds, 0);
    if (seconds >= DAY) return i18n.t("%d д %d ч", seconds / DAY, seconds % DAY / HOUR);
    if (seconds >= HOUR) return i18n.t("%d ч %02d мин", seconds / HOUR, seconds % HOUR / MINUTE);
    return i18n.t("%d мин %02d с", seconds / MINUTE, seconds % MINUTE);
}

SiegeBanner::SiegeBanner()
    : Button("", [this] {
          if (!ends_.empty()) chosen.emit(ends_.begin()->key);
      }) {
    set_visible(false);
    make<HudGuest>(Vec2(0.5f, 0), Vec2(0, 8));
    set_style(Box::normal, UiStyle::panel(0.8f, 8, false));
    set_style(Tone::text, Colour::hex(0xffb070));
    set_style(Measure::font_size, 20);
    set_style(Measure::outline, 4);
}

void SiegeBanner::ready() {
    service<Net>().on(*this, &SiegeBanner::take_message);
    every(0.5, [this] { renew(); });
}

std::optional<std::int64_t> SiegeBanner::seconds_left(std::int32_t residence) const {
    const std::int64_t* end = ends_.find(residence);
    if (!end) return {};
    // A siege past its end but not yet removed gives 0, not none, so callers can still tell that
    // it is listed.
    return std::max<std::int64_t>(*end - tree().clock().ms(), 0) / SECOND_MS;
}

void SiegeBanner::cover(bool on) {
    covered_ = on;
    show();
}

// --- what the server tells ---

void SiegeBanner::take_message(const ServerMessage& message) {
    using Argument = ServerMessage::Argument;
    const auto* news = std::ranges::find(NEWS, message.id, &News::message);
    if (news == std::end(NEWS)) return;
    std::int64_t residence = 0, number = 0;
    for (const Argument& argument : message.arguments) {
        if (argument.kind == Argument::RESIDENCE) residence = argument.number;
        if (argument.kind == Argument::NUMBER) number = argument.number;
    }
    // Some news may name no residence. With exactly one siege known it must be that one; with none
    // or several the message is dropped.
    if (residence == 0 && ends_.size() == 1) residence = ends_.begin()->key;
    if (residence == 0) return;
    const auto id = saturated<std::int32_t>(residence);
    if (news->kind == News::begins) begin(id);
    if (news->kind == News::lasts) ends_.set(id, tree().clock().ms() + number * news->unit_ms);
    if (news->kind == News::ends) ends_.erase(id);
    show();
    changed.emit();
}

void SiegeBanner::begin(std::int32_t residence) {
    // An assumed length, which holds until a message tells the time that is really left.
    constexpr std::int64_t USUAL_MS = 2 * HOUR_MS;
    const std::int64_t now = tree().clock().ms();
    std::int64_t* end = ends_.find(residence);
    if (!end) play_event(*this, "sys_siege_start");
    // An end still ahead is kept, as the server may have given it already; only a missing or past
    // one is replaced.
    if (!end || *end <= now) ends_.set(residence, now + USUAL_MS);
}

// --- what the player sees ---

void SiegeBanner::renew() {
    if (ends_.empty()) return;
    const std::int64_t over = tree().clock().ms() - MINUTE_MS;  // and the server has not said so
    // Collected first and erased afterwards, so that the map does not change while it is being
    // walked.
    std::vector<std::int32_t> forgotten;
    for (const auto& [residence, end] : ends_)
        if (end < over) forgotten.push_back(residence);
    for (const std::int32_t residence : forgotten) ends_.erase(residence);
    show();
    // The countdown alone is no change; listeners are told only when a siege has gone.
    if (!forgotten.empty()) changed.emit();
}

void SiegeBanner::show() {
    const auto& i18n = service<I18n>();
    std::string text;
    for (const auto& [residence, end] : ends_) {
        const Castle* castle = find_castle(residence);
        text += (text.empty() ? "" : "   ") +
                i18n.t("⚔ Осада: %s - до конца %s",
                       castle ? i18n.t(castle->name) : residence_name(*this, residence),
                       time_until(*this, *seconds_left(residence)));
    }
    set_text(as_is(text));
    set_visible(!text.empty() && !covered_);
}

}  // namespace kv
