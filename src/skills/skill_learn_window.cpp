/*
 * Lets the player learn skills, or enchant those he has, from offers that the server sends. A list
 * message sets enchants_ and offers_, then start() opens the window and fill() draws the rows.
 * choose() asks the server for the price of one offer; an answer that passes waits_for() goes to
 * show(), which draws the details and enables the button. From there act() leads to send(), and
 * take_message() reports the outcome. enchants_ decides which requests go out and whether kind_
 * counts, so it has to be set before the rows are drawn.
 */
#include "skills/skill_learn_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "kit/deed_button.h"
#include "kit/forms.h"
#include "kit/items.h"
#include "kit/old_questions.h"
#include "kit/server_message.h"
#include "kit/skill_level.h"
#include "kit/ui_style.h"
#include "net/net.h"
#include "skills/skill_messages.h"
#include "skills/skill_row.h"
#include "world/own_character.h"

namespace kv {

SkillLearnWindow::SkillLearnWindow() : WindowModule("Изучение умений") {
    constexpr Vec2 LIST{480, 500}, DETAILS{400, 500};
    points_ = &window.bar.head.make<Label>("", 19, DIM);
    auto& halves = window.body.make<Row>(12);
    list_ = &halves.make<List>(Phrase(), 6.0f);
    list_->set_min_size(LIST);
    auto& panel = halves.make<Panel>(UiStyle::panel(0.5f, 10));
    panel.set_min_size(DETAILS);
    auto& column = panel.make<Column>();
    details_ = &column.make<List>(Phrase(), 6.0f);
    status_ = &column.make<Paragraph>("", 18, TEXT);
    status_->set_align(Align::centre);
    action_ = &column.make<DeedButton>(
        "Изучить", [this] { act(); }, Vec2(0, 60), 22.0f);
    // act() reads chosen_ without checking it, so the button may be enabled only while something
    // is chosen. show() enables it, and fill() disables it when it drops the choice.
    action_->set_disabled(true);
}

void SkillLearnWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &SkillLearnWindow::take_learnable);
    net.on(*this, &SkillLearnWindow::take_enchantable);
    net.on(*this, &SkillLearnWindow::take_price);
    net.on(*this, &SkillLearnWindow::take_enchant_price);
    net.on(*this, &SkillLearnWindow::take_message);
    service<I18n>().changed.connect(*this, [this] {
        if (is_open()) fill();
    });
}

// --- what the server tells ---

void SkillLearnWindow::take_learnable(const LearnableSkills& list) {
    // Indexed by LearnableSkills::Kind, so the order must follow that enum: CLAN is 2 and gives
    // the third title. A kind outside the table gets the first title, but kind_ keeps the number
    // as it came, since it goes back to the server in the requests.
    constexpr const char* TITLES[]{"Изучение умений",  "Умения рыбалки", "Умения клана",
                                   "Умения дворянина", "Умения героя",   "Умения лидера клана",
                                   "Умения подписки"};
    enchants_ = false;
    kind_ = list.kind;
    offers_.clear();
    for (const auto& skill : list.skills) offers_.push_back({skill.id, skill.level, skill.cost});
    const bool known = kind_ >= 0 && kind_ < static_cast<int>(std::size(TITLES));
    window.bar.title.set_text(TITLES[known ? kind_ : 0]);
    start();
}

// kind_ keeps its value from the last learning list; its readers look at enchants_ first and leave
// it aside while enchanting.
void SkillLearnWindow::take_enchantable(const EnchantableSkills& list) {
    enchants_ = true;
    offers_.clear();
    for (const auto& [id, level, cost, exp] : list.skills)
        offers_.push_back({id, level, cost, exp});
    window.bar.title.set_text("Заточка умений");
    start();
}

// The mode is checked beside the id and level, since a price for learning may arrive after an
// enchanting list has replaced the offers. Learning has no chance of failure to show, hence the
// empty optional, and exp stays 0.
void SkillLearnWindow::take_price(const LearnableSkill& price) {
    if (!enchants_ && waits_for(price.id, price.level))
        show({price.id, price.level, price.cost}, {}, price.needs);
}

void SkillLearnWindow::take_enchant_price(const EnchantableSkill& price) {
    if (enchants_ && waits_for(price.id, price.level))
        show({price.id, price.level, price.cost, price.exp}, price.chance, price.needs);
}

void SkillLearnWindow::take_message(const ServerMessage& message) {
    constexpr std::int32_t NOTHING_MORE = 607, TOO_YOUNG = 750;
    constexpr std::int32_t SUCCESSES[]{277, 1440};
    constexpr std::int32_t FAILURES[]{276,  278,  NOTHING_MORE, TOO_YOUNG, 1441, 2074,
                                      1438, 1439, 1443,         1444,      1445};
    // Messages in neither table, and those that come while the window is closed, are left to
    // others; the status line tells only how learning or enchanting went.
    const bool good = std::ranges::count(SUCCESSES, message.id) > 0;
    if (!is_open() || (!good && std::ranges::count(FAILURES, message.id) == 0)) return;
    Value::List arguments;
    for (const auto& argument : message.arguments)
        arguments.emplace_back(shown_argument(*this, argument));
    say(as_is(service<GameData>().sysmsg(message.id, arguments)), good ? GOOD : BAD);
    // These two end a learning list: the offers go, and fill() then drops the choice and disables
    // the button. The words just said stay, because fill() does not touch the status line.
    if (enchants_ || (message.id != NOTHING_MORE && message.id != TOO_YOUNG)) return;
    offers_.clear();
    fill();
}

