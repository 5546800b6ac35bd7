/*
 * Lets the player put a macro together on a working copy, macro_. Edit fills the copy and the
 * fields, and result gives the finished macro back or tells what is missing. The icon and the
 * commands are written into the copy as they change, but the name, acronym and description stay in
 * their fields until result reads them. After a change to the commands show_commands builds the
 * rows anew, because each row remembers its place in the list.
 */
#include "skills/macro_editor.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/ui/label.h"
#include "engine/ui/text_field.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "skills/macro_icon.h"
#include "skills/macro_list.h"
#include "skills/macro_pickers.h"
#include "skills/macro_texts.h"

namespace kv {
namespace {

constexpr std::size_t LONGEST_NAME = 16, LONGEST_ACRONYM = 4, LONGEST_DESC = 32;
constexpr std::size_t MOST = MacroList::MOST_COMMANDS;

struct Kind {
    MacroCommand::Type type;
    const char* add;
};
// The buttons stand in this order. Each type must be one that pick_command has a case for, or its
// button would open nothing.
constexpr Kind KINDS[]{{MacroCommand::SKILL, "+ Умение"}, {MacroCommand::ACTION, "+ Действие"},
                       {MacroCommand::TEXT, "+ Текст"},   {MacroCommand::SHORTCUT, "+ Ярлык"},
                       {MacroCommand::ITEM, "+ Предмет"}, {MacroCommand::DELAY, "+ Задержка"}};

// Trimmed before it is cut, so leading spaces do not use up the few letters: " Fire ball" gives
// "FIRE".
std::string acronym_of(const std::string& name) {
    return text::upper(text::cut(text::trim(name), LONGEST_ACRONYM));
}

// The parent owns the field; the reference is good as long as the parent keeps it.
TextField& add_field(Node& parent, const char* placeholder, std::size_t longest) {
    auto& field = parent.make<TextField>(placeholder);
    field.set_min_size({0, 56});
    field.set_style(Measure::font_size, 20);
    field.set_limit(longest);
    return field;
}

}  // namespace

MacroEditor::MacroEditor() {
    auto& head = make<Row>(10);
    auto& picture = head.make<SlotButton>("", [this] {
        pick_macro_icon(*this, [this](int icon) {
            macro_.icon = static_cast<std::uint8_t>(icon);
            show_icon();
        });
    });
    picture.set_tooltip("Иконка");
    picture.set_sizing({Fill::start, Fill::centre});
    icon_ = &picture.make<MacroIcon>(76.0f);

    auto& texts = expand(head.make<Column>(6));
    auto& names = texts.make<Row>();
    name_ = &expand(add_field(names, "Имя макроса", LONGEST_NAME));
    name_->changed.connect(*this, &MacroEditor::follow_name);
    acronym_ = &add_field(names, "Аббр.", LONGEST_ACRONYM);
    acronym_->set_min_size({130, 56});
    // Once the player has written an acronym of his own, the name no longer overwrites it.
    acronym_->changed.connect(*this, [this] {
        acronym_follows_ = false;
        show_icon();
    });
    desc_ = &add_field(texts, "Описание (до 32 символов)", LONGEST_DESC);

    wrong_ = &make<Paragraph>("", 18, BAD);

    auto& kinds = make<Row>(6);
    count_ = &kinds.make<Label>("", 18, GOLD);
    count_->set_min_size({150, 0});
    for (const auto& [type, add] : KINDS)
        expand(kinds.make<PushButton>(
            add, [this, type = type] { choose(macro_.commands.size(), {.type = type}); },
            Vec2(0, 54), 17.0f));
    list_ = &make<List>(
        "Добавьте команды кнопками выше. Выполняются по порядку; «Задержка» - пауза в секундах.");
}

void MacroEditor::ready() {
    // The rows hold text that was made once and is shown as it is, so a change in I18n reaches
    // them only by building them anew.
    service<I18n>().changed.connect(*this, [this] { show_commands(); });
}

void MacroEditor::edit(Macro macro) {
    macro_ = std::move(macro);
    // Only a new macro, with id 0, gets its acronym from the name. One that the server keeps has
    // its own, and renaming must leave it alone.
    acronym_follows_ = macro_.id == 0;
    name_->set_text(macro_.name);
    acronym_->set_text(macro_.acronym);
    desc_->set_text(macro_.desc);
    show_icon();
    show_commands();
}

// The id, icon and commands are up to date in macro_ already; only the fields are read here. The
// caller gets a copy, so editing can go on afterwards.
std::optional<Macro> MacroEditor::result() {
    macro_.name = text::trim(name_->text());
    if (macro_.name.empty()) {
        tell("Введите имя макроса");
        name_->grab_focus();
        return {};
    }
    if (macro_.commands.empty()) {
        tell("Добавьте хотя бы одну команду");
        return {};
    }
    macro_.acronym = text::trim(acronym_->text());
    // An acronym left empty is made from the name, even where it no longer follows it.
    if (macro_.acronym.empty()) macro_.acronym = acronym_of(macro_.name);
    macro_.desc = text::cut(text::trim(desc_->text()), LONGEST_DESC);
    return macro_;
}

void MacroEditor::tell(const Phrase& what_is_wrong) {
    wrong_->set_text(what_is_wrong);
    // An empty phrase hides the line, so tell({}) takes the last complaint away.
    wrong_->set_visible(!what_is_wrong.empty());
}

// --- how it looks ---

void MacroEditor::show_icon() { icon_->show(macro_.icon, acronym_->text()); }

void MacroEditor::follow_name() {
    // Typing a name takes the complaint away even when the acronym does not follow, hence before
    // the return.
    tell({});
    if (!acronym_follows_) return;
    acronym_->set_text(acronym_of(name_->text()));
    show_icon();
}

// --- what it does ---

void MacroEditor::show_commands() {
    tell({});
    count_->set_text("Команды %d/%d", macro_.commands.size(), MOST);
    list_->renew(macro_.commands,
                 [this](const MacroCommand& command, std::size_t i) { add_row(command, i); });
}

void MacroEditor::add_row(const MacroCommand& command, std::size_t i) {
    // The row keeps its place and a copy of the command. The copy stays valid when the list is
    // changed, but the place does not, so each change must end in show_commands.
    auto& row = list_->rows.make<ListRow>([this, i, command] { choose(i, command); }, 60).content;
    row.make<Label>(Phrase("%d.", i + 1), 18, GOLD).set_min_size({34, 0});
    if (auto icon = command_icon(*this, command)) row.make<IconSlot>(std::move(icon), 46.0f);
    auto& text = expand(row.make<Label>(as_is(command_text(*this, command)), 19, TEXT));
    text.set_ellipsis(true);
    // Takes what is around it by reference, which is fine as it is used only within this call. The
    // handlers passed to it outlive the call and so hold the place by value.
    const auto add = [&](const char* sign, std::function<void()> press) {
        // Another line comes under the finger with each press.
        row.make<PushButton>(sign, std::move(press), Vec2(60, 50)).second_tap = SecondTap::never;
    };
    add("▲", [this, i] { move(i, -1); });
    add("▼", [this, i] { move(i, 1); });
    add("✕", [this, i] { remove(i); });
}

void MacroEditor::choose(std::size_t place, const MacroCommand& old) {
    // A macro may come with more commands than MOST, and those can still be replaced. With 14
    // commands and MOST at 12, place 13 passes and place 14, a new one, is refused. With 12
    // commands place 12 is refused.
    if (place >= std::max(MOST, macro_.commands.size()))
        return tell(Phrase("Не более %d команд", MOST));
    pick_command(*this, old, [this, place](MacroCommand command) {
        auto& commands = macro_.commands;
        // The answer comes later, so the place is held against the list as it is then: within it a
        // command is replaced, otherwise one is added at the end.
        if (place < commands.size())
            commands[place] = std::move(command);
        else
            commands.push_back(std::move(command));
        show_commands();
    });
}

void MacroEditor::move(std::size_t from, int by) {
    const std::size_t to = from + static_cast<std::size_t>(by);  // before the first one: far beyond
    // One test covers both ends. Of three commands the last, at 2, would go to 3 and stays; the
    // first, moved by -1, wraps to a huge number and stays too.
    if (to >= macro_.commands.size()) return;
    // The commands' own numbers are left as they are; Macro::fields sets them from the order.
    std::swap(macro_.commands[from], macro_.commands[to]);
    show_commands();
}

void MacroEditor::remove(std::size_t i) {
    // The place must be within the list, as erase does not check it. The rows' buttons keep to
    // that because they are made anew after each change.
    macro_.commands.erase(macro_.commands.begin() + static_cast<std::ptrdiff_t>(i));
    show_commands();
}

}  // namespace kv
