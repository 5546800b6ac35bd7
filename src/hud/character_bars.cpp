/*
 * Builds four captioned bars, each in a row of its own, and fills them from one UserInfo. The
 * constructor keeps references to bars that its child rows own, so they stay good only as long as
 * those rows do.
 */
#include "hud/character_bars.h"

#include "engine/base/fill.h"
#include "engine/ui/label.h"
#include "kit/experience.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "net/actor_info.h"

namespace kv {

StatBar& make_named_bar(Node& lines, const char* caption, Colour colour) {
    auto& line = lines.make<Row>();
    auto& label = line.make<Label>(caption, 13, GOLD.with_alpha(0.9f));
    label.set_min_size({30, 0});
    label.set_translates(false);
    auto& bar = line.make<StatBar>(colour);
    bar.set_sizing({.y = Fill::centre, .expand_x = 1});
    return bar;
}

CharacterBars::CharacterBars(float gap)
    : Column(gap),
      cp(make_named_bar(*this, "CP", UiStyle::CP)),
      hp(make_named_bar(*this, "HP", UiStyle::HP)),
      mp(make_named_bar(*this, "MP", UiStyle::MP)),
      experience(make_named_bar(*this, "EXP", UiStyle::EXP)) {}

void CharacterBars::show(const UserInfo& who) {
    cp.set_value(who.cp, who.max_cp);
    hp.set_value(who.hp, who.max_hp);
    mp.set_value(who.mp, who.max_mp);
    // The progress is a fraction, set against a maximum of 1 and multiplied only for the text:
    // 0.25 fills a quarter and reads 25.00%.
    const float progress = level_progress(who.level, who.exp);
    experience.set_value(progress, 1);
    experience.set_text(fill("%.2f%%", progress * 100));
}

}  // namespace kv
