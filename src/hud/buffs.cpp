/*
 * Keeps the player's and the target's lasting effects and draws them as rows of cells, with a card
 * for the one that was tapped. Server messages replace the stored lists, and the rows are then
 * refilled from these, placed around the own panel, the target panel and the minimap, and the card
 * is brought up to date. A timer repeats the placing twice a second and ends the temporary states:
 * the open card and the enlarged cells. The rows must be filled before they are placed, because
 * the layout measures them.
 */
#include "hud/buffs.h"

#include <algorithm>

#include "core/hang_watch.h"
#include "core/platform.h"
#include "engine/base/fill.h"
#include "engine/ui/ui.h"
#include "hud/effect_card.h"
#include "hud/hud.h"
#include "hud/target_panel.h"
#include "kit/effect_row.h"
#include "kit/game_window.h"
#include "kit/hud_element.h"
#include "net/effect_messages.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr float SMALL = 28, LARGE = 48, TARGETS = 24;
constexpr int IN_LINE = 12;

}  // namespace

// The handlers name the row members, which are read at the tap and not while the rows are being
// made.
Buffs::Buffs()
    : buff_row_(make<EffectRow>(SMALL, [this](auto& cell) { tap(buff_row_, cell); })),
      debuff_row_(make<EffectRow>(SMALL, [this](auto& cell) { tap(debuff_row_, cell); })),
      target_row_(make<EffectRow>(TARGETS, [this](auto& cell) { tap(target_row_, cell); })),
      card_(make<EffectCard>()) {
    card_.dispel.connect(*this, &Buffs::dispel);
    card_.visibility_changed.connect(*this, [this] {
        // Before the rest of the HUD; what opens later lies before it.
        const auto shown = [](const Node* window) {
            // The cast relies on the group holding nothing but GameWindow nodes.
            return static_cast<const GameWindow*>(window)->shown();
        };
        // The card raises this module only while no game window is shown, so it does not cover one
        // that the player has open.
        if (card_.visible() && std::ranges::none_of(tree().group(GameWindow::GROUP), shown))
            raise_module(*this);
    });
    card_.shrink.connect(*this, [this] { enlarge(false); });
}

void Buffs::ready() {
    hud_ = module<Hud>(*this);
    target_ = module<TargetPanel>(*this);
    target_->target_changed.connect(*this, [this] {
        // The stored effects belong to the former target, and they must not stay under the new one
        // until its own message comes.
        targets_.clear();
        show_targets();
    });
    mark_hud(buff_row_, {.id = "buffs", .part = "_buff_row"});
    mark_hud(debuff_row_, {.id = "buffs", .part = "_debuff_row"});
    mark_taken(target_row_);
    auto& net = service<Net>();
    net.on(*this, &Buffs::take_own);
    net.on(*this, &Buffs::take_short);
    net.on(*this, &Buffs::take_others);
    every(0.5, [this] { tick(); });
}

// Asks the clock as well as the lists, since an ended effect stays in a list until the server's
// next update. The target's effects are not looked at.
bool Buffs::has_effect(int skill) const {
    const std::int64_t now = tree().clock().ms();
    const auto works = [&](const LastingEffect& effect) {
        return effect.skill == skill && !effect.is_over(now);
    };
    return std::ranges::any_of(buffs_, works) || std::ranges::any_of(debuffs_, works) ||
           (short_ && works(*short_));
}

// --- the server's words ---

void Buffs::take_own(const AbnormalStatusUpdate& news) {
    // Each update carries the full set, so both lists start anew.
    buffs_.clear();
    debuffs_.clear();
    for (const EffectInfo& info : news.effects) {
        const LastingEffect effect(*this, info);
        // Effects of the kind kept go to the front of the debuffs, the latest of them first: kept
        // A, harmful B, kept C gives C, A, B.
        if (effect.kind == LastingEffect::kept)
            debuffs_.insert(debuffs_.begin(), effect);
        else
            (effect.kind == LastingEffect::harmful ? debuffs_ : buffs_).push_back(effect);
    }
    redraw_own_();
}

