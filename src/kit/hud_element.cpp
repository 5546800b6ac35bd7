/*
 * Finds the parts of the HUD on the screen and computes places that keep clear of them. Controls
 * register through `mark_hud` or `mark_taken`, which put them in groups of the tree; the queries
 * walk these groups at each call and store nothing. The placing functions work on the rectangles
 * that the queries return, and tables at the end give elements and parts their titles.
 */
#include "kit/hud_element.h"

#include <algorithm>

#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "engine/ui/control.h"
#include "kit/settings_ui.h"

namespace kv {

void mark_hud(Control& control, HudElement element) {
    // The mark is set before the group is joined, because `hud_control` and `hud_rects` read the
    // mark of each member without a test for null. Marking again replaces it.
    control.set_extra(std::move(element));
    control.join_group(HUD_GROUP);
}

constexpr std::string_view TAKEN = "taken";

void mark_taken(Control& control) { control.join_group(TAKEN); }

Control* hud_control(const Node& from, std::string_view id) {
    // Only a control marked without a part counts as the panel. It is returned even while hidden,
    // so callers that care must ask `shown`.
    for (Node* node : from.tree().group(HUD_GROUP))
        if (const auto* mark = node->extra<HudElement>(); mark->id == id && mark->part.empty())
            return static_cast<Control*>(node);
    return nullptr;
}

std::vector<Rect> hud_rects(const Node& from, std::string_view id) {
    std::vector<Rect> all;
    for (Node* node : from.tree().group(HUD_GROUP)) {
        const auto& control = static_cast<Control&>(*node);
        // Here parts count as well as the panel, but nothing that is hidden, itself or with its
        // overlay.
        if (control.extra<HudElement>()->id != id || !control.shown() || control.overlay().hides())
            continue;
        if (const Rect rect = control.screen_rect(); !rect.empty()) all.push_back(rect);
    }
    return all;
}

std::optional<Rect> hud_rect(const Node& from, std::string_view id) {
    std::optional<Rect> all;
    for (const Rect& rect : hud_rects(from, id)) all = all ? all->united(rect) : rect;
    return all;
}

Rect as_planned(const Node& from, Rect screen) {
    if (!from.service<SettingsUi>().value("lefty").as_bool()) return screen;
    const float middle = from.service<Platform>().safe_rect().centre().x;
    // Mirrors the centre about the middle of the safe part: with the middle at 500, a centre at
    // 200 moves by 600 to 800. Doing it twice gives the first place again, so one function serves
    // both directions.
    return screen.moved({2 * (middle - screen.centre().x), 0});
}

Rect clear_of(const Node& from, std::initializer_list<std::string_view> ids, Rect place) {
    constexpr float GAP = 6;
    std::vector<Rect> others;
    for (const std::string_view id : ids)
        if (const auto rect = hud_rect(from, id)) others.push_back(*rect);
    // Sorted by lower edge, one pass is enough: once moved below an element, the place can't meet
    // those that end higher up.
    std::ranges::sort(others, {}, [](const Rect& rect) { return rect.end().y; });
    for (const Rect& other : others)
        if (other.overlaps(place.grown(GAP - 1))) place.at.y = other.end().y + GAP;
    return place;
}

std::vector<const Control*> other_parts(const Control& part, std::string_view but) {
    std::vector<const Control*> others;
    for (const std::string_view group : {HUD_GROUP, TAKEN})
        for (const Node* node : part.tree().group(group)) {
            const auto& other = static_cast<const Control&>(*node);
            // Controls from `mark_taken` may have no mark, and then `but` never leaves them out.
            const auto* mark = other.extra<HudElement>();
            if (&other != &part && other.shown() && !other.overlay().hides() &&
                !(mark && mark->id == but))
                others.push_back(&other);
        }
    return others;
}

std::vector<Rect> places_of(const std::vector<const Control*>& parts) {
    std::vector<Rect> places;
    for (const Control* part : parts) places.push_back(part->screen_rect());
    return places;
}

std::optional<Vec2> free_place(const Rect& room, const Rect& wanted, bool on_left,
                               const std::vector<Rect>& others, float reach) {
    constexpr float STEP = 8, AIR = 6;
    const float inwards = on_left ? 1 : -1;
    // Tries places in rings of growing distance, counted as sideways plus vertical steps; ring 0
    // is the wanted place. With a reach of 480 the last ring is 59 steps, or 472, away. A reach of
    // 0 tries nothing at all.
    for (int steps = 0; static_cast<float>(steps) * STEP < reach; ++steps)
        for (int up = 0; up <= steps; ++up)
            for (const Vec2 way : {Vec2(1, -1), Vec2(1, 1), Vec2(-1, -1), Vec2(-1, 1)}) {
                // `up` steps go to the vertical and the rest sideways. The order of the ways
                // decides between equal distances: inwards before outwards, and above before
                // below.
                const Rect place = wanted.moved(way * STEP * Vec2(inwards * (steps - up), up));
                const auto meets = [&](const Rect& other) {
                    return other.grown(AIR).overlaps(place);
                };
                // A place that clamping would move sticks out of the room.
                if (place.clamped_into(room) == place && std::ranges::none_of(others, meets))
                    return place.at;
            }
    return {};
}

Vec2 free_corner(const Control& screen) {
    constexpr float BESIDE = 110, ABOVE = 70, UNDER_MAP = 30, GAP = 8;
    const Vec2 all = screen.size();
    // Parts count only when their centre is in the right 30 percent, so a HUD arranged otherwise
    // leaves the defaults in force.
    const auto is_right = [&](const std::optional<Rect>& part) {
        return part && part->centre().x > all.x * 0.7f;
    };
    Vec2 corner(BESIDE, ABOVE);
    // A map that ends at 180 gives 210 from the top; one that reaches into the lower half is
    // ignored.
    if (const auto map = hud_rect(screen, "minimap"); is_right(map) && map->end().y < all.y / 2)
        corner.y = std::max(ABOVE, map->end().y + UNDER_MAP);
    // On a screen 1000 wide, buttons that start at 820 give 1000 - 820 + 8 = 188 from the right.
    if (const auto buttons = hud_rect(screen, "mods"); is_right(buttons))
        corner.x = std::max(BESIDE, all.x - buttons->at.x + GAP);
    return corner;
}

const std::vector<HudKind>& hud_kinds() {
    // `mods` follows `attack`, which follows `combat`, so a new entry must stand after the one it
    // follows.
    static const std::vector<HudKind> ALL{
        {.id = "hud", .title = "Окно персонажа"},
        {.id = "target", .title = "Окно цели", .ghost = true},
        {.id = "buffs", .title = "Баффы", .ghost = true},
        {.id = "status", .title = "Строка состояния"},
        {.id = "party", .title = "Группа", .ghost = true},
        {.id = "pet", .title = "Питомец", .ghost = true},
        {.id = "menu", .title = "Кнопки меню"},
        {.id = "chat", .title = "Чат", .mirror = true},
        {.id = "joystick", .title = "Джойстик", .mirror = true},
        {.id = "combat", .title = "Кнопки умений", .mirror = true},
        {.id = "belt", .title = "Пояс", .mirror_about = "joystick"},
        {.id = "attack", .title = "Атака", .follow = "combat"},
        {.id = "mods", .title = "CTRL / SHIFT / Цель", .follow = "attack"},
        {.id = "autouse", .title = "Авто", .follow = "combat"},
    };
    return ALL;
}

std::string hud_part_title(std::string_view part, const I18n& i18n) {
    using Title = std::pair<std::string_view, std::string_view>;
    static constexpr Title TITLES[]{
        {"_ctrl", "CTRL"},
        {"_shift", "SHIFT"},
        {"_tgt", "Цель"},
        {"_pg_round", "Страницы"},
        {"_lock_btn", "Замок"},
        {"_belt_pg", "Страница пояса"},
        {"_belt_more", "Развернуть пояс"},
        {"_bar_prev", "Страница назад"},
        {"_bar_next", "Страница вперёд"},
        {"_bar_label", "Номер страницы"},
        {"_panel", "Окно"},
        {"_round_btn", "Кнопка"},
        {"_bubble", "Сообщение"},
        {"_open_btn", "Кнопка «Чат»"},
        {"_buff_row", "Баффы"},
        {"_debuff_row", "Дебаффы"},
    };
    const auto* known = std::ranges::find(TITLES, part, &Title::first);
    if (known != std::end(TITLES)) return i18n.t(known->second);
    // Only the one character after `pg` is shown, so `pg2` gives 2.
    if (part.starts_with("pg") && part.size() > 2) return i18n.t("Листалка %s", part.substr(2, 1));

    // Cells of the shortcut bar: two rows of 12, the second on the belt.
    constexpr int ROW = 12;
    // `c0` gives 1, and `c13` is in the second row and gives Б2. A name that starts with c but has
    // no number after it falls through and is returned as it is.
    const auto cell = part.starts_with('c') ? strict_int(part.substr(1)) : std::nullopt;
    if (!cell) return std::string(part);
    return *cell / ROW == 1 ? i18n.t("Б%d", *cell % ROW + 1) : std::to_string(*cell % ROW + 1);
}

}  // namespace kv
