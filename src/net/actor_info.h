#pragma once

#include "engine/base/geometry.h"
#include "engine/base/numbers.h"
#include "net/fields.h"

// Who is in the world. Positions are in server units, x and y flat, z upwards; a heading of 65536
// is a full turn; speeds count before `move_mult`; colours are 0x00BBGGRR; an item's id stands for
// what is worn or held.
namespace kv {

constexpr std::int32_t NPC_ID_BASE = 1'000'000;  // is added to the numbers of their kinds
constexpr std::int32_t npc_kind(std::int32_t told) {
    return saturated<std::int32_t>(std::int64_t{told} - NPC_ID_BASE);
}

// All that the server tells a player of the own character. `Me` is its start.
struct UserInfo {
    static constexpr Op op{0x04};
    Vec3i pos{};
    std::int32_t heading{}, obj_id{};
    std::string name;
    std::int32_t race{}, sex{}, base_class{}, level{};
    std::int64_t exp{};
    std::int32_t str{}, dex{}, con{}, int_{}, wit{}, men{};
    std::int32_t max_hp{}, hp{}, max_mp{}, mp{}, sp{};
    std::int32_t cur_load{}, max_load{};
    std::int32_t patk_range{};
    std::array<std::int32_t, 17> paperdoll_obj{}, paperdoll{}, paperdoll_aug{};
    std::int32_t patk{}, patk_spd{}, pdef{}, evasion{}, accuracy{}, crit{};
    std::int32_t matk{}, matk_spd{}, mdef{};
    std::int32_t pvp_flag{}, karma{};
    std::int32_t run_spd{}, walk_spd{}, swim_run_spd{}, swim_walk_spd{};
    double move_mult{}, atk_mult{};
    double col_radius{}, col_height{};
    std::int32_t hair_style{}, hair_color{}, face{};
    std::int32_t gm{};
    std::string title;
    std::int32_t clan_id{}, clan_crest{}, ally_id{}, ally_crest{};
    std::int32_t relation{};
    std::uint8_t mount_type{};  // 2: it flies
    std::uint8_t private_store{}, can_crystallize{};
    std::int32_t pk{}, pvp{};
    std::vector<std::uint16_t> cubics;
    std::uint8_t party_room{};
    std::int32_t abnormal{};  // visible effects, a bit each
    std::uint8_t flying{};
    std::int32_t clan_privs{};
    std::uint16_t rec_left{}, rec_have{};
    std::int32_t mount_id{};  // as `npc_id` of others
    std::uint16_t inventory_limit{};
    std::int32_t class_id{};
    std::int32_t max_cp{}, cp{};
    std::uint8_t enchant{}, team{};
    std::int32_t large_crest{};
    std::uint8_t noble{}, hero{};
    Vec3i fish_loc{};
    std::int32_t name_color{};
    std::uint8_t running{};
    std::int32_t pledge_class{}, pledge_type{};
    std::int32_t title_color{};  // 0 or less: the usual one
    std::int32_t cw_level{};

    void fields(auto& io) {
        io(pos, heading, obj_id, name, race, sex, base_class, level, exp);
        io(str, dex, con, int_, wit, men, max_hp, hp, max_mp, mp, sp, cur_load, max_load);
        io(patk_range, paperdoll_obj, paperdoll, paperdoll_aug);
        io(patk, patk_spd, pdef, evasion, accuracy, crit, matk, matk_spd).skip(4)(mdef);
        io(pvp_flag, karma, run_spd, walk_spd, swim_run_spd, swim_walk_spd).skip(4 * 4);
        io(move_mult, atk_mult, col_radius, col_height, hair_style, hair_color, face, gm);
        io(title, clan_id, clan_crest, ally_id, ally_crest, relation);
        io(mount_type, private_store, can_crystallize, pk, pvp).list(cubics, Width::h);
        io(party_room, abnormal, flying, clan_privs, rec_left, rec_have, mount_id);
        io(inventory_limit, class_id).skip(4)(max_cp, cp, enchant, team, large_crest);
        io(noble, hero).skip(1)(fish_loc, name_color, running, pledge_class, pledge_type);
        io(title_color, cw_level);
    }
    bool operator==(const UserInfo&) const = default;
};

// The symbols on the player's skin.
struct HennaInfo {
    static constexpr Op op{0xE4};
    struct Symbol {
        std::int32_t id{};
        bool active{};
        void fields(auto& io) { io(id).flag(active, Width::d); }
    };
    std::int8_t int_{}, str{}, con{}, men{}, dex{}, wit{};  // what they add
    std::int32_t slots{};
    std::vector<Symbol> symbols;
    void fields(auto& io) { io(int_, str, con, men, dex, wit, slots).list(symbols, Width::d); }
};

struct NpcInfo {
    static constexpr Op op{0x16};
    std::int32_t obj_id{}, npc_id{};
    bool attackable{};
    Vec3i pos{};
    std::int32_t heading{};
    std::int32_t patk_spd{}, run_spd{}, walk_spd{}, swim_run_spd{}, swim_walk_spd{};
    double move_mult{};
    double col_radius{}, col_height{};
    std::int32_t right_hand{}, left_hand{};  // ids of items
    bool running{}, combat{}, dead{};
    std::string name, title;  // empty: as the data tables have it
    std::int32_t pvp_flag{}, karma{};
    std::int32_t abnormal{};  // visible effects, a bit each
    std::uint8_t team{};
    std::int32_t enchant{};

