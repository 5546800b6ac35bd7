/*
 * Shows the course of fishing: waiting for a bite, the fight with its time and fish HP, and the
 * result. The panel owns none of that state but reads it through a reference, so its owner changes
 * FishingState first and then calls show(night) or show_end(). Between those calls update()
 * refreshes just the clock and the picture's swing. Clicks leave through the use_skill callback as
 * skill ids.
 */
#include "activities/fishing_panel.h"

#include <cmath>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/deed_button.h"
#include "kit/palette.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"

namespace kv {

constexpr Colour DECEPTIVE = Colour::hex(0xb060e0), FIGHTS = Colour::hex(0xff9a70),
                 RESTS = Colour::hex(0x8fd1ff);

// state is kept by reference and must outlive the panel.
FishingPanel::FishingPanel(const FishingState& state, std::function<void(std::int32_t)> use_skill)
    : GameWindow("Рыбалка"), state_(state) {
    constexpr float PICTURE = 32;
    dock({0.5f, 0}, {0, 16});
    bar.close.set_visible(false);
    time_ = &bar.head.make<Label>("", 20, TEXT);
    story_ = &body.make<Label>("", 19, TEXT);
    story_->set_align(Align::centre);
    life_ = &body.make<StatBar>(UiStyle::HP, 16.0f);
    life_->set_min_size({0, 26});

    auto& line = body.make<Row>();
    picture_ = &line.make<Picture>(nullptr, Vec2(PICTURE));
    // The pivot is the middle of the picture, so that update() turns it in place and not round a
    // corner.
    picture_->pivot = Vec2(PICTURE / 2);
    advice_ = &expand(line.make<Paragraph>("", 17, DIM));
    result_ = &line.make<Label>("", 18, TEXT);

    auto& buttons = body.make<Row>();
    // The click handler holds its own copy of use_skill, because the constructor's parameter is
    // gone by the time of a click.
    const auto add = [&](const char* text, std::int32_t skill) {
        return &expand(buttons.make<PushButton>(
            text, [use_skill, skill] { use_skill(skill); }, Vec2(176, 64), 18));
    };
    pumping_ = add("Pumping", PUMPING);
    reeling_ = add("Reeling", REELING);
    cancel_ = &expand(buttons.make<DeedButton>(
        "Отменить",
        [this, use_skill] {
            cancel_->await();  // once the line is in, the same skill casts it
            use_skill(CAST_LINE);
        },
        Vec2(176, 64), 18));
}

void FishingPanel::ready() {
    GameWindow::ready();
    set_updating(true);
}

void FishingPanel::show(PushButton& button, FishingSkill skill, bool on) {
    constexpr float ICON = 46;
    button.set_icon(service<GameData>().skill_icon(skill), ICON);
    button.set_disabled(!on);
}

// The buttons are set for both phases before the early return, so that leaving a fight also
// disables the two fight skills and hides the fish and its HP.
void FishingPanel::show(bool night) {
    const bool fight = state_.fight;
    const Fish& fish = state_.fish;
    bar.title.set_text(fight && state_.night_lure ? "Рыбалка (ночная наживка)" : "Рыбалка");
    show(*pumping_, PUMPING, fight);
    show(*reeling_, REELING, fight);
    show(*cancel_, CAST_LINE, state_.fishing || fight);
    cancel_->set_text(fight ? "Бросить" : "Отменить");
    picture_->set_visible(fight && picture_->texture());
    life_->set_visible(fight);
    // Both tints are reset first, or the skill advised before would stay highlighted beside the
    // new one.
    pumping_->self_tint = reeling_->self_tint = WHITE;
    if (!fight) {
        time_->set_text("");
        story_->set_text("Ждём поклёвку...");
        story_->set_colour(TEXT);
        return advice_->set_text("Рыба клюнет сама; «Отменить» - смотать удочку.");
    }
    life_->set_colour(fish.deceptive ? DECEPTIVE : UiStyle::HP);
    life_->set_value(state_.hp, state_.max_hp);
    life_->set_text(service<I18n>().t("HP рыбы %d / %d", state_.hp, state_.max_hp));
    story_->set_text(fish.fights ? "Рыба бьётся - HP растёт" : "Рыба отдыхает");
    story_->set_colour(fish.fights ? FIGHTS : RESTS);

    // Indexed by deceptive, then by night, with false as 0 and true as 1.
    constexpr const char* ADVICE[2][2]{
        {"Сейчас: %s", "Сейчас: %s (ночь)"},
        {"Рыба хитрит! Сейчас: %s", "Рыба хитрит! Сейчас: %s (ночь)"}};
    constexpr Colour WARM{1.25f, 1.15f, 0.7f};
    // A fighting, honest fish by day gives (true != false) != false, so Reeling; night or deceit
    // alone turns that into Pumping, and both together turn it back.
    PushButton& best = fish.weakness(night) == REELING ? *reeling_ : *pumping_;
    best.self_tint = WARM;
    advice_->set_text(ADVICE[fish.deceptive][night], best.text());
}

void FishingPanel::show_end(bool caught) {
    cancel_->answered();
    // show() writes the story and the advice itself, so the final texts have to come after it.
    show(false);
    advice_->set_text("");
    story_->set_text(caught ? "Рыба поймана!" : "Рыбалка окончена");
    show_result(caught ? "Рыба поймана!" : "Рыба ушла", caught ? GOOD : BAD);
}

void FishingPanel::show_result(Phrase text, Colour colour) {
    constexpr double SHOWN_S = 2;
    result_->set_text(std::move(text));
    result_->set_colour(colour);
    // Without this stop, a result shown 1.5 s after another would be wiped by the older timer
    // after half a second.
    result_end_.stop();
    result_end_ = after(SHOWN_S, [this] { result_->set_text(""); });
}

void FishingPanel::update(double dt) {
    if (!shown() || !state_.fight) return;
    // The fraction is cut off: 75.9 seconds read as 1:15.
    const int left = static_cast<int>(state_.seconds_left);
    time_->set_text("%d:%02d", left / 60, left % 60);
    // A fighting fish thrashes, another sways.
    swaying_ += dt;
    // The sine takes radians, so a fighting fish swings about 3.5 times a second and a resting one
    // about once in three seconds, with a smaller swing.
    picture_->angle = static_cast<float>(state_.fish.fights ? std::sin(swaying_ * 22) * 0.35
                                                            : std::sin(swaying_ * 2.2) * 0.1);
}

}  // namespace kv
