/*
 * Builds the controls of the shortcut bar, keeps them in step with the model, the settings and the
 * keyboard, and handles cell menus and the dragging of shortcuts. Each fixed control is registered
 * once with a function that tells its place, and lay_out() asks these functions again whenever the
 * plan changes. Changes of the model come back as signals: they close a menu that no longer fits
 * its cell and ask for a refresh. Large cells are kept apart, since their number changes while the
 * bar lives. ready() has to run first, because the other methods use the pointers it fills without
 * testing them.
 */
#include "skills/shortcut_bar.h"

#include <algorithm>

#include "core/hang_watch.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/fill.h"
#include "engine/ui/canvas_layer.h"
#include "engine/ui/label.h"
#include "engine/ui/picture.h"
#include "engine/ui/ui.h"
#include "faces/skills.h"
#include "kit/hud_element.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "skills/auto_button.h"
#include "skills/bar_buttons.h"
#include "skills/bar_keys.h"
#include "skills/page_menu.h"
#include "skills/slot_menu.h"

namespace kv {

// The order counts. The cells need the model, the page signs need the page menu that build_rows()
// makes, and set_layout() ends in lay_out(), which touches the attack button, the hint and the
// belt's button. rows_ is read before set_layout() so that the first layout has the right count.
// The settings' signal is connected after choose_first_form(), which may write the layout itself.
void ShortcutBar::ready() {
    constexpr double MOVING_STEP = 1.0 / 30;
    service<Platform>().fit_safe(*this);
    model_ = &make<BarModel>(*this);
    keys_ = &make<BarKeys>();
    build_rows();
    build_buttons();
    build_belt();
    carried_ = &make<Picture>();
    carried_->set_visible(false);
    carried_->tint = WHITE.with_alpha(0.85f);
    choose_first_form();
    auto& settings = service<SettingsUi>();
    rows_ = static_cast<int>(settings.value("sc_rows").as_int());
    set_layout(settings.value("sc_layout").as_text());
    refresh();

    // The menu is checked at once, while the refresh is left to the Coalesced member, so a burst
    // of changes need not refresh the bar each time.
    model_->changed.connect(*this, [this] {
        close_outdated_menu();
        refresh_();
    });
    model_->big_buttons.renumbered.connect(*this, &ShortcutBar::close_menus);
    model_->hinted.connect(*this, [this] { hint_->set_text(model_->hint()); });
    keys_->noticed.connect(*this, [this] { refresh_(); });
    keys_->pressed.connect(*this, [this](int cell) {
        cells_[cell]->flash();
        // Who drags something with the mouse goes on fighting with the keys.
        ui().input.is_down(PointerEvent::FIRST) ? model_->use(cell) : model_->press(cell);
    });
    // The bar follows each change of size at once, and each change starts the second anew. While
    // that timer runs, keeps_stage() is false, so the sizes passed on the way are not written to
    // the settings. One more layout follows when the size has been at rest for a second.
    ui().size_changed.connect(*this, [this] {
        constexpr double AT_REST = 1;
        resizing_.stop();
        resizing_ = after_real(AT_REST, [this] { lay_out(); });
        lay_out();
    });
    settings.value_changed.connect(*this, &ShortcutBar::follow_setting);
    service<I18n>().changed.connect(*this, [this] { lay_out(); });
    // Moving cells are redrawn 30 times a second at most, and hidden ones are left out.
    every(MOVING_STEP, [this] {
        for (const auto* cells : {&cells_, &big_cells_})
            for (ShortcutCell* cell : *cells)
                if (cell->is_moving() && cell->shown()) cell->redraw();
    });
    set_updating(true);
}

// "au_panel" needs no field of its own: the place function of the auto button reads the setting
// again during the layout.
void ShortcutBar::follow_setting(const std::string& key) {
    const auto& settings = service<SettingsUi>();
    if (key == "sc_layout") set_layout(settings.value(key).as_text());
    if (key == "sc_rows") set_rows(static_cast<int>(settings.value(key).as_int()));
    if (key == "au_panel") lay_out();
    if (key == "sc_lock") lock_->show(model_->is_locked());
}

void ShortcutBar::update(double /*dt*/) {
    service<HangWatch>().at(HangWatch::PHASE_SHORTCUTS);
    // The stick, the menu, the map, the party list and the chat are polled here. Others compares
    // field by field, so a layout is made when one of them has really changed since lay_out()
    // stored them.
    if (others() != others_) lay_out();
}

// --- what it is made of ---

void ShortcutBar::add(Control& control, const char* element, std::string part,
                      std::function<Rect()> place) {
    // The place is a function and not a Rect because plan_ and belt_ are replaced at each layout.
    // An empty Rect from it hides the control. What is registered here also counts in occupied().
    control.set_fits_content(false);
    mark_hud(control, {.id = element, .part = std::move(part)});
    parts_.push_back({&control, std::move(place)});
}

Task ShortcutBar::turning(int row, int by) {
    // The page is read when the task runs, so a button made once goes on stepping from the current
    // page. The sum is passed on as it is: a step back from page 0 hands -1 to show_page().
    return [this, row, by] { model_->show_page(row, model_->pages()[row] + by); };
}

void ShortcutBar::build_rows() {
    // The number i is the cell's index in both rows together. In the forms with a belt the second
    // row moves there: cell CELLS + 2 takes belt_.cells[2]. This is decided at layout time, so a
    // change of form needs no new cells.
    for (int i = 0; i < BarModel::ROWS * Shortcuts::CELLS; ++i) {
        auto& cell = make<ShortcutCell>(*model_, *this, i);
        cells_.push_back(&cell);
        add(cell, "combat", "c" + std::to_string(i), [this, i] {
            return is_on_belt(i) ? on_belt(belt_.cells[i - Shortcuts::CELLS].place)
                                 : plan_.cells[i].place;
        });
    }
    page_menu_ = &make<PageMenu>(*model_);
    for (int row = 0; row < BarModel::ROWS; ++row) {
        using Pager = BarPlan::Pager;
        // The pointer to member picks one Rect of a pager, and the pager itself is looked up at
        // each layout. The parts are named from 1, as in "pg1_up" for row 0.
        const auto put = [&](Control& control, const char* name, Rect Pager::*place) {
            add(control, "combat", fill("pg%d_%s", row + 1, name),
                [this, row, place] { return plan_.pagers[row].*place; });
        };
        put(make<PushButton>("▲", turning(row, -1), Vec2(0)), "up", &Pager::up);
        put(make<PushButton>("▼", turning(row, 1), Vec2(0)), "down", &Pager::down);
        row_pages_[row] = &make_page_sign(row, 20);
        put(*row_pages_[row], "label", &Pager::page);
    }
}

Label& ShortcutBar::make_page_sign(int row, float font) {
    auto& sign = make<Label>("", font, GOLD);
    sign.set_style(Measure::outline, 5);
    sign.set_align(Align::centre);
    // The label needs no handler of its own, as open_from() listens to its input. Its text comes
    // from refresh().
    page_menu_->open_from(sign, row);
    return sign;
}

void ShortcutBar::build_buttons() {
    constexpr Colour RED = Colour::hex(0x7a2a20), LIGHT_RED = Colour::hex(0xb8463a);
    const auto put = [this](Control& control, const char* element, const char* part,
                            Rect BarPlan::*place) {
        add(control, element, part, [this, place] { return plan_.*place; });
    };
    auto& dial = make<PageDial>(*model_, 0);
    page_menu_->open_from(dial, 0);
    put(dial, "combat", "_pg_round", &BarPlan::dial);
    // For the left hand the HUD mirrors places, but not what points somewhere.
    const auto put_arrow = [this](const char* arrow, int way, const char* part,
                                  Rect BarPlan::*place, Rect BarPlan::*mirrored) {
        // For a left-handed player "◀" takes the place planned for next. Mirrored, that place is
        // on the left again, and the button still turns back by one page.
        add(make<PushButton>(arrow, turning(0, way), Vec2(0)), "combat", part,
            [this, place, mirrored] { return plan_.*(is_lefty() ? mirrored : place); });
    };
    put_arrow("◀", -1, "_bar_prev", &BarPlan::previous, &BarPlan::next);
    put_arrow("▶", 1, "_bar_next", &BarPlan::next, &BarPlan::previous);
    page_ = &make_page_sign(0, 19);
    put(*page_, "combat", "_bar_label", &BarPlan::page);

    attack_ = &make<DiscButton>(
        "Атака", [this] { model_->orders.attack(); }, 22, RED, LIGHT_RED);
    attack_->second_tap = SecondTap::always;
    put(*attack_, "attack", "", &BarPlan::attack);
    put(make<ModifierButton>(ModifierButton::Key::ctrl), "mods", "_ctrl", &BarPlan::ctrl);
    put(make<ModifierButton>(ModifierButton::Key::shift), "mods", "_shift", &BarPlan::shift);
    auto& target = make<TargetButton>();
    target.tapped.connect(*this, [this] { model_->orders.next_target(); });
    target.held_long.connect(*this, [this] { model_->orders.assist_party(); });
    put(target, "mods", "_tgt", &BarPlan::target);

    add(make<AutoButton>(model_->auto_use), "autouse", "", [this] {
        return service<SettingsUi>().value("au_panel").as_bool() ? plan_.auto_use : Rect{};
    });

    lock_ = &make<LockButton>([this] { toggle_lock(); });
    add(*lock_, "combat", "_lock_btn", [this] { return lock_at_; });
    // Set by hand here, because the settings' signal that later leads to show() is not connected
    // yet.
    lock_->show(model_->is_locked());

    constexpr int ABOVE_WINDOWS = 6;  // they use it, too
    // It is not registered with add(), so lay_out() places it on its own, with the offset of the
    // safe area added, and occupied() leaves it out.
    hint_ = &make<CanvasLayer>(ABOVE_WINDOWS).make<HintLine>();
}

void ShortcutBar::build_belt() {
    auto& dial = make<PageDial>(*model_, 1);
    page_menu_->open_from(dial, 1);
    add(dial, "belt", "_belt_pg", [this] { return on_belt(belt_.dial); });
    belt_more_ = &make<DiscButton>(
        "+",
        [this] {
            whole_belt_ = !whole_belt_;
            lay_out();
        },
        24);
    add(*belt_more_, "belt", "_belt_more", [this] { return on_belt(belt_.more); });
}

void ShortcutBar::toggle_lock() {
    const bool locked = !model_->is_locked();
    // The lock button is not touched here. Its look follows in follow_setting(), as it does when
    // the setting is changed elsewhere.
    service<SettingsUi>().set_value("sc_lock", locked);
    model_->hint(locked ? "Панель умений закреплена"
                        : "Панель откреплена: ярлык перетаскивается после долгого нажатия");
}

void ShortcutBar::refresh() {
    // First the number of large cells is brought in line with the model. Pages count from 0 in the
    // model and from 1 in the texts below.
    fit_big_cells();
    for (ShortcutCell* cell : cells_)
        cell->key = keys_->in_use ? BarKeys::name_of(cell->index) : "";
    for (int row = 0; row < BarModel::ROWS; ++row)
        row_pages_[row]->set_text(std::to_string(model_->pages()[row] + 1));
    page_->set_text("стр. %d/%d", model_->pages()[0] + 1, Shortcuts::PAGES);
}

// --- menus ---

void ShortcutBar::open_menu(int index) {
    // At most one menu is open, and this also takes the mark off the cell of the former one.
    close_menus();
    // big is negative for a cell of the rows and counts from 0 for a large button. A large button
    // without a shortcut has a negative slot.
    const int slot = model_->slot_of(index), big = index - BarModel::FIRST_BIG;
    const Shortcut* shortcut = model_->shortcuts.at(slot);
    // An empty cell of the rows has nothing to offer. An empty large button still gets its menu,
    // to be filled or removed.
    if (!shortcut && big < 0) return;

    std::vector<SlotMenu::Choice> choices;
    if (big >= 0)
        choices = {{"Выбрать ярлык", [this, big] { model_->choose_for_big(big); }},
                   {"Умение из списка", [this, big] { choose_skill_for(big); }},
                   {"Убрать кнопку", [this, big] { model_->remove_big_button(big); }}};
    else
        choices = {{"Переместить", [this, slot] { model_->choose_new_place(slot); }},
                   {"Удалить", [this, index] { model_->remove_shortcut(index); }}};
    // The entry names what a tap will do, so it reads "off" while auto use is on. The shortcut is
    // copied into the task, which outlives this call and must not depend on the pointer.
    if (auto& use = model_->auto_use; shortcut && use.can_use(*shortcut))
        choices.insert(choices.begin(), {use.is_on(*shortcut) ? "Авто выкл" : "Авто вкл",
                                         [&use, shortcut = *shortcut] { use.toggle(shortcut); }});
    choices.push_back({"Отмена", {}});

    slot_menu_ =
        make<SlotMenu>(shortcut ? as_is(model_->shortcuts.look(*shortcut).name) : "Большая кнопка",
                       slot < 0 ? Phrase("ярлык не выбран")
                                : Phrase("стр. %d, ячейка %d", slot / Shortcuts::CELLS + 1,
                                         slot % Shortcuts::CELLS + 1),
                       std::move(choices));
    menu_cell_ = big < 0 ? cells_[index] : big_cells_[big];
    menu_cell_->mark(true);
    menu_meaning_ = model_->meaning_of(index);
    slot_menu_->stand_above(*menu_cell_);
    slot_menu_->closed.connect(*this, &ShortcutBar::close_menus);
}

// The list of skills hands the chosen one to the button that waits.
void ShortcutBar::choose_skill_for(int big) {
    // The button has to wait before the list opens, as the list does not know whom it serves.
    // toggle() is called on a closed list alone, since it would shut an open one.
    model_->choose_for_big(big);
    auto* skills = module<Module>(*this, SkillsFace::MODULE);
    if (skills && !skills->is_open()) skills->toggle();
}

void ShortcutBar::close_menus() {
    page_menu_->close();
    if (!slot_menu_) return;
    // slot_menu_ is emptied before the menu is freed: should that emit closed, the nested call
    // ends at the test above. menu_cell_ is tested because fit_big_cells() may have freed a large
    // cell meanwhile.
    std::exchange(slot_menu_, {})->free();
    if (menu_cell_) menu_cell_->mark(false);
}

// It speaks of what the cell held when it opened.
void ShortcutBar::close_outdated_menu() {
    // "Удалить" works by the cell's index, so a menu left open over changed content would remove a
    // different shortcut.
    if (slot_menu_ && menu_cell_ && model_->meaning_of(menu_cell_->index) != menu_meaning_)
        close_menus();
}

bool ShortcutBar::on_go_back() {
    // One call undoes one thing: an open menu goes first, and a pick under way is left for the
    // next call. False tells the caller that there was nothing to undo here.
    if (!page_menu_->visible() && !slot_menu_ && !model_->picking()) return false;
    if (page_menu_->visible() || slot_menu_)
        close_menus();
    else
        model_->cancel_pick();
    return true;
}

// --- carrying shortcuts ---

ShortcutCell* ShortcutBar::cell_at(Vec2 screen) const {
    // Large cells are asked first and win where they overlap the rows. contains() expects a local
    // point, so the screen point is converted for each cell.
    for (const auto* cells : {&big_cells_, &cells_})
        for (ShortcutCell* cell : *cells)
            if (cell->shown() && !cell->overlay().hides() && cell->contains(cell->to_local(screen)))
                return cell;
    return nullptr;
}

void ShortcutBar::begin_carrying(int cell) {
    constexpr double AS_LONG_AS_IT_TAKES = 30;
    close_menus();
    // The cell must hold a shortcut, as the pointer is followed untested. The slot and a copy of
    // the shortcut are kept rather than the cell, whose slot may change before the drop.
    taken_ = {model_->slot_of(cell), *model_->shortcut_of(cell)};
    carried_->set_texture(model_->shortcuts.look(taken_.shortcut).icon);
    carried_->set_size(Vec2(plan_.cell));
    carried_->set_visible(true);
    carried_->raise();
    model_->hint("Отпустите на ячейке - перенос (обмен), на большой кнопке - ярлык для неё",
                 AS_LONG_AS_IT_TAKES);
}

void ShortcutBar::carry_to(Vec2 screen) {
    constexpr Vec2 ABOVE_FINGER{0.5f, 1.2f};
    // With a cell of 60 the picture is set 30 to the left and 72 up, so it is centred on the
    // finger and its lower edge floats 12 above it.
    carried_->set_position(to_local(screen) - ABOVE_FINGER * plan_.cell);
}

void ShortcutBar::end_carrying(std::optional<Vec2> screen) {
    carried_->set_visible(false);
    model_->hint("");
    const ShortcutCell* cell = screen ? cell_at(*screen) : nullptr;
    // No point means that the drag was broken off, and then nothing moves. The model is also asked
    // whether the shortcut is still where it was taken from.
    if (!cell || !model_->is_there(taken_)) return;
    // A large button is bound to the slot of origin and the shortcut stays there, while a cell of
    // the rows gets it by a move.
    const int big = cell->index - BarModel::FIRST_BIG;
    if (big >= 0)
        model_->bind_big(big, taken_.from);
    else
        model_->move(taken_.from, model_->slot_of(cell->index));
}

// --- for others ---

// Also where the bag lies above it, which the cells can be seen through.
bool ShortcutBar::press_at(Vec2 screen) {
    const ShortcutCell* cell = cell_at(screen);
    if (cell) model_->press(cell->index);
    return cell;
}

std::vector<Rect> ShortcutBar::occupied() const {
    constexpr float VISIBLE = 0.05f;
    std::vector<Rect> places;
    // The places are in screen coordinates, as near_button() needs them. Controls that have faded
    // to an opacity of 0.05 or less count as absent.
    const auto add = [&](const Control& control) {
        if (control.shown() && !control.overlay().hides() && control.overlay().opacity > VISIBLE)
            places.push_back(control.screen_rect());
    };
    for (const Part& part : parts_) add(*part.control);
    for (const ShortcutCell* cell : big_cells_) add(*cell);
    return places;
}

bool ShortcutBar::near_button(Vec2 screen, float margin) const {
    return std::ranges::any_of(
        occupied(), [&](const Rect& place) { return place.grown(margin).contains(screen); });
}

}  // namespace kv
