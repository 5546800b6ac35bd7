#include "activities/duel_panel.h"

#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "kit/forms.h"
#include "kit/hud_element.h"
#include "kit/old_questions.h"
#include "kit/palette.h"
#include "kit/peoples.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/net.h"

namespace kv {

constexpr float WIDTH = 320;  // of what it shows, and of its title before anybody stands there

class DuelPanel::Line : public Column {
public:
    Line() : Column(2), name_(make<Label>("", 17, TEXT)) {
        for (StatBar* bar : {&cp_, &hp_, &mp_}) bar->set_min_size({WIDTH, 16});
    }
    void show(const DuelParticipant& who) {
        name_.set_text(as_is(
            fill("%s  %s %d", who.name, peoples::class_title(*this, who.class_id), who.level)));
        cp_.set_value(who.cp, who.max_cp);
        hp_.set_value(who.hp, who.max_hp);
        mp_.set_value(who.mp, who.max_mp);
    }

private:
    Label& name_;
    StatBar &cp_ = make<StatBar>(UiStyle::CP), &hp_ = make<StatBar>(UiStyle::HP),
            &mp_ = make<StatBar>(UiStyle::MP);
};

DuelPanel::DuelPanel() : PanelModule("Дуэль") {
    lines_ = &panel.body.make<Column>(8);
    lines_->set_min_size({WIDTH, 0});
    surrender_ = &panel.body.make<PushButton>("Сдаться", [this] {
        confirm(*this, "Сдаться в дуэли?", [this] { service<Net>().send(DuelSurrender{}); });
    });
}

void DuelPanel::ready() {
    auto& net = service<Net>();
    net.on(*this, &DuelPanel::prepare);
    net.on(*this, &DuelPanel::start);
    net.on(*this, &DuelPanel::end);
    net.on(*this, &DuelPanel::take);
}

void DuelPanel::request_duel(const std::string& name, bool whole_party) {
    if (!name.empty()) service<Net>().send(DuelRequest{name, whole_party});
}

void DuelPanel::prepare(const DuelReady& duel) {
    constexpr double PATIENCE = 30;
    end({});
    show(duel.parties, false);
    patience_ = after(PATIENCE, [this] { end({}); });
}

void DuelPanel::start(const DuelStart& duel) {
    patience_.stop();
    show(duel.parties, true);
}

void DuelPanel::show(std::int32_t parties, bool fighting) {
    const bool whole = parties == 1;
    panel.bar.title.set_text(fighting ? whole ? "Дуэль групп" : "Дуэль"
                             : whole  ? "Дуэль групп  (приготовьтесь)"
                                      : "Дуэль  (приготовьтесь)");
    surrender_->set_visible(fighting);
    panel.dock({1, 0}, free_corner(*this));
    panel.open();
}

void DuelPanel::end(const DuelEnd&) {
    dismiss_questions(*this);
    patience_.stop();
    participants_.clear();
    lines_->free_children();
    panel.set_visible(false);
}

void DuelPanel::take(const DuelParticipant& who) {
    if (!panel.visible()) return;
    Line*& line = participants_[who.obj];
    if (!line) line = &lines_->make<Line>();
    line->show(who);
}

}  // namespace kv