    void fields(auto& io) {
        io(obj_id, npc_id).flag(attackable, Width::d)(pos, heading).skip(2 * 4);
        io(patk_spd, run_spd, walk_spd, swim_run_spd, swim_walk_spd).skip(4 * 4);
        io(move_mult).skip(8)(col_radius, col_height, right_hand).skip(4)(left_hand).skip(1);
        io(running, combat, dead).skip(1)(name, title).skip(4)(pvp_flag, karma, abnormal);
        io.skip(4 * 4 + 1)(team).skip(2 * 8)(enchant);
    }
};

// A servant of the player.
struct SummonInfo {
    static constexpr Op op{0xB1};
    std::int32_t obj_id{}, npc_id{};
    Vec3i pos{};  // as it is: not raised like those of others
    std::int32_t heading{};
    std::int32_t patk_spd{}, run_spd{}, walk_spd{}, swim_run_spd{}, swim_walk_spd{};
    double move_mult{};
    double col_radius{}, col_height{};
    bool running{}, combat{}, dead{};
    std::string name, title;

    void fields(auto& io) {
        io.skip(4)(obj_id, npc_id).skip(4)(pos, heading).skip(2 * 4);
        io(patk_spd, run_spd, walk_spd, swim_run_spd, swim_walk_spd).skip(4 * 4);
        io(move_mult).skip(8)(col_radius, col_height).skip(3 * 4 + 1);
        io(running, combat, dead).skip(1)(name, title);
    }
};

// Another player.
struct PlayerInfo {
    static constexpr Op op{0x03};
    Vec3i pos{};
    std::int32_t heading{}, obj_id{};
    std::string name;
    std::int32_t race{}, sex{}, base_class{};
    std::array<std::int32_t, 12> paperdoll{}, paperdoll_aug{};  // of what can be seen
    std::int32_t pvp_flag{}, karma{};
    std::int32_t patk_spd{}, run_spd{}, walk_spd{}, swim_run_spd{}, swim_walk_spd{};
    double move_mult{};
    double col_radius{}, col_height{};
    std::int32_t hair_style{}, hair_color{}, face{};
    std::string title;
    std::int32_t clan_id{}, clan_crest{}, ally_id{}, ally_crest{};
    bool standing = true, running = true, combat{}, dead{};
    std::uint8_t mount_type{};
    std::optional<std::uint8_t> private_store = 0;  // none: the message ends before it
    std::vector<std::uint16_t> cubics;
    std::int32_t abnormal{};  // visible effects, a bit each
    std::uint16_t recommendations{};
    std::uint8_t enchant{}, team{}, noble{}, hero{};
    std::optional<std::int32_t> name_color = 0xFFFFFF;  // none: the message ends before it
    std::int32_t title_color{}, cw_level{};

    void fields(auto& io) {
        io(pos, heading, obj_id, name, race, sex, base_class, paperdoll);
        io(paperdoll_aug, pvp_flag, karma).skip(4)(patk_spd).skip(2 * 4);
        io(run_spd, walk_spd, swim_run_spd, swim_walk_spd).skip(4 * 4)(move_mult).skip(8);
        io(col_radius, col_height, hair_style, hair_color, face);
        io(title, clan_id, clan_crest, ally_id, ally_crest).skip(4);
        io(standing, running, combat, dead).skip(1)(mount_type, private_store);
        io.list(cubics, Width::h).skip(1)(abnormal).skip(1)(recommendations).skip(3 * 4);
        io(enchant, team).skip(4)(noble, hero).skip(1 + 3 * 4)(name_color).skip(3 * 4);
        io(title_color, cw_level);
    }
};

// How others stand to the player, and how they are judged.
struct RelationChanged {
    static constexpr Op op{0xCE};
    std::int32_t obj_id{}, relation{}, auto_attack{}, karma{}, pvp_flag{};
    void fields(auto& io) { io(obj_id, relation, auto_attack, karma, pvp_flag); }
};

}  // namespace kv
