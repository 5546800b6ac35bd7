/*
 * Lets the player make up a character and asks the server for it. Cards and steppers hold a
 * pointer to the member of choice_ they change; a press writes through it in pick(), and refresh()
 * then paints cards, texts, stats and the figure on the stage anew from choice_. create() sends
 * the choice and starts patience_, which is what waiting() reads; confirm() starts it again for
 * the list that should follow, and fail() or find_created() stops it. asked_name_ outlives the
 * timer, so a character that turns up late is still recognised.
 */
#include "lobby/creation_form.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/scroll_area.h"
#include "faces/sound.h"
#include "kit/lobby_ui.h"
#include "kit/peoples.h"
#include "kit/widgets.h"
#include "lobby/lobby_stage.h"
#include "net/game_client.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr float EDGE = 24;
constexpr double PATIENCE = 20;  // seconds, with the server's answer
constexpr Colour FAILURE = Colour::hex(0xff9a80), PROGRESS = Colour::hex(0xf0d890);

}  // namespace

// The widget pointers stay null until ready() has built them, so open() and choose() must come
// after it.
CreationForm::CreationForm(LobbyStage& stage) : stage_(stage) { fill_parent(); }

// --- building ---

void CreationForm::ready() {
    // Building leaves the class cards, the steppers and the summary without text; the first
    // refresh(), by way of open() or choose(), fills them.
    build_races();
    build_looks();
    build_summary();
}

// Callers pass text that is already in the player's language, hence no second translation by the
// label.
void CreationForm::add_heading(Node& parent, const std::string& text) {
    parent.make<OutlinedLabel>(text::upper(text), 16, LobbyUi::GOLD_DIM).set_translates(false);
}

// The press handler copies part and value, as it lives on in the card. options_ keeps the card's
// address for refresh(), so a card must not be freed while the form is in use.
Card& CreationForm::add_option(Node& parent, Part part, int value, std::string text) {
    auto& card = parent.make<Card>(std::move(text), [this, part, value] { pick(part, value); });
    card.set_translates(false);
    card.set_ellipsis(true);
    options_.push_back({&card, part, value});
    return card;
}

void CreationForm::build_races() {
    auto& column = make<Column>(10);
    column.dock({0, 0}, Vec2(EDGE));
    column.set_min_size({176, 0});
    add_heading(column, peoples::sysstring_or(*this, 164, "Раса"));
    // The place in RACES becomes choice_.race and goes to the server as the race, so the order of
    // that table matters.
    for (int race = 0; race < std::ssize(peoples::RACES); ++race)
        add_option(column, &Choice::race, race, peoples::race_name(*this, race))
            .set_min_size({0, 64});
}

void CreationForm::build_looks() {
    auto& column = make<Column>(10);
    column.dock({0, 0}, {EDGE + 192, EDGE});
    column.set_min_size({300, 0});
    const auto text = [this](int id, const char* otherwise) {
        return peoples::sysstring_or(*this, id, otherwise);
    };

    auto& head = column.make<Row>(14);
    head.make<GhostButton>(
            "‹  " + text(161, "Назад"), [this] { left.emit(); }, 44, 18)
        .set_translates(false);
    expand(head.make<OutlinedLabel>("Новый персонаж", 22, LobbyUi::GOLD));

    add_heading(column, text(165, "Класс"));
    // 0 is the fighter and 1 the mystic. The cards get no text here because their titles and icons
    // depend on the race; refresh() sets them.
    for (int mystic = 0; mystic < 2; ++mystic)
        add_option(column, &Choice::mystic, mystic).set_min_size({0, 52});
    add_heading(column, text(166, "Пол"));
    auto& sexes = column.make<Row>(10);
    const std::string names[]{text(177, "Мужчина"), text(178, "Женщина")};
    for (int sex = 0; sex < 2; ++sex)
        expand(add_option(sexes, &Choice::sex, sex, names[sex])).set_min_size({0, 52});

    add_heading(column, service<I18n>().t("Внешность"));
    add_stepper(column, text(167, "Причёска"), &Choice::hair_style);
    add_stepper(column, service<I18n>().t("Цвет волос"), &Choice::hair_color);
    add_stepper(column, text(169, "Лицо"), &Choice::face);
}