void Buffs::take_short(const ShortBuffStatusUpdate& news) {
    short_.reset();
    // A skill or a time of zero or less leaves the short effect cleared.
    if (news.skill > 0 && news.seconds > 0) {
        short_ = {*this, {news.skill, static_cast<std::uint16_t>(news.level), news.seconds}};
        short_->kind = LastingEffect::brief;
    }
    redraw_own_();
}

void Buffs::take_others(const PartySpelled& news) {
    // Takes only news of the present target, and none when the player is the target, as the own
    // rows show those effects already.
    if (news.obj_id == 0 || news.obj_id != target_->target() ||
        news.obj_id == service<Net>().player_obj_id())
        return;
    targets_ = lasting_effects(*this, news.effects);
    // Of the target's effects only the harmful ones stay.
    std::erase_if(targets_, [](auto& effect) { return effect.kind != LastingEffect::harmful; });
    show_targets();
}

// --- rows ---

float Buffs::side() const { return large_ ? LARGE : SMALL; }

void Buffs::show_own() {
    // A copy, so that the short effect can be put first without becoming part of the server's
    // list.
    std::vector<LastingEffect> buffs = buffs_;
    if (short_) buffs.insert(buffs.begin(), *short_);
    buff_row_.show(buffs);
    debuff_row_.show(debuffs_);
    // The side has to be set before place, which measures the rows.
    for (EffectRow* row : {&buff_row_, &debuff_row_}) row->set_side(side());
    place();
    show_card();
}

void Buffs::show_targets() {
    target_row_.show(targets_);
    place();
    show_card();
}

// Beside the own panel, wherever the player has moved that, and as wide as the minimap allows.
void Buffs::place() {
    constexpr float BESIDE = 6, BETWEEN = 4, GAP = EffectRow::GAP;
    constexpr int LEAST_IN_LINE = 6;
    const Rect own = hud_->panel().screen_rect(), screen = service<Platform>().safe_rect();
    const float step = side() + GAP;
    // A line of n cells has n - 1 gaps, so one gap is added to the room before dividing; without
    // it a line that fits exactly would lose its last cell.
    const auto fitting = [step](float room) { return static_cast<int>((room + GAP) / step); };
    // The left side gives up two margins, one at the panel and one at the screen's edge.
    const float right = free_until(own) - own.end().x - BESIDE,
                left = own.at.x - screen.at.x - 2 * BESIDE;
    // The rows go left only if fewer than six cells fit on the right and the left has more room.
    const bool on_left = fitting(right) < LEAST_IN_LINE && left > right;
    int columns = std::clamp(fitting(on_left ? left : right), 1, IN_LINE);
    // The target stands to the right of them, or below them when they would become too narrow.
    const int beside_target = fitting(right - TargetPanel::WIDTH - BESIDE);
    // The rows are narrowed to leave the target its width beside them, but only if six cells still
    // fit in a line.
    if (target_->panel().visible() && !on_left && beside_target >= LEAST_IN_LINE)
        columns = std::min(columns, beside_target);

    Vec2 size{0, 0};
    for (EffectRow* row : {&buff_row_, &debuff_row_}) {
        row->set_in_line(columns);
        row->set_visible(row->count() > 0);
        // A hidden row takes no space, and the gap is added only when a row already stands above.
        if (!row->visible()) continue;
        const Vec2 need = row->measure();
        size = {std::max(size.x, need.x), size.y + (size.y > 0 ? BETWEEN : 0) + need.y};
    }
    const float x = on_left ? own.at.x - BESIDE - size.x : own.end().x + BESIDE;
    const Rect rows = Rect{{x, own.at.y}, size}.clamped_into(screen);
    buff_row_.set_position(rows.at);
    // Measured from the lower edge of the rows, which puts the debuffs below the buffs, or at the
    // top when there are no buffs.
    debuff_row_.set_position({rows.at.x, rows.end().y - debuff_row_.measure().y});
    // A strip without width, 100 high at the middle of the screen's top; it serves only to ask how
    // far right the target may reach there.
    const Rect top{{screen.centre().x, 0}, {0, 100}};
    target_->keep_clear_of({own, rows}, free_until(top));

    // Read after keep_clear_of, which may have moved the panel.
    const Rect target = target_->panel().screen_rect();
    target_row_.set_in_line(static_cast<int>((target.size.x + GAP) / (TARGETS + GAP)));
    target_row_.set_visible(target_->panel().visible());
    target_row_.set_position(
        {target.centre().x - target_row_.measure().x / 2, target.end().y + BETWEEN});
}

