/*
 * Keeps the record of the player's own character current from the server's messages and reports
 * changes through signals. Entry into the world seeds `info` from the short entry record, a full
 * record later replaces it, and status updates patch single values in between. The handlers that
 * emit do so after writing, so a listener reading `info` or `henna` already finds the new values.
 */
#include "world/own_character.h"

#include "engine/base/tree.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

struct Gauge {
    std::int32_t attribute;
    std::int32_t UserInfo::*value;
};
constexpr std::int32_t KARMA = 27;
// Attributes that are not in this table are passed over by `take_status`.
constexpr std::array GAUGES{
    Gauge{9, &UserInfo::hp},        Gauge{10, &UserInfo::max_hp},   Gauge{11, &UserInfo::mp},
    Gauge{12, &UserInfo::max_mp},   Gauge{14, &UserInfo::cur_load}, Gauge{15, &UserInfo::max_load},
    Gauge{26, &UserInfo::pvp_flag}, Gauge{KARMA, &UserInfo::karma}, Gauge{33, &UserInfo::cp},
    Gauge{34, &UserInfo::max_cp},
};

}  // namespace

void OwnCharacter::ready() {
    tree().provide(*this);
    auto& net = service<Net>();
    net.entered.connect(*this, &OwnCharacter::begin);
    net.on(*this, &OwnCharacter::take_info);
    net.on(*this, &OwnCharacter::take_status);
    net.on(*this, &OwnCharacter::take_henna);
}

void OwnCharacter::begin(const Me& me) {
    info = read<UserInfo>(write(me).data);  // one begins like the other
    info.class_id = info.base_class;
    complete = false;
    henna = {};
}

void OwnCharacter::take_info(const UserInfo& now) {
    const auto& net = service<Net>();
    // The id is compared only once `net.game()` holds; before that any record is taken.
    if (net.game() && now.obj_id != net.player_obj_id()) return;
    const int max_cp = info.max_cp, cp = info.cp;
    info = now;
    // With 320 of 500 known before, a record whose `max_cp` is 0 leaves 320 of 500 standing.
    if (now.max_cp == 0) info.max_cp = max_cp, info.cp = cp;  // a short record lacks them
    complete = true;
    renewed.emit(info);
}

void OwnCharacter::take_status(const StatusUpdate& status) {
    if (info.obj_id == 0 || status.obj_id != service<Net>().player_obj_id()) return;
    std::optional<Change> change;
    for (const auto& [attribute, value] : status.values)
        for (const Gauge& gauge : GAUGES) {
            if (gauge.attribute != attribute) continue;
            info.*gauge.value = value;
            // One signal goes out per update, and `looks` outranks `gauges`: karma followed by hp
            // still ends as `looks`.
            if (change != Change::looks)
                change = attribute == KARMA ? Change::looks : Change::gauges;
        }
    if (change) changed.emit(*change);
}

void OwnCharacter::set_mana(std::int32_t now, std::int32_t max) {
    if (info.mp == now && info.max_mp == max) return;
    info.mp = now, info.max_mp = max;
    changed.emit(Change::gauges);
}

void OwnCharacter::take_henna(const HennaInfo& now) {
    henna = now;
    henna_changed.emit();
}

}  // namespace kv
