/*
 * Asks the player for one macro command, or for an icon, and hands the answer to a callback.
 * Skills, actions, items and icons are chosen from tiles in a TilePicker, a text is written in a
 * TextPrompt, and shortcuts and delays are given as numbers in a form. Pick_command chooses among
 * them by the old command's type. The answer carries the command both as numbers and, for all but
 * some actions, as a slash line. The windows call back later, so the node that asked must still be
 * there then.
 */
#include "skills/macro_pickers.h"

#include <algorithm>
#include <set>

#include "core/game_data.h"
#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/ui/text_field.h"
#include "kit/forms.h"
#include "kit/items.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "skills/macro_commands.h"
#include "skills/macro_icon.h"
#include "skills/macro_texts.h"
#include "skills/skill_row.h"

namespace kv {
namespace {

using Chosen = std::function<void(MacroCommand)>;

// --- tiles ---

// A press chooses one of them.
class TilePicker : public ModalWindow {
public:
    using Make = std::function<Button&(Node& tiles, std::size_t i)>;

    // Make builds the tile for an index, chosen gets the index that was pressed. Both are kept, as
    // the tiles are made only from ready on.
    TilePicker(Phrase title, std::size_t count, Make make, std::function<void(std::size_t)> chosen)
        : ModalWindow(std::move(title), 1070),
          count_(count),
          make_(std::move(make)),
          chosen_(std::move(chosen)) {
        auto& area = box.make<ScrollArea>();
        area.set_min_size({1030, 520});
        tiles_ = &area.make<Wrap>(Vec2(6));
        if (count == 0) tiles_->make<Label>("Пусто", 20, DIM);
    }
    void ready() override { go_on(); }

private:
    void go_on() {
        constexpr std::size_t A_FRAME = 20;
        // Tiles are made twenty to a frame, so that a long list does not hold up one frame: 50
        // tiles take 20, 20 and 10. Since done_ outlives the call, the next one goes on where this
        // one stopped.
        for (const std::size_t end = std::min(done_ + A_FRAME, count_); done_ < end; ++done_)
            make_(*tiles_, done_).pressed.connect(*this, [this, i = done_] {
                // The window closes before the answer is given, so whatever the answer opens does
                // not meet it. As chosen_ belongs to the window, close() must leave the window
                // alive until this handler returns.
                close();
                chosen_(i);
            });
        if (done_ < count_) next_frame([this] { go_on(); });
    }