// --- the list ---

void SkillLearnWindow::start() {
    action_->set_text(enchants_ ? "Улучшить" : "Изучить");
    // A list that arrives while the window is open may follow a success or a failure, and the
    // player should still be able to read that message.
    if (!is_open()) say("");
    // send() looks at enchants_ when the question is answered, not when it is asked. A question
    // left open across a new list could therefore send the wrong kind of request.
    dismiss_questions(*this);
    open();
    fill();
}

void SkillLearnWindow::fill() {
    // Clan skills cost reputation, so the player's own SP would mislead here.
    const bool for_clan = !enchants_ && kind_ == LearnableSkills::CLAN;
    points_->set_text(for_clan ? Phrase()
                               : Phrase("SP: %s", group_digits(service<OwnCharacter>().info.sp)));
    list_->when_empty =
        enchants_ ? "Нет умений, которые можно улучшить." : "Нет умений, доступных для изучения.";
    list_->renew(offers_, [this](const Offer& offer) { add_row(offer); });
    // Keeps the choice across a new list, so that he can go on with the same skill. choose() asks
    // for the price again, even if the offer is the same as before, for the details have to be
    // drawn anew.
    const auto same =
        std::ranges::find_if(offers_, [this](const Offer& offer) { return follows_choice(offer); });
    if (same != offers_.end()) return choose(*same);
    chosen_.reset();
    action_->set_disabled(true);
    details_->rows.free_children();
    // With no offers at all, the list's own when_empty text says enough.
    if (!offers_.empty()) tell("Выберите умение слева.", DIM);
}

void SkillLearnWindow::add_row(const Offer& offer) {
    // The row holds a copy of the offer, as offers_ is refilled with each list. Only a press
    // clears the status line; the choice that fill() makes by itself leaves the last outcome
    // there.
    auto& row = list_->rows.make<SkillRow>(
        service<GameData>().skill_icon(offer.id, offer.level), as_is(name(offer)),
        [this, offer] {
            say("");
            choose(offer);
        },
        76.0f);
    row.name.set_colour(GOLD);
    row.add_note(level(offer), enchants_ ? GOLD : TEXT);
    row.add_note(price(offer), TEXT);
    row.set_on(chosen_ == offer);
}

// The next level of the skill that he has just learned or enchanted.
bool SkillLearnWindow::follows_choice(const Offer& offer) const {
    // When learning, the same id is enough: after level 3 of a skill, its level 4 is taken. When
    // enchanting, one id may stand in the list once for each way, so both levels must be enchanted
    // ones of the same way; from a plain level nothing tells which way he wants.
    if (!chosen_ || chosen_->id != offer.id) return false;
    return !enchants_ || (std::min(chosen_->level, offer.level) > LAST_PLAIN_LEVEL &&
                          enchant_way(chosen_->level) == enchant_way(offer.level));
}

void SkillLearnWindow::choose(const Offer& offer) {
    // Set before the request goes out, because waits_for() compares the answer with it.
    chosen_ = offer;
    // The rows stand in the order of offers_, one for each, so the counter pairs them. Adding
    // other children to the list's rows would break this.
    for (std::size_t i = 0; const auto& row : list_->rows.children())
        static_cast<SkillRow&>(*row).set_on(offers_[i++] == offer);
    // Until the price has come, he can't send a request whose cost he hasn't seen.
    action_->set_disabled(true);
    details_->rows.free_children();
    tell("Загрузка...", DIM);
    auto& net = service<Net>();
    if (enchants_)
        net.send(EnchantableSkillRequest{offer.id, offer.level});
    else
        net.send(LearnableSkillRequest{offer.id, offer.level, kind_});
}

// Else it is a late answer, for another choice.
bool SkillLearnWindow::waits_for(std::int32_t id, std::int32_t level) const {
    // The answers carry no kind, so id and level are all there is to compare. The level is needed
    // too: two ways of enchanting one skill differ only in it.
    return chosen_ && chosen_->id == id && chosen_->level == level;
}

// --- the chosen one ---

