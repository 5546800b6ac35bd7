#include "hud/buffs.h"

#include <algorithm>
#include <array>

#include "core/game_data.h"
#include "core/hang_watch.h"
#include "engine/base/fill.h"
#include "engine/ui/ui.h"
#include "hud/effect_card.h"
#include "hud/effect_row.h"
#include "hud/hud.h"
#include "hud/target_panel.h"
#include "kit/hud_element.h"
#include "kit/palette.h"
#include "net/effect_messages.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr float SMALL = 28, LARGE = 48, TARGETS = 24;
constexpr int IN_LINE = 12;

constexpr Colour BUFF = GOLD.with_alpha(0.45f), SHORT = Colour::hex(0x60c060),
                 DEBUFF = Colour::hex(0xd04030);

// Good ones that outlast the character's death. They stand before all that is bad.
constexpr std::array KEPT{438, 1323, 1410};
bool is_kept(int skill) { return std::ranges::binary_search(KEPT, skill); }

}  // namespace

Buffs::Buffs()
    : buff_row_(make<EffectRow>()),
      debuff_row_(make<EffectRow>()),
      target_row_(make<EffectRow>()),
      card_(make<EffectCard>()) {
    for (EffectRow* row : {&buff_row_, &debuff_row_, &target_row_})
        row->tapped.connect(*this, [this, row](EffectCell& cell) { tap(*row, cell); });
    target_row_.set_columns(static_cast<int>(TargetPanel::WIDTH / (TARGETS + EffectRow::GAP)));
    card_.dispel.connect(*this, &Buffs::dispel);
    card_.shrink.connect(*this, [this] { enlarge(false); });
}

void Buffs::ready() {
    for (const Value& id : service<GameData>().table("debuffs")["ids"].list())
        harmful_.insert(static_cast<int>(id.as_int()));
    hud_ = module<Hud>(*this, "10_hud");
    target_ = module<TargetPanel>(*this, "11_target");
    target_->target_changed.connect(*this, [this] {
        targets_.clear();
        show_targets();
    });
    mark_hud(buff_row_, {.id = "buffs", .part = "_buff_row"});
    mark_hud(debuff_row_, {.id = "buffs", .part = "_debuff_row"});
    auto& net = service<Net>();
    net.on(*this, &Buffs::take_own);
    net.on(*this, &Buffs::take_short);
    net.on(*this, &Buffs::take_others);
    every(0.5, [this] { tick(); });
}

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
    buffs_.clear();
    debuffs_.clear();
    for (const EffectInfo& info : news.effects) {
        const LastingEffect effect(info, tree().clock().ms());
        if (is_kept(effect.skill))
            debuffs_.insert(debuffs_.begin(), effect);
        else
            (is_harmful(effect.skill) ? debuffs_ : buffs_).push_back(effect);
    }
    redraw_own_();
}

void Buffs::take_short(const ShortBuffStatusUpdate& news) {
    short_.reset();
    if (news.skill > 0 && news.seconds > 0)
        short_ = LastingEffect({news.skill, static_cast<std::uint16_t>(news.level), news.seconds},
                               tree().clock().ms());
    redraw_own_();
}

void Buffs::take_others(const PartySpelled& news) {
    if (news.obj_id == 0 || news.obj_id != target_->target() ||
        news.obj_id == service<Net>().player_obj_id())
        return;
    targets_.clear();
    for (const EffectInfo& info : news.effects)
        if (is_harmful(info.skill)) targets_.emplace_back(info, tree().clock().ms());
    show_targets();
}

// --- rows ---

float Buffs::side() const { return large_ ? LARGE : SMALL; }

void Buffs::show_own() {
    std::vector<EffectRow::Item> items;
    if (short_) items.push_back({*short_, SHORT});
    for (const LastingEffect& effect : buffs_) items.push_back({effect, BUFF});
    buff_row_.show(items, side());
    items.clear();
    for (const LastingEffect& effect : debuffs_)
        items.push_back({effect, is_kept(effect.skill) ? GOLD : DEBUFF});
    debuff_row_.show(items, side());
    place();
    show_card();
}

