/*
 * Builds the corner panel with name, level, bars and experience lock of the player's character,
 * and a last line shared by burdens, breath and cast. Signals of OwnCharacter and messages of the
 * server lead to the methods that show them. Both gauges pass through start(), which notes an end
 * time, switches update() on or off and fits the burdens into the room left; between messages
 * update() draws the gauges from the clock. A press on the panel goes to targeting with the
 * player's own id.
 */
#include "hud/hud.h"

#include <algorithm>

#include "core/hang_watch.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "hud/character_bars.h"
#include "hud/experience_lock.h"
#include "hud/hud_messages.h"
#include "kit/fitting_text.h"
#include "kit/hud_element.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

Hud::Hud() : panel_(make<Panel>()) {
    constexpr float WIDTH = 300, FROM_CORNER = 12, GAP = 3, LAST_LINE = 22;
    panel_.dock({0, 0}, Vec2(FROM_CORNER));
    panel_.set_min_size({WIDTH, 0});
    auto& lines = panel_.make<Column>(GAP);

    auto& head = lines.make<Row>();
    name_ = &expand(head.make<Label>("", 20, TEXT));
    name_->set_ellipsis(true);
    level_ = &head.make<Label>("", 18, GOLD);

    bars_ = &lines.make<CharacterBars>(3);
    lock_ = &bars_->experience.parent()->make<ExperienceLock>();

    // What comes and goes has a line that is always there: nothing below the panel ever moves.
    auto& last = lines.make<Row>();
    last.set_min_size({0, LAST_LINE});
    burdens_ = &expand(last.make<Label>("", 14, Colour::hex(0xff9a7a)));
    burdens_->set_ellipsis(true);
    burdens_->set_visible(false);
    breath_.bar = &make_named_bar(last, "AIR", Colour::hex(0x3fb6d6));
    cast_.bar = &make_named_bar(last, "CAST", Colour::hex(0x6f8fe8));
    for (Gauge* gauge : {&breath_, &cast_}) {
        expand(*gauge->bar->parent_control());
        gauge->set_shown(false);
    }
}

void Hud::ready() {
    service<Platform>().fit_safe(*this);
    panel_.set_style(Box::panel, service<UiStyle>().window(0.3f, 8));
    panel_.input.connect(*this, [this](PointerEvent& event) {
        if (event.kind != PointerEvent::Kind::down || !event.presses()) return;
        service<World>().entities.targeting.action(service<Net>().player_obj_id(), false, true);
    });
    mark_hud(panel_, {.id = "hud"});

    auto& own = service<OwnCharacter>();
    own.renewed.connect(*this, [this](const UserInfo&) { show_character(); });
    own.changed.connect(*this, [this](OwnCharacter::Change) { show_bars(); });
    auto& net = service<Net>();
    net.on(*this, &Hud::take_gauge);
    net.on(*this, &Hud::take_cancel);
    net.on(*this, &Hud::take_death);
    net.on(*this, &Hud::take_burdens);
    service<I18n>().changed.connect(*this, &Hud::show_burdens);
    // The character's data may have come before the signals were connected, so it is shown once
    // here.
    show_character();
}

void Hud::show_character() {
    const UserInfo& info = service<OwnCharacter>().info;
    // Without an object id there is no character to name, so a stand-by name goes to the label and
    // the lock alike.
    const std::string name = info.obj_id ? info.name : service<I18n>().t("Тест");
    name_->set_text(as_is(name));
    lock_->set_character(name);
    level_->set_text("ур. %d", std::max(info.level, 1));
    show_bars();
}

void Hud::show_bars() {
    const UserInfo& info = service<OwnCharacter>().info;
    bars_->show(info);
    // Hides the parent, so that the whole CP entry goes and not just its bar.
    bars_->cp.parent_control()->set_visible(info.max_cp > 0);
}

void Hud::take_burdens(const Burdens& burdens) {
    told_burdens_ = burdens;
    show_burdens();
}

