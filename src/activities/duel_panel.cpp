/*
 * Shows a duel in a panel, first as an announcement with a time limit, then with a line for each
 * participant. Messages from the server drive it: prepare clears the panel and shows it, start
 * stops the time limit and offers surrender, take adds or renews a line, and end clears
 * everything. The player's own request and surrender are sent from here too.
 */
#include "activities/duel_panel.h"

#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "kit/forms.h"
#include "kit/hud_guest.h"
#include "kit/old_questions.h"
#include "kit/palette.h"
#include "kit/peoples.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/net.h"

namespace kv {

constexpr float WIDTH = 236;  // of all lines

// How one of those who fight stands: a name over three bars, or on a single one.
class DuelPanel::Line : public Column {
public:
    Line() : Column(2), name_(make<Label>("", 14, TEXT)) {
        name_.set_ellipsis(true);
        for (StatBar* bar : {&cp_, &hp_, &mp_}) bar->set_min_size({0, 13});
    }
    void show(const DuelParticipant& who) {
        who_ = who.name;
        const std::string all =
            fill("%s  %s %d", who.name, peoples::class_title(*this, who.class_id), who.level);
        name_.set_text(as_is(all));
        set_tooltip(all);
        cp_.set_value(who.cp, who.max_cp);
        hp_.set_value(who.hp, who.max_hp);
        mp_.set_value(who.mp, who.max_mp);
    }
    // A thin line keeps only its life bar, so the name moves onto that. It is the name last given
    // to show(), which therefore has to be called first.
    void set_thin(bool on) {
        for (Control* part : std::initializer_list<Control*>{&name_, &cp_, &mp_})
            part->set_visible(!on);
        hp_.set_text(on ? who_ : "");
    }

private:
    // Made in the order of declaration, which puts the name above the three bars.
    Label& name_;
    StatBar &cp_ = make<StatBar>(UiStyle::CP, 11.0f), &hp_ = make<StatBar>(UiStyle::HP, 11.0f),
            &mp_ = make<StatBar>(UiStyle::MP, 11.0f);
    std::string who_;
};

// The initialiser of title_ makes the Column that lines_ then looks up, so these members must keep
// their order in the class.
DuelPanel::DuelPanel()
    : panel_(make<Panel>()),
      title_(expand(panel_.make<Column>(4).make<Row>().make<Label>("", 17, GOLD))),
      lines_(panel_.child<Column>()->make<Grid>(1, Vec2(4))) {
    constexpr float BELOW_MAP = 230, BESIDE_SKILLS = 110;
    panel_.make<HudGuest>(Vec2(1, 0), Vec2(BESIDE_SKILLS, BELOW_MAP));
    panel_.catches = Catch::stop;
    panel_.set_visible(false);
    lines_.set_min_size({WIDTH, 0});
    surrender_ = &title_.parent()->make<PushButton>(
        "Сдаться",
        [this] {
            confirm(*this, "Сдаться в дуэли?", [this] { service<Net>().send(DuelSurrender{}); });
        },
        Vec2(110, 40), 16);
}

void DuelPanel::ready() {
    panel_.set_style(Box::panel, service<UiStyle>().window(0.6f, 6));
    panel_.child<HudGuest>()->let_drag(*title_.parent_control(), next_window_id());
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
    // Clears what an earlier duel may have left, its timer included.
    end({});
    show(duel.parties, false);
    // If no start arrives within 30 seconds, the panel goes away by itself.
    patience_ = after(PATIENCE, [this] { end({}); });
}

void DuelPanel::start(const DuelStart& duel) {
    // Otherwise the timer set by prepare() would clear the panel in the middle of the fight.
    patience_.stop();
    show(duel.parties, true);
}

void DuelPanel::show(std::int32_t parties, bool fighting) {
    const bool whole = parties == 1;
    title_.set_text(fighting ? whole ? "Дуэль групп" : "Дуэль"
                    : whole  ? "Дуэль групп  (приготовьтесь)"
                             : "Дуэль  (приготовьтесь)");
    surrender_->set_visible(fighting);
    panel_.set_visible(true);
}

void DuelPanel::end(const DuelEnd&) {
    // The question about surrender may still be open when the duel ends.
    dismiss_questions(*this);
    patience_.stop();
    // The map points to children of lines_, so both are emptied together; a pointer left behind
    // would lead take() to a freed line.
    participants_.clear();
    lines_.free_children();
    panel_.set_visible(false);
}

void DuelPanel::take(const DuelParticipant& who) {
    constexpr std::size_t TWO_COLUMNS = 10;  // as many thin lines at the most
    // Outside a duel the panel is hidden, and a late message must not leave a line in it for the
    // next one.
    if (!panel_.visible()) return;
    // For a new id this puts a null pointer into the map, which the next line fills; a known id
    // keeps its line.
    Line*& line = participants_[who.obj];
    if (!line) line = &expand(lines_.make<Line>());
    line->show(who);
    const std::size_t count = participants_.size();
    // One participant gets one column, 2 to 10 get two and more get three, so 11 stand in four
    // rows. From the third on, all lines turn thin, those already shown among them.
    lines_.set_columns(count == 1 ? 1 : count <= TWO_COLUMNS ? 2 : 3);
    for (const auto& [obj, shown] : participants_) shown->set_thin(count > 2);
}

}  // namespace kv
