/*
 * Floats a short text up from an actor who was hit, fades it out and keeps the label for the next
 * hit. show takes a label from free_, sets it up afresh and starts a tween, whose last step puts
 * the label back or frees it. A label is therefore either in free_ or in use by one popup.
 */
#include "world/damage_popups.h"

#include "core/i18n.h"
#include "engine/base/chance.h"
#include "engine/base/tree.h"
#include "engine/scene/label3d.h"
#include "engine/ui/tween.h"
#include "kit/palette.h"

namespace kv {
namespace {

struct Text {
    std::string text;
    Colour colour;
    float size = 34;
};

Text describe(const AttackHits::Hit& hit, bool on_player, const I18n& i18n) {
    // A miss wins over the other flags and stays grey even on the player.
    if (hit.flags & AttackHits::MISS) return {i18n.t("Промах"), {0.75f, 0.75f, 0.75f}};
    Text text{std::to_string(hit.damage), GOLD};
    if (hit.flags & AttackHits::CRITICAL)
        text = {i18n.t("Крит! %d", hit.damage), {1, 0.6f, 0.15f}, 44};
    else if (hit.flags & AttackHits::SHIELD)
        text.text = i18n.t("%d (щит)", hit.damage);
    // Replaces only the colour, so a critical hit on the player is red but keeps its size of 44.
    if (on_player) text.colour = {1, 0.3f, 0.3f};
    return text;
}

}  // namespace

Label3D& DamagePopups::free_label() {
    if (free_.empty()) return make<Label3D>();
    Label3D& label = *free_.back();
    free_.pop_back();
    return label;
}

void DamagePopups::show(const Actor& target, const AttackHits::Hit& hit) {
    constexpr float ABOVE = 0.12f, ASIDE = 0.08f, RISE = 0.35f;
    if (!target.body) return;
    const Text text = describe(hit, target.self, service<I18n>());
    Label3D& label = free_label();
    label.set_text(text.text);
    label.set_look({.text = {.size = text.size,
                             .colour = text.colour,
                             .outline = 10,
                             .outline_colour = BLACK.with_alpha(0.9f)},
                    .pixel = 0.003f,
                    .depth_test = false});
    const auto aside = static_cast<float>(service<Chance>().real(-ASIDE, ASIDE));
    const Vec3 start = target.at() + Vec3(aside, target.height + ABOVE, 0);
    label.set_position(start);
    // A reused label was left fully transparent by its last fade.
    label.set_tint(WHITE);
    label.set_visible(true);
    // The start is copied, so the text rises from where the hit fell even if the target walks on.
    // Delay and fade, 0.6 and 0.5 seconds, add up to the 1.1 of the rise.
    Tween(label)
        .run({1.1},
             [&label, start](float share) { label.set_position(start + Vec3(0, RISE * share, 0)); })
        .run({.seconds = 0.5, .delay = 0.6},
             [&label](float share) { label.set_tint(WHITE.with_alpha(1 - share)); })
        .then([this, &label] {
            constexpr std::size_t MOST = 24;
            label.set_visible(false);
            if (free_.size() < MOST)
                free_.emplace_back(label);
            else
                label.free();
        });
}

}  // namespace kv