    const std::size_t count_;
    const Make make_;
    const std::function<void(std::size_t)> chosen_;
    Wrap* tiles_;
    std::size_t done_ = 0;
};

void pick_skill(Node& from, const Chosen& chosen) {
    // A copy taken at the opening. The lambdas hold it by value, so an index keeps meaning the
    // same skill even if the player's skills change while the window is open.
    const auto skills = active_skills(from);
    const auto name = [&from, skills](std::size_t i) {
        return skill_title(from, skills[i].id, skills[i].level);
    };
    const auto make = [&from, skills, name](Node& tiles, std::size_t i) -> Button& {
        auto& data = from.service<GameData>();
        return tiles.make<SkillTile>(data.skill_icon(skills[i].id, skills[i].level),
                                     as_is(name(i)));
    };
    module_of(from)->make<TilePicker>("Умение", skills.size(), make, [=](std::size_t i) {
        chosen(
            {.type = MacroCommand::SKILL, .value = skills[i].id, .text = "/useskill " + name(i)});
    });
}

// As a word where the game's table has one of its own for it, which other clients understand.
MacroCommand action_command(const Node& from, std::int32_t action) {
    const std::string word = from.service<GameData>().action(action).cmd;
    // The word is used only if it leads back to this same action. If actions 5 and 9 share a word,
    // action_of_word answers 5: so 5 is saved as a text, while 9 stays an action with its number.
    if (!word.empty() && action_of_word(from, text::lower(word)) == action)
        return {.type = MacroCommand::TEXT, .value = action, .text = "/" + word};
    return {.type = MacroCommand::ACTION, .value = action};
}

void pick_action(Node& from, const Chosen& chosen) {
    constexpr std::int32_t NOT_FOR_PLAYERS[]{20, 27, 49};
    constexpr int KINDS = 5;
    // The set sorts by kind, then by id, and drops doubles. The pairs (2, 3), (1, 30) and (1, 7)
    // give the tiles 7, 30, 3.
    std::set<std::pair<std::int64_t, std::int32_t>> by_kind;
    for (const auto& [key, action] : from.service<GameData>().table("actions").map()) {
        const auto id = saturated<std::int32_t>(leading_int(key));
        const std::int64_t kind = action["category"].as_int();
        // Actions with a kind outside 1 to 5 are left out, as is one without a kind if that reads
        // as 0.
        if (kind >= 1 && kind <= KINDS && std::ranges::count(NOT_FOR_PLAYERS, id) == 0)
            by_kind.emplace(kind, id);
    }
    std::vector<std::int32_t> actions;
    for (const auto& [kind, id] : by_kind) actions.push_back(id);
    const auto make = [&from, actions](Node& tiles, std::size_t i) -> Button& {
        auto& data = from.service<GameData>();
        return tiles.make<SkillTile>(data.icon_texture(data.action(actions[i]).icon),
                                     as_is(action_title(from, actions[i])));
    };
    module_of(from)->make<TilePicker>(
        "Действие", actions.size(), make,
        [&from, actions, chosen](std::size_t i) { chosen(action_command(from, actions[i])); });
}

void pick_item(Node& from, const Chosen& chosen) {
    std::vector<std::int32_t> kinds;
    // Several objects of one kind get a single tile, since the command names the kind and not the
    // object. Money is left out.
    for (const auto& [obj, item] : inventory(from))
        if (item.id != MONEY && std::ranges::count(kinds, item.id) == 0) kinds.push_back(item.id);
    const auto make = [&from, kinds](Node& tiles, std::size_t i) -> Button& {
        return tiles.make<SkillTile>(from.service<GameData>().item_icon(kinds[i]),
                                     as_is(item_name(from, kinds[i])));
    };
    module_of(from)->make<TilePicker>("Предмет", kinds.size(), make, [=, &from](std::size_t i) {
        chosen({.type = MacroCommand::ITEM,
                .value = kinds[i],
                .text = "/useitem " + item_name(from, kinds[i])});
    });
}

// --- a text ---

class TextPrompt : public ModalWindow {
public:
    // Start is the old command's text, so an existing line can be changed instead of written
    // again. Enter in the field and the OK button both end in finish.
    TextPrompt(const std::string& start, Chosen chosen)
        : ModalWindow("Текст или команда", 900), chosen_(std::move(chosen)) {
        constexpr const char* TEMPLATES[]{"/target ", "/assist", "/attack", "/targetnext",
                                          "/pickup",  "/sit",    "/stand",  "/useskill ",
                                          "/invite ", "/leave",  "/loc",    "/unstuck",
                                          "/walk",    "/run",    ".menu"};
        constexpr std::size_t LONGEST = 64;
        field_ = &box.make<TextField>("Сообщение в чат или /команда");
        field_->set_min_size({0, 56});
        field_->set_style(Measure::font_size, 20);
        field_->set_limit(LONGEST);
        field_->set_text(start);
        field_->submitted.connect(*this, [this] { finish(); });
        box.make<Paragraph>(
            "Обычный текст уходит в чат (префиксы ! # @ $ + \"имя). Команды клиента: /target имя, "
            "/assist, /attack, /targetnext, /useskill Название, /sit, /stand, /pickup, /invite, "
            "/leave, /loc, /unstuck, /walk, /run; «.команда» - команда сервера.",
            16, DIM);
        auto& grid = box.make<Grid>(5, Vec2(6));
        // The button shows the template trimmed but writes it whole: the space behind "/target "
        // stays, and the name can be typed at once.
        for (const char* line : TEMPLATES)
            expand(grid.make<PushButton>(
                as_is(text::trim(line)), [this, line] { write(line); }, Vec2(0, 52), 17.0f));
        auto& buttons = box.make<Row>(10.0f, Align::end);
        buttons.make<PushButton>(
            "Отмена", [this] { close(); }, Vec2(150, 56));
        buttons.make<PushButton>(
            "OK", [this] { finish(); }, Vec2(170, 56));
    }
    void ready() override { field_->grab_focus(); }

private:
    void write(const char* line) {
        // Takes the place of whatever was in the field. The focus goes back there from the button,
        // with the caret behind the text.
        field_->set_text(line);
        field_->grab_focus();
        field_->caret_to_end();
    }

