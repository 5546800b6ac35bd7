#include "figures/visual_state.h"

namespace kv {

VisualState::VisualState(const NpcInfo& info)
    : abnormal(info.abnormal),
      enchant(info.enchant),
      team(info.team),
      karma(info.karma),
      pvp_flag(info.pvp_flag) {}

VisualState::VisualState(const PlayerInfo& info)
    : npc(false),
      abnormal(info.abnormal),
      enchant(info.enchant),
      team(info.team),
      karma(info.karma),
      pvp_flag(info.pvp_flag),
      aug(info.paperdoll_aug[2]),
      hero(info.hero != 0),
      noble(info.noble != 0),
      name_color(info.name_color),
      recommendations(info.recommendations),
      cubics(info.cubics),
      cw(info.cw_level) {}

VisualState::VisualState(const UserInfo& info)
    : npc(false),
      abnormal(info.abnormal),
      enchant(info.enchant),
      team(info.team),
      karma(info.karma),
      pvp_flag(info.pvp_flag),
      aug(info.paperdoll_aug[7]),
      hero(info.hero != 0),
      noble(info.noble != 0),
      name_color(info.name_color),
      recommendations(info.rec_have),
      cubics(info.cubics),
      cw(info.cw_level) {}

}  // namespace kv
