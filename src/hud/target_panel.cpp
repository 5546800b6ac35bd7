/*
 * Shows the chosen target's name, race and life, and keeps them in step with the server's messages
 * and the client's own targeting. take_selected() and take_actors_target() lead to select(), which
 * sets target_; the handlers for status, death and doors change only the life, and only if the id
 * is that target's. describe() and show_life() then draw from these fields and from the Actor that
 * actor() looks up anew. A target_ of 0 means nobody, and target_changed goes out when the id
 * changes.
 */
#include "hud/target_panel.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/game_data.h"
#include "core/platform.h"
#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "faces/party.h"
#include "kit/fitting_text.h"
#include "kit/hud_element.h"
#include "kit/palette.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/doors.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

namespace {

// By `NpcData::race`.
constexpr std::array<const char*, 26> RACES{
    "",
    "Нежить",
    "Волшебное творение",
    "Зверь",
    "Животное",
    "Растение",
    "Гуманоид",
    "Дух",
    "Ангел",
    "Демон",
    "Дракон",
    "Гигант",
    "Насекомое",
    "Фея",
    "Человек",
    "Эльф",
    "Тёмный эльф",
    "Орк",
    "Гном",
    "",
    "Неживое",
    "Осадное орудие",
    "Защитник",
    "Наёмник",
    "",
    "Сирин",
};

// Gives an empty text for whoever is no foe or has no data. A race past the end of the table gives
// one too, as would a negative one, which the cast turns into a huge number.
const char* race_of(const Actor& actor, GameData& data) {
    if (!actor.npc || !actor.info.attackable || actor.info.npc_id == 0) return "";
    const auto race = static_cast<std::size_t>(data.npc(actor.info.npc_id).race);
    return race < RACES.size() ? RACES[race] : "";
}

// Tells how strong a foe is beside the player: the code grows with the player's lead.
Colour colour_of(const Actor* actor, int level_code) {
    struct Step {
        int highest;
        Colour colour;
    };
    constexpr Colour FRIEND = Colour::hex(0xa8d8ff), WEAK = Colour::hex(0xa0a0a0);
    constexpr Step STEPS[]{{-9, Colour::hex(0xff4040)}, {-6, Colour::hex(0xff8a80)},
                           {-3, Colour::hex(0xffd060)}, {2, WHITE},
                           {5, Colour::hex(0x70a8ff)},  {8, Colour::hex(0x70e070)}};
    if (!actor || !actor->npc) return TEXT;
    if (!actor->info.attackable) return FRIEND;
    // Finds the first step whose highest is not below the code: -7 gives the step of -6, 3 that of
    // 5, and 9 is past them all and so WEAK.
    const auto* step = std::ranges::lower_bound(STEPS, level_code, {}, &Step::highest);
    return step == std::end(STEPS) ? WEAK : step->colour;
}

}  // namespace

TargetPanel::TargetPanel() : panel_(make<Panel>()) {
    panel_.set_visible(false);
    auto& row = panel_.make<Row>();
    lines_ = &expand(row.make<Column>(2, Align::centre));
    const auto line = [this](float size, Colour colour) {
        auto& label = lines_->make<Label>("", size, colour);
        label.set_align(Align::centre);
        label.set_ellipsis(true);
        return &label;
    };
    name_ = line(20, TEXT);
    life_ = &lines_->make<StatBar>(UiStyle::HP);
    race_ = line(15, DIM);
    race_->set_min_size({0, 20});

    const auto button = [&row](const char* text, float size, std::function<void()> press) {
        auto& made = row.make<PushButton>(text, std::move(press), Vec2(56), size);
        made.set_sizing({.y = Fill::centre});
        return &made;
    };
    info_ = button("i", 28,
                   [this] { service<World>().entities.targeting.action(target_, true, true); });
    button("×", 30, [this] {
        service<World>().entities.targeting.cancel_target();
        clear();
    });
}

