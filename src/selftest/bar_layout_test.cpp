#include <glm/geometric.hpp>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "faces/chat.h"
#include "kit/hud_element.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "kit/shot.h"
#include "selftest/bar_driver.h"
#include "selftest/finger.h"
#include "selftest/self_test.h"
#include "selftest/stages.h"
#include "skills/macro_commands.h"
#include "skills/page_menu.h"
#include "social/chat_panel.h"

// The shortcut bar in each of its forms.
namespace kv {
namespace {

constexpr int ROW = Shortcuts::CELLS;

std::string value(const Node& root, Hook hook) { return root.service<Config>().hook(hook); }

Flow picture(Node& root, std::string name) {
    return shot(root, value(root, "TYV_LAYOUT_TEST") + "/68_" + name + ".png");
}
std::string width(const Node& root) {
    return std::to_string(static_cast<int>(root.service<Engine>().ui.size().x));
}

// --- nothing lies on anything else, or off the screen ---

struct Element {
    std::string name;
    bool of_bar;
    Rect place;
    // A disc is its centre and all around that.
    Rect core;
    float radius;

    bool touches(const Element& other) const {
        const Vec2 gap = glm::max(core.at - other.core.end(), other.core.at - core.end());
        return glm::length(glm::max(gap, Vec2(0))) < radius + other.radius;
    }
};

std::vector<Element> shown_elements(const Node& root) {
    constexpr std::array<std::string_view, 5> BAR{"combat", "belt", "attack", "mods", "autouse"};
    constexpr std::array<std::string_view, 3> OTHERS{"joystick", "chat", "menu"};
    constexpr float MARGIN = 0.5f, EDGE = 0.1f;
    std::vector<Element> all;
    for (const Node* node : root.tree().group(HUD_GROUP)) {
        const auto& control = static_cast<const Control&>(*node);
        const auto* mark = node->extra<HudElement>();
        const bool of_bar = std::ranges::find(BAR, mark->id) != BAR.end();
        if (!of_bar && std::ranges::find(OTHERS, mark->id) == OTHERS.end()) continue;
        const Rect place = control.screen_rect();
        if (!control.shown() || control.overlay().hides() || place.empty()) continue;
        const bool round = !control.contains(Vec2(1)) || dynamic_cast<const PageDial*>(node) ||
                           mark->id == "joystick";
        const float radius = place.size.x / 2 - MARGIN;
        all.push_back({mark->id + "/" + mark->part, of_bar, place,
                       round ? Rect{place.centre(), {0, 0}} : place.shrunk(MARGIN),
                       round ? radius : EDGE});
    }
    return all;
}

std::string text_of(const Element& element) {
    const auto& [at, size] = element.place;
    return fmt::format("{} {:.0f} {:.0f} {:.0f}x{:.0f}", element.name, at.x, at.y, size.x, size.y);
}

void check_places(const Node& root, const std::string& form) {
    const Rect screen{{0, 0}, root.service<Engine>().ui.size()};
    const std::vector<Element> all = shown_elements(root);
    int faults = 0;
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (all[i].of_bar && all[i].place.common(screen) != all[i].place) {
            ++faults;
            log::print("LT {} FAIL за экраном: {}", form, text_of(all[i]));
        }
        for (std::size_t k = i + 1; k < all.size(); ++k) {
            if (!(all[i].of_bar || all[k].of_bar) || !all[i].touches(all[k])) continue;
            ++faults;
            log::print("LT {} FAIL наложение: {} и {}", form, text_of(all[i]), text_of(all[k]));
        }
    }
    log::print("LT {} наложений/выходов: {} (элементов {})", form, faults, all.size());
}

// --- what a player does with it ---

Flow use_skill(Node& root, int cell) {
    BarModel& bar = bar_of(root);
    for (const SkillEntry& skill : active_skills(root)) {
        const Shortcut shortcut{Shortcut::SKILL, skill.id, skill.level};
        if (bar.shortcuts.cooldown(shortcut) || bar.shortcuts.is_on(skill.id)) continue;
        bar.assign(shortcut, "тест");  // untranslated
        Finger(root).tap(find_cell(root, cell).screen_rect().centre());
        co_await seconds(0.7);
        Finger(root).tap(find_cell(root, cell).screen_rect().centre());
        co_await seconds(1.5);
        const bool used = bar.shortcuts.cooldown(shortcut) || bar.shortcuts.is_on(skill.id);
        log::print("LT умение {} -> ячейка {}: {}, применено {}", skill.id, cell,
                   describe(bar.shortcut_of(cell)), used);
        if (bar.shortcuts.is_on(skill.id)) bar.press(cell);
        if (used) co_return;
    }
}

Flow use_potion(Node& root, int cell) {
    const ItemRecord* potion = find_consumable(root);
    if (!potion || cell < 0) {
        log::print("LT FAIL: нет пустой ячейки пояса или расходника {}", cell);
        co_return;
    }
    const std::int32_t obj = potion->obj;
    const auto left = [&root, obj] {
        const ItemRecord* item = inventory(root).find(obj);
        return item ? item->count : 0;
    };
    co_await finished(drag_to_cell(root, obj, cell));
    const auto before = left();
    Finger(root).tap(find_cell(root, cell).screen_rect().centre());
    co_await seconds(1.5);
    log::print("LT расходник -> ячейка {}: {}, x{} -> x{}", cell,
               describe(bar_of(root).shortcut_of(cell)), before, left());
}

Flow open_menu(Node& root, std::string form, int cell) {
    co_await finished(hold(root, cell));
    if (value(root, "TYV_LAYOUT_MENU_SHOT").empty()) {
        choose(root, "Отмена");
        co_await frames(2);  // it is gone
        co_return;
    }
    co_await finished(picture(root, "layout_" + form + "_menu_" + width(root)));
    choose(root, "Переместить");
    co_await seconds(0.4);
    co_await finished(picture(root, "layout_" + form + "_move_" + width(root)));
    bar_of(root).cancel_pick();
}

// Slides from the sign of the page to another one, and comes back with a tap.
Flow turn_page(Node& root, std::string form) {
    constexpr int OTHER = 3;
    const bool classic = form == "classic";
    const int row = classic ? 1 : 0;
    const char* sign = classic ? "pg2_label" : form == "B" ? "_bar_label" : "_pg_round";
    const Vec2 at = bar_part(root, sign).screen_rect().centre();
    BarModel& bar = bar_of(root);
    const auto& menu = *find_module(root, "30_shortcuts")->find_below<PageMenu>();
    const int before = bar.pages()[row];
    Finger finger(root);
    finger.down(at);
    co_await seconds(0.3);
    finger.move(menu.to_screen() * menu.place_of(OTHER));
    co_await seconds(0.2);
    co_await finished(picture(root, "page_menu_" + form + "_" + width(root)));
    finger.up();
    co_await seconds(0.3);
    log::print("LT меню страниц (жест): ряд {} стр. {} -> {} меню {}", row + 1, before + 1,
               bar.pages()[row] + 1, menu.visible());
    finger.tap(at);
    co_await seconds(0.2);
    finger.tap(menu.to_screen() * menu.place_of(before));
    co_await seconds(0.2);
    log::print("LT меню страниц (касание): стр. {} меню {}", bar.pages()[row] + 1, menu.visible());
}

Flow swipe(Node& root) {
    constexpr int CELL = 3, STEPS = 4;
    const Vec2 at = find_cell(root, CELL).screen_rect().centre();
    for (const float way : {-140.0f, 140.0f}) {
        Finger finger(root, PointerEvent::FIRST);
        finger.down(at);
        for (int i = 1; i <= STEPS; ++i) {
            finger.move(at + Vec2(way * static_cast<float>(i) / STEPS, 2));
            co_await frames(1);
        }
        finger.up();
        co_await seconds(0.3);
        log::print("LT свайп {}: страница {}", way, bar_of(root).pages()[0] + 1);
    }
}

Flow show_whole_belt(Node& root, std::string form) {
    auto& more = static_cast<Button&>(bar_part(root, "_belt_more"));
    more.press();
    co_await seconds(0.4);
    check_places(root, form + "+пояс");
    co_await finished(picture(root, "layout_" + form + "_belt_" + width(root)));
    more.press();
    co_await seconds(0.3);
}

Flow try_form(Node& root, std::string form) {
    const bool classic = form == "classic";
    BarModel& bar = bar_of(root);
    root.service<SettingsUi>().set_value("sc_layout", form);
    co_await seconds(0.6);
    log::print("LT ===== раскладка {}", form);
    check_places(root, form);
    const int skill = free_cell(root, 0, ROW - 1);
    if (skill >= 0) co_await finished(use_skill(root, skill));
    const int potion = free_cell(root, ROW, 2 * ROW - 1);
    co_await finished(use_potion(root, potion));
    const std::string scale = value(root, "TYV_LAYOUT_SCALE");
    const std::string size =
        scale.empty() ? "" : fmt::format("_x{}", static_cast<int>(leading_real(scale) * 100));
    co_await finished(picture(root, "layout_" + form + "_" + width(root) + size));

    const int target = free_cell(root, 0, ROW - 1, skill);
    if (skill >= 0 && bar.shortcut_of(skill)) {
        co_await finished(open_menu(root, form, skill));
        if (target >= 0) {
            co_await finished(drag(root, find_cell(root, skill).screen_rect().centre(),
                                   find_cell(root, target).screen_rect().centre()));
            log::print("LT перенос {} -> {}: {}, {}", skill, target,
                       describe(bar.shortcut_of(skill)), describe(bar.shortcut_of(target)));
        }
    }
    co_await finished(turn_page(root, form));
    if (!classic) co_await finished(show_whole_belt(root, form));
    if (form == "B") co_await finished(swipe(root));
    for (const int cell : {skill, potion, target})
        if (cell >= 0 && bar.shortcut_of(cell)) bar.remove_shortcut(cell);
    co_await finished(told_to_server(root));
}

// --- the chat beside it ---

Flow shoot_chat(Node& root) {
    constexpr int ALL = 0, TRADE = 2;
    auto& settings = root.service<SettingsUi>();
    auto& chat = *module<Module>(root, "20_chat");
    auto& panel = *chat.find_below<ChatPanel>();
    settings.set_value("sc_layout", "classic");
    if (!chat.is_open()) chat.toggle();
    for (const auto& [tab, name] : {std::pair(ALL, "chat_tabs"), {TRADE, "chat_tabs_trade"}}) {
        panel.select_tab(tab);
        co_await seconds(0.5);
        co_await finished(picture(root, name));
    }
    panel.select_tab(ALL);
    chat.close();
    settings.set_value("sc_layout", "C");
    module<ChatFace>(root, "20_chat")->add_line("Последнее сообщение", WHITE);  // untranslated
    co_await seconds(0.6);
    co_await finished(picture(root, "chat_bubble_C"));
}

Flow test_forms(Node& root, std::string) {
    auto& settings = root.service<SettingsUi>();
    BarModel& bar = bar_of(root);
    const auto numbers = [&root](Hook hook) {
        std::vector<int> all;
        for (const std::string& part : text::split(value(root, hook), ","))
            if (const auto number = strict_int(text::trim(part)))
                all.push_back(saturated<int>(*number));
        return all;
    };
    co_await finished(world_shown(root));
    close_npc_page(root);
    const Value scale = settings.value("ui_scale"), form = settings.value("sc_layout");
    if (const auto wanted = strict_real(value(root, "TYV_LAYOUT_SCALE")))
        settings.set_value("ui_scale", *wanted);
    for (const int slot : numbers("TYV_LAYOUT_DEL"))
        if (bar.shortcuts.at(slot)) bar.shortcuts.remove(slot);
    co_await finished(told_to_server(root));
    const std::vector<int> wanted = numbers("TYV_LAYOUT_PAGES");
    for (int row = 0; row < BarModel::ROWS && row < static_cast<int>(wanted.size()); ++row)
        bar.show_page(row, wanted[row]);
    const auto pages = bar.pages();
    bar.show_page(0, 0);

    std::string forms = value(root, "TYV_LAYOUT_LIST");
    if (forms.empty()) forms = "classic,A,B,C,D";
    for (const std::string& each : text::split(forms, ",")) co_await finished(try_form(root, each));
    if (!value(root, "TYV_LAYOUT_CHAT").empty()) co_await finished(shoot_chat(root));
    settings.set_value("sc_layout", form);
    settings.set_value("ui_scale", scale);
    for (int row = 0; row < BarModel::ROWS; ++row) bar.show_page(row, pages[row]);
    log::print("LT готово");
    root.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_LAYOUT_TEST", test_forms}};

}  // namespace

const SelfTests BAR_LAYOUT_TESTS = TESTS;

}  // namespace kv
