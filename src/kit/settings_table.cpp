#include "kit/settings_table.h"

#include <algorithm>
#include <cmath>

#include "core/platform.h"

namespace kv {

std::vector<Setting> settings_of(const Platform& platform) {
    const bool phone = platform.is_mobile();
    const std::vector<Setting::Option> off_on{{"Выкл", false}, {"Вкл", true}};
    std::vector<Setting> all{
        // graphics
        {"char_view", "far", {{"Рядом", "near"}, {"Среднее", "mid"}, {"Далеко", "far"}}},
        {"store_chest", 0, {{"Сундуком", 1}, {"Персонажем", 0}}},
        {"fx_skills", "all", {{"Все", "all"}, {"Свои", "own"}, {"Выкл", "off"}}},
        {"fx_states", true},
        {"range", 2, {{"Ближняя", 0}, {"Средняя", 1}, {"Дальняя", 2}}},
        {"fps", phone ? 30 : 60, {{"30", 30}, {"60", 60}, {"120", 120}}},
        {"res3d", 100, {{"100%", 100}, {"85%", 85}, {"75%", 75}}},
        {"shadows", true},
        {"glow", true},
        {"weather", true},
        {"pic_bright", 100, {}, {50, 160}},
        {"pic_gamma", 100, {}, {60, 180}},
        {"pic_contrast", 112, {}, {70, 150}},
        {"pic_sat", 115, {}, {30, 180}},  // the world is never shown with less
        // interface
        {"ui_scale", 1.0, {{"90%", 0.9}, {"100%", 1.0}, {"110%", 1.1}, {"125%", 1.25}}},
        {"ui_skin", "classic"},
        {"names", true},
        {"self_name", true},
        {"chat_alpha", 100, {}, {0, 100, 10}},
        {"sys_msgs", "strip", {{"Полоса", "strip"}, {"Вкладка", "tab"}, {"В чате", "chat"}}},
        {"status_bar", true},
        {"minimap", true},
        {"menu_icon_style", "classic", {{"Новые", "new"}, {"Классические", "classic"}}},
        {"board_mobile", true, {{"Мобильный", true}, {"Классический", false}}},
        {"board_new", true, {{"Новое", true}, {"Старое", false}}},
        {"npc_wide", true},
        {"auction_view", "new", {{"Новое", "new"}, {"Старое", "old"}}},
        {"inv_sort", 0},
        {"quest_arrow", true},
        {"quick1", "inventory"},  // until there is a "quick_list"
        {"quick2", "board"},
        // combat buttons
        {"sc_layout",
         "classic",
         {{"Классика", "classic"},
          {"Дуга", "A"},
          {"Полосы", "B"},
          {"Кольцо", "C"},
          {"Три кнопки", "D"}}},
        {"sc_lock", phone},
        {"sc_rows", 2, {{"1 ряд", 1}, {"2 ряда", 2}}},
        // steering
        {"joystick", true},
        {"tap_move", true},
        {"joy_type",
         "fixed",
         {{"На месте", "fixed"}, {"Под пальцем", "float"}, {"Следует", "dynamic"}}},
        {"joy_dead", 22, {}, {5, 50, 5}},  // of its radius
        {"lefty", false, {{"Правша", false}, {"Левша", true}}},
        {"cam_sens", 100, {}, {30, 200, 10}},
        {"cam_inv_x", false, off_on},
        {"cam_inv_y", false, off_on},
        {"cam_auto", "off", {{"Выкл", "off"}, {"Плавно", "slow"}, {"Быстро", "fast"}}},
        {"cam_max", 6.0, {{"Близко", 3.0}, {"Средне", 4.5}, {"Далеко", 6.0}}},
        {"auto_target", true, {{"Ближайшая", true}, {"Ничего", false}}},
        {"tgt_filter",
         "mob",
         {{"Всех", "all"}, {"Игроков", "pc"}, {"Сопартийцев", "party"}, {"Монстров", "mob"}}},
        {"keep_dead_target", false, {{"Снять цель", false}, {"Оставить на трупе", true}}},
        {"vibrate", true},
        // game
        {"block_trade", false},
        {"block_party", false},
        {"au_panel", true},
        {"au_cp", 95, {}, {5, 100, 5}},  // below which something is taken
        {"au_hp", 70, {}, {5, 100, 5}},
        {"au_mp", 50, {}, {5, 100, 5}},
    };
    for (Setting& setting : all)
        if (setting.usual.is_bool() && setting.options.empty()) setting.options = ON_OFF;
    return all;
}

bool Setting::allows(const Value& value) const {
    if (usual.is_bool()) return value.as_bool(true) == value.as_bool(false);
    if (usual.is_text())
        return value.is_text() &&
               (options.empty() || std::ranges::count(options, value, &Option::value) > 0);
    // Earlier versions and other devices had other steps, but hardly other ends.
    const double number = value.as_real(NAN);
    if (range.most > 0) return number >= 0 && number <= 2 * range.most;
    if (options.empty()) return !std::isnan(number);
    const auto [least, most] = std::ranges::minmax(
        options, {}, [](const Option& option) { return option.value.as_real(); });
    return number >= least.value.as_real() && number <= most.value.as_real();
}

}  // namespace kv