// The number between the arrows starts empty; refresh() finds it through steppers_ and writes,
// say, "1 / 5".
void CreationForm::add_stepper(Node& parent, const std::string& title, Part part) {
    auto& row = parent.make<Row>(6);
    row.set_translates(false);
    expand(row.make<OutlinedLabel>(title, 19, LobbyUi::TEXT));
    // This helper may capture by reference since it is used up before the method returns. The
    // handler inside it outlives the method and therefore copies part and by.
    const auto arrow = [&](const char* text, int by) {
        row.make<GhostButton>(
               text, [this, part, by] { step(part, by); }, 48, 24)
            .set_min_size({46, 48});
    };
    arrow("‹", -1);
    auto& value = row.make<OutlinedLabel>("", 19, LobbyUi::GOLD);
    value.set_min_size({58, 0});
    value.set_align(Align::centre);
    arrow("›", 1);
    steppers_.push_back({&value, part});
}

void CreationForm::build_summary() {
    constexpr float WIDTH = 370;
    constexpr int GREATEST_STAT = 45;
    auto& column = make<Column>(10);
    // Bound to the right edge over the whole height: in a parent 1920 wide the column reaches from
    // 1920 - 370 - 24 = 1526 to 1896.
    column.set_anchors({1, 0, 1, 1});
    column.set_offsets({-WIDTH - EDGE, EDGE, -EDGE, -EDGE});

    title_ = &column.make<OutlinedLabel>("", 26, LobbyUi::GOLD);
    title_->set_translates(false);
    auto& scroll = column.make<ScrollArea>();
    // The description takes the spare height and scrolls, so a long one does not push the name and
    // the button off the screen.
    scroll.set_sizing({.expand_y = 1});
    description_ = &scroll.make<OutlinedLabel>("", 18, LobbyUi::TEXT);
    description_->set_wrap(true);
    description_->set_translates(false);
    description_->set_align(Align::start, Align::start);
    make_divider(column);
    auto& stats = column.make<Grid>(2, Vec2(20, 4));
    // refresh() pairs these rows with the start class's stats by index, so STAT_NAMES must have
    // the same order and no more entries than there are stats.
    for (const char* name : peoples::STAT_NAMES)
        stats_.push_back(&expand(stats.make<StatRow>(name, GREATEST_STAT)));

    name_ = &column.make<TextField>("Имя персонажа (латиница, 2-16)");
    name_->set_limit(peoples::LONGEST_NAME);
    name_->set_centred(true);
    name_->set_min_size({0, 56});
    name_->changed.connect(*this, &CreationForm::validate);
    // Submitting from the field goes straight to create(), past the button and its disabled state.
    name_->submitted.connect(*this, &CreationForm::create);
    hint_ = &column.make<Paragraph>("", 17, FAILURE);
    hint_->set_align(Align::centre);
    hint_->set_min_size({0, 46});  // two lines, so that nothing moves while the name is written
    create_ = &column.make<GoldButton>(
        "Создать персонажа", [this] { create(); }, 70, 26);
}

// --- choosing ---

int CreationForm::count(Part part) const {
    // Sex 1 has seven hair styles, sex 0 five. The last line answers 3 for whatever is not hair,
    // which fits the face; the other parts have no stepper and are not asked for.
    if (part == &Choice::hair_style) return choice_.sex ? 7 : 5;
    return part == &Choice::hair_color ? 4 : 3;
}

// Relies on pick() having put mystic back to 0 for a race without mystics; otherwise this would
// answer NO_CLASS.
int CreationForm::chosen_class() const {
    const auto& race = peoples::RACES[choice_.race];
    return choice_.mystic ? race.mystic : race.fighter;
}