void SkillLearnWindow::show(const Offer& price, std::optional<int> chance,
                            const std::vector<SkillNeed>& needs) {
    constexpr int FAIR = 50;  // percent
    auto& data = service<GameData>();
    const UserInfo& own = service<OwnCharacter>().info;
    // Red marks what he lacks. While obj_id is 0 there is no character to compare with, so nothing
    // is marked. This is only a colour: the button is enabled either way, and the server has the
    // last word.
    const auto enough = [&own](bool is_enough) {
        return is_enough || own.obj_id == 0 ? TEXT : BAD;
    };
    details_->scroll_to({0, 0});
    details_->rows.free_children();
    make_skill_head(details_->rows, data.skill_icon(price.id, price.level), as_is(name(price)),
                    level(price), price.level > LAST_PLAIN_LEVEL ? GOLD : DIM);
    if (const std::string story = data.skill(price.id, price.level).desc; !story.empty())
        tell(as_is(story));
    make_divider(details_->rows);
    // For a clan the cost is reputation; it is shown without comparing it with what the clan has.
    if (!enchants_ && kind_ == LearnableSkills::CLAN)
        tell({"Репутация клана: %s", group_digits(price.cost)});
    else
        tell({"SP: %s (есть %s)", group_digits(price.cost), group_digits(own.sp)},
             enough(own.sp >= price.cost));
    if (price.exp > 0) tell({"Опыт: %s", group_digits(price.exp)}, enough(own.exp >= price.exp));
    // Learning passes no chance, and a negative one is not shown either. From 50 on it is green:
    // 50 is, 49 is not.
    if (chance && *chance >= 0) tell({"Шанс успеха: %d%%", *chance}, *chance >= FAIR ? GOOD : TEXT);
    for (const SkillNeed& need : needs)
        if (need.item > 0) tell_need(need);
    if (enchants_) tell("При неудаче уровень умения сбрасывается до исходного.", DIM);
    action_->set_disabled(false);
    action_->rest();
}

void SkillLearnWindow::tell(Phrase text, Colour colour) {
    details_->rows.make<Paragraph>(std::move(text), 18, colour);
}

void SkillLearnWindow::tell_need(const SkillNeed& need) {
    // With 3 owned of 5 needed the line is red, with 5 of 5 it is not. An inventory with nothing
    // in it isn't held against him, as its contents may not have come yet.
    const Items& items = inventory(*this);
    const std::int64_t owned = count_owned(items, need.item);
    auto& line = details_->rows.make<Row>();
    line.make<IconSlot>(service<GameData>().item_icon(need.item), 40.0f);
    expand(line.make<Paragraph>(
        Phrase("%s - %d из %d", item_name(*this, need.item), owned, need.count), 17,
        owned >= need.count || items.empty() ? TEXT : BAD));
}

void SkillLearnWindow::say(Phrase text, Colour colour) {
    status_->set_text(std::move(text));
    status_->set_colour(colour);
}

// --- what the player does ---

void SkillLearnWindow::act() {
    // Learning is sent at once; enchanting is confirmed first, because a failure costs him the
    // levels gained.
    if (!enchants_) return send(*chosen_);
    // The level is a phrase with arguments of its own, so it is made into plain text in the
    // player's language before it goes into the question.
    const std::string next =
        level(*chosen_).say([this](const std::string& text) { return translated(text); });
    // The question keeps its own copy of the offer, since chosen_ may change or be emptied before
    // he answers.
    confirm(*this, {"Улучшить умение «%s»?\n%s", name(*chosen_), next},
            [this, offer = *chosen_] { send(offer); });
}

void SkillLearnWindow::send(const Offer& offer) {
    auto& net = service<Net>();
    if (enchants_)
        net.send(SkillEnchantRequest{offer.id, offer.level});
    else
        net.send(LearnRequest{offer.id, offer.level, kind_});
    say("Отправлено серверу...");
    // Only show() enables it again, after a fresh price, so one press can't send the request
    // twice.
    action_->set_disabled(true);
}

// --- words ---

std::string SkillLearnWindow::name(const Offer& offer) const {
    // A skill without a name in the game data is still listed, by its number.
    const std::string name = service<GameData>().skill(offer.id, offer.level).name;
    return name.empty() ? service<I18n>().t("Умение #%d", offer.id) : name;
}

Phrase SkillLearnWindow::level(const Offer& offer) const {
    if (offer.level <= LAST_PLAIN_LEVEL) return {"Ур. %d", offer.level};
    // Ways are counted from 0 in the level and from 1 on the screen: way 0 reads as 1.
    const int step = enchant_step(offer.level), way = enchant_way(offer.level) + 1;
    const std::string name = service<GameData>().skill_enchant_route(offer.id, offer.level);
    if (name.empty()) return {"Заточка +%d (путь %d)", step, way};
    // Only the first letter is raised, so "power" becomes "Power" and the rest stays as the data
    // has it.
    return {"Заточка +%d (путь %d): %s", step, way,
            text::upper(text::part(name, 0, 1)) + text::part(name, 1)};
}

Phrase SkillLearnWindow::price(const Offer& offer) const {
    const std::string cost = group_digits(offer.cost);
    if (!enchants_ && kind_ == LearnableSkills::CLAN) return {"Репутация: %s", cost};
    if (offer.exp == 0) return {"SP: %s", cost};
    return {"SP: %s   Опыт: %s", cost, group_digits(offer.exp)};
}

}  // namespace kv
