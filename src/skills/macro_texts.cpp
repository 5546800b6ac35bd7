/*
 * Turns one command of a macro into a line of text and an icon for display. Both switch on the
 * command's type and take names and pictures from the game's tables. They share action_of, so a
 * typed slash word that stands for an action gets the same title and icon as the action itself.
 */
#include "skills/macro_texts.h"

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/items.h"
#include "skills/macro_commands.h"
#include "skills/macro_messages.h"

namespace kv {
namespace {

std::string or_number(const std::string& name, std::int32_t id) {
    return name.empty() ? "#" + std::to_string(id) : name;
}

// The action that a text stands for: "/socialbow"; -1: none.
std::int32_t action_of(const Node& from, const MacroCommand& command) {
    if (command.type == MacroCommand::ACTION) return command.value;
    // Only a lone word counts: "/socialbow" is looked up as "socialbow", while "/target Bob" has a
    // space and gives -1.
    const bool word = command.text.starts_with('/') && command.text.find(' ') == std::string::npos;
    return word ? action_of_word(from, text::lower(command.text.substr(1))) : -1;
}

}  // namespace

std::string action_title(const Node& from, std::int32_t action) {
    return or_number(from.service<GameData>().action(action).name, action);
}

std::string skill_title(const Node& from, std::int32_t skill, std::int32_t level) {
    return or_number(from.service<GameData>().skill(skill, level).name, skill);
}

std::string command_text(const Node& from, const MacroCommand& command) {
    auto& i18n = from.service<I18n>();
    const std::int32_t value = command.value;
    switch (command.type) {
        case MacroCommand::SKILL: {
            // The name is looked up by skill and level; a skill missing from the active ones is
            // named by level 1.
            std::int32_t level = 1;
            for (const SkillEntry& skill : active_skills(from))
                if (skill.id == value) level = skill.level;
            return i18n.t("Умение: %s", skill_title(from, value, level));
        }
        case MacroCommand::ACTION:
            return i18n.t("Действие: %s", action_title(from, value));
        case MacroCommand::TEXT: {
            const std::string& words = command.text;
            // 0 is an action too, so the test must let it through.
            if (const std::int32_t action = action_of(from, command); action >= 0)
                return i18n.t("Действие: %s", action_title(from, action));
            const bool order = words.starts_with('/') || words.starts_with('.');
            return order ? i18n.t("Команда: %s", words) : i18n.t("Текст: %s", words);
        }
        case MacroCommand::SHORTCUT:
            // Page and cell are stored from 0 and shown from 1: page 0, cell 3 reads as page 1,
            // cell 4. The page is widened first, so that adding 1 cannot overflow.
            return i18n.t("Ярлык: стр. %d, ячейка %d", std::int64_t{value} + 1, command.cell + 1);
        case MacroCommand::ITEM:
            return i18n.t("Предмет: %s", item_name(from, value));
        case MacroCommand::DELAY:
            return i18n.t("Задержка: %d с", value);
        default:
            return "#" + std::to_string(command.type) + " " + command.text;
    }
}

TexturePtr command_icon(const Node& from, const MacroCommand& command) {
    auto& data = from.service<GameData>();
    switch (command.type) {
        case MacroCommand::SKILL:
            return data.skill_icon(command.value);
        case MacroCommand::ACTION:
        case MacroCommand::TEXT: {
            const std::int32_t action = action_of(from, command);
            return action < 0 ? nullptr : data.icon_texture(data.action(action).icon);
        }
        case MacroCommand::ITEM:
            return data.item_icon(command.value);
        // Shortcuts and delays end here with no icon, as do unknown types.
        default:
            return nullptr;
    }
}

}  // namespace kv
