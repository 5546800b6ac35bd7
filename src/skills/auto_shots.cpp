/*
 * Asks the server to load shots by itself and follows its answers. on_ grows only by what the
 * server confirms, chosen_ is saved so that the same shots can be asked for after the next entry,
 * and asked_ holds the deadlines of the player's own requests. go_on has to be called regularly,
 * as only there is a missing answer noticed and told.
 */
#include "skills/auto_shots.h"

#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "kit/bag.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "net/net.h"
#include "skills/auto_messages.h"
#include "skills/auto_supplies.h"

namespace kv {
namespace {

constexpr auto CHOSEN = "au_shots";  // setting of a character

}  // namespace

void AutoShots::ready() {
    auto& net = service<Net>();
    net.on(*this, &AutoShots::take);
    owner_ = net.me.name;
    for (const Value& item : service<SettingsUi>().char_value(owner_, CHOSEN).list())
        chosen_.insert(static_cast<std::int32_t>(item.as_int()));
    if (!chosen_.empty()) ask_again();
    service<Bag>().changed.connect(*this, &AutoShots::drop_used_up);
}

void AutoShots::save() {
    service<SettingsUi>().set_char_value(owner_, CHOSEN,
                                         Value::List(chosen_.begin(), chosen_.end()));
}

// The server forgets them when the player leaves. Nobody has pressed anything, so nothing is said
// about those that don't fit now, like a pet's before it is called.
void AutoShots::ask_again() {
    constexpr double SETTLED = 3;
    after(SETTLED, [this] {
        const Items& bag = inventory(*this);
        // An empty bag is taken as one that has not come yet, so this tries again every 3 seconds.
        if (bag.empty()) return ask_again();
        for (const std::int32_t item : chosen_)
            if (!is_on(item) && count_owned(bag, item) > 0)
                service<Net>().send(AutoShotRequest{item, true});
    });
}

void AutoShots::ask(std::int32_t item, bool on) {
    constexpr int ANSWER_MS = 3000;
    service<Net>().send(AutoShotRequest{item, on});
    if (on) {
        asked_[item] = tree().clock().awake_ms() + ANSWER_MS;
    } else {
        asked_.erase(item);
        // The choice is forgotten at once, but on_ still holds the item until take hears that it
        // is off.
        if (chosen_.erase(item)) save();
    }
}

void AutoShots::take(const AutoShotState& news) {
    asked_.erase(news.item);
    if (news.state == AutoShotState::ON) {
        on_.insert(news.item);
        // Has to follow the insert into on_: choose drops the chosen items of this kind that are
        // not on, and would drop the new one as well.
        choose(news.item);
    } else {
        on_.erase(news.item);
    }
    changed.emit();
}

// It takes the place of others of its kind, which were for another weapon.
void AutoShots::choose(std::int32_t item) {
    // An item chosen before changes nothing, so a repeated answer does not write the settings
    // again.
    if (!chosen_.insert(item).second) return;
    const Supply* kind = supply_of(item);
    // Items that belong to no supply all give null here and so count as one kind.
    std::erase_if(chosen_,
                  [&](std::int32_t other) { return !is_on(other) && supply_of(other) == kind; });
    save();
}

void AutoShots::go_on() {
    const std::int64_t now = tree().clock().awake_ms();
    std::erase_if(asked_, [&](const auto& entry) {
        const auto& [item, until_ms] = entry;
        if (now < until_ms) return false;
        log::print("[autouse] сервер не включил автоиспользование {}", item);
        told.emit(Phrase("Сервер не включил автоиспользование: %s", item_name(*this, item)));
        return true;
    });
}

void AutoShots::drop_used_up() {
    const Items& bag = inventory(*this);
    const auto is_used_up = [&](std::int32_t item) { return count_owned(bag, item) == 0; };
    // chosen_ is left alone, so shots that ran out are asked for again at a later entry if the
    // player has some by then.
    if (std::erase_if(on_, is_used_up)) changed.emit();
}

}  // namespace kv
