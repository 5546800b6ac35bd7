/*
 * Shows one figure at a time on a stage and keeps the old one standing until the files of the next
 * are uploaded. show() only notes the request and tries once; update() then goes on asking for the
 * files, has the model built, turns it and keeps its idle clip running. A new request replaces the
 * one still waiting.
 */
#include "world/stage_figure.h"

#include "engine/base/chance.h"
#include "engine/base/tree.h"
#include "engine/scene/animation_player.h"
#include "faces/figure.h"
#include "world/clips.h"

namespace kv {

StageFigure::StageFigure(const Node& world)
    : look_(world.service<Appearance>()),
      index_(world.service<Workers>().run("tyv item looks", Priority::high,
                                          [&look = look_](StopFlag) { look.item_entry(0); })),
      files_(world, "tyv lobby models") {
    set_updating(true);
}

// --- who stands there ---

void StageFigure::show(const PlayerLook& look, const std::string& key) {
    // Asking for A, then B, then A again drops the waiting B, as A still stands there.
    if (body_ && key == key_) {
        wanted_.reset();
        return;
    }
    wanted_ = {look, key};
    patience_left_ = patience;
    build_wanted();
}

void StageFigure::clear() {
    wanted_.reset();
    key_.clear();
    if (body_) body_->free();
    body_ = nullptr;
}

void StageFigure::build_wanted() {
    if (!index_.done()) return;
    const auto files = look_.player_files(wanted_->look);
    if (files_.fetch(files) && files_.uploaded(files)) {
        // Emptied before build(), so that listeners of built find waits() false and can ask for
        // another figure.
        const Wanted wanted = *std::exchange(wanted_, {});
        key_ = wanted.key;
        build(wanted.look);
    } else if (patience_left_ <= 0) {
        // Infinity less any dt stays infinity, so the incomplete figure is built once for a
        // request. wanted_ is kept, so the complete one follows when its files are there.
        patience_left_ = INFINITY;
        key_.clear();
        build(wanted_->look, Appearance::Missing::leave_out);
    }
}

void StageFigure::build(const PlayerLook& look, Appearance::Missing missing) {
    if (body_) body_->free();
    auto& body = static_cast<Node3D&>(add(look_.build_player_model(look, missing)));
    body_ = body;
    // Jumps to the final angle, which update() would only ease into.
    set_yaw(base_yaw + turn);

    const Figure* figure = body.extra<Figure>();
    body.set_position({0, figure ? -figure->feet : 0.25f, 0});
    player_ = figure && figure->player ? figure->player.get() : body.find_below<AnimationPlayer>();
    const std::string stance = figure ? figure->anim_suffix : "Hand";
    idle_clip_ = find_clip({"Wait_" + stance, "Wait_Hand", "Wait"});
    if (player_) player_->play(idle_clip_, {.loop = true});
    until_gesture_ = service<Chance>().real(6, 10);
    built.emit();
}

// --- what it does ---

std::string StageFigure::find_clip(const std::vector<std::string>& wishes) const {
    return player_ ? pick_whole_clip(*player_->clips(), wishes) : "";
}

void StageFigure::rest(double dt) {
    constexpr float BLEND = 0.25f;  // seconds
    if (!player_ || idle_clip_.empty()) return;
    until_gesture_ -= dt;
    // A gesture that falls due while another clip runs is skipped, and the timer starts anew all
    // the same.
    const bool idle = player_->playing() && player_->clip()->name == idle_clip_;
    if (gestures && until_gesture_ <= 0) {
        auto& chance = service<Chance>();
        until_gesture_ = chance.real(9, 15);
        const auto gesture =
            find_clip({chance.whole(0, 1) ? "Social_SpWait01" : "Social_SpWait02"});
        if (idle && player_->play(gesture, {.blend = BLEND}))
            player_->queue(idle_clip_, {.blend = BLEND, .loop = true});
    } else if (!player_->playing()) {
        player_->play(idle_clip_, {.blend = BLEND, .loop = true});
    }
}

void StageFigure::update(double dt) {
    files_.collect();
    patience_left_ -= dt;
    if (wanted_) build_wanted();
    const float way = turn_between(yaw(), base_yaw + turn);
    // At 60 pictures a second a fifth of the remaining way is turned each time; the cap keeps a
    // step longer than 1/12 s from overshooting.
    set_yaw(yaw() + way * std::min(static_cast<float>(dt) * 12, 1.0f));
    rest(dt);
}

}  // namespace kv
