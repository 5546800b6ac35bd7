/*
 * Puts the head, the bars, the base stats and the table of the others into one window and keeps
 * them up to date from OwnCharacter. The constructor only builds the nodes; ready connects them to
 * the services whose news they show. Most news leads to a full refresh, but only while the window
 * is open, and open makes up for what was missed. Where the window stands is worked out by place,
 * from the screen, the safe insets and the inventory beside it.
 */
#include "hud/character_window.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "core/platform.h"
#include "engine/ui/picture.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"
#include "faces/item.h"
#include "hud/character_bars.h"
#include "hud/character_head.h"
#include "hud/character_stats.h"
#include "kit/crests.h"
#include "kit/palette.h"
#include "kit/ui_features.h"
#include "kit/ui_root.h"
#include "kit/ui_style.h"
#include "kit/weight_gauge.h"
#include "kit/widgets.h"
#include "world/own_character.h"

namespace kv {

CharacterWindow::CharacterWindow() : WindowModule("Персонаж") {
    head_ = &window.body.make<CharacterHead>();
    make_divider(window.body);
    auto& columns = expand(window.body.make<ScrollArea>(), 1, 1).make<Row>(16);
    left_ = &columns.make<Column>();
    make_state(*left_);
    stats_ = &expand(columns.make<StatTable>());
}

void CharacterWindow::make_state(Column& lines) {
    make_section(lines, "Состояние");
    bars_ = &lines.make<CharacterBars>(8);
    gains_ = &lines.make<Label>("", 15, DIM);

    make_section(lines, "Характеристики");
    base_ = &lines.make<BaseStats>();
    auto& row = lines.make<Row>();
    row.make<Label>("Вес", 16, DIM);
    weight_ = &expand(row.make<WeightGauge>());
    talents_ =
        &lines.make<PushButton>("Таланты", [this] { service<UiRoot>().open_window("talents"); });
}

void CharacterWindow::ready() {
    register_window("character");
    // The row was made with its caption first, so the icon has to be moved to the front.
    if (const auto icon = service<UiStyle>().tex("ZrUI.WindowIcon.weight"))
        weight_->parent()->make<Picture>(icon, Vec2(22)).move_to(0);
    service<UiFeatures>().bind(*talents_, "ability");
    auto& own = service<OwnCharacter>();
    own.renewed.connect(*this, [this](const UserInfo&) { refresh_if_open(); });
    own.henna_changed.connect(*this, &CharacterWindow::refresh_if_open);
    // Gauges change without the rest, so for them the bars and the weight are enough.
    own.changed.connect(*this, [this](OwnCharacter::Change change) {
        change == OwnCharacter::Change::gauges ? show_gauges() : refresh_if_open();
    });
    service<I18n>().changed.connect(*this, &CharacterWindow::refresh_if_open);
    // Names and crests show in the head alone, so nothing else is redone.
    service<Crests>().arrived.connect(*this, [this](Crests::News, std::int32_t) {
        if (is_open()) head_->show(info());
    });
    ui().size_changed.connect(*this, &CharacterWindow::place);
    // The inventory's worn items decide where this window starts, so it is placed anew when they
    // come or go. That is deferred until the change of visibility is over.
    if (const auto* bag = module<Module>(*this, InventoryFace::MODULE))
        if (auto* beside = bag->find_below<GameWindow>())
            beside->visibility_changed.connect(*this, [this] { defer([this] { place(); }); });
    place();
}

const UserInfo& CharacterWindow::info() const { return service<OwnCharacter>().info; }

void CharacterWindow::open() {
    WindowModule::open();
    place();
    refresh();
}

// In the middle, or to the right of what the character wears in the inventory.
void CharacterWindow::place() {
    constexpr float MARGIN = 16, MENU = 100, WIDEST = 1000;
    constexpr float LEAST = 600;  // or the right column has no room
    constexpr float WIDE = 960;   // from here on there is more room for the left one
    const Sides insets = service<Platform>().safe_insets();
    const float start = insets.left + MARGIN, end = ui().size().x - insets.right - MENU;
    // On a screen 1280 wide without insets, start is 16 and end 1180, so the width is 1000 and the
    // left edge 98.
    float width = std::min(WIDEST, end - start);
    float left = std::round((start + end - width) / 2);
    const auto* bag = module<InventoryFace>(*this);
    const auto worn_end = bag ? bag->worn_end() : std::nullopt;
    // With the worn items ending at 400 on that same screen, 1180 - 400 - 16 = 764 is enough: the
    // window starts at 416 and is 764 wide. With less than LEAST left over it stays in the middle.
    if (worn_end && end - *worn_end - MARGIN >= LEAST) {
        left = *worn_end + MARGIN;
        width = end - left;
    }
    // Both sides hang on the screen's left edge, so their offsets are plain x positions; top and
    // bottom stretch with the height.
    window.set_anchors({0, 0, 0, 1});
    window.set_offsets({left, insets.top + MARGIN, left + width, -insets.bottom - MARGIN});
    left_->set_min_size({width >= WIDE ? 400.0f : 340.0f, 0});
}

void CharacterWindow::refresh_if_open() {
    if (is_open()) refresh();
}

void CharacterWindow::refresh() {
    const auto& own = service<OwnCharacter>();
    const UserInfo& who = own.info;
    // Until the data is complete the tables get null and show dashes, while the head and the
    // gauges already show what there is.
    const UserInfo* all = own.complete ? &who : nullptr;
    head_->show(who);
    show_gauges();
    const auto& i18n = service<I18n>();
    gains_->set_text(all ? i18n.t("Опыт %s · SP %s", group_digits(who.exp), group_digits(who.sp))
                         : i18n.t("(ждём UserInfo)"));
    base_->show(all, own.henna);
    stats_->show(all);
}

void CharacterWindow::show_gauges() {
    const UserInfo& who = info();
    bars_->show(who);
    weight_->show(who.cur_load, who.max_load);
}

}  // namespace kv
