/*
 * Draws the small HUD panel of the pet and finds it a place among the other parts of the HUD.
 * Signals from Pet refresh the contents, while update() compares what surrounds the panel with
 * what it last saw and searches again if that differs. Both paths share has_room_ and short_: the
 * search decides them, and show_pet() must respect them, or fresh gauges would bring back a panel
 * or bars that had no room. A tap selects the pet, and the button in the head opens the window.
 */
#include "activities/pet_panel.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "activities/pet.h"
#include "core/i18n.h"
#include "core/platform.h"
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

// The signals tell of later changes alone, so the present state is shown once by hand.
void PetPanel::ready() {
    pet_.changed.connect(*this, &PetPanel::show_pet);
    pet_.effects_changed.connect(*this, &PetPanel::show_effects);
    show_pet();
    show_effects();
    set_updating(true);
}

void PetPanel::show_pet() {
    const PetInfo* info = pet_.info();
    set_visible(info && has_room_);
    if (!info) return;
    name_->set_text(pet_.is_dead() ? Phrase("%s (мёртв)", pet_.name()) : as_is(pet_.name()));
    level_->set_text("Ур. %d", info->level.level);
    // The maximum is raised to at least 1, so that a gauge of 0 / 0 is not measured against zero.
    hp_->set_value(info->gauges.hp, std::max(info->gauges.max_hp, 1));
    mp_->set_value(info->gauges.mp, std::max(info->gauges.max_mp, 1));
    fed_->set_value(info->gauges.fed, std::max(info->gauges.max_fed, 1));
    // Repeated with the same value because the fed bar also depends on max_fed, which may just
    // have changed.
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

void PetPanel::update(double /*dt*/) {
    const bool arranged = service<HudLayout>().editing;  // it can be, also while it is hidden
    if (!pet_.info() && !arranged) return;
    // Holds what the choice of place depends on. The number of effects is part of it, as a row of
    // icons changes the panel's height.
    Stage now{service<Platform>().safe_rect(), places_of(other_parts(*this)), effects_->count()};
    if (now == stage_) return;
    stage_ = std::move(now);
    const auto place = find_place();
    has_room_ = place.has_value();
    if (place) set_position(*place);
    set_visible(pet_.info() && has_room_);
}

// Where there is little room it has fewer bars, and stands beside the stick in the end. On a small
// screen a full party and an open chat leave none: then it is away, as it would take their taps.
std::optional<Vec2> PetPanel::find_place() {
    constexpr float LEFT = 12, USUAL_TOP = 140, GAP = 6, BESIDE = 8;
    const auto own = hud_rect(*this, "hud");
    // Usually 6 below the player's own panel; without that panel, 140 below the top of the room.
    const Vec2 usual(stage_.room.at.x + LEFT,
                     own ? own->end().y + GAP : stage_.room.at.y + USUAL_TOP);
    for (const bool few_bars : {false, true}) {
        // Must come before measure(), since hiding bars changes the size. The full panel is tried
        // first, then the one without MP and food. A place is taken if it lies wholly within the
        // room and overlaps none of the other parts.
        shorten(few_bars);
        const Rect place = clear_of(*this, {"party"}, {usual, measure()});
        const auto meets = [&](const Rect& other) { return other.overlaps(place); };
        if (place.clamped_into(stage_.room) == place && std::ranges::none_of(stage_.others, meets))
            return place.at;
    }
    // The last resort, with the bars still shortened by the loop. A stick in the left half gets
    // the panel on its right, otherwise on its left: with the stick at x = 1000 and a panel 272
    // wide, x is 1000 - 8 - 272 = 720. If nothing is free here either, the empty result hides the
    // panel.
    const auto stick = hud_rect(*this, "joystick");
    const bool on_left = !stick || stick->centre().x < stage_.room.centre().x;
    Rect beside{usual, measure()};
    if (stick) beside.at = {stick->end().x + BESIDE, stick->at.y};
    if (!on_left) beside.at.x = stick->at.x - BESIDE - beside.size.x;
    return free_place(stage_.room, beside, on_left, stage_.others);
}

// Remembers the choice for show_pet(). The fed bar also stays hidden while max_fed is 0, whatever
// the room.
void PetPanel::shorten(bool on) {
    short_ = on;
    mp_->set_visible(!on);
    fed_->set_visible(!on && pet_.info() && pet_.info()->gauges.max_fed > 0);
}

void PetPanel::on_pointer(PointerEvent& event) {
    constexpr float STILL = 16;
    if (!event.presses()) return;
    // Taken even if it turns out to be no tap. Lifting the finger 12 away from where it went down
    // selects the pet, 20 away does not.
    event.taken = true;
    if (event.kind == PointerEvent::Kind::down) pressed_at_ = event.screen;
    const bool still = glm::distance(event.screen, pressed_at_) < STILL;
    if (event.kind == PointerEvent::Kind::up && !event.cancelled && still) pet_.select();
}

}  // namespace kv