// Where the minimap begins to the right of it, or the menu.
float Buffs::free_until(const Rect& place) const {
    constexpr float MENU = 100, BESIDE = 6;
    const float menu = service<Platform>().safe_rect().end().x - MENU;
    const auto map = hud_rect(*this, "minimap");
    // The minimap counts only if it begins to the right of the place and shares some height with
    // it. For a place from 0 to 100, a map from 80 down blocks and one from 100 down does not.
    const bool blocks =
        map && map->at.x > place.end().x && map->at.y < place.end().y && place.at.y < map->end().y;
    return blocks ? std::min(menu, map->at.x - BESIDE) : menu;
}

void Buffs::tick() {
    service<HangWatch>().at(HangWatch::PHASE_BUFFS);
    const std::int64_t now = tree().clock().ms();
    // Repeated here because the panels and the minimap can change place without any news of
    // effects.
    place();
    if (now >= card_until_) card_.set_visible(false);
    show_card();
    // The cells stay large while the card is open, even when their time is up.
    if (large_ && now >= small_at_ && !card_.visible()) enlarge(false);
}

// --- taps ---

void Buffs::tap(EffectRow& row, EffectCell& cell) {
    constexpr int SAME_TAP_MS = 300, LARGE_MS = 8000, CARD_MS = 5000;
    const std::int64_t now = tree().clock().ms();
    // A further tap within 300 ms of the last accepted one is dropped, so it cannot close the card
    // that the first one opened.
    if (now - tapped_at_ < SAME_TAP_MS) return;
    tapped_at_ = now;
    small_at_ = now + LARGE_MS;
    // The first tap on a small own row only enlarges the cells; the next one opens the card. The
    // target's row skips that step.
    if (!large_ && &row != &target_row_) return enlarge(true);

    // Worked out before carded_ is overwritten, since it compares the tap with the effect shown
    // until now. A second tap on the same effect puts the card away.
    const bool again =
        card_.visible() && carded_.row == &row && carded_.skill == cell.effect().skill;
    carded_ = {&row, cell.effect().skill};
    card_until_ = now + CARD_MS;
    card_.set_visible(!again);
    show_card();
    card_.stand_below(cell);
}

void Buffs::enlarge(bool on) {
    // The exchange stores the new state and gives the old one, so a call that changes nothing
    // leaves the card open.
    if (std::exchange(large_, on) == on) return;
    card_.set_visible(false);
    redraw_own_();
}

// Or puts it away when its effect has ended.
void Buffs::show_card() {
    // Also guards carded_.row, which is set by a tap before the card can be shown.
    if (!card_.visible()) return;
    const EffectCell* cell = carded_.row->find(carded_.skill);
    card_.set_visible(cell);
    if (!cell) return;
    card_.show(cell->effect(), carded_.row == &buff_row_);
}

void Buffs::dispel() {
    // The cell is looked up again because the effect may have ended while the card was open; then
    // nothing is sent. For skill 12 at level 3 the request reads "_dispel:12,3".
    if (const EffectCell* cell = carded_.row->find(carded_.skill))
        service<Net>().send(
            BypassRequest{fill("_dispel:%d,%d", cell->effect().skill, cell->effect().level)});
    card_.set_visible(false);
}

}  // namespace kv
