/*
 * Finds the name and picture of a shortcut in the game data and keeps the answers. `of` looks
 * among the kept ones first and otherwise lets `find` choose the source by type. Where the data
 * has no name, a number or a translated phrase takes its place.
 */
#include "skills/shortcut_looks.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/fill.h"
#include "engine/base/numbers.h"

namespace kv {
namespace {

// Shorter than those of the data, to fit into a cell.
constexpr std::pair<int, const char*> ACTION_NAMES[]{
    {0, "Сесть"},      {1, "Бег/Шаг"},     {2, "Атака"},         {4, "След. цель"},
    {5, "Поднять"},    {10, "Продажа"},    {15, "Пит: за мной"}, {16, "Пит: атака"},
    {17, "Пит: стоп"}, {19, "Пит: отзыв"}, {28, "Покупка"},      {37, "Крафт"},
    {38, "Ездовое"},   {51, "Крафт"},      {52, "Отзыв"},        {61, "Пакет"},
};

}  // namespace

ShortcutLooks::ShortcutLooks(GameData& data, I18n& i18n) : data_(data), i18n_(i18n) {
    // The kept names are in the old language. `pet_skills_` holds only numbers and may stay.
    i18n.changed.connect(*this, [this] { known_.clear(); });
}

ShortcutLook ShortcutLooks::of(const Shortcut& shortcut, std::int32_t item) {
    constexpr std::size_t MOST = 512;
    // The item's kind is part of the key, so an answer given while it was still 0 does not stick
    // once the kind is known.
    const Key key{shortcut.type, shortcut.id, shortcut.level, item};
    if (const auto known = known_.find(key); known != known_.end()) return known->second;
    // One entry is added at a time, so the size cannot jump past the limit. All are dropped
    // together; whatever is still shown is found again at its next drawing.
    if (known_.size() == MOST) known_.clear();
    return known_[key] = find(shortcut, item);
}

ShortcutLook ShortcutLooks::find(const Shortcut& shortcut, std::int32_t item) {
    const int id = shortcut.id;
    const std::string number = "#" + std::to_string(id);
    switch (shortcut.type) {
        case Shortcut::ITEM:
            return of_item(item);
        case Shortcut::SKILL: {
            const SkillData skill = data_.skill(id, shortcut.level);
            return {skill.name.empty() ? number : skill.name, data_.icon_texture(skill.icon)};
        }
        case Shortcut::ACTION:
            return of_action(id);
        case Shortcut::RECIPE: {
            constexpr std::size_t PRODUCT = 1;
            // A recipe goes by the name and picture of what it makes.
            const ItemData product =
                data_.item(saturated<int>(data_.entry("recipes", id)[PRODUCT].as_int()));
            return {product.name.empty() ? i18n_.t("рецепт #%d", id) : product.name,
                    data_.icon_texture(product.icon)};
        }
        // Macros would end up here with a bare number, but `Shortcuts::look` answers for them
        // itself.
        default:
            return {number, nullptr};
    }
}

ShortcutLook ShortcutLooks::of_item(std::int32_t item) {
    if (item <= 0) return {i18n_.t("предмет"), nullptr};
    const ItemData data = data_.item(item);
    return {data.name.empty() ? i18n_.t("п.%d", item) : data.name, data_.icon_texture(data.icon)};
}

ShortcutLook ShortcutLooks::of_action(std::int32_t action) {
    const ActionData data = data_.action(action);
    ShortcutLook look{data.name.empty() ? i18n_.t("Действие %d", action) : data.name,
                      data_.icon_texture(data.icon)};
    const auto* known =
        std::ranges::find(ACTION_NAMES, action, &std::pair<int, const char*>::first);
    // The short name wins over that of the data: action 2 becomes "Атака", translated.
    if (known != std::end(ACTION_NAMES)) look.name = i18n_.t(known->second);

    const std::int32_t stands_for = pet_skill(action);
    // The pet's skill only fills gaps, so it is not looked up when the data has both name and
    // picture.
    if (stands_for <= 0 || (!data.name.empty() && look.icon)) return look;
    const SkillData skill = data_.skill(stands_for);
    // Only the data's name counts here: where that is missing, the skill's name replaces even a
    // short one from the list.
    if (data.name.empty() && !skill.name.empty()) look.name = skill.name;
    if (!look.icon) look.icon = data_.icon_texture(skill.icon);
    return look;
}

std::int32_t ShortcutLooks::pet_skill(std::int32_t action) {
    // Read at the first question. An action listed for several pets keeps its first skill, as
    // `emplace` does not overwrite.
    if (pet_skills_.empty())
        for (const auto& [pet, actions] : data_.table("pet_actions").map())
            for (const Value& entry : actions.list())
                pet_skills_.emplace(saturated<std::int32_t>(entry[0].as_int()),
                                    saturated<std::int32_t>(entry[1].as_int()));
    const auto found = pet_skills_.find(action);
    return found == pet_skills_.end() ? 0 : found->second;
}

}  // namespace kv
