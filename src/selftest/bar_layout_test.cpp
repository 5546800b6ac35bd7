/*
 * Puts the shortcut bar into one layout after another, plays with it and logs what happens, with
 * pictures along the way. For each layout it checks that nothing of the bar lies on another
 * element or off the screen, then fills free cells with a skill and a potion, moves the skill,
 * turns pages, and in some layouts unfolds the belt or swipes. The slots it used are emptied
 * before the next layout, which counts on finding free cells. Hooks choose the layouts, pages,
 * scale and slots to clear first, and at the end the pages and the layout from the settings
 * return.
 */
#include <fmt/ranges.h>

#include <glm/geometric.hpp>

#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "faces/chat.h"
#include "faces/shortcuts.h"
#include "kit/hud_element.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "kit/shot.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "selftest/bar_driver.h"
#include "selftest/buttons.h"
#include "selftest/finger.h"
#include "selftest/self_test.h"
#include "selftest/stages.h"
#include "skills/macro_commands.h"
#include "skills/page_menu.h"
#include "social/chat_channels.h"
#include "social/chat_panel.h"
#include "world/world.h"

// The shortcut bar in each of its forms.
namespace kv {
namespace {

// Cells 0 to ROW - 1 are the first row and ROW to 2 * ROW - 1 the second, which is the belt in the
// layouts other than classic.
constexpr int ROW = Shortcuts::CELLS;

std::string value(const World& world, Hook hook) { return world.service<Config>().hook(hook); }

Flow picture(World& world, std::string name) {
    return shot(world, value(world, "TYV_LAYOUT_TEST") + "/68_" + name + ".png", "LT снимок: ");
}

// The flows take it by value, so that each coroutine has its own copy while it is suspended.
struct Form {
    std::string id;  // as the setting names it
    int width;       // of the screen, before it has got another scale
    double scale;    // or 0
};

std::string text_of(const Rect& rect) {
    return fmt::format("{:.0f} {:.0f} {:.0f}x{:.0f}", rect.at.x, rect.at.y, rect.size.x,
                       rect.size.y);
}

std::vector<int> shown_cells(const World& world, int from) {
    std::vector<int> shown;
    for (int cell = from; cell < 2 * ROW; ++cell)
        if (find_cell(world, cell).shown()) shown.push_back(cell);
    return shown;
}

void tell_form(const World& world, const std::string& form) {
    const Vec2 screen = world.service<Engine>().ui.size();
    log::print(
        "LT ===== раскладка {} экран {:.0f}x{:.0f} ячейка {} атака {} видимых ячеек {} пояс {} "
        "panel_rect {}",
        form, screen.x, screen.y, find_cell(world, 0).size().x,
        hud_control(world, "attack")->size().x, shown_cells(world, 0).size(),
        form == "classic" ? std::vector<int>() : shown_cells(world, ROW),
        text_of(shown_bar(world).panel()));
}

// --- nothing lies on anything else, or off the screen ---

struct Element {
    std::string name;
    bool of_bar;
    Rect place;
    // A disc is its centre and all around that.
    Rect core;
    // How far the element reaches beyond its core: about half the width for a disc, a sliver for a
    // rectangle.
    float radius;