void TargetPanel::ready() {
    panel_.set_style(Box::panel, service<UiStyle>().window(0.3f, 6));
    // Measured while the life bar and the race line are still shown, so the lines keep that height
    // when show_life() hides them.
    lines_->set_min_size({0, lines_->measure().y});  // whatever is known of the target
    keep_clear_of({}, service<Platform>().safe_rect().end().x);
    mark_hud(panel_, {.id = "target"});
    // Whoever is chosen high up in the picture stands behind it, and is tapped once more.
    panel_.input.connect(*this, [this](PointerEvent& event) {
        if (event.kind == PointerEvent::Kind::up && !event.cancelled && event.presses() &&
            panel_.contains(event.local))
            service<World>().entities.targeting.pick(event.screen);
    });
    auto& net = service<Net>();
    net.on(*this, &TargetPanel::take_selected);
    net.on(*this, &TargetPanel::take_actors_target);
    net.on(*this, &TargetPanel::take_status);
    net.on(*this, &TargetPanel::take_death);
    net.on(*this, &TargetPanel::take_door);
    if (auto* world = tree().find_service<World>())
        world->entities.targeting.target_changed.connect(*this,
                                                         [this](const TargetInfo&) { follow(); });
}

const Control& TargetPanel::panel() const { return panel_; }

Row& TargetPanel::add_line() {
    auto& line = name_->parent()->make<Row>(4, Align::centre);
    // The new line takes the life bar's place in the order, so it stands above the bar and below
    // the name.
    line.move_to(life_->index());
    return line;
}

void TargetPanel::keep_clear_of(std::initializer_list<Rect> others, float end) {
    constexpr float TOP = 10, BESIDE = 6, LEAST = 280;
    const Rect room = service<Platform>().safe_rect();
    const float middle = ui().size().x / 2;
    Rect place{{room.centre().x - WIDTH / 2, room.at.y + TOP}, {WIDTH, panel_.measure(WIDTH).y}};
    // Each rect is tested against the place as those before it have left it, so their order
    // matters. With a rect that ends at x 350 and an end of 640, 350 + 6 + 280 = 636 still fits:
    // the panel starts at 356 and is cut to a width of 284. With an end of 600 it goes below the
    // rect instead.
    for (const Rect& other : others) {
        if (other.empty() || !place.grown(BESIDE).overlaps(other)) continue;
        if (other.end().x + BESIDE + LEAST <= end)
            place.at.x = other.end().x + BESIDE;
        else
            place.at.y = other.end().y + BESIDE;
    }
    const float right = std::min(place.end().x, end);
    panel_.set_anchors({0.5f, 0, 0.5f, 0});
    panel_.set_offsets({place.at.x - middle, place.at.y, right - middle, place.at.y});
}

// --- the server's words ---

void TargetPanel::take_selected(const TargetSelected& target) {
    select(target.obj_id, target.code);
}

// No level comes with this message, so 0 is passed, which colour_of() shows as white for a foe.
// The same target is skipped, or the code that take_selected() has brought would be lost.
void TargetPanel::take_actors_target(const ActorTargetSelected& selected) {
    if (selected.obj_id == service<Net>().player_obj_id() && selected.target != target_)
        select(selected.target, 0);
}

void TargetPanel::take_status(const StatusUpdate& status) {
    if (target_ == 0 || status.obj_id != target_) return;
    // If a message has only one of the two, the other keeps its last value.
    for (const auto& [attribute, value] : status.values) {
        if (attribute == StatusUpdate::HP) hp_ = value;
        if (attribute == StatusUpdate::MAX_HP) max_hp_ = value;
    }
    show_life();
}

void TargetPanel::take_death(const Die& death) {
    if (death.obj_id != target_) return;
    // max_hp_ stays, so a life that was known shows 0% and not a dash.
    hp_ = 0;
    show_life();
}

