/*
 * Shows one fighter of the arena: his name in the colour of his side, his class, two bars and a
 * row of effects. The constructor makes the parts and fills in the first values, show renews them,
 * and set_small switches between the full panel and a narrow one.
 */
#include "activities/fighter_panel.h"

#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "kit/effect_row.h"
#include "kit/palette.h"
#include "kit/peoples.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"

namespace kv {

// Every side other than BLUE gets the second colour.
Colour side_colour(int side) {
    return side == OlympiadMode::BLUE ? Colour::hex(0x6fa8ff) : Colour::hex(0xff7070);
}

FighterPanel::FighterPanel(const OlympiadFighter& fighter) : class_id_(fighter.class_id) {
    catches = Catch::ignore;
    auto& lines = make<Column>(3);
    auto& head = lines.make<Row>();
    name_ = &expand(head.make<Label>("", 20, side_colour(fighter.side)));
    name_->set_ellipsis(true);
    class_ = &head.make<Label>("", 15, DIM);
    cp_ = &lines.make<StatBar>(UiStyle::CP, 12.0f);
    cp_->set_min_size({0, 16});
    hp_ = &lines.make<StatBar>(UiStyle::HP, 12.0f);
    effects_ = &lines.make<EffectRow>(30.0f);
    // Both calls reach the parts through the pointers set above, so they come last.
    show(fighter);
    set_small(false);
}

void FighterPanel::ready() {
    // The style and the class title wait for ready(), as both are looked up through the tree.
    set_style(Box::panel, service<UiStyle>().window(0.35f));
    class_->set_text(peoples::class_title(*this, class_id_));
}

void FighterPanel::set_small(bool on) {
    set_min_size({on ? 150.0f : 380.0f, 0});
    for (Control* part : std::initializer_list<Control*>{class_, cp_, effects_})
        part->set_visible(!on);
}

void FighterPanel::show(const OlympiadFighter& fighter) {
    name_->set_text(as_is(fighter.name));
    cp_->set_value(fighter.cp, fighter.max_cp);
    hp_->set_value(fighter.hp, fighter.max_hp);
}

void FighterPanel::show_effects(const std::vector<LastingEffect>& effects) {
    effects_->show(effects);
}

}  // namespace kv