    // On each axis the gap is negative where the cores overlap, and is then taken as 0; the length
    // of what is left is the distance between the cores. Two discs with radius 39.5 whose centres
    // lie 60 apart across and 80 down are 100 apart, more than 79, so they do not touch, though
    // their rectangles might seem close.
    bool touches(const Element& other) const {
        const Vec2 gap = glm::max(core.at - other.core.end(), other.core.at - core.end());
        return glm::length(glm::max(gap, Vec2(0))) < radius + other.radius;
    }
};

std::string name_of(const HudElement& mark, bool of_bar) {
    using Name = std::pair<std::string_view, const char*>;
    constexpr std::array NAMES{Name("attack", "Атака"), Name("autouse", "Авто"),
                               Name("_belt_pg", "стр. пояса"), Name("_belt_more", "+пояс"),
                               Name("joystick", "джойстик")};
    // The part is the finer name; an element without parts goes by its id.
    const std::string& name = mark.part.empty() ? mark.id : mark.part;
    if (const auto* known = std::ranges::find(NAMES, name, &Name::first); known != NAMES.end())
        return known->second;
    // Only for the bar, or "chat" would be read as a cell as well. "c5" becomes cell 5 in the log.
    if (of_bar && name.starts_with('c')) return "ячейка " + name.substr(1);
    return mark.id == "chat" ? "чат " + name : name;
}

std::vector<Element> shown_elements(const World& world) {
    constexpr std::array<std::string_view, 5> BAR{"combat", "belt", "attack", "mods", "autouse"};
    constexpr std::array<std::string_view, 3> OTHERS{"joystick", "chat", "menu"};
    constexpr float MARGIN = 0.5f, EDGE = 0.1f;
    std::vector<Element> all;
    for (const Node* node : world.tree().group(HUD_GROUP)) {
        const auto& control = static_cast<const Control&>(*node);
        const auto* mark = node->extra<HudElement>();
        // The id tells which group an element belongs to, and whether it is of the bar decides
        // later which pairs are compared. Ids in neither list are left out altogether.
        const bool of_bar = std::ranges::find(BAR, mark->id) != BAR.end();
        if (!of_bar && std::ranges::find(OTHERS, mark->id) == OTHERS.end()) continue;
        const Rect place = control.screen_rect();
        // What the player does not see cannot be in the way, whether it is hidden itself, hidden
        // by its overlay, or has no size.
        if (!control.shown() || control.overlay().hides() || place.empty()) continue;
        // A control that does not take a touch at (1, 1), right by its corner, is treated as a
        // disc. The page dial and the joystick count as round whatever that point says.
        const bool round = !control.contains(Vec2(1)) || dynamic_cast<const PageDial*>(node) ||
                           mark->id == "joystick";
        const float radius = place.size.x / 2 - MARGIN;
        // A disc shrinks to its centre, with nearly half its width as radius: 39.5 for a width of
        // 80. A rectangle is drawn in by MARGIN and given the small EDGE instead, so two that
        // merely share a border do not touch, while a real overlap is still found.
        all.push_back({name_of(*mark, of_bar), of_bar, place,
                       round ? Rect{place.centre(), {0, 0}} : place.shrunk(MARGIN),
                       round ? radius : EDGE});
    }
    return all;
}

std::string text_of(const Element& element) { return element.name + " " + text_of(element.place); }

// The element of the bar is named first, and the pair is swapped if it came the other way round.
// At least one of the two must be of the bar, or the swapping would never end; check_places passes
// on only such pairs.
void tell_overlap(const std::string& form, const Element& one, const Element& other) {
    if (!one.of_bar) return tell_overlap(form, other, one);
    if (other.of_bar)
        log::print("LT {} FAIL наложение: {} и {}", form, text_of(one), text_of(other));
    else
        log::print("LT {} FAIL наложение на {}: {} {}", form, other.name, text_of(one),
                   text_of(other.place));
}

void check_places(const World& world, const std::string& form) {
    const Rect screen{{0, 0}, world.service<Engine>().ui.size()};
    const std::vector<Element> all = shown_elements(world);
    int faults = 0;
    for (std::size_t i = 0; i < all.size(); ++i) {
        // The part common with the screen equals the whole only if nothing sticks out. On a screen
        // 1280 wide, an element at 1250 with a width of 60 keeps just 30 of it and is a fault.
        // Elements that are not of the bar are not checked for this.
        if (all[i].of_bar && all[i].place.common(screen) != all[i].place) {
            ++faults;
            log::print("LT {} FAIL за экраном: {}", form, text_of(all[i]));
        }
        // Starting after i compares each pair once and no element with itself.
        for (std::size_t k = i + 1; k < all.size(); ++k) {
            // Two elements that are both outside the bar are no concern of this test.
            if (!(all[i].of_bar || all[k].of_bar) || !all[i].touches(all[k])) continue;
            ++faults;
            tell_overlap(form, all[i], all[k]);
        }
    }
    log::print("LT {} наложений/выходов: {} (элементов {})", form, faults, all.size());
}

// --- what a player does with it ---

Flow tap(World& world, int cell) {
    Finger finger(world);
    co_await finger.tap(find_cell(world, cell).screen_rect().centre());
}

// The first skill that the server casts.
Flow use_skill(World& world, int cell) {
    constexpr int MOST = 8;
    constexpr std::array NEVER{1320, 1321, 1322};
    BarModel& bar = bar_of(world);
    const int slot = bar.slot_of(cell);
    std::int32_t cast = 0;
    // The subscription hangs on a node of its own. Its handler writes to a variable in this
    // coroutine, so the node has to be freed before the flow ends, and the loop is left only by
    // break or by its end, so that the last line is reached.
    Node& listener = world.make<Node>();
    world.service<Net>().packet.connect(listener, [&world, &cast](ByteView body) {
        if (!is<MagicSkillUse>(body)) return;
        const auto use = read<MagicSkillUse>(body);
        // Others nearby cast too, and their messages arrive here as well.
        if (use.caster == world.service<Net>().player_obj_id()) cast = use.skill;
    });
    int tries = 0;
    for (const SkillEntry& skill : active_skills(world)) {
        const Shortcut shortcut{Shortcut::SKILL, skill.id, skill.level};
        // Passed over without counting as a try: a skill still cooling down could not answer the
        // tap, and a tap on one that is already on would not show a fresh start.
        if (bar.shortcuts.cooldown(shortcut) || bar.shortcuts.is_on(skill.id) ||
            std::ranges::count(NEVER, skill.id) > 0)
            continue;
        // This only picks the skill for the bar; the tap that follows sets it down in the cell. On
        // a later round it replaces the skill that failed before.
        bar.assign(shortcut, "тест");  // untranslated
        co_await finished(tap(world, cell));
        co_await seconds(0.7);
        log::print("LT умение {} -> ячейка {} слот {}: {}", skill.id, cell, slot,
                   describe(bar.shortcuts.at(slot)));
        // Cleared after the skill is set down, so that only a cast caused by the next tap counts.
        cast = 0;
        co_await finished(tap(world, cell));
        co_await seconds(1.5);
        log::print("LT применение умения с ячейки: MagicSkillUse {} (ждали {})", cast, skill.id);
        // A skill that stays on is switched off by a second tap, so that the character is left as
        // it was.
        if (bar.shortcuts.is_on(skill.id)) {
            co_await finished(tap(world, cell));
            co_await seconds(1);
        }
        // Ends with the first skill whose cast came back, or after eight that gave no answer. The
        // last one tried stays in the cell for the steps that follow.
        if (cast == skill.id || ++tries == MOST) break;
    }
    listener.free_now();
}

Flow use_potion(World& world, int cell) {
    const ItemRecord* potion = find_consumable(world);
    // The caller passes on -1 when the belt has no free cell, so both lacks are reported here and
    // the other steps still run.
    if (!potion || cell < 0) {
        log::print("LT FAIL: нет пустой ячейки пояса или расходника {} {}", cell, !potion);
        co_return;
    }
    // Copied now, as the bag may change its records while the flow waits.
    const std::int32_t obj = potion->obj, kind = potion->id;
    co_await finished(drag_to_cell(world, obj, cell));
    const int slot = bar_of(world).slot_of(cell);
    log::print("LT расходник {} -> ячейка {} слот {}: {}", kind, cell, slot,
               describe(bar_of(world).shortcuts.at(slot)));
    const std::int64_t before = count_of(world, obj);
    co_await finished(tap(world, cell));
    co_await seconds(1.5);
    log::print("LT использование с пояса: x{} -> x{}", before, count_of(world, obj));
}

Flow open_menu(World& world, Form form, int cell) {
    co_await finished(hold(world, cell));
    log::print("LT удержание: меню {}", is_menu_open(world));
    // Without the hook, holding the cell and cancelling is the whole test. With it, the menu and
    // the choosing of a new place are also pictured.
    if (value(world, "TYV_LAYOUT_MENU_SHOT").empty()) {
        choose(world, "Отмена");
        co_await frames(2);  // it is gone
        co_return;
    }
    co_await finished(picture(world, fmt::format("layout_{}_menu_{}", form.id, form.width)));
    choose(world, "Переместить");
    co_await seconds(0.4);
    co_await finished(picture(world, fmt::format("layout_{}_move_{}", form.id, form.width)));
    // Ends the move that the menu began. Otherwise the next touch of a cell would set the skill
    // down there and upset the drag that follows.
    bar_of(world).cancel_pick();
}

// Slides from the sign of the page to another one, and comes back with a tap.
Flow turn_page(World& world, Form form) {
    constexpr int OTHER = 3;
    const bool classic = form.id == "classic";
    // The classic layout is tried on the sign of its second row, the others on that of the first;
    // the row read from pages has to match.
    const int row = classic ? 1 : 0;
    const char* sign = classic ? "pg2_label" : form.id == "B" ? "_bar_label" : "_pg_round";
    const Vec2 at = bar_part(world, sign).screen_rect().centre();
    BarModel& bar = bar_of(world);
    // This menu is in the tree even while hidden, so it can be found before it opens and is asked
    // whether it is visible. The menu of a cell differs: is_menu_open goes by whether it exists.
    const auto& menu = *find_module(world, ShortcutsFace::MODULE)->find_below<PageMenu>();
    const int before = bar.pages()[row];
    Finger finger(world);
    co_await finger.down(at);
    co_await seconds(0.3);
    // place_of is in the menu's own coordinates, and the finger moves in those of the screen. Both
    // are asked for after the wait, when the menu has opened under the resting finger.
    finger.move(menu.to_screen() * menu.place_of(OTHER));
    co_await seconds(0.2);
    co_await finished(picture(world, fmt::format("page_menu_{}_{}", form.id, form.width)));
    finger.up();
    co_await seconds(0.3);
    log::print("LT меню страниц (жест): ряд {} стр. {} -> {} меню {}", row + 1, before + 1,
               bar.pages()[row] + 1, menu.visible());
    // The second way to use the menu: one tap on the sign opens it and another picks the page,
    // here the one shown at the start. If it did not open, the second tap is left out, as it would
    // hit whatever lies there.
    co_await finger.tap(at);
    co_await seconds(0.2);
    if (menu.visible()) co_await finger.tap(menu.to_screen() * menu.place_of(before));
    co_await seconds(0.2);
    log::print("LT меню страниц (касание): стр. {} меню {}", bar.pages()[row] + 1, menu.visible());
}

Flow swipe(World& world) {
    constexpr int CELL = 3, STEPS = 4;
    const Vec2 at = find_cell(world, CELL).screen_rect().centre();
    const int before = bar_of(world).pages()[0] + 1;
    // First left, then right, so that the row should return to the page it had. Each way takes
    // four frames: to the left the finger is at -35, -70, -105 and -140 from the start, and 2
    // down, as a real finger is never quite level.
    for (const float way : {-140.0f, 140.0f}) {
        Finger finger(world, PointerEvent::FIRST);
        co_await finger.down(at);
        for (int i = 1; i <= STEPS; ++i) {
            finger.move(at + Vec2(way * static_cast<float>(i) / STEPS, 2));
            co_await frames(1);
        }
        finger.up();
        co_await seconds(0.3);
        const int now = bar_of(world).pages()[0] + 1;
        if (way < 0)
            log::print("LT свайп влево: страница {} -> {}", before, now);
        else
            log::print("LT свайп вправо: страница {}", now);
    }
}

Flow show_whole_belt(World& world, Form form) {
    auto& more = static_cast<Button&>(bar_part(world, "_belt_more"));
    more.press();
    co_await seconds(0.4);
    log::print("LT пояс развёрнут: видимых ячеек пояса {}", shown_cells(world, ROW).size());
    // Checked again under a name of its own, as the unfolded belt takes up room that was free
    // before.
    check_places(world, form.id + "+пояс");
    co_await finished(picture(world, fmt::format("layout_{}_belt_{}", form.id, form.width)));
    // The same button folds the belt again, which the next steps and the next layout rely on.
    more.press();
    co_await seconds(0.3);
}

Flow try_form(World& world, Form form) {
    BarModel& bar = bar_of(world);
    shown_bar(world).set_layout(form.id);
    co_await seconds(0.6);
    tell_form(world, form.id);
    check_places(world, form.id);
    const int skill = free_cell(world, 0, ROW - 1);
    if (skill >= 0) co_await finished(use_skill(world, skill));
    const int potion = free_cell(world, ROW, 2 * ROW - 1);
    co_await finished(use_potion(world, potion));
    // The scale goes into the name in percent, so 1.25 gives "_x125" and pictures at different
    // scales do not overwrite each other.
    const std::string size =
        form.scale > 0 ? fmt::format("_x{}", static_cast<int>(form.scale * 100)) : "";
    co_await finished(picture(world, fmt::format("layout_{}_{}{}", form.id, form.width, size)));

    // The skill's own cell is ruled out by name, since it can still be empty if no skill was set
    // down. If there was no such cell, the value is -1 and rules out nothing.
    const int target = free_cell(world, 0, ROW - 1, skill);
    std::vector<int> used;  // slots: the row may show another page in the end
    for (const int cell : {skill, potion, target})
        if (cell >= 0) used.push_back(bar.slot_of(cell));
    // Only if a skill really arrived in the cell; an empty one has nothing to hold or to move.
    if (skill >= 0 && bar.shortcut_of(skill)) {
        co_await finished(open_menu(world, form, skill));
        if (target >= 0) {
            co_await finished(drag(world, find_cell(world, skill).screen_rect().centre(),
                                   find_cell(world, target).screen_rect().centre()));
            const int from = bar.slot_of(skill), to = bar.slot_of(target);
            log::print("LT перенос {} -> {}: {}", from, to, describe_slots(world, from, to));
        }
    }
    co_await finished(turn_page(world, form));
    if (form.id != "classic") co_await finished(show_whole_belt(world, form));
    if (form.id == "B") co_await finished(swipe(world));
    // Any of these may be empty by now, such as the slot the skill was moved out of. The wait
    // after it lets the server learn of the removals before the next layout fills cells again.
    for (const int slot : used)
        if (bar.shortcuts.at(slot)) bar.shortcuts.remove(slot);
    co_await finished(told_to_server(world));
}

// --- the chat beside it ---

void say_something(const World& world) {
    const CreatureSay lines[]{{0, TRADE_CHAT, "Продам", "свиток улучшения оружия (S)"},
                              {0, PARTY_CHAT, "Party", "сбор у логова"},
                              {0, CLAN_CHAT, "Clan", "в 20:00 на площади"},
                              {0, WHISPER, "Friend", "привет, как дела?"},
                              {0, HERO_CHAT, "Hero", "всем удачи на олимпиаде"}};
    for (const CreatureSay& line : lines) feed(world, write(line));
}

Flow shoot_chat(World& world) {
    constexpr int ALL = 0, TRADE = 2;
    auto& chat = *module<Module>(world, ChatFace::MODULE);
    auto& panel = *chat.find_below<ChatPanel>();
    shown_bar(world).set_layout("classic");
    say_something(world);
    // toggle would close a chat that is already open.
    if (!chat.is_open()) chat.toggle();
    panel.select_tab(ALL);
    co_await seconds(0.5);
    // A tab has the same name.
    const std::string channel = "=" + world.service<I18n>().t(CHANNELS[0].title);
    if (Button* choice = find_button(panel, channel, 2)) choice->press();
    co_await seconds(0.4);
    co_await finished(picture(world, "chat_tabs"));
    panel.close_channels();
    panel.select_tab(TRADE);
    co_await seconds(0.4);
    log::print("LT чат: вкладка {} канал {} строк {}", panel.tab(), panel.channel(),
               panel.view.find_below<RichText>()->count());
    co_await finished(picture(world, "chat_tabs_trade"));
    // The tab and its channel go back to the first ones, and the chat is closed, so that the next
    // message can appear as a bubble beside the bar.
    panel.select_tab(ALL);
    panel.set_channel(0);
    chat.close();
    shown_bar(world).set_layout("C");
    feed(world, write(CreatureSay{0, WHISPER, "Friend",
                                  "пузырь последнего сообщения в раскладке «Кольцо»"}));
    co_await seconds(0.6);
    co_await finished(picture(world, "chat_bubble_C"));
}

Flow test_forms(World& world, std::string) {
    BarModel& bar = bar_of(world);
    // Parts that are not whole numbers are dropped, and the rest move up: "4,x,7" gives 4 and 7.
    // For the pages, the second number then belongs to the second row.
    const auto numbers = [&world](Hook hook) {
        std::vector<int> all;
        for (const std::string& part : text::split(value(world, hook), ","))
            if (const auto number = strict_int(text::trim(part)))
                all.push_back(saturated<int>(*number));
        return all;
    };
    co_await finished(world_shown(world));
    close_npc_page(world);
    Ui& ui = world.service<Engine>().ui;
    const int width = static_cast<int>(ui.size().x);
    // An unset or unreadable hook gives 0, which leaves the scale of the screen as it is and adds
    // nothing to the names of the pictures.
    const double wanted_scale = strict_real(value(world, "TYV_LAYOUT_SCALE")).value_or(0);
    if (wanted_scale > 0) ui.set_content_scale(static_cast<float>(wanted_scale));
    // The slots come from a hook, so those out of range are skipped. This makes room before the
    // first layout looks for free cells.
    for (const int slot : numbers("TYV_LAYOUT_DEL"))
        if (slot >= 0 && slot < Shortcuts::SLOTS) bar.shortcuts.remove(slot);
    co_await finished(told_to_server(world));
    const std::vector<int> wanted = numbers("TYV_LAYOUT_PAGES");
    // Bounded by both counts: rows without a number keep their page, and numbers beyond the last
    // row are ignored.
    for (int row = 0; row < BarModel::ROWS && row < static_cast<int>(wanted.size()); ++row)
        bar.show_page(row, wanted[row]);
    // A copy, taken after the hook's pages have been set, so these are the pages that come back at
    // the end. The tests themselves begin on the first page of the first row.
    const auto pages = bar.pages();
    bar.show_page(0, 0);

    std::string forms = value(world, "TYV_LAYOUT_LIST");
    if (forms.empty()) forms = "classic,A,B,C,D";
    for (const std::string& id : text::split(forms, ",", text::Empty::drop)) {
        const Form next{id, width, wanted_scale};
        co_await finished(try_form(world, next));
    }
    if (!value(world, "TYV_LAYOUT_CHAT").empty()) co_await finished(shoot_chat(world));
    // The tests switched the layout on the bar directly; the player's choice is read from the
    // settings again.
    shown_bar(world).set_layout(world.service<SettingsUi>().value("sc_layout").as_text());
    for (int row = 0; row < BarModel::ROWS; ++row) bar.show_page(row, pages[row]);
    co_await seconds(0.5);
    log::print("LT готово, страницы рядов {}", bar.pages());
    world.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_LAYOUT_TEST", test_forms}};

}  // namespace

const SelfTests BAR_LAYOUT_TESTS = TESTS;

}  // namespace kv
