/*
 * Derives the voice by which sounds are chosen for an actor and attaches it to his body.
 * hearable() creates the record on first request through first_voice() and afterwards returns the
 * same one, so changes made through the reference last as long as the body.
 */
#include "sound/hearable.h"

#include <algorithm>
#include <array>

#include "net/actor_info.h"
#include "world/actor.h"
#include "world/own_character.h"

namespace kv {
namespace {

Hearable::Voice first_voice(const Actor& actor) {
    if (actor.npc) return {.npc = actor.info.npc_id};
    if (actor.self) return own_voice(actor.body->service<OwnCharacter>().info);
    return {.kind = "mfighter"};
}

}  // namespace

Hearable& hearable(Actor& actor) {
    if (auto* known = actor.body->extra<Hearable>()) return *known;
    return actor.body->set_extra(Hearable{.voice = first_voice(actor)});
}

Hearable::Voice own_voice(const UserInfo& me) {
    constexpr int RIGHT_HAND = 7;
    return {.kind = voice_kind(me.race, me.sex, me.base_class), .weapon = me.paperdoll[RIGHT_HAND]};
}

// The class matters just for races 0 and 3: race 0, sex 0, class 10 gives "mmagic", while race 1,
// sex 1 gives "felf" whatever the class. An unknown race counts as "fighter".
std::string voice_kind(int race, int sex, int base_class) {
    const auto between = [base_class](int first, int last) {
        return base_class >= first && base_class <= last;
    };
    const bool mystic = between(10, 17) || between(94, 98);
    const bool shaman = between(49, 52) || between(115, 116);
    const std::array kinds{mystic ? "magic" : "fighter", "elf", "darkelf",
                           shaman ? "shaman" : "orc", "dwarf"};
    const bool known = race >= 0 && race < std::ssize(kinds);
    return (sex == 1 ? "f" : "m") + std::string(known ? kinds[race] : "fighter");
}

}  // namespace kv
