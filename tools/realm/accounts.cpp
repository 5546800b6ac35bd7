/*
 * Supplies the accounts that the realm knows from the start, each in another state: three
 * characters, one, none, a long login, a refusal, full worlds. `known_accounts` builds the
 * characters with `make_character`, which gets life and mana through `endow` and a first weapon by
 * class, and then replaces what is special about them. `wearing` makes the array of 17 places from
 * pairs of place and item. Nothing is shared between calls.
 */
#include "realm/accounts.h"

#include <algorithm>

#include "kit/peoples.h"
#include "realm/prowess.h"

namespace kv::realm {
namespace {

// Of a grade that newcomers have scrolls for.
std::array<std::int32_t, 17> first_weapon(int class_id) {
    constexpr std::int32_t SWORD = 24, STAFF = 27;
    // A class that no entry of `RACES` has as its mystic one gets the sword, so an unknown number
    // does too.
    const bool mystic = std::ranges::count(peoples::RACES, class_id, &peoples::Race::mystic) > 0;
    return mystic ? wearing({{BOTH_HANDS, STAFF}}) : wearing({{RIGHT_HAND, SWORD}});
}

}  // namespace

std::vector<Account> known_accounts() {
    constexpr int BANNED = 4;
    constexpr int HUMAN = 0, ELF = 1, DWARF = 4;
    constexpr int FIGHTER = 0, ELVEN_MYSTIC = 25, DWARVEN_FIGHTER = 53;
    const std::string password = "lantern";

    std::vector characters{make_character({"Anna", HUMAN, 1, FIGHTER}, 24),
                           make_character({"Torvin", DWARF, 0, DWARVEN_FIGHTER}, 7),
                           make_character({"Elowen", ELF, 1, ELVEN_MYSTIC}, 41)};
    // `make_character` sets no experience, so it is given by hand for levels 24, 7 and 41.
    characters[0].exp = 1'990'000;
    characters[1].exp = 13'000;
    characters[2].exp = 18'500'000;
    // This replaces the whole array, so the weapon from `first_weapon` is gone unless a weapon is
    // named again.
    characters[0].paperdoll =
        wearing({{RIGHT_HAND, 48}, {CHEST, 1094}, {LEGS, 63}, {FEET, 64}, {CLOAK, 113}});
    characters[1].paperdoll = wearing({{HEAD, 396},
                                       {RIGHT_HAND, 50},
                                       {LEFT_HAND, 107},
                                       {GLOVES, 397},
                                       {CHEST, 398},
                                       {LEGS, 399},
                                       {FEET, 400}});
    characters[2].paperdoll =
        wearing({{HEAD, 1428}, {CHEST, 1430}, {FEET, 232}, {BOTH_HANDS, 147}});
    // Has to happen before the vector is moved into the account below.
    characters.back().delete_timer = 3600;
    return {{.login = "anna", .password = password, .characters = std::move(characters)},
            {.login = "otto",
             .password = password,
             .characters = {make_character({"Otto", HUMAN, 0, FIGHTER}, 20)}},
            {.login = "newcomer", .password = password},
            {.login = "a.name.of.many.letters", .password = password},
            {.login = "banned", .password = password, .refusal = BANNED},
            {.login = "late", .password = password, .full = true}};
}

std::array<std::int32_t, 17> wearing(std::initializer_list<std::pair<Worn, std::int32_t>> items) {
    std::array<std::int32_t, 17> paperdoll{};
    // Places that aren't named stay 0, and one named twice keeps the later item. `BOTH_HANDS`, the
    // highest place, is 14 and so within the 17.
    for (const auto& [place, item] : items) paperdoll[place] = item;
    return paperdoll;
}

CharacterSummary make_character(const CharacterCreate& wanted, int level) {
    UserInfo gifts;
    gifts.base_class = wanted.class_id;
    gifts.level = level;
    // `endow` works on a `UserInfo`, so a temporary one carries class and level in, and the maxima
    // are read from it afterwards.
    endow(gifts);
    const double hp = gifts.max_hp, mp = gifts.max_mp;
    return {.name = wanted.name,
            .sex = wanted.sex,
            .race = wanted.race,
            .base_class = wanted.class_id,
            .hp = hp,
            .mp = mp,
            .sp = 2000 * level,
            .level = level,
            .paperdoll = first_weapon(wanted.class_id),
            .hair_style = wanted.hair_style,
            .hair_color = wanted.hair_color,
            .face = wanted.face,
            .max_hp = hp,
            .max_mp = mp,
            .class_id = wanted.class_id};
}

}  // namespace kv::realm