// Writes one member, then brings the rest of choice_ in line with it before anything is shown. The
// race is remembered first, so that a new hair colour does not move the stage or start the theme
// again.
void CreationForm::pick(Part part, int value) {
    const int race = choice_.race;
    choice_.*part = value;
    if (peoples::RACES[choice_.race].mystic == peoples::NO_CLASS) choice_.mystic = 0;
    // The number of styles depends on the sex: going from sex 1 with style 6 to sex 0 gives min(6,
    // 5 - 1) = 4.
    choice_.hair_style = std::min(choice_.hair_style, count(&Choice::hair_style) - 1);
    if (auto* sounds = tree().find_service<SoundBoard>()) sounds->click();
    refresh(choice_.race == race ? Race::same : Race::changed);
}

void CreationForm::step(Part part, int by) {
    const int values = count(part);
    // Adding the count first keeps the sum from going below zero, where % would give a negative
    // result. One step back from 0 of 5 is (0 - 1 + 5) % 5 = 4, and one forward from 4 is 0.
    pick(part, (choice_.*part + by + values) % values);
}

// Paints everything from choice_ and changes nothing in it. Race::changed also moves the stage to
// the race's spot and starts its theme.
void CreationForm::refresh(Race race) {
    const auto& people = peoples::RACES[choice_.race];
    const bool has_mystics = people.mystic != peoples::NO_CLASS;
    for (const auto& [card, part, value] : options_) {
        card->set_on(choice_.*part == value);
        if (part != &Choice::mystic) continue;
        // For a race without mystics the mystic card stays in place but disabled, with a general
        // word for its title. Its id falls back to the fighter, so that the icon is looked up for
        // a real class.
        const bool exists = value == 0 || has_mystics;
        const int id = value && has_mystics ? people.mystic : people.fighter;
        card->set_disabled(!exists);
        card->set_text(exists ? peoples::class_title(*this, id)
                              : peoples::sysstring_or(*this, 176, "Волшебник"));
        card->set_icon(peoples::class_icon(*this, id), 30);
    }
    // Values count from 0 inside and from 1 on the screen.
    for (const auto& [value, part] : steppers_)
        value->set_text(fill("%d / %d", choice_.*part + 1, count(part)));

    const auto& i18n = service<I18n>();
    const auto& start = peoples::start_class(chosen_class());
    title_->set_text(peoples::race_name(*this, choice_.race) + "  ·  " +
                     peoples::class_title(*this, start.id));
    description_->set_text(i18n.t(people.description) + "\n\n" + i18n.t(start.description));
    for (std::size_t i = 0; i < stats_.size(); ++i) stats_[i]->show(start.stats[i]);

    if (race == Race::changed) {
        stage_.focus_race_spot(choice_.race);
        if (auto* sounds = tree().find_service<SoundBoard>())
            sounds->play_theme("create", people.key);
    }
    const PlayerLook look{
        .model = service<Appearance>().player_model(choice_.race, choice_.sex, start.id),
        .hair_style = choice_.hair_style,
        .hair_color = choice_.hair_color,
        .face = choice_.face};
    // Drops the angle to which the player had dragged the last figure. The "cre:" prefix keeps
    // this key apart from the "sel:" keys of the selection view, which uses the same figure.
    stage_.figure().turn = 0;
    stage_.figure().show(look, "cre:" + look.key());
    validate();
}

void CreationForm::open() {
    name_->set_text("");
    // The race is the same as before, but the stage may still stand at the selection spot, so it
    // is treated as changed.
    refresh(Race::changed);
}

void CreationForm::choose(const Choice& choice, const std::string& name) {
    // Takes over all of the choice except the race, which stays the old one until pick() sets it.
    // That way pick() can tell whether the race differs, and its checks run on the new values.
    const int race = std::exchange(choice_, choice).race;
    choice_.race = race;
    pick(&Choice::race, std::clamp<int>(choice.race, 0, std::size(peoples::RACES) - 1));
    name_->set_text(name);
    // pick() has validated the name that stood there before, so the new one needs its own turn.
    validate();
}