    // The server keeps commands in a list of its own, between these signs.
    void finish() {
        std::string line = text::trim(field_->text());
        // Semicolons go without a trace, commas turn into spaces: "hi, all; bye" becomes "hi  all
        // bye", with two spaces after "hi".
        std::erase(line, ';');
        std::ranges::replace(line, ',', ' ');
        close();
        // An empty line closes the window without an answer, so the macro stays as it was.
        if (!line.empty()) chosen_({.type = MacroCommand::TEXT, .text = line});
    }

    const Chosen chosen_;
    TextField* field_;
};

// --- numbers ---

constexpr std::int64_t PAGES = 10, CELLS = 12;  // of the bar, as far as macros reach
// In seconds; the shortest is 1.
constexpr std::int64_t LONGEST_DELAY = 60;

// The form counts from 1 and the command from 0, so a new command opens at page 1, cell 1. The sum
// is made in 64 bits, as the old value may be any 32-bit number.
void pick_shortcut(Node& from, const MacroCommand& old, const Chosen& chosen) {
    number_form(from, "Ярлык панели: страница и ячейка",
                {{"Страница", old.value + std::int64_t{1}, PAGES}, {"Ячейка", old.cell + 1, CELLS}},
                [chosen](const std::vector<std::int64_t>& answer) {
                    // The answer is held within the bar here, whatever the form lets through; page
                    // 15 becomes 10. The casts below therefore lose nothing.
                    const auto page = std::clamp<std::int64_t>(answer[0], 1, PAGES),
                               cell = std::clamp<std::int64_t>(answer[1], 1, CELLS);
                    // Page 2, cell 3 gives value 1, cell 2 and the text "/useshortcut 2 3". The
                    // text keeps the player's numbers because SlashCommands::use_shortcut takes
                    // one off each itself.
                    chosen({.type = MacroCommand::SHORTCUT,
                            .value = static_cast<std::int32_t>(page - 1),
                            .cell = static_cast<std::uint8_t>(cell - 1),
                            .text = fill("/useshortcut %d %d", page, cell)});
                });
}

void pick_delay(Node& from, const MacroCommand& old, const Chosen& chosen) {
    // A new command has the value 0 and is shown as 1, the least that can be answered.
    number_form(from, "Задержка, секунд", {{"Секунд", std::max(1, old.value), LONGEST_DELAY}},
                [chosen](const std::vector<std::int64_t>& answer) {
                    // An answer of 90 is saved as 60, in the value and in the text alike.
                    const auto seconds = std::clamp<std::int64_t>(answer[0], 1, LONGEST_DELAY);
                    chosen({.type = MacroCommand::DELAY,
                            .value = static_cast<std::int32_t>(seconds),
                            .text = fill("/delay %d", seconds)});
                });
}

}  // namespace

void pick_command(Node& from, const MacroCommand& old, Chosen chosen) {
    // Text, shortcut and delay start from the old command's contents; skill, action and item offer
    // their whole choice anew. The server may send a type not listed here, and for that no window
    // opens.
    switch (old.type) {
        case MacroCommand::SKILL:
            return pick_skill(from, chosen);
        case MacroCommand::ACTION:
            return pick_action(from, chosen);
        case MacroCommand::TEXT:
            module_of(from)->make<TextPrompt>(old.text, std::move(chosen));
            return;
        case MacroCommand::SHORTCUT:
            return pick_shortcut(from, old, chosen);
        case MacroCommand::ITEM:
            return pick_item(from, chosen);
        case MacroCommand::DELAY:
            return pick_delay(from, old, chosen);
    }
}

void pick_macro_icon(Node& from, std::function<void(int)> chosen) {
    const auto make = [](Node& tiles, std::size_t i) -> Button& {
        // With gaps of 6, twelve tiles take 12 * 78 + 11 * 6 = 1002 of the area's 1030; a
        // thirteenth would need 1086.
        constexpr Vec2 SIZE{78, 72};  // twelve in a line
        auto& tile = tiles.make<ListRow>();
        tile.set_min_size(SIZE);
        tile.content.set_align(Align::centre);
        // No acronym is drawn here, so the pictures can be told apart.
        tile.content.make<MacroIcon>().show(static_cast<int>(i), "");
        return tile;
    };
    // A tile's index is the icon's number, both from 0. The 140 tiles are made in seven goes.
    module_of(from)->make<TilePicker>("Иконка макроса", MACRO_ICONS, make,
                                      [=](std::size_t i) { chosen(static_cast<int>(i)); });
}

}  // namespace kv
