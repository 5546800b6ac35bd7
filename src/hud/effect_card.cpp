/*
 * Fills a card with the name, level, time left and story of a lasting effect, and passes presses
 * of its two buttons on as signals for the owner to act on. show() writes the text and
 * stand_below() places the card under a cell; since the place depends on the measured text, show()
 * comes first. Neither makes the card visible: it starts hidden, the owner turns it on, and a
 * press on it hides it again.
 */
#include "hud/effect_card.h"

#include <algorithm>
#include <vector>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/ui/rich_text.h"
#include "engine/ui/ui.h"
#include "kit/lasting_effect.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"

namespace kv {

EffectCard::EffectCard() : Panel(UiStyle::panel(0.92f, 10)) {
    set_visible(false);
    auto& lines = make<Column>();
    text_ = &lines.make<RichText>();
    text_->set_min_size({340, 0});
    text_->catches = Catch::ignore;
    auto& buttons = lines.make<Row>();
    const auto button = [&](const char* text, Signal<>& pressed) {
        return &expand(buttons.make<PushButton>(
            text, [&pressed] { pressed.emit(); }, Vec2(0, 44), 18));
    };
    dispel_ = button("Снять бафф", dispel);
    button("Уменьшить", shrink);
}

void EffectCard::show(const LastingEffect& effect, bool can_be_dispelled) {
    constexpr Colour HARMFUL = Colour::hex(0xd04030), STORY = Colour::hex(0xb0b0b0);
    const auto& i18n = service<I18n>();
    const SkillData skill = service<GameData>().skill(effect.skill, effect.shown_level(*this));
    const TextRun head[]{
        {.text = skill.name.empty() ? i18n.t("Умение #%d", effect.skill) : skill.name,
         .colour = effect.kind == LastingEffect::harmful ? HARMFUL : GOLD,
         .size = 20,
         .bold = true},
        {.text = "  " + effect.level_text(*this), .colour = DIM, .size = 18}};
    text_->clear();
    text_->append(head);
    text_->append({.text = i18n.t("Осталось: %s", effect.exact_time_left(*this)),
                   .colour = TEXT,
                   .size = 18});
    // The data may hold blanks or the word none in place of a story; neither earns a line.
    if (const std::string story = text::trim(skill.desc); !story.empty() && story != "none")
        text_->append({.text = story, .colour = STORY, .size = 18});
    dispel_->set_visible(can_be_dispelled);
}

void EffectCard::stand_below(const Control& cell) {
    constexpr float GAP = 6, MARGIN = 8;
    const Rect beside = cell.screen_rect();
    const Rect room = Rect{{0, 0}, ui().size()}.shrunk(MARGIN);
    // On a screen 720 high the room ends at 712: a card 300 high below a cell that ends at 500
    // would reach from 506 to 806, so it moves up to 412 and may cover the cell.
    set_position(Rect{{beside.at.x, beside.end().y + GAP}, measure()}.clamped_into(room).at);
}

void EffectCard::on_pointer(PointerEvent& event) {
    if (event.kind == PointerEvent::Kind::down) set_visible(false);
}

}  // namespace kv