// Only the id is read from the message; the life comes from the Door that the world holds.
void TargetPanel::take_door(const DoorState& state) {
    const Door* door = service<World>().entities.doors.find(state.obj_id);
    if (!door || state.obj_id != target_) return;
    copy_life(*door);
    show_life();
}

// --- the target ---

void TargetPanel::select(std::int32_t obj, int level_code) {
    if (obj == 0) return clear();
    // Naming the same target again keeps its life and renews the code; another one must not show
    // the life of the last.
    const bool other = std::exchange(target_, obj) != obj;
    if (other) hp_ = max_hp_ = 0;
    level_code_ = level_code;
    if (const Door* door = service<World>().entities.doors.find(obj)) copy_life(*door);
    describe();
    panel_.set_visible(true);
    if (other) target_changed.emit();
}

// Who was closed stays closed until the server names him again.
void TargetPanel::follow() {
    const std::int32_t last = service<World>().entities.targeting.last_target_id();
    if (last == 0)
        clear();
    else if (last == target_)
        describe();
}

void TargetPanel::describe() {
    const Actor* who = actor();
    show_name();
    name_->set_colour(colour_of(who, level_code_));
    race_->set_text(who ? race_of(*who, service<GameData>()) : "");
    const bool has_info = who && who->npc && who->info.npc_id != 0;
    // Without info the button stays in the row, but clear and deaf to the finger.
    info_->set_disabled(!has_info);
    info_->tint = has_info ? WHITE : CLEAR;
    info_->catches = has_info ? Catch::stop : Catch::ignore;
    show_life();
}

void TargetPanel::clear() {
    panel_.set_visible(false);
    // target_ is already 0 when the signal goes out, and a second clear() sends none.
    if (std::exchange(target_, 0) != 0) target_changed.emit();
}

void TargetPanel::copy_life(const Door& door) {
    if (door.show_hp) hp_ = door.hp, max_hp_ = door.max_hp;
}

// Players never show theirs.
void TargetPanel::show_life() {
    const Actor* who = actor();
    // A max_hp_ above 0 also guards the division below: 150 of 400 is 37.5 and shows as 38%.
    const bool known = who && who->npc && max_hp_ > 0;
    life_->set_visible(known);
    race_->set_visible(known || !race_->shown_text().empty());
    life_->set_value(hp_, max_hp_);
    life_->set_text(known ? fill("%d%%", std::lround(100.0 * hp_ / max_hp_)) : "-");
}

// Looks among the actors first, then among the doors. The pointer is fetched at each use and not
// kept, as the target may go out of sight while it is still shown.
const Actor* TargetPanel::actor() const {
    Entities& entities = service<World>().entities;
    const Actor* actor = entities.actor(target_);
    return actor ? actor : entities.doors.find(target_);
}

void TargetPanel::show_name() {
    constexpr float LARGEST = 20, LEAST = 15, BESIDE = 160;  // what the buttons and the frame take
    const std::string text = name();
    name_->set_text(as_is(text));
    // The text gets 400 - 160 = 240 of the width, at a size from 15 to 20.
    name_->set_style(Measure::font_size,
                     fitting_size(ui().fonts(), text, WIDTH - BESIDE, LARGEST, LEAST));
}

// Tries in turn the player's own name, the actor's, the one in the game data, the title and the
// party's list. If none is known the id is shown, as in #1234.
std::string TargetPanel::name() const {
    const Me& me = service<Net>().me;
    if (target_ == me.obj_id) return me.name;
    if (const Actor* who = actor()) {
        const std::string known =
            who->info.npc_id ? service<GameData>().npc_name(who->info.npc_id) : "";
        for (const std::string* name : {&who->info.name, &known, &who->info.title})
            if (!name->empty()) return *name;
    }
    if (const auto* party = module<PartyFace>(*this))  // they may be far away
        for (const PartyMember& member : party->members())
            if (member.obj == target_) return member.name;
    return "#" + std::to_string(target_);
}

}  // namespace kv
