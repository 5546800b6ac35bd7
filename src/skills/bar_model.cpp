/*
 * Decides what the cells of the shortcut bar stand for and what a press of one does. A cell is
 * turned into a slot through the page its row shows, or through the binding of a large button. At
 * most one pick is open at a time, held in pick_. While it is, press() completes, replaces or
 * cancels it instead of using the shortcut. Changes in the parts are passed on as one signal, and
 * the hint line falls back to the open pick's question.
 */
#include "skills/bar_model.h"

#include "core/platform.h"
#include "engine/base/fill.h"
#include "kit/settings_ui.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr auto PAGES = "sc_pages";  // setting of a character

// Pages and cells count from 1 in what the player reads: slot 0 is page 1, cell 1.
int page_of(int slot) { return slot / Shortcuts::CELLS + 1; }
int cell_of(int slot) { return slot % Shortcuts::CELLS + 1; }

// The remainder of a negative number is negative in C++, so ALL is added before the second one:
// page -1 becomes the last page, page ALL the first. Stored numbers out of range are brought back
// in the same way.
int wrapped(std::int64_t page) {
    constexpr int ALL = Shortcuts::PAGES;
    return static_cast<int>((page % ALL + ALL) % ALL);
}

}  // namespace

BarModel::BarModel(const Node& from)
    : shortcuts(make<Shortcuts>(from)),
      big_buttons(make<BigButtons>(shortcuts)),
      orders(make<Orders>(shortcuts)),
      commands(make<SlashCommands>(shortcuts, orders)),
      macros(make<MacroRunner>(shortcuts, orders, commands)),
      auto_use(make<AutoUse>(shortcuts)) {}

void BarModel::ready() {
    shortcuts.changed.connect(*this, [this] { changed.emit(); });
    big_buttons.changed.connect(*this, [this] { changed.emit(); });
    big_buttons.renumbered.connect(*this, [this] {
        // ForBig holds the number of a button, which may mean another button after renumbering.
        // Other picks hold no such number and go on.
        if (std::holds_alternative<ForBig>(pick_)) cancel_pick();
    });
    auto_use.changed.connect(*this, [this] { changed.emit(); });
    for (auto* told : {&orders.told, &auto_use.told})
        told->connect(*this, [this](const Phrase& text) { hint(text); });
    owner_ = service<Net>().me.name;
    const Value& pages = service<SettingsUi>().char_value(owner_, PAGES);
    // The stored list may be shorter or longer than the rows. Rows without an entry keep their
    // default page.
    for (std::size_t row = 0; row < std::min(pages_.size(), pages.list().size()); ++row)
        pages_[row] = wrapped(pages[row].as_int());
}

// --- cells ---

int BarModel::slot_of(int cell) const {
    // Large buttons start at FIRST_BIG, so cell 103 asks for the slot of button 3.
    if (cell >= FIRST_BIG) return big_buttons.slot(cell - FIRST_BIG);
    return pages_[cell / Shortcuts::CELLS] * Shortcuts::CELLS + cell % Shortcuts::CELLS;
}

void BarModel::show_page(int row, int page) {
    pages_[row] = wrapped(page);
    // Without an owner's name the page still changes but is not saved.
    if (!owner_.empty())
        service<SettingsUi>().set_char_value(owner_, PAGES, Value::List{pages_[0], pages_[1]});
    changed.emit();
}

bool BarModel::is_locked() const { return service<SettingsUi>().value("sc_lock").as_bool(); }

BarModel::Meaning BarModel::meaning_of(int cell) const {
    const Shortcut* shortcut = shortcut_of(cell);
    // Holds a copy of the shortcut, not a pointer, so a comparison made later notices that another
    // one lies there.
    return {slot_of(cell), shortcut ? std::optional(*shortcut) : std::nullopt, picking()};
}

void BarModel::press(int cell) {
    const int slot = slot_of(cell), big = cell - FIRST_BIG;
    // The order of these checks matters. An open wish for a large button or an open assignment
    // comes first. A large button without a slot then starts a choice of its own, even while a
    // shortcut is being moved. Only after that may a taken shortcut land, if it still lies where
    // it was taken from.
    if (const auto* wish = std::get_if<ForBig>(&pick_))
        return big >= 0 ? cancel_pick() : bind_big(wish->button, slot);
    if (const auto* assignment = std::get_if<Assignment>(&pick_))
        return big >= 0 ? put_on_big(*assignment, big) : put(*assignment, slot);
    if (slot < 0) return choose_for_big(big);
    if (const auto* taken = std::get_if<Taken>(&pick_))
        return is_there(*taken) ? move(taken->from, slot) : cancel_pick();
    use(cell);
}

void BarModel::use(int cell) {
    const Shortcut* shortcut = shortcuts.at(slot_of(cell));
    if (!shortcut) return;
    // A macro that is pressed again is stopped; other shortcuts go to Orders.
    shortcut->type == Shortcut::MACRO ? macros.start_or_stop(shortcut->id) : orders.use(*shortcut);
}

