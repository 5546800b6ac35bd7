/*
 * Runs the player's own fishing: the button shown while a rod is worn, the window for the gear and
 * the panel for the fight with the fish. Skills, the cast among them, are only requested from the
 * server, and the state changes when its messages come back. Those about other anglers are ignored
 * here. Each handler first changes state_, which the panel received when it was made, and then
 * shows, renews or hides the panel.
 */
#include "activities/fishing.h"

#include <algorithm>

#include "activities/anglers.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "kit/bag.h"
#include "kit/hud_element.h"
#include "kit/hud_guest.h"
#include "kit/items.h"
#include "kit/sound_event.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr int FIGHTS = 1, NIGHT_LURE = 2;

}  // namespace

Fishing::Fishing()
    : panel_(make<FishingPanel>(state_, [this](std::int32_t skill) { use_skill(skill); })),
      gear_(make<FishingGear>([this] { cast(); })),
      rod_(make<SlotButton>("", [this] { toggle(); })) {
    rod_.set_min_size(Vec2(72));
    rod_.make<HudGuest>(Vec2(1, 0.5f), Vec2(16, 44));
    rod_.set_visible(false);
    auto& caption = rod_.make<Label>("Рыбалка", 13, GOLD);
    caption.set_align(Align::centre, Align::end);
    caption.set_style(Measure::outline, 4);
    mark_hud(rod_, {.id = "fishing", .title = "Рыбалка"});
}

void Fishing::ready() {
    register_window("fishing");
    // Anglers works on the World service, so it is made only where the tree has one.
    if (tree().find_service<World>()) make<Anglers>();
    auto& net = service<Net>();
    net.on(*this, &Fishing::take_time);
    net.on(*this, &Fishing::take_start);
    net.on(*this, &Fishing::take_bite);
    net.on(*this, &Fishing::take_fight);
    net.on(*this, &Fishing::take_end);
    net.on(*this, &Fishing::take_teleport);
    net.on(*this, &Fishing::take_death);
    // A hidden window can be passed over, because toggle() renews it before opening it.
    service<Bag>().changed.connect(*this, [this] {
        if (gear_.visible()) gear_.renew();
    });
    service<I18n>().changed.connect(*this, [this] {
        if (gear_.visible()) gear_.renew();
    });
    // The button follows what is worn with a delay of up to a second.
    every(1, [this] { offer_gear(); });
    set_updating(true);
}

void Fishing::toggle() {
    // While he fishes, the button shows or hides the panel of the fight; otherwise it opens or
    // closes the gear window.
    if (state_.fishing) return panel_.set_visible(!panel_.visible());
    if (gear_.visible()) return close();
    gear_.renew();
    gear_.open();
}

bool Fishing::wears_rod() const {
    return std::ranges::any_of(inventory(*this), [this](const auto& entry) {
        return entry.value.equipped && is_rod(service<GameData>().item(entry.value.id));
    });
}

void Fishing::offer_gear() {
    constexpr int ROD = 6529;
    const bool worn = wears_rod();
    // Gives way to the panel, and is back within a second of the panel being hidden, so that
    // toggle() can bring it up again.
    rod_.set_visible(worn && !panel_.visible());
    if (worn) rod_.set_icon(service<GameData>().item_icon(ROD));
}

// Without a rod he still needs the window, where one may lie.
void Fishing::cast() {
    if (wears_rod()) close();
    use_skill(CAST_LINE);
}

void Fishing::use_skill(std::int32_t skill) { service<Net>().send(SkillRequest{skill}); }

bool Fishing::is_own(std::int32_t obj) const { return obj == service<Net>().player_obj_id(); }

void Fishing::update(double dt) {
    // Counts down between messages and stops at zero; each message of the fight sets the seconds
    // anew.
    if (state_.fight) state_.seconds_left = std::max(0.0, state_.seconds_left - dt);
}

// --- the time of the game ---

void Fishing::take_time(const ClientSetTime& time) {
    minutes_ = time.minutes;
    // Kept with the minutes so that night() can work out how much of the game's time has passed
    // since.
    minutes_at_ms_ = service<Clock>().ms();
}

