/*
 * Works out where each control of the bar stands and remembers sizes and places per form and
 * screen. lay_out() gathers what surrounds the bar, plans the bar, then the belt and the lock,
 * puts the registered controls in place and ends with the large buttons. Planning is done for the
 * right hand in coordinates of the safe area, so rectangles read from the screen pass through
 * planned() first. The settings serve as memory: scale() and place_big_cells() read them and also
 * write to them in the course of a layout.
 */
#include <algorithm>
#include <span>

#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/numbers.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "faces/chat.h"
#include "kit/hud_element.h"
#include "kit/hud_layout.h"
#include "kit/settings_ui.h"
#include "kit/widgets.h"
#include "skills/big_places.h"
#include "skills/page_menu.h"
#include "skills/shortcut_bar.h"

// Where the bar's controls stand.
namespace kv {
namespace {

// What the player may have arranged of it, by the names of the HUD's elements.
constexpr std::string_view ELEMENTS[]{"combat", "attack", "mods", "autouse", "belt"};
// Relies on "belt" being the last of ELEMENTS. scale() uses it, so arranging the belt alone does
// not fix the size of the bar.
constexpr auto NOT_BELT = std::span(ELEMENTS).first<4>();

bool has_any(const HudPlaces& places, std::span<const std::string_view> elements) {
    return std::ranges::any_of(places, [&](const auto& entry) {
        // A key such as "combat/c3" counts for "combat". Without a slash find() gives npos, and
        // the whole key is compared.
        const std::string_view element = std::string_view(entry.key).substr(0, entry.key.find('/'));
        return std::ranges::find(elements, element) != elements.end();
    });
}

void put(Control& control, const Rect& place) {
    // The planners leave a Rect empty for what a form does not show.
    control.set_visible(!place.empty());
    control.set_position(place.at);
    control.set_size(place.size);
}

}  // namespace

// On a phone the round form comes first, unless the player has arranged the straight one.
void ShortcutBar::choose_first_form() {
    auto& settings = service<SettingsUi>();
    // A layout that is already set is left alone. Otherwise one is written in both cases, so the
    // question is settled for later starts.
    if (settings.is_set("sc_layout") || !service<Platform>().is_mobile()) return;
    const bool arranged = has_any(settings.hud_data(Hand::left), ELEMENTS) ||
                          has_any(settings.hud_data(Hand::right), ELEMENTS);
    settings.set_value("sc_layout", arranged ? "classic" : "C");
}

ShortcutBar::Others ShortcutBar::others() const {
    // Stands in when there is no joystick control: with a height of 720 it lies from y = 395 to
    // 567.
    constexpr Rect USUAL_STICK{{18, -325}, {172, 172}};  // from below
    const Control* joystick = hud_control(*this, "joystick");
    constexpr float BELOW_MAP = 24;  // what is written there
    const Control* menu = hud_control(*this, "menu");
    const Control* map = hud_control(*this, "minimap");
    const float room = service<Platform>().safe_rect().size.y;
    const float map_end = map && map->shown() ? planned(map->screen_rect()).end().y + BELOW_MAP : 0;
    const auto* chat = module<Module>(*this, ChatFace::MODULE);
    const Rect stick = joystick ? planned(joystick->screen_rect()) : USUAL_STICK.moved({0, room});
    const Rect party = planned(hud_rect(*this, "party").value_or(Rect()));
    // Without a menu control menu_end stays empty; lay_out() then takes a usual value, and
    // keeps_stage() refuses to remember anything. The party's list matters just when it begins
    // left of the stick's right edge, else its end counts as 0.
    return {.stick = stick,
            .menu_end = menu
                            ? std::optional(std::max(planned(menu->screen_rect()).end().y, map_end))
                            : std::nullopt,
            .party_end = party.at.x < stick.end().x ? party.end().y : 0,
            .chat_open = chat && chat->is_open(),
            .editing = service<HudLayout>().editing};
}

bool ShortcutBar::is_lefty() const { return service<SettingsUi>().value("lefty").as_bool(); }

// All is planned for the right hand, in the safe part of the screen. For the other hand the HUD
// mirrors it, with the stick and the chat.
Rect ShortcutBar::planned(const Rect& screen) const {
    // First the mirroring is undone, then the origin of the safe area is taken off: with that area
    // starting at x = 40, an unmirrored 100 becomes 60.
    return as_planned(*this, screen).moved(-service<Platform>().safe_rect().at);
}
// Where the player has it.
Rect ShortcutBar::panel() const {
    // The way back from the plan to the screen. If the player has moved the "combat" element, its
    // moves are applied one after another in their order; if not, the HUD's mirroring alone is
    // applied.
    Rect place = plan_.whole.moved(service<Platform>().safe_rect().at);
    const HudPlaced* cells = service<HudLayout>().placed.find("combat");
    if (!cells) return as_planned(*this, place);
    for (const HudMove& move : cells->moves) place = move(place);
    return place;
}

bool ShortcutBar::is_on_belt(int cell) const {
    // The second row in all forms but the classic one. Large buttons have higher indices and are
    // excluded.
    return form_ != BarForm::classic && cell >= Shortcuts::CELLS && cell < BarModel::FIRST_BIG;
}

// The HUD mirrors the belt about the stick instead.
Rect ShortcutBar::on_belt(Rect place) const {
    // The shift carries the stick's centre to its mirrored place: with a width of 1280 and the
    // centre at 104 it is 1072, and 104 + 1072 = 1280 - 104. The belt keeps its distance from the
    // stick, and an empty place stays empty.
    return is_lefty() ? place.moved({room_.screen.x - 2 * others_.stick.centre().x, 0}) : place;
}

void ShortcutBar::set_layout(std::string_view id) {
    form_ = bar_form(id);
    close_menus();
    lay_out();
}

void ShortcutBar::set_rows(int count) {
    rows_ = count;
    lay_out();
}

void ShortcutBar::lay_out() {
    constexpr float USUAL_MENU = 260, PLAYER_PANEL = 124;  // where they end
    constexpr float BELOW_PARTY = 6;
    // The order matters: keeps_stage() reads others_, scale() reads room_, and the belt and the
    // lock are planned around plan_.
    others_ = others();
    const Rect screen = service<Platform>().safe_rect();
    room_ = {.screen = screen.size, .top = others_.menu_end.value_or(USUAL_MENU), .rows = rows_};
    plan_ = plan_bar(form_, room_, scale());
    // A party's list that is too long ends a little above the belt, which then gives way.
    const float party_end = std::min(others_.party_end + BELOW_PARTY, others_.stick.at.y);
    // For the right hand the belt starts below the party's list or the player's panel, whichever
    // ends lower. A list ending at 300 with the stick at 395 gives 306; no list gives 6 and so
    // 124. For the left hand the menu and map set the limit.
    const float top = is_lefty() ? room_.top : std::max(party_end, PLAYER_PANEL);
    belt_ =
        others_.chat_open ? BeltPlan{} : plan_belt(form_, plan_, others_.stick, top, whole_belt_);
    // It stays where it is when the belt unfolds.
    lock_at_ = lock_place(form_, plan_, plan_belt(form_, plan_, others_.stick, top, true), room_);
    // The lock joins the bar's whole area unless it starts above it, so that panel() covers it
    // too.
    if (lock_at_.at.y >= plan_.whole.at.y) plan_.whole = plan_.whole.united(lock_at_);
    for (ShortcutCell* cell : cells_) dress(*cell);
    // The place functions read plan_, belt_ and lock_at_, so all three must be ready by now.
    for (const auto& [control, place] : parts_) put(*control, place());
    page_menu_->classic = form_ == BarForm::classic;
    belt_more_->set_text(whole_belt_ ? "−" : "+");
    attack_->set_style(Measure::font_size,
                       form_ == BarForm::classic
                           ? 22
                           : std::clamp(std::floor(0.2f * plan_.attack.size.x), 18.0f, 26.0f));
    // Between the target's panel and questions.
    put(*hint_, {screen.at + Vec2(room_.screen.x / 2 - 380, 101), {760, 31}});
    // The large buttons come last because they look for room around the finished plan. moved is
    // emitted after them, when listeners can ask for the new places.
    place_big_cells();
    moved.emit();
}

void ShortcutBar::dress(ShortcutCell& cell) const {
    // Negative for the first row, so it may be used as an index on the belt alone. Cell CELLS + 2
    // is captioned "Б3" there and "3" in the second row of the classic form.
    const int on_belt = cell.index - Shortcuts::CELLS;
    const bool belt = is_on_belt(cell.index);
    cell.round = (belt ? belt_.cells[on_belt] : plan_.cells[cell.index]).round;
    cell.turns_pages = form_ == BarForm::stripes && !belt;
    cell.caption = belt ? service<I18n>().t("Б%d", on_belt + 1)
                        : std::to_string(cell.index % Shortcuts::CELLS + 1);
    // The same cell belongs to a different HUD element after a change of form, while its part name
    // stays the same.
    mark_hud(cell, {.id = belt ? "belt" : "combat", .part = "c" + std::to_string(cell.index)});
    cell.redraw();
}

std::string ShortcutBar::stage() const {
    // The names follow the order of BarForm, whose value is the index: value 2 on a screen of 1280
    // by 720 gives "B|1280x720". They are keys of stored settings, so renaming one loses what was
    // kept under it.
    constexpr const char* NAMES[]{"classic", "A", "B", "C", "D"};
    return fill("%s|%dx%d", NAMES[static_cast<int>(form_)], rounded(room_.screen.x),
                rounded(room_.screen.y));
}

// Once the player has arranged the bar, it keeps the size that it had then.
float ShortcutBar::scale() const {
    constexpr auto KNOWN = "sc_fit";
    constexpr double SAME = 0.001;
    if (form_ == BarForm::classic || form_ == BarForm::stripes) return 1;
    const float fitting = fitting_scale(form_, room_);
    auto& settings = service<SettingsUi>();
    const auto& hud = service<HudLayout>();
    const Value& known = settings.kept(KNOWN)[stage()];
    const bool arranged = hud.editing || has_any(hud.data, NOT_BELT);
    // If the player has arranged the bar but no size is known for this stage, the fitting one is
    // used and may be stored below; from then on it is the one that holds.
    if (arranged && known.is_real()) return static_cast<float>(known.as_real());
    // This runs at each layout, so the settings are written just when the size differs by more
    // than 0.001, and not for a size in passing.
    if (keeps_stage() && std::abs(known.as_real() - fitting) > SAME) {
        Value::Map all = settings.kept(KNOWN).map();
        all.set(stage(), fitting);
        settings.keep(KNOWN, std::move(all));
    }
    return fitting;
}

// --- large buttons ---

namespace {

// Once they all stood in a grid. Those that the player had arranged by then still count from there.
Value::List old_big_cells(SettingsUi& settings) {
    constexpr auto KNOWN = "big_legacy";
    constexpr int MOST = 6;
    // While nothing is stored, each arranged button of the six is noted. Later the list can only
    // shrink: with 0 and 2 noted, arranging button 2 does not add index 1, and resetting button 1
    // drops index 0 for good.
    const Value known = settings.kept(KNOWN);
    Value::List old;
    for (int i = 0; i < MOST; ++i) {
        const std::string id = "bigbtn" + std::to_string(i + 1);
        const bool arranged = settings.hud_data(Hand::left).contains(id) ||
                              settings.hud_data(Hand::right).contains(id);
        const bool counts = known.is_null() || std::ranges::count(known.list(), Value(i));
        if (arranged && counts) old.emplace_back(i);
    }
    // An empty list is stored too, since a missing one would make the next call start afresh.
    if (known.is_null() || old != known.list()) settings.keep(KNOWN, old);
    return old;
}

// Who had arranged them for the left hand before it had places of its own keeps the common ones.
std::string stage_of_left(const SettingsUi& settings, const Value& known, std::string stage) {
    const std::string own = stage + "|left";
    const bool arranged = std::ranges::any_of(settings.hud_data(Hand::left), [](const auto& entry) {
        return entry.key.starts_with("bigbtn");
    });
    const bool has_own = std::ranges::any_of(known.map(), [](const auto& entry) {
        return std::string_view(entry.key).ends_with("|left");
    });
    // While the common key is in use, new places are stored under it as well, so the choice stays
    // stable. A single stored key ending in "|left", for whatever screen, switches to keys of
    // their own.
    return arranged && !has_own ? stage : own;
}

Vec2 old_place(std::size_t i, Vec2 screen) {
    constexpr std::size_t COLUMNS = 3;
    constexpr float STEP = 110;
    // Fills three columns from right to left, then the next row: at 1280 by 720 button 0 is
    // centred at (980, 259.2), button 1 at x = 870, and button 3 is 110 below button 0. The column
    // is made a float before the minus, as an unsigned number would wrap around.
    return Vec2(screen.x - 300, 0.36f * screen.y) + STEP * Vec2(-float(i % COLUMNS), i / COLUMNS);
}

}  // namespace

void ShortcutBar::fit_big_cells() {
    const auto count = static_cast<std::size_t>(model_->big_buttons.count());
    if (big_cells_.size() == count) return;
    // Cells go and come at the end, so a cell's position in the vector stays equal to its index
    // less FIRST_BIG.
    for (; big_cells_.size() > count; big_cells_.pop_back()) big_cells_.back()->free();
    while (big_cells_.size() < count) {
        const int number = static_cast<int>(big_cells_.size()) + 1;
        auto& cell = make<ShortcutCell>(*model_, *this, BarModel::FIRST_BIG + number - 1);
        cell.round = true;
        big_cells_.push_back(&cell);
    }
    place_big_cells();
}

// They keep the places that were found for them on this screen.
void ShortcutBar::place_big_cells() {
    constexpr auto KNOWN = "big_spots";
    const std::size_t count = big_cells_.size();
    auto& settings = service<SettingsUi>();
    const std::string on =
        is_lefty() ? stage_of_left(settings, settings.kept(KNOWN), stage()) : stage();
    std::vector<Vec2> places;
    for (const Value& place : settings.kept(KNOWN)[on].list()) places.push_back(place.as_point());
    // Room is sought for the missing ones alone: with two places known and four buttons, two are
    // looked for, and the known ones are passed along. Places beyond the count are not dropped, so
    // a button added again returns to its spot.
    if (places.size() < count) {
        std::vector<Rect> hud = shown_parts(plan_, belt_);
        hud.push_back(others_.stick);
        const Vec2 panels{340, 0.55f * room_.screen.y};  // the player's, at the left for both hands
        // The plan is for the right hand, so for the left hand the panels are entered at the far
        // side: with a width of 1280 they take 940 to 1280, which mirrored is 0 to 340.
        hud.push_back({{is_lefty() ? room_.screen.x - panels.x : 0, 0}, panels});
        if (const auto chat = hud_rect(*this, "chat")) hud.push_back(planned(*chat));
        const auto found =
            find_big_places(plan_, room_, std::move(hud), places, count - places.size());
        places.insert(places.end(), found.begin(), found.end());
        // Places found during a resize, or before the menu exists, are used but not stored.
        if (!found.empty() && keeps_stage()) {
            Value::Map all = settings.kept(KNOWN).map();
            all.set(on, Value::List(places.begin(), places.end()));
            settings.keep(KNOWN, std::move(all));
        }
    }
    const Value::List old = old_big_cells(settings);
    for (std::size_t i = 0; i < count; ++i) {
        // The search may find fewer places than needed; the buttons left over fall back to the old
        // grid, like those that were arranged in it.
        const bool found = i < places.size() && std::ranges::find(old, Value(i)) == old.end();
        const Vec2 centre = found ? places[i] : old_place(i, room_.screen);
        put(*big_cells_[i], {centre - BIG_BUTTON / 2, Vec2(BIG_BUTTON)});
        const int number = static_cast<int>(i) + 1;
        // The number counts from 1 and has to match the ids that old_big_cells() looks up.
        mark_hud(*big_cells_[i], {.id = "bigbtn" + std::to_string(number),
                                  .title = service<I18n>().t("Большая кнопка %d", number),
                                  .mirror = true});
    }
}

}  // namespace kv
