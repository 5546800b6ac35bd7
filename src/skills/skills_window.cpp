/*
 * Shows the player's skills and actions on three tabs, and lets him use one or put it on the
 * shortcut bar. The server's list goes into skills_; fill() turns the current tab into choices_
 * and one row for each, and choose() lights a row and draws its details. The buttons act on
 * chosen_ through bar_, which ready() sets and which also gives names, icons and cooldowns. Apart
 * from that, prepare_icons() works through new skills a few at a time, so that drawing the rows is
 * quick.
 */
#include "skills/skills_window.h"

#include <algorithm>
#include <cmath>

#include "core/game_data.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "core/tables.h"
#include "engine/base/text.h"
#include "engine/ui/label.h"
#include "faces/pet.h"
#include "kit/skill_level.h"
#include "kit/ui_style.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "skills/shortcut_bar.h"
#include "skills/skill_messages.h"
#include "skills/skill_row.h"

namespace kv {
namespace {

// The number is the action's id in the shortcut, and the order here is the order on the tab.
constexpr std::pair<std::int32_t, const char*> USUAL_ACTIONS[]{
    {2, "Атака"},      {0, "Сесть/Встать"},      {1, "Бег/Шаг"},
    {4, "След. цель"}, {5, "Поднять"},           {10, "Продажа"},
    {28, "Покупка"},   {61, "Пакетная продажа"}, {38, "Ездовое"}};

Phrase kind_name(const std::string& operate) {
    constexpr std::pair<std::string_view, const char*> KINDS[]{
        {"active", "Активное"}, {"passive", "Пассивное"}, {"toggle", "Переключаемое"}};
    for (const auto& [kind, name] : KINDS)
        if (kind == operate) return name;
    // A type that the table lacks is shown as the data spells it.
    return as_is(operate);
}

// A level without an enchant route is told as a plain level.
Phrase level_and_way(GameData& data, const Shortcut& skill) {
    const std::string way = data.skill_enchant_route(skill.id, skill.level);
    if (way.empty()) return level_phrase(skill.level);
    return {"заточка +%d: %s", enchant_step(skill.level), way};
}

}  // namespace

SkillsWindow::SkillsWindow() : WindowModule("Умения") {
    constexpr Vec2 LIST{460, 380}, DETAILS{300, 380};
    window.dock({0.5f, 0}, {0, 70});  // above the shortcut bar
    // The tab's index is kept in tab_ and compared with ACTIVE, PASSIVE and ACTIONS, so the order
    // of the titles must match them.
    const std::vector<std::string> TABS{"Активные", "Пассивные", "Действия"};
    window.body.make<Tabs>(TABS, [this](int tab) {
        tab_ = tab;
        list_->scroll_to({0, 0});
        fill();
    });
    auto& halves = window.body.make<Row>();
    list_ = &halves.make<ScrollArea>();
    list_->set_min_size(LIST);
    rows_ = &list_->make<Grid>(2);

    auto& details = halves.make<Panel>(UiStyle::panel(0.5f, 10));
    details.set_min_size(DETAILS);
    auto& column = details.make<Column>();
    head_ = &column.make<Column>();
    facts_ = &expand(column.make<ScrollArea>(), 1, 1).make<Column>(6);
    buttons_ = &column.make<Row>();
    const auto add = [this](const char* text, Task press) {
        expand(buttons_->make<PushButton>(text, std::move(press), Vec2(0, 56), 18.0f));
    };
    // Both buttons read bar_ and chosen_ when pressed, not now: bar_ isn't set until ready().
    add("Использовать", [this] { bar_->orders.use(chosen_.shortcut); });
    add("На панель", [this] {
        close();
        bar_->assign(chosen_.shortcut, chosen_.name.say([this](const std::string& text) {
            return translated(text);
        }));
    });
}

void SkillsWindow::ready() {
    // Used without a check, so the shortcut bar's module must exist by now.
    bar_ = &module<ShortcutBar>(*this)->model();
    // While the bar waits for him to pick a cell, the same command calls that off instead of
    // opening the window.
    register_window("skills", [this] { bar_->picking() ? bar_->cancel_pick() : toggle(); });
    service<Net>().on(*this, &SkillsWindow::take_list);
    service<I18n>().changed.connect(*this, [this] {
        if (is_open()) fill();
    });
}

void SkillsWindow::open() {
    WindowModule::open();
    // Asked again at each opening as long as there are no skills; fill() shows what is known
    // meanwhile.
    if (skills_.empty()) service<Net>().send(SkillListRequest{});
    fill();
}

// --- what the server tells ---

void SkillsWindow::take_list(const SkillList& list) {
    // Tells an empty list from one that hasn't come, for the text that fill() shows in its place.
    told_ = true;
    skills_.clear();
    // The message has the passive flag first and the id third, while an entry starts with the id;
    // the names here keep them from being mixed up.
    for (const auto& [passive, level, id, disabled] : list.skills)
        skills_.push_back({id, level, passive, disabled});
    // Stable, so entries with the same id stay in the server's order.
    std::ranges::stable_sort(skills_, {}, &SkillEntry::id);

    // Looked at before new pairs are added. If some were still waiting, a later round of
    // prepare_icons() is already due and will take the new ones too; a second chain would double
    // the work in each frame.
    const bool idle = unprepared_.empty();
    for (const SkillEntry& skill : skills_)
        if (prepared_.emplace(skill.id, skill.level).second)
            unprepared_.emplace_back(skill.id, skill.level);
    if (idle) prepare_icons();
    if (is_open()) fill();
}

// A few in each frame, so that the window opens at once.
void SkillsWindow::prepare_icons() {
    constexpr int A_FRAME = 6;
    constexpr double PATIENCE = 0.5;  // while the table is read
    auto& data = service<GameData>();
    service<HangWatch>().at(HangWatch::PHASE_SKILLS);
    // Ends the chain; take_list() starts it again when new pairs come.
    if (unprepared_.empty()) return;
    if (!service<Tables>().is_read(data.table_path("skills"))) {
        after(PATIENCE, [this] { prepare_icons(); });
        return;
    }
    // Twenty waiting skills take four frames: 6, 6, 6 and 2.
    for (int i = 0; i < A_FRAME && !unprepared_.empty(); ++i) {
        // A copy, not a reference, because the pair is removed before it is used.
        const auto [id, level] = unprepared_.back();
        unprepared_.pop_back();
        // The icon returned isn't needed here; the call is made to have the loading done before a
        // row asks for it.
        data.skill_icon(id, level);
    }
    next_frame([this] { prepare_icons(); });
}

// --- the list ---

std::vector<SkillsWindow::Choice> SkillsWindow::actions() const {
    std::vector<Choice> choices;
    for (const auto& [id, name] : USUAL_ACTIONS) choices.push_back({{Shortcut::ACTION, id}, name});
    // The pet's actions follow the usual ones, and only if there is a module for the pet. Their
    // names come from it and are shown untranslated.
    if (const auto* pet = module<PetFace>(*this))
        for (const auto& [id, name, skill] : pet->pet_actions())
            choices.push_back({{Shortcut::ACTION, id}, as_is(name), true, skill});
    return choices;
}

std::vector<SkillsWindow::Choice> SkillsWindow::skills_of_tab() const {
    std::vector<Choice> choices;
    // Passive skills go to their own tab and the rest to the active one. A passive skill never
    // counts as usable, so it gets no buttons; neither does one that the server has disabled.
    for (const auto& [id, level, passive, disabled] : skills_)
        if (passive == (tab_ == PASSIVE)) {
            const Shortcut skill{Shortcut::SKILL, id, level};
            choices.push_back(
                {skill, as_is(bar_->shortcuts.look(skill).name), !passive && !disabled});
        }
    return choices;
}

TexturePtr SkillsWindow::icon_of(const Choice& choice) const {
    // A pet's action is shown with the icon of its skill at level 1; without such a skill or icon,
    // the action's own look serves.
    TexturePtr icon =
        choice.pet_skill > 0 ? service<GameData>().skill_icon(choice.pet_skill, 1) : nullptr;
    return icon ? icon : bar_->shortcuts.look(choice.shortcut).icon;
}

void SkillsWindow::fill() {
    choices_ = tab_ == ACTIONS ? actions() : skills_of_tab();
    rows_->free_children();
    constexpr Vec2 ROW{216, 64};
    // One column when there is only the message, so that it gets the whole width.
    rows_->set_columns(choices_.empty() ? 1 : 2);
    for (std::size_t i = 0; i < choices_.size(); ++i) {
        const auto& [shortcut, name, usable, pet_skill] = choices_[i];
        // The row remembers an index, not the choice. That holds because the old rows are freed
        // whenever choices_ is replaced.
        auto& row = rows_->make<SkillRow>(icon_of(choices_[i]), name, [this, i] { choose(i); });
        row.set_min_size(ROW);
        if (!usable) row.name.set_colour(DIM);
        if (shortcut.type == Shortcut::SKILL) row.add_note(level_phrase(shortcut.level));
    }
    if (choices_.empty())
        expand(rows_->make<Paragraph>(told_ ? "Нет умений" : "Список умений загружается...", 20,
                                      TEXT));
    // The level is not compared, so a skill that has just been raised stays chosen. If the choice
    // isn't on this tab, the first row is taken.
    const auto same = std::ranges::find_if(choices_, [this](const Choice& choice) {
        return choice.shortcut.type == chosen_.shortcut.type &&
               choice.shortcut.id == chosen_.shortcut.id;
    });
    choose(same == choices_.end() ? 0 : static_cast<std::size_t>(same - choices_.begin()));
}

void SkillsWindow::choose(std::size_t index) {
    head_->free_children();
    facts_->free_children();
    // At once what they will be: hidden for a moment, they would lose the finger that presses them.
    buttons_->set_visible(index < choices_.size() && choices_[index].usable);
    // An empty tab ends here with the buttons hidden. chosen_ keeps its old value, so going back
    // to the earlier tab finds the same row again.
    if (index >= choices_.size()) return;
    // The cast holds because the rows are all SkillRow once there are choices; the paragraph for
    // an empty tab never gets this far.
    for (std::size_t i = 0; i < choices_.size(); ++i)
        static_cast<SkillRow&>(*rows_->children()[i]).set_on(i == index);
    // A copy, since the buttons use it later and choices_ may be refilled by then.
    chosen_ = choices_[index];
    show_details(chosen_);
}

// --- the chosen one ---

void SkillsWindow::show_details(const Choice& choice) {
    choice.shortcut.type == Shortcut::ACTION ? describe_action(choice) : describe_skill(choice);
}

void SkillsWindow::describe_action(const Choice& action) {
    auto& data = service<GameData>();
    const SkillData skill = action.pet_skill > 0 ? data.skill(action.pet_skill) : SkillData();
    make_skill_head(*head_, icon_of(action), action.name,
                    action.pet_skill > 0 ? "Умение питомца" : "Действие");
    // Without data for the pet's skill, the description of the action itself is told.
    tell_story(skill.id > 0 ? skill.desc : data.action(action.shortcut.id).desc);
}

void SkillsWindow::describe_skill(const Choice& choice) {
    auto& data = service<GameData>();
    const auto& [type, id, level] = choice.shortcut;
    make_skill_head(*head_, bar_->shortcuts.look(choice.shortcut).icon, choice.name,
                    level_and_way(data, choice.shortcut));
    SkillData skill = data.skill(id, level);
    // An enchanted level may have no description of its own. Then all the facts below come from
    // the highest level that skill_max_level() gives, while the heading keeps the real one.
    if (skill.desc.empty() && level > LAST_PLAIN_LEVEL)
        skill = data.skill(id, data.skill_max_level(id));
    // An operate equal to the default means that the data says nothing of the type; on this tab
    // the server's flag has already settled it.
    const bool untold = tab_ == PASSIVE && skill.operate == SkillData().operate;
    tell("Тип:", kind_name(untold ? "passive" : skill.operate));
    if (skill.mp > 0) tell("МП:", std::to_string(skill.mp));
    if (skill.hp > 0) tell("HP:", std::to_string(skill.hp));
    if (skill.range > 0) tell("Дальность:", std::to_string(skill.range));
    // Rounded up, so 4.2 seconds read as 5 and the last moment as 1, not 0. It is the time left
    // when the details were drawn.
    if (const auto rest = bar_->shortcuts.cooldown(choice.shortcut))
        tell("Откат:", {"%d с", static_cast<int>(std::ceil(rest->seconds))});
    // Passive skills are never usable, so there the remark would say nothing.
    if (tab_ == ACTIVE && !choice.usable) facts_->make<Paragraph>("Сейчас недоступно", 16, BAD);
    tell_story(skill.desc);
}

void SkillsWindow::tell(const char* what, Phrase value) {
    auto& line = facts_->make<Row>();
    expand(line.make<Label>(what, 17, DIM));
    line.make<Label>(std::move(value), 17, TEXT);
}

void SkillsWindow::tell_story(const std::string& text) {
    const std::string story = text::trim(text);
    // The data may hold the word "none" for no description; then the divider is left out as well.
    if (story.empty() || story == "none") return;
    make_divider(*facts_);
    facts_->make<Paragraph>(as_is(story), 17, TEXT);
}

}  // namespace kv