bool Fishing::night() const {
    // Ten real seconds are a minute of the game: 25,000 ms after the server told 350, whole
    // division adds 2 and gives 352. Until the server has told the time, it counts as day.
    constexpr int MS_A_MINUTE = 10'000;
    if (!minutes_) return false;
    const auto since = (service<Clock>().ms() - minutes_at_ms_) / MS_A_MINUTE;
    return is_night(static_cast<int>(*minutes_ + since));
}

// --- how it goes ---

void Fishing::show_panel() {
    gear_.set_visible(false);
    if (!panel_.visible()) panel_.open();
    panel_.show(night());
}

void Fishing::take_start(const FishingStart& start) {
    if (!is_own(start.obj_id)) return;
    constexpr std::int32_t FISH[]{6413, 6411, 6412, 6492, 6413, 6411, 6412, 6413, 6411, 6412};
    state_.fishing = true;
    state_.fight = false;
    if (start.night == 1) state_.night_lure = true;
    // The server's number is an index into FISH: 3 gives item 6492, while -1 or 10 lies outside
    // and leaves the panel without an icon.
    const bool known = start.fish >= 0 && start.fish < std::ssize(FISH);
    panel_.set_fish(known ? service<GameData>().item_icon(FISH[start.fish]) : nullptr);
    show_panel();
    log::print("[fish] заброс {} в {} {} {}", start.obj_id, start.pos.x, start.pos.y, start.pos.z);
}

void Fishing::take_bite(const FishingFightStart& bite) {
    if (!is_own(bite.obj_id)) return;
    // Replaces the whole state, so nothing of an earlier fight remains. The fish's life at the
    // bite becomes the maximum, at least 1, so that a fish told with 0 doesn't make it zero.
    state_ = {.fishing = true,
              .fight = true,
              .seconds_left = static_cast<double>(bite.seconds_left),
              .hp = bite.fish_hp,
              .max_hp = std::max(bite.fish_hp, 1),
              .fish = {bite.mode == FIGHTS, bite.deceptive == 1},
              .night_lure = bite.lure == NIGHT_LURE};
    play_event(*this, "sys_battle_count");
    show_panel();
}

void Fishing::take_fight(const FishingFightUpdate& fight) {
    if (!is_own(fight.obj_id)) return;
    state_.fight = true;
    state_.seconds_left = fight.seconds_left;
    // The maximum stays as the bite set it, so the new value can be measured against it.
    state_.hp = fight.fish_hp;
    state_.fish = {fight.mode == FIGHTS, fight.deceptive == 1};
    // A result of 1 is a success, shown with the penalty if there is one, and 2 is a failure;
    // other values bring no new text.
    if (fight.result == 1)
        panel_.show_result(
            fight.penalty > 0 ? Phrase("Удачно! (штраф %d%%)", fight.penalty) : "Удачно!", GOOD);
    if (fight.result == 2) panel_.show_result("Неудачно", BAD);
    panel_.show(night());
}

void Fishing::take_end(const FishingEnd& end) {
    if (!is_own(end.obj_id)) return;
    constexpr double READ_S = 2.5;
    play_event(*this, end.caught() ? "sys_fishing_success" : "sys_fishing_failed");
    state_.fishing = state_.fight = false;
    panel_.show_end(end.caught());
    after(READ_S, [this] {
        // He may have cast again within these 2.5 seconds, and then the panel belongs to the new
        // attempt.
        if (!state_.fishing) panel_.set_visible(false);
    });
}

void Fishing::take_teleport(const TeleportNotice& notice) { stop(notice.obj_id); }
void Fishing::take_death(const Die& death) { stop(death.obj_id); }

// The server may say nothing more of it.
void Fishing::stop(std::int32_t obj) {
    if (!is_own(obj)) return;
    // Unlike take_end(), this resets everything at once, with no sound, result or time to read.
    state_ = {};
    panel_.set_visible(false);
}

}  // namespace kv
