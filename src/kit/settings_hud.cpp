/*
 * Builds the settings page for the HUD: its editor and reset, the layout of the fight buttons,
 * extra big buttons, and the size, opacity and visibility of single elements. Rows for the fight
 * layout are bound to settings by key, while hiding goes to HudLayout and the big buttons to the
 * shortcuts bar. The elements are listed in tables of ids and titles, and a loop makes the rows
 * from them. Leaving for the editor closes the windows that would lie over the HUD.
 */
#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "faces/hud_editor.h"
#include "faces/shortcuts.h"
#include "kit/deed_button.h"
#include "kit/hud_layout.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/settings_page.h"
#include "kit/settings_window.h"
#include "kit/widgets.h"

namespace kv {
namespace {

class HudPage : public SettingsPage {
public:
    void ready() override {
        arrangement();
        fight_layout();
        // The bar is asked for as a pointer and may be missing; there is then nothing to count or
        // change, and the row is left out.
        if (auto* bar = module<ShortcutsFace>(*this)) big_buttons(*bar);
        rows();
        sizes();
        shown_elements();
    }

private:
    void arrangement() {
        Row& row = line("Расположение");
        row.make<PushButton>(
            "Редактировать HUD", [this] { edit(); }, Vec2(300, 58));
        // The button is remembered because reset() changes its caption when it asks for
        // confirmation.
        reset_ = &row.make<DeedButton>(
            "По умолчанию", [this] { reset(); }, Vec2(200, 58));
        explain(
            "Редактирование: перетащите любой элемент пальцем, размер - двумя пальцами, уголком "
            "рамки или «−/+». Стрелки двигают точно, «<» и «>» выбирают элемент, который трудно "
            "достать. Там же шаг назад, привязка и профили раскладок.");
    }

    void edit() {
        // The window and the menu are closed before editing starts, so that the HUD is free to be
        // touched. The menu and the editor are still looked up through this page, so closing must
        // not destroy it at once.
        ancestor<SettingsWindow>()->close();
        if (Module* menu = module_of(*this)) menu->close();
        if (auto* editor = module<HudEditorFace>(*this)) editor->enter_edit();
    }

    void reset() {
        // exchange() sets the flag and returns what it held before. The first press gets false, so
        // it merely changes the caption and leaves; the second gets true and goes on to the reset.
        // The flag isn't lowered here, so it stays raised for as long as this page object lives.
        if (!std::exchange(reset_armed_, true)) return reset_->set_text("Точно сбросить?");
        auto& hud = service<HudLayout>();
        hud.sync();
        hud.data.clear();
        // Saving has to follow clear(), or the old layout would be what is stored.
        hud.save();
        // The sizes and switches further down were built from the layout that has just been
        // emptied.
        outdated.emit();
    }

    void fight_layout() {
        setting("Раскладка боя", "sc_layout");
        explain(
            "Классика - 2 ряда по 12. Дуга - две дуги по 6 вокруг большой «Атаки». Полосы - 2 "
            "ряда по 6 крупных, свайп листает страницы. Кольцо - два полукольца (7 + 5). Чат во "
            "всех раскладках как в Классике. У Дуги, Полос и Кольца - пояс для банок и шотов.");
        explain(
            "Три кнопки - вместо «Атаки» три большие кнопки умений (1-3), остальные 9 дугой, пояс "
            "как в Кольце. Атаку можно поставить ярлыком из окна «Действия».");
        setting("Закрепить панель умений", "sc_lock");
        explain(
            "Закреплена - ярлыки не сдвигаются пальцем (перенос - удержание ярлыка → "
            "«Переместить»). Откреплена - ярлык перетаскивается после долгого нажатия. То же - "
            "замок у панели.");
    }