// --- creating ---

void CreationForm::validate() {
    // A wrong name is reported at once, an empty one without a complaint. While the server is
    // awaited the hint is left alone otherwise, or typing would wipe the progress message.
    const std::string name = text::trim(name_->text());
    const bool valid = peoples::is_character_name(name);
    create_->set_disabled(!valid || waiting());
    if (!name.empty() && !valid)
        hint(peoples::create_failure(peoples::BAD_NAME), FAILURE);
    else if (!waiting())
        hint("", FAILURE);
}

void CreationForm::create() {
    const std::string name = text::trim(name_->text());
    // The button's state does not guard the way through the text field, so both conditions are
    // checked again.
    if (waiting() || !peoples::is_character_name(name)) return;
    GameClient* game = service<Net>().game();
    if (!game || !game->connection().is_open())
        return hint("Нет соединения с игровым сервером.", FAILURE);

    const auto& start = peoples::start_class(chosen_class());
    // Must be set before an answer can come: fail(int) ignores refusals while this is empty, and
    // find_created() compares with it.
    asked_name_ = name;
    create_->set_disabled(true);
    hint("Создание персонажа...", PROGRESS);
    patience_ = after(PATIENCE, [this] { fail(0); });
    game->create_character({.name = name,
                            .race = choice_.race,
                            .sex = choice_.sex,
                            .class_id = start.id,
                            .stats = start.stats,
                            .hair_style = choice_.hair_style,
                            .hair_color = choice_.hair_color,
                            .face = choice_.face});
}

void CreationForm::confirm() {
    // After the patience has run out the failure has already been reported, and a late
    // confirmation changes nothing; the list will still show the character.
    if (!waiting()) return;
    patience_.stop();
    // The list gets a full period of its own. If it does not come, fail() serves to end the
    // waiting and tell the screen, though the text is good news; hence the colour is put right
    // afterwards.
    patience_ = after(PATIENCE, [this] {
        fail(service<I18n>().t("Персонаж %s создан.", asked_name_));
        hint_->set_colour(PROGRESS);
    });
}

void CreationForm::fail(int code) {
    // A slow server that was asked twice has made the character and refuses to do so again.
    if (asked_name_.empty()) return;
    // Codes without a text of their own are shown by number.
    const char* known = peoples::create_failure(code);
    const auto& i18n = service<I18n>();
    fail(known ? i18n.t(known) : i18n.t("Ошибка создания (код %d).", code));
}

void CreationForm::fail(const std::string& text) {
    // The timer stops first, so that validate() no longer sees a request under way: it frees the
    // button for a valid name and clears the progress hint, which makes room for the text.
    // asked_name_ stays, for a list that comes late.
    patience_.stop();
    validate();
    if (hint_->text().empty()) hint(text, FAILURE);  // else the next name is wrong, too
    failed.emit(text);
}

// The server may write the name in other letter case, and "anna" may join "Anna".
std::optional<int> CreationForm::find_created(const Characters& before, const Characters& now) {
    // Old names are excluded by exact spelling, new ones matched without regard to case. With
    // "Anna" before and both "Anna" and "anna" now, the first is skipped and the second found.
    const auto found = std::ranges::find_if(now, [&](const CharacterSummary& character) {
        return text::fold(character.name) == text::fold(asked_name_) &&
               std::ranges::count(before, character.name, &CharacterSummary::name) == 0;
    });
    if (found == now.end()) {
        // A list without the character ends a running request as failed; with no request running
        // it is an ordinary list and passes in silence.
        if (waiting()) fail(0);
        return {};
    }
    patience_.stop();
    // Marks the request as fulfilled, so that a later refusal is dropped by fail(int).
    asked_name_.clear();
    return static_cast<int>(found - now.begin());
}

void CreationForm::hint(const std::string& text, Colour colour) {
    hint_->set_text(text);
    hint_->set_colour(colour);
}

}  // namespace kv
