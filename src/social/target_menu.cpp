/*
 * Keeps a button beside the target panel while another player is targeted, and opens a column of
 * actions from it. place() works out whether there is such a target, moves the button and column
 * along with the panel, and closes the column when the target changes. An action reads the target
 * afresh when pressed.
 */
#include "social/target_menu.h"

#include "engine/base/tree.h"
#include "faces/meetings.h"
#include "faces/target.h"
#include "faces/target_panel.h"
#include "kit/hud_element.h"
#include "kit/module.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "social/party.h"

namespace kv {

TargetMenu::TargetMenu(Party& party) : party_(party) {
    fill_parent();
    open_ = &make<PushButton>(
        "⋯",
        [this] {
            // Whether the target has a store is looked up only on this press, not while the column
            // stays open.
            if (const auto* stores = module<StoresFace>(*this))
                store_->set_visible(stores->has_store(target_));
            choices_->set_visible(!choices_->visible());
            raise_module(*this);
        },
        Vec2(64, 56));
    mark_taken(*open_);
    choices_ = &make<Column>(4);
    choices_->set_visible(false);
    add("В группу", [this](std::int32_t, const std::string& name) { party_.invite(name); });
    add("Обмен", [this](std::int32_t obj, const std::string&) {
        if (auto* trade = module<TradeFace>(*this)) trade->request_trade(obj);
    });
    add("Дуэль", [this](std::int32_t, const std::string& name) {
        if (auto* duel = module<DuelFace>(*this)) duel->request_duel(name, party_.is_leader());
    });
    add("Лавка", [this](std::int32_t obj, const std::string&) { party_.select(obj); });
    // Takes the last child, so this must directly follow the add() of the store entry; another
    // entry in between would be hidden and shown in its place.
    store_ = static_cast<Button*>(choices_->children().back().get());
    store_->set_visible(false);
}

void TargetMenu::ready() { place(); }

void TargetMenu::add(const char* text,
                     std::function<void(std::int32_t obj, const std::string& name)> act) {
    choices_->make<PushButton>(
        text,
        [this, act = std::move(act)] {
            choices_->set_visible(false);
            // With no target left by now, the press only closes the column.
            const auto* world = ancestor<TargetFace>();
            if (const auto target = world ? world->target() : std::nullopt)
                act(target->obj_id, target->name);
        },
        Vec2(170, 56));
}

void TargetMenu::place() {
    constexpr float GAP = 6, DOWN = 60;
    const auto* world = ancestor<TargetFace>();
    const auto target = world ? world->target() : std::nullopt;
    const auto* face = module<TargetPanelFace>(*this);
    const bool shown = target && !target->npc && face && face->panel().shown() &&
                       target->obj_id != service<Net>().player_obj_id();
    const std::int32_t now = shown ? target->obj_id : 0;
    // Zero stands for no usable target. A change closes the column, so choices opened for one
    // player don't stay up for the next.
    if (std::exchange(target_, now) != now) choices_->set_visible(false);
    open_->set_visible(shown);
    // Past this point face is known to be non-null, because shown requires it.
    if (!shown) return;
    const Rect panel = face->panel().screen_rect();
    const Vec2 own = open_->size();
    Vec2 corner{panel.end().x + GAP, panel.at.y + std::max(0.0f, (panel.size.y - own.y) / 2)};
    const auto map = hud_rect(*this, "minimap");
    // Over the minimap the button goes below the panel instead, with their right edges in line.
    if (map && map->overlaps({corner, own})) corner = panel.end() + Vec2(-own.x, GAP);
    const Vec2 at = to_local(corner);
    open_->set_position(at);
    // Right edges line up, so a column wider than the button grows to the left.
    choices_->set_position(at + Vec2(open_->size().x - choices_->size().x, DOWN));
}

}  // namespace kv