void BarModel::remove_shortcut(int cell) {
    const int slot = slot_of(cell);
    if (!shortcuts.at(slot)) return;
    shortcuts.remove(slot);
    hint("Ярлык удалён");
}

void BarModel::remove_big_button(int button) {
    big_buttons.remove(button);
    hint("Большая кнопка убрана");
}

// --- picks ---

void BarModel::begin(Pick pick, Phrase question) {
    constexpr double LONGEST = 30;
    // A new pick replaces the one before, with its question. The old hint goes at once, since it
    // would hide the question, and the old timer stops, or it would end the new pick too early.
    pick_ = std::move(pick);
    question_ = std::move(question);
    hint_ = {};
    pick_end_.stop();
    pick_end_ = after(LONGEST, [this] { cancel_pick(); });
    hinted.emit();
    changed.emit();
}

void BarModel::end_pick() {
    pick_end_.stop();
    pick_ = {};
    question_ = {};
    hinted.emit();
    changed.emit();
}

void BarModel::cancel_pick() {
    if (!picking()) return;
    // The hint goes too, so that the line is empty afterwards. end_pick() itself leaves it alone.
    hint_ = {};
    end_pick();
}

void BarModel::assign(const Shortcut& shortcut, const std::string& name) {
    const Assignment assignment{shortcut, name};
    // If a large button is waiting for a shortcut, this one is the answer and no cell is asked
    // for.
    if (const auto* wish = std::get_if<ForBig>(&pick_)) return put_on_big(assignment, wish->button);
    begin(assignment, Phrase("Нажмите ячейку для «%s»", name));
}

// Takes the assignment by value because end_pick() resets pick_, where the caller's one may live.
void BarModel::put(Assignment assignment, int slot) {
    end_pick();
    shortcuts.put(slot, assignment.shortcut);
    hint(Phrase("«%s» -> ячейка %d, стр. %d", assignment.name, cell_of(slot), page_of(slot)));
}

void BarModel::put_on_big(Assignment assignment, int button) {
    end_pick();
    const Shortcut& shortcut = assignment.shortcut;
    // A large button points to a slot, so the shortcut has to lie on the bar first. One that is
    // there already is used again. Otherwise it goes to a free slot, and without one only the hint
    // tells of it.
    int slot = shortcuts.find(shortcut.type, shortcut.id);
    if (slot < 0) {
        slot = shortcuts.free_slot(pages_);
        if (slot < 0) return hint("Нет свободной ячейки на панели ярлыков");
        shortcuts.put(slot, shortcut);
    }
    bind_big(button, slot);
}

void BarModel::choose_for_big(int button) {
    if (!big_buttons.has(button)) return;
    begin(ForBig{button},
          Phrase("Коснитесь ярлыка на панели или «На панель» в окне умений - он будет на "
                 "большой кнопке %d",
                 button + 1));
}

void BarModel::bind_big(int button, int slot) {
    // An empty slot can be bound too. The hint then names its place, such as 2-5 for page 2, cell
    // 5, instead of a shortcut.
    end_pick();
    big_buttons.bind(button, slot);
    const Shortcut* shortcut = shortcuts.at(slot);
    hint(Phrase(
        "Большая кнопка %d: %s", button + 1,
        shortcut ? shortcuts.look(*shortcut).name : fill("%d-%d", page_of(slot), cell_of(slot))));
}

void BarModel::choose_new_place(int slot) {
    if (const Shortcut* shortcut = shortcuts.at(slot))
        begin(Taken{slot, *shortcut},
              Phrase("Коснитесь ячейки для «%s»", shortcuts.look(*shortcut).name));
}

bool BarModel::moves(int slot) const {
    const auto* taken = std::get_if<Taken>(&pick_);
    return taken && taken->from == slot && is_there(*taken);
}

bool BarModel::is_there(const Taken& taken) const {
    const Shortcut* there = shortcuts.at(taken.from);
    // Type and id make it the same shortcut; differences in other fields do not count.
    return there && there->type == taken.shortcut.type && there->id == taken.shortcut.id;
}

void BarModel::move(int from, int to) {
    end_pick();
    // Putting it back on its own slot just ends the pick, without a hint.
    if (from == to || !shortcuts.at(from)) return;
    const bool swapped = shortcuts.move(from, to);
    // Large buttons are bound to slots, so they have to hear of the move, and whether it was a
    // swap, to stay with their shortcuts.
    big_buttons.follow_move(from, to, swapped);
    hint(swapped ? Phrase("Ярлыки поменялись местами: %d-%d и %d-%d", page_of(from), cell_of(from),
                          page_of(to), cell_of(to))
                 : Phrase("Ярлык перенесён: стр. %d, ячейка %d", page_of(to), cell_of(to)));
}

// --- the line above the bar ---

void BarModel::hint(Phrase text, double seconds) {
    hint_ = std::move(text);
    // Stops the timer of the hint before, which would otherwise wipe this one too early. When the
    // time is up, the question of an open pick shows again.
    hint_end_.stop();
    hint_end_ = after(seconds, [this] {
        hint_ = {};
        hinted.emit();
    });
    hinted.emit();
}

}  // namespace kv
