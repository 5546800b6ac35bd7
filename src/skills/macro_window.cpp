/*
 * Shows the player's macros in one window that switches between an overview, with the list and the
 * details of the selected macro, and an editor. show_list and edit do the switching by visibility.
 * Changes of the macros or of the language go through renew_ to show_all, which settles the
 * selection first and redraws only while the overview can be seen. Starting and putting on the bar
 * are passed to the shortcut bar's model, saving and removal to the macro list; ready must have
 * fetched both before the window is opened.
 */
#include "skills/macro_window.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/fill.h"
#include "kit/forms.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "skills/macro_editor.h"
#include "skills/macro_icon.h"
#include "skills/macro_texts.h"
#include "skills/shortcut_bar.h"

namespace kv {

MacroWindow::MacroWindow() : WindowModule("Макросы", GameWindow::Size::screen) {
    const auto in_head = [this](const char* text, std::function<void()> press) {
        return &window.bar.head.make<PushButton>(text, std::move(press), Vec2(150, 40), 18.0f);
    };
    add_ = in_head("Новый", [this] { edit({}); });
    cancel_ = in_head("Отмена", [this] { show_list(); });
    save_ = in_head("Сохранить", [this] { save(); });

    full_ = &window.body.make<Paragraph>(
        Phrase("Можно создать не более %d макросов", MacroList::MOST), 18, BAD);
    overview_ = &expand(window.body.make<Row>(12), 1, 1);
    list_ = &overview_->make<List>(
        "Макросов нет. «Новый» - создать: умения, действия, текст и команды (/target, /assist "
        "...), ярлыки, предметы и задержки. Готовый макрос - «На панель», нажатие ярлыка - "
        "выполнить (ещё раз - остановить).",
        6.0f);
    auto& details = overview_->make<Column>(10);
    details.set_min_size({300, 0});
    name_ = &details.make<Label>("", 22, GOLD);
    name_->set_ellipsis(true);
    // Buttons made here are disabled by show_details while nothing is selected; the handlers that
    // dereference selected() rely on that.
    const auto add = [&](const char* text, std::function<void()> press) {
        return for_selected_.emplace_back(
            &details.make<PushButton>(text, std::move(press), Vec2(300, 60), 21.0f));
    };
    start_ = add("Выполнить", [this] { start_or_stop(); });
    add("Изменить", [this] { edit(*selected()); });
    add("На панель", [this] { put_on_bar(); });
    add("Удалить", [this] { ask_removal(); });
    commands_ = &details.make<List>();

    editor_ = &expand(window.body.make<MacroEditor>(), 1, 1);
}

void MacroWindow::ready() {
    register_window("macros");
    bar_ = &module<ShortcutBar>(*this)->model();
    macros_ = &bar_->shortcuts.macros;
    macros_->changed.connect(*this, [this] { renew_(); });
    service<I18n>().changed.connect(*this, [this] { renew_(); });
}

bool MacroWindow::exec_command(const std::string& line) { return bar_->commands.carry_out(line); }

void MacroWindow::open() {
    WindowModule::open();
    show_list();
}

// Leaving the window also leaves the editor, without saving what was changed there.
void MacroWindow::close() {
    WindowModule::close();
    show_list();
}

// --- the list ---

void MacroWindow::show_list() {
    full_->set_visible(false);
    editor_->set_visible(false);
    overview_->set_visible(true);
    add_->set_visible(true);
    cancel_->set_visible(false);
    save_->set_visible(false);
    // Comes last, since show_all draws nothing while overview_ is hidden.
    show_all();
}

const Macro* MacroWindow::selected() const { return macros_->find(selected_); }

void MacroWindow::show_all() {
    const auto& all = macros_->all();
    // A new macro is saved with the id 0 and is listed under another one later, so it is
    // recognised by its name. Clearing saved_ afterwards keeps later renewals from taking the
    // selection back to it.
    const auto saved = std::ranges::find_if(
        all, [&](const auto& entry) { return !saved_.empty() && entry.second.name == saved_; });
    if (saved != all.end()) {
        selected_ = saved->first;
        saved_.clear();
    }
    // Until the list is whole, a missing id may yet arrive, so the selection is left alone. After
    // that it falls to the first macro, or to -1 when there is none.
    if (!selected() && macros_->is_whole()) selected_ = all.empty() ? -1 : all.begin()->first;
    if (all.size() < MacroList::MOST) full_->set_visible(false);
    // The selection above is settled even for a hidden list; show_list calls this again when the
    // overview returns.
    if (!is_open() || !overview_->visible()) return;
    window.bar.title.set_text("Макросы (%d/%d)", all.size(), MacroList::MOST);
    std::vector<Macro> shown;
    for (const auto& [id, macro] : all) shown.push_back(macro);
    list_->renew(std::move(shown), [this](const Macro& macro) { add_row(macro); });
    show_details();
}

void MacroWindow::add_row(const Macro& macro) {
    auto& row = list_->rows.make<ListRow>(
        [this, id = macro.id] {
            // The id is captured by value, so the handler does not depend on the macro that the
            // row was drawn from. Redrawing goes through renew_, because show_all rebuilds the
            // rows, the pressed one among them.
            selected_ = id;
            renew_();
        },
        72.0f);
    row.set_on(macro.id == selected_);
    row.content.make<MacroIcon>(58.0f).show(macro.icon, macro.acronym);
    auto& texts = expand(row.content.make<Column>(0, Align::centre));
    texts.make<Label>(as_is(macro.name), 20, GOLD).set_ellipsis(true);
    const std::size_t count = macro.commands.size();
    texts
        .make<Label>(macro.desc.empty() ? Phrase("команд: %d", count)
                                        : Phrase("%s  ·  команд: %d", macro.desc, count),
                     15, DIM)
        .set_ellipsis(true);
    if (macros_->runs(macro.id)) row.content.make<Label>("выполняется", 15, GOOD);
}

void MacroWindow::show_details() {
    const Macro* macro = selected();
    for (Button* button : for_selected_) button->set_disabled(!macro);
    name_->set_text(macro ? as_is(macro->name) : Phrase());
    start_->set_text(macros_->runs(selected_) ? "Остановить" : "Выполнить");
    commands_->renew(macro ? macro->commands : std::vector<MacroCommand>(),
                     [this](const MacroCommand& command, std::size_t i) {
                         const std::string what = command_text(*this, command);
                         commands_->rows.make<Paragraph>(as_is(fill("%d. %s", i + 1, what)), 16,
                                                         DIM);
                     });
}

// --- what the player does with one ---

void MacroWindow::edit(const Macro& macro) {
    // Only a new macro can be refused: with MOST already there the message appears and the list
    // stays, while an existing one can still be edited.
    full_->set_visible(macro.id == 0 && macros_->all().size() >= MacroList::MOST);
    if (full_->visible()) return;
    window.bar.title.set_text(macro.id == 0 ? Phrase("Новый макрос")
                                            : Phrase("Макрос: %s", macro.name));
    editor_->edit(macro);
    editor_->set_visible(true);
    overview_->set_visible(false);
    add_->set_visible(false);
    cancel_->set_visible(true);
    save_->set_visible(true);
}

void MacroWindow::save() {
    const auto macro = editor_->result();
    // Without a result the editor stays open and nothing is saved.
    if (!macro) return;
    macros_->save(*macro);
    if (macro->id == 0) saved_ = macro->name;
    show_list();
}

void MacroWindow::start_or_stop() {
    close();
    bar_->macros.start_or_stop(selected_);
}

void MacroWindow::put_on_bar() {
    close();
    bar_->assign({Shortcut::MACRO, selected_}, selected()->name);
}

void MacroWindow::ask_removal() {
    // The id is held from the moment of the question, since the selection may change before the
    // answer.
    confirm(*this, Phrase("Удалить макрос «%s»?", selected()->name),
            [this, id = selected_] { macros_->remove(id); });
}

}  // namespace kv