// Joins the burdens above zero with two spaces, as in "Заряды 3  Перегруз 1" for charges 3 and
// weight 1, and hides the label when there are none. It also runs on a change of language and of
// the gauges, which is why told_burdens_ keeps the last message.
void Hud::show_burdens() {
    constexpr float WIDTH = 284, LARGEST = 14, LEAST = 10;
    const int gauges = breath_.shown() + cast_.shown();
    const auto& i18n = service<I18n>();
    const Burdens& now = told_burdens_;
    std::string all;
    const auto add = [&all](std::int32_t value, const std::string& text) {
        if (value > 0) all += (all.empty() ? "" : "  ") + text;
    };
    add(now.charges, i18n.t("Заряды %d", now.charges));
    add(now.weight, i18n.t("Перегруз %d", now.weight));
    add(now.grade, i18n.t("Штраф грейда"));
    add(now.death, i18n.t("Штраф смерти %d", now.death));
    add(now.danger, i18n.t("Опасная зона"));
    add(now.chat_ban, i18n.t("Чат закрыт"));
    add(now.charm, "Keeper's Charm");
    burdens_->set_text(as_is(all));
    burdens_->set_tooltip(all);
    // Each visible gauge takes a share of the line: the text has 284 alone, 142 beside one and
    // about 95 beside two. The tooltip holds the full text in case the ellipsis cuts it.
    burdens_->set_style(Measure::font_size,
                        fitting_size(ui().fonts(), all, WIDTH / (1 + gauges), LARGEST, LEAST));
    burdens_->set_visible(!all.empty());
}

// --- gauges ---

void Hud::Gauge::set_shown(bool shown) { bar->parent_control()->set_visible(shown); }
bool Hud::Gauge::shown() const { return bar->parent_control()->visible(); }
int Hud::Gauge::left(std::int64_t now) const {
    return static_cast<int>(std::max<std::int64_t>(end_ms - now, 0));
}

void Hud::take_gauge(const GaugeStart& start) {
    if (!start.gauge) return;
    if (start.gauge->kind == GaugeStart::CAST) this->start(cast_, start.gauge->ms);
    if (start.gauge->kind == GaugeStart::BREATH) this->start(breath_, start.gauge->ms);
}

void Hud::take_cancel(const SkillCastCancelled& cancelled) {
    if (cancelled.obj_id == service<Net>().player_obj_id()) start(cast_, 0);
}

void Hud::take_death(const Die& death) {
    // Death ends the cast but leaves the breath gauge as it is.
    if (death.obj_id == service<Net>().player_obj_id()) start(cast_, 0);
}

// An ms of 0 or less ends the gauge; the total still stays at 1 or more, so its bar never gets an
// empty range. Visibility is set first, since set_updating() and show_burdens() go by shown().
void Hud::start(Gauge& gauge, int ms) {
    gauge.total_ms = std::max(ms, 1);
    gauge.end_ms = tree().clock().ms() + ms;
    gauge.set_shown(ms > 0);
    set_updating(breath_.shown() || cast_.shown());
    show_burdens();  // beside them
}

void Hud::update(double) {
    service<HangWatch>().at(HangWatch::PHASE_HUD);
    const std::int64_t now = tree().clock().ms();
    // Out of breath, it stays until the server has the character breathe again.
    if (breath_.shown()) {
        const int left = breath_.left(now);
        breath_.bar->set_value(left, breath_.total_ms);
        // Rounded up, so that 0 appears only at the very end: 1500 ms left gives 2, and 1 ms gives
        // 1.
        breath_.bar->set_text(service<I18n>().t("%d с", (left + 999LL) / 1000));
    }
    if (!cast_.shown()) return;
    const int left = cast_.left(now);
    // The cast fills up while breath runs down: with 500 of 2000 ms left the bar stands at 1500
    // and the text says 0.5.
    cast_.bar->set_value(cast_.total_ms - left, cast_.total_ms);
    cast_.bar->set_text(fill("%.1f", left / 1000.0));
    // A cast ends by the clock, without word from the server; this also stops the updates unless
    // breath is shown.
    if (left == 0) start(cast_, 0);
}

}  // namespace kv
