#include "activities/pet_panel.h"

#include <glm/geometric.hpp>

#include "activities/pet.h"
#include "core/i18n.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "kit/effect_row.h"
#include "kit/hud_element.h"
#include "kit/hud_layout.h"
#include "kit/palette.h"
#include "kit/stat_bar.h"
#include "kit/ui_royal.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"

namespace kv {
namespace {

constexpr float WIDTH = 272;

}  // namespace

PetPanel::PetPanel(Pet& pet, Task open_window) : pet_(pet) {
    constexpr float EFFECT = 24;
    mark_hud(*this, {.id = "pet"});
    set_visible(false);
    auto& column = make<Column>(3);
    column.set_min_size({WIDTH, 0});
    auto& head = column.make<Row>(6);
    name_ = &expand(head.make<Label>("", 17, Colour::hex(0xa8e8a0)));
    name_->set_ellipsis(true);
    level_ = &head.make<Label>("", 16, GOLD);
    head.make<PushButton>("⋯", std::move(open_window), Vec2(44, 28), 18).hit_pad = {8, 8, 8, 8};
    const auto bar = [&column](Colour colour, float height, float font) {
        auto& made = column.make<StatBar>(colour, font);
        made.set_min_size({0, height});
        return &made;
    };
    hp_ = bar(UiStyle::HP, 16, 12);
    mp_ = bar(UiStyle::MP, 14, 12);
    fed_ = bar(FED, 7, 12);
    fed_->set_text("-");
    effects_ = &column.make<EffectRow>(EFFECT);
    effects_->most = 9;
}

void PetPanel::ready() {
    pet_.changed.connect(*this, &PetPanel::show_pet);
    pet_.effects_changed.connect(*this, &PetPanel::show_effects);
    show_pet();
    show_effects();
    set_updating(true);
}

void PetPanel::show_pet() {
    const PetInfo* info = pet_.info();
    set_visible(info);
    if (!info) return;
    name_->set_text(pet_.is_dead() ? Phrase("%s (мёртв)", pet_.name()) : as_is(pet_.name()));
    level_->set_text("Ур. %d", info->level.level);
    hp_->set_value(info->gauges.hp, std::max(info->gauges.max_hp, 1));
    mp_->set_value(info->gauges.mp, std::max(info->gauges.max_mp, 1));
    fed_->set_value(info->gauges.fed, std::max(info->gauges.max_fed, 1));
    shorten(short_);
    mark();
}

void PetPanel::show_effects() {
    effects_->show(pet_.effects());
    effects_->set_visible(!pet_.effects().empty());
}

void PetPanel::mark() {
    constexpr float MARGIN = 8;
    StyleBoxPtr box = service<UiStyle>().window(0.35f, MARGIN);
    if (pet_.is_target()) {
        box =
            flat_box({.fill = BLACK.with_alpha(0.55f), .border = GOLD, .border_width = 2}, MARGIN);
        service<UiRoyal>().adapt_flat(*box);
    }
    set_style(Box::panel, box);
}

// --- place ---

PetPanel::Room PetPanel::room() const {
    constexpr float USUAL_TOP = 140, GAP = 6, USUAL_END = 160, BESIDE = 8;
    Room room{USUAL_TOP, ui().size().y - USUAL_END, 0, effects_->count()};
    if (const auto own = hud_rect(*this, "hud")) room.top = own->end().y + GAP;
    if (const auto party = hud_rect(*this, "party"))
        room.top = std::max(room.top, party->end().y + GAP);
    const auto stick = hud_rect(*this, "joystick");
    if (stick && stick->at.x < WIDTH) {
        room.bottom = stick->at.y - GAP;
        room.beside = stick->end().x + BESIDE;
    }
    // A left-handed player has them there instead.
    const auto buttons = hud_rect(*this, "mods");
    if (buttons && buttons->at.x < WIDTH) room.bottom = buttons->at.y - GAP;
    return room;
}

// Where there is little room it has fewer bars, and stands beside the stick in the end.
void PetPanel::update(double /*dt*/) {
    constexpr float LEFT = 12;
    const bool arranged = service<HudLayout>().editing;  // it can be, also while it is hidden
    if (!(visible() || arranged) || room_ == room()) return;
    room_ = room();
    const auto fits = [this] { return room_->top + measure().y <= room_->bottom; };
    shorten(false);
    if (!fits()) shorten(true);
    const bool beside = !fits() && room_->beside > 0;
    set_position(beside ? Vec2(room_->beside, room_->bottom) : Vec2(LEFT, room_->top));
}

void PetPanel::shorten(bool on) {
    short_ = on;
    mp_->set_visible(!on);
    fed_->set_visible(!on && pet_.info() && pet_.info()->gauges.max_fed > 0);
}

void PetPanel::on_pointer(PointerEvent& event) {
    constexpr float STILL = 16;
    if (!event.presses()) return;
    event.taken = true;
    if (event.kind == PointerEvent::Kind::down) pressed_at_ = event.screen;
    const bool still = glm::distance(event.screen, pressed_at_) < STILL;
    if (event.kind == PointerEvent::Kind::up && !event.cancelled && still) pet_.select();
}

}  // namespace kv
