/*
 * Copies the fields that can be seen of somebody out of three kinds of packets into one state. The
 * helpers are templates over the packet, so a field they read has to bear the same name in each;
 * what differs between the player packets is handed in by the constructors.
 */
#include "figures/visual_state.h"

namespace kv {
namespace {

// What the packets have in common.
VisualState of_anybody(const auto& info) {
    VisualState state;
    state.abnormal = info.abnormal;
    state.enchant = info.enchant;
    state.team = info.team;
    state.karma = info.karma;
    state.pvp_flag = info.pvp_flag;
    return state;
}

VisualState of_player(const auto& info, std::int32_t aug, int recommendations,
                      std::int32_t name_color) {
    VisualState state = of_anybody(info);
    state.npc = false;
    state.aug = aug;
    state.hero = info.hero != 0;
    state.noble = info.noble != 0;
    state.name_color = name_color;
    state.recommendations = recommendations;
    state.cubics = info.cubics;
    state.cw = info.cw_level;
    return state;
}

}  // namespace

VisualState::VisualState(const NpcInfo& info) : VisualState(of_anybody(info)) {}

// The weapon hand is place 2 here, as SLOT_RHAND is, but place 7 in the user's own packet.
VisualState::VisualState(const PlayerInfo& info)
    : VisualState(of_player(info, info.paperdoll_aug[2], info.recommendations,
                            info.name_color.value_or(0xFFFFFF))) {}

VisualState::VisualState(const UserInfo& info)
    : VisualState(of_player(info, info.paperdoll_aug[7], info.rec_have, info.name_color)) {}

}  // namespace kv
