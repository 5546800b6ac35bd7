/*
 * Shows the state of the pet: gauges, stats, effects and command buttons. The constructor builds
 * the fixed parts, and renew() fills them from PetInfo or, when there is no pet, hides them and
 * leaves just the headline. Command buttons are the exception, being rebuilt when the commands
 * differ from those last shown. The line about a chosen effect has its own timer, since its time
 * runs down without any news from the server.
 */
#include <algorithm>

#include "activities/pet.h"
#include "activities/pet_page.h"
#include "activities/pet_panel.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_area.h"
#include "kit/effect_row.h"
#include "kit/palette.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"

namespace kv {
namespace {

// A caption and the member of PetInfo it shows, so that one loop can print them.
struct Stat {
    const char* name;
    std::int32_t PetInfo::*value;
};
// Both the constructor and show_stats() follow this table, so a new line here is enough for a new
// stat. The order here is the order on the page.
constexpr Stat STATS[]{{"Физ. атк.", &PetInfo::patk},          {"Физ. защ.", &PetInfo::pdef},
                       {"Маг. атк.", &PetInfo::matk},          {"Маг. защ.", &PetInfo::mdef},
                       {"Точность", &PetInfo::accuracy},       {"Уклонение", &PetInfo::evasion},
                       {"Крит.", &PetInfo::critical},          {"Скорость", &PetInfo::speed},
                       {"Скор. атк.", &PetInfo::attack_speed}, {"Скор. маг.", &PetInfo::cast_speed},
                       {"SP", &PetInfo::skill_points}};

// The share of the level that is done, from 0 to 1. With begin 1000, end 3000 and experience 1500
// it is 500 / 2000 = 0.25. A level without length gives 0 rather than a division by zero.
float progress(const PetLevel& level) {
    const double whole = static_cast<double>(level.end) - static_cast<double>(level.begin);
    const double done = static_cast<double>(level.experience) - static_cast<double>(level.begin);
    return whole > 0 ? static_cast<float>(std::clamp(done / whole, 0.0, 1.0)) : 0;
}

class StatusPage : public PetPage {
public:
    explicit StatusPage(Pet& pet) : pet_(pet) {
        head_ = &make<Label>("", 20, TEXT);
        auto& facts = make<Row>(24);
        bars_ = &expand(facts.make<Grid>(2, Vec2(10, 8)));
        hp_ = add_bar("HP", UiStyle::HP);
        mp_ = add_bar("MP", UiStyle::MP);
        // The caption is kept, because renew() names it by the kind of creature and hides it along
        // with the bar.
        fed_ = add_bar("", PetPanel::FED, &fed_name_);
        experience_ = add_bar("Опыт", UiStyle::EXP);
        auto& stats = expand(facts.make<Grid>(4, Vec2(16, 4)));
        const auto add_stat = [&stats](const char* name, Label** caption = nullptr) {
            auto& label = stats.make<Label>(name, 16, DIM);
            if (caption) *caption = &label;
            return &expand(stats.make<Label>("", 16, TEXT));
        };
        // Fills stats_ in the order of STATS; show_stats() relies on the equal indices. The weight
        // comes after them and is kept apart, as it is made of two numbers.
        for (const Stat& stat : STATS) stats_.push_back(add_stat(stat.name));
        load_ = add_stat("Вес", &load_name_);

        make_divider(*this);
        auto& title = make<Row>(16);
        title.make<Label>("Эффекты", 19, GOLD);
        detail_ = &expand(title.make<Label>("", 16, DIM));
        detail_->set_ellipsis(true);
        effects_ = &make<EffectRow>(40.0f, [this](EffectCell& cell) { tap(cell); });
        none_ = &make<Label>("Нет баффов и дебаффов", 16, DIM);

        make_divider(*this);
        make<Label>("Команды", 19, GOLD);
        commands_ = &make<Wrap>();
    }

    void ready() override {
        // Twice a second keeps the time left of the chosen effect moving.
        every(0.5, [this] { show_detail(); });
    }