    void big_buttons(ShortcutsFace& bar) {
        Row& row = line("Большие кнопки умений");
        // The buttons are made without handlers, which are connected below: they need the label,
        // and it can be made only after the first button if it is to stand between the two.
        auto& fewer = row.make<PushButton>("−", nullptr, Vec2(70, 58), 26);
        auto& count = row.make<Label>(std::to_string(bar.big_button_count()), 22, GOLD);
        count.set_min_size({40, 0});
        count.set_align(Align::centre);
        auto& more = row.make<PushButton>("+ Добавить", nullptr, Vec2(200, 58));
        // Both handlers keep a copy of this helper. The count is read back from the bar and not
        // reckoned here, so the label stays right even when the bar refuses to add a button. The
        // bar is held by reference and must outlive these connections.
        const auto show = [&bar, &count] {
            count.set_text(std::to_string(bar.big_button_count()));
        };
        fewer.pressed.connect(*this, [&bar, show] {
            // Buttons are numbered from 0, so with three of them number 2 is removed. With none,
            // last is -1 and nothing is removed.
            if (const int last = bar.big_button_count() - 1; last >= 0) bar.remove_big_button(last);
            show();
        });
        more.pressed.connect(*this, [&bar, show] {
            bar.add_big();
            show();
        });
        explain(
            "До 12 больших круглых кнопок, как «Атака»: каждая применяет выбранный ярлык панели. "
            "Коснитесь пустой кнопки (или удержите кнопку → «Выбрать ярлык») и затем ярлыка на "
            "панели; можно перетащить ярлык с панели на кнопку. Место и размер - «Редактировать "
            "HUD».");
    }

    void rows() {
        setting("Панель ярлыков (Классика)", "sc_rows");
        explain(
            "Справа - одна страница ярлыков целиком (1-12), пояс (Б1-Б12) - своя страница: кнопка "
            "«пояс» выбирает её, «+» разворачивает все 12. Страницы - касанием номера страницы "
            "(меню цифр 1-12).");
    }

    void sizes() {
        struct Element {
            const char *id, *size, *opacity = nullptr;
        };
        // The third text may be left out, and the pointer is then null. "chat" thus gets a row for
        // its size alone, while "belt" gets one for size and one for opacity. The ids name
        // elements of the HUD layout and aren't meant for the player.
        constexpr Element ELEMENTS[]{{"combat", "Кнопки умений", "Видимость умений"},
                                     {"attack", "Кнопка «Атака»", "Видимость «Атаки»"},
                                     {"belt", "Пояс", "Видимость пояса"},
                                     {"joystick", "Джойстик", "Видимость джойстика"},
                                     {"chat", "Чат"},
                                     {"hud", "Окно персонажа"},
                                     {"target", "Окно цели"},
                                     {"buffs", "Баффы"},
                                     {"minimap", "Миникарта"},
                                     {"menu", "Кнопки меню"}};
        section("Размер и видимость");
        for (const auto& [id, size, opacity] : ELEMENTS) {
            hud_size(id, size);
            if (opacity) hud_opacity(id, opacity);
        }
    }

    void shown_elements() {
        // This table differs from the one for sizes: "mods", "autouse", "party", "pet" and
        // "status" can be hidden but have no size row, while "menu" has a size row and can't be
        // hidden here.
        constexpr std::pair<const char*, const char*> ELEMENTS[]{{"combat", "Кнопки умений"},
                                                                 {"attack", "Кнопка «Атака»"},
                                                                 {"mods", "CTRL / SHIFT"},
                                                                 {"autouse", "Кнопка «Авто»"},
                                                                 {"belt", "Пояс"},
                                                                 {"joystick", "Джойстик"},
                                                                 {"chat", "Чат"},
                                                                 {"hud", "Окно персонажа"},
                                                                 {"target", "Окно цели"},
                                                                 {"buffs", "Баффы"},
                                                                 {"party", "Группа"},
                                                                 {"pet", "Питомец"},
                                                                 {"minimap", "Миникарта"},
                                                                 {"status", "Строка состояния"}};
        section("Показ элементов");
        auto& hud = service<HudLayout>();
        // The value stands for "hidden", so the option for showing carries false. The handler
        // keeps the id as a bare pointer, which holds because the table is made of literals that
        // outlive it.
        for (const auto& [id, title] : ELEMENTS)
            choice(title, {{"Показ", false}, {"Скрыт", true}}, hud.element_values(id).hidden,
                   [&hud, id](const Value& hidden) { hud.set_hidden_saved(id, hidden.as_bool()); });
        explain(
            "Скрытые элементы видны в «Редактировать HUD» пунктирной рамкой - их можно выбрать и "
            "вернуть кнопкой «Показать».");
    }

    // Null until arrangement() has run, which ready() calls first; the button that leads to
    // reset() is made by the same call.
    PushButton* reset_ = nullptr;
    bool reset_armed_ = false;
};

}  // namespace

std::unique_ptr<SettingsPage> hud_page() { return std::make_unique<HudPage>(); }

}  // namespace kv