void Buffs::show_targets() {
    std::vector<EffectRow::Item> items;
    for (const LastingEffect& effect : targets_) items.push_back({effect, DEBUFF});
    target_row_.show(items, TARGETS);
    place();
    show_card();
}

// The panels beside them may have been moved.
void Buffs::place() {
    constexpr float BESIDE = 6, BETWEEN = 4, GAP = EffectRow::GAP;
    constexpr float MINIMAP = 310;  // with the menu, from the right
    const Rect own = hud_->panel().screen_rect();
    Vec2 at{own.end().x + BESIDE, own.at.y};
    const float step = side() + GAP;
    float room = ui().size().x - MINIMAP - at.x + GAP;
    if (target_->panel().visible()) room -= TargetPanel::WIDTH + BESIDE;
    const int columns = std::clamp(static_cast<int>(room / step), 1, IN_LINE);
    int widest = 0;
    for (EffectRow* row : {&buff_row_, &debuff_row_}) {
        row->set_columns(columns);
        row->set_position(at);
        row->set_visible(row->count() > 0);
        if (row->visible()) at.y += row->measure().y + BETWEEN;
        widest = std::max(widest, std::min(row->count(), columns));
    }
    target_->keep_right_of(widest > 0 ? at.x + static_cast<float>(widest) * step + BESIDE : 0);

    const Rect target = target_->panel().screen_rect();
    const float width = static_cast<float>(target_row_.count()) * (TARGETS + GAP);
    target_row_.set_visible(target_->panel().visible());
    target_row_.set_position(
        {std::max(target.at.x, target.centre().x - width / 2), target.end().y + BETWEEN});
}

void Buffs::tick() {
    service<HangWatch>().at(HangWatch::PHASE_BUFFS);
    const std::int64_t now = tree().clock().ms();
    place();
    for (EffectRow* row : {&buff_row_, &debuff_row_, &target_row_}) row->show_times();
    if (now >= card_until_) card_.set_visible(false);
    show_card();
    if (large_ && now >= small_at_ && !card_.visible()) enlarge(false);
}

// --- taps ---

void Buffs::tap(EffectRow& row, EffectCell& cell) {
    constexpr int SAME_TAP_MS = 300, LARGE_MS = 8000, CARD_MS = 5000;
    const std::int64_t now = tree().clock().ms();
    if (now - tapped_at_ < SAME_TAP_MS) return;
    tapped_at_ = now;
    small_at_ = now + LARGE_MS;
    if (!large_ && &row != &target_row_) return enlarge(true);

    const bool again =
        card_.visible() && carded_.row == &row && carded_.skill == cell.effect().skill;
    carded_ = {&row, cell.effect().skill};
    card_until_ = now + CARD_MS;
    card_.set_visible(!again);
    show_card();
    card_.stand_below(cell);
}

void Buffs::enlarge(bool on) {
    if (std::exchange(large_, on) == on) return;
    card_.set_visible(false);
    redraw_own_();
}

// Or puts it away when its effect has ended.
void Buffs::show_card() {
    if (!card_.visible()) return;
    const EffectCell* cell = carded_.row->find(carded_.skill);
    card_.set_visible(cell);
    if (!cell) return;
    const bool harmful = is_harmful(carded_.skill);
    card_.show(cell->effect(),
               {.harmful = harmful, .can_be_dispelled = carded_.row == &buff_row_ && !harmful});
}

void Buffs::dispel() {
    if (const EffectCell* cell = carded_.row->find(carded_.skill))
        service<Net>().send(write(
            BypassRequest{fill("_dispel:%d,%d", cell->effect().skill, cell->effect().level)}));
    card_.set_visible(false);
}

}  // namespace kv
