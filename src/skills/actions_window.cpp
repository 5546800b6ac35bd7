/*
 * Shows the actions of one category as tiles and either performs the pressed one or hands it to
 * the shortcut bar. A toggle in the title bar picks between the two, and the hint below the tiles
 * follows it. Tiles are built anew on opening, on a change of tab and, while the window is open,
 * on a change of language.
 */
#include "skills/actions_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "skills/shortcut_bar.h"
#include "skills/skill_row.h"

namespace kv {

ActionsWindow::ActionsWindow() : WindowModule("Действия") {
    const std::vector<std::string> KINDS{"Основные", "Группа", "Эмоции", "Питомец", "Слуга"};
    assigning_ = &window.bar.head.make<PushButton>(
        "На панель", [this] { assign(assigning_->is_on()); }, Vec2(170, 40), 18.0f);
    assigning_->set_toggle(true);
    window.body.make<Tabs>(KINDS, [this](int tab) {
        tab_ = tab;
        area_->scroll_to({0, 0});
        fill();
    });
    area_ = &expand(window.body.make<ScrollArea>(), 1, 1);
    tiles_ = &area_->make<Wrap>(Vec2(6));
    hint_ = &window.body.make<Paragraph>("", 17, DIM);
}

void ActionsWindow::ready() {
    ui().size_changed.connect(*this, &ActionsWindow::place);
    place();
    register_window("actions");
    bar_ = &module<ShortcutBar>(*this)->model();
    assign(false);
    service<I18n>().changed.connect(*this, [this] {
        if (is_open()) fill();
    });
}

// Above the bar, unless the screen is too low for that.
void ActionsWindow::place() {
    constexpr float EDGE = 16, MENU = 100, BAR = 286, LEAST = 418;
    auto& platform = service<Platform>();
    // For a safe height of 1080 this gives 286, for 600 it gives 166, and it never falls below the
    // edge of 16.
    const float below = std::clamp(platform.safe_rect().size.y - EDGE - LEAST, EDGE, BAR);
    platform.fit_safe(window, {EDGE, EDGE, MENU, below});
}

void ActionsWindow::open() {
    WindowModule::open();
    fill();
}

// Leaves the assigning mode, so the window next opens ready to perform actions.
void ActionsWindow::close() {
    WindowModule::close();
    assign(false);
}

void ActionsWindow::fill() {
    constexpr std::int32_t NOT_FOR_PLAYERS[]{20, 27, 49};
    auto& data = service<GameData>();
    std::vector<std::int32_t> actions;
    for (const auto& [key, record] : data.table("actions").map()) {
        const auto id = strict_int(key);
        // Tabs count from 0 and categories from 1, so tab 2 shows category 3. Keys that are not
        // whole numbers are skipped.
        if (record["category"].as_int() == tab_ + 1 && id &&
            std::ranges::count(NOT_FOR_PLAYERS, *id) == 0)
            actions.push_back(saturated<std::int32_t>(*id));
    }
    // By number, whatever order the table has.
    std::ranges::sort(actions);
    tiles_->free_children();
    for (const std::int32_t id : actions) {
        const ActionData action = data.action(id);
        const std::string name = action.name.empty() ? "#" + std::to_string(id) : action.name;
        tiles_
            ->make<SkillTile>(data.icon_texture(action.icon), as_is(name),
                              [this, id, name] { press(id, name); })
            .set_tooltip(action.desc);
    }
}

void ActionsWindow::press(std::int32_t action, const std::string& name) {
    if (!assigning_->is_on()) {
        log::print("[actions] действие {}", action);
        return bar_->orders.act(action);
    }
    // Closing also switches the mode off; the bar then waits for a slot.
    close();
    bar_->assign({Shortcut::ACTION, action}, name);
}

// The one place that sets button and hint together, so they cannot disagree.
void ActionsWindow::assign(bool on) {
    assigning_->set_on(on);
    hint_->set_text(on ? "Режим «На панель»: выберите действие, затем ячейку панели ярлыков."
                       : "Касание - выполнить. «На панель» - поставить действие в ячейку ярлыков.");
    hint_->set_colour(on ? GOLD : DIM);
}

}  // namespace kv