    void renew() override {
        const PetInfo* info = pet_.info();
        // Must run before the parts are filled, since it shows every child again and
        // show_effects() then hides the note about no effects where needed. The cast relies on
        // each child being a Control.
        for (const auto& child : children())
            if (auto* control = static_cast<Control*>(child.get()); control != head_)
                control->set_visible(info);
        if (!info) return head_->set_text("Питомец не вызван");
        head_->set_text(pet_.is_dead() ? "%s, уровень %d  (мёртв)" : "%s, уровень %d", pet_.name(),
                        info->level.level);
        const PetGauges& gauges = info->gauges;
        hp_->set_value(gauges.hp, std::max(gauges.max_hp, 1));
        mp_->set_value(gauges.mp, std::max(gauges.max_mp, 1));
        fed_->set_value(gauges.fed, std::max(gauges.max_fed, 1));
        fed_name_->set_text(pet_.is_pet() ? "Сытость" : "Время");
        // A servitor that stays has a max_fed of 0, and then neither the bar nor its caption has
        // anything to say.
        for (Control* part : {static_cast<Control*>(fed_), static_cast<Control*>(fed_name_)})
            part->set_visible(gauges.max_fed > 0);
        experience_->set_value(progress(info->level), 1);
        // The same share as on the bar, in percent: 0.25 reads 25.00%.
        experience_->set_text(fill("%.2f%%", 100 * progress(info->level)));
        show_stats(*info);
        show_commands();
        show_effects();
    }

private:
    StatBar* add_bar(const char* name, Colour colour, Label** caption = nullptr) {
        auto& label = bars_->make<Label>(name, 17, DIM);
        if (caption) *caption = &label;
        auto& bar = expand(bars_->make<StatBar>(colour));
        bar.set_min_size({0, 24});
        return &bar;
    }

    void show_stats(const PetInfo& info) {
        for (std::size_t i = 0; i < stats_.size(); ++i)
            stats_[i]->set_text(group_digits(info.*STATS[i].value));
        load_->set_text("%s / %s", group_digits(info.load), group_digits(info.max_load));
        // Weight is for pets alone. Caption and number are hidden together, so that neither is
        // left by itself in the grid.
        for (Label* part : {load_, load_name_}) part->set_visible(pet_.is_pet());
    }

    void show_commands() {
        const auto& now = pet_.commands();
        // Pressing a button would be unreliable if gauges kept replacing it, so equal commands
        // leave the buttons alone. The test for no children lets the first pass through even when
        // there are no commands, as the button for selecting is still to be made.
        if (!commands_->children().empty() && now == shown_commands_) return;
        shown_commands_ = now;
        commands_->free_children();
        auto& data = service<GameData>();
        for (const PetAction& command : now)
            commands_
                ->make<PushButton>(
                    as_is(command.name), [this, id = command.id] { pet_.order(id); }, Vec2(150, 56),
                    18.0f)
                .set_icon(data.icon_texture(data.action(command.id).icon), 36);
        // Not one of the pet's commands, so it is added again after each rebuild.
        commands_->make<PushButton>(
            "Выделить", [this] { pet_.select(); }, Vec2(150, 56), 18.0f);
    }

    void show_effects() {
        effects_->show(pet_.effects());
        none_->set_visible(pet_.effects().empty());
        // Comes after the cells are renewed, because it looks for the chosen effect among them.
        show_detail();
    }

    void tap(const EffectCell& cell) {
        constexpr int SAME_TAP_MS = 300;
        const std::int64_t now = tree().clock().ms();
        // Taps in quick succession count as one, or the second would undo the choice. After a tap
        // at 1000 ms one at 1200 is ignored, and one at 1400 counts.
        if (now - tapped_ms_ < SAME_TAP_MS) return;
        tapped_ms_ = now;
        const int skill = cell.effect().skill;
        // A second tap on the same effect drops the choice; 0 stands for none.
        chosen_ = chosen_ == skill ? 0 : skill;
        show_detail();
    }

    void show_detail() {
        const EffectCell* cell = effects_->find(chosen_);
        // No cell means that nothing is chosen or that the effect has ended. chosen_ is left as it
        // is, so the details return if the same effect does.
        if (!cell)
            return detail_->set_text(
                pet_.effects().empty() ? Phrase() : Phrase("коснитесь иконки - название и время"));
        const LastingEffect& effect = cell->effect();
        std::string name = service<GameData>().skill(effect.skill, effect.shown_level(*this)).name;
        // A skill without a name in the data is shown by its number.
        if (name.empty()) name = service<I18n>().t("Умение #%d", effect.skill);
        detail_->set_text(as_is(
            fill("%s, %s - %s", name, effect.level_text(*this), effect.exact_time_left(*this))));
    }

    Pet& pet_;
    Label *head_, *fed_name_ = nullptr, *load_name_ = nullptr, *load_, *detail_, *none_;
    std::vector<Label*> stats_;  // as in STATS
    Grid* bars_;
    StatBar *hp_, *mp_, *fed_, *experience_;
    EffectRow* effects_;
    Wrap* commands_;
    std::vector<PetAction> shown_commands_;
    int chosen_ = 0;  // skill of an effect
    // Far enough below zero that a tap counts even when the clock reads 0.
    std::int64_t tapped_ms_ = -1000;
};

}  // namespace

std::unique_ptr<PetPage> pet_status_page(Pet& pet) { return std::make_unique<StatusPage>(pet); }

}  // namespace kv
