/*
 * Lets the player plan talent levels as a draft in tree_ and sends it to the server as one
 * command. Touches reach step, which changes the draft by the rules of TalentTree, and show
 * redraws the window from tree_. Answers come as texts under one message id, which take_message
 * sorts into points, a block of the tree or plain words for the status line. Two deadlines guide
 * it: answers_until_ms_ for showing plain words, replaced_until_ms_ for letting a tree override
 * the draft. While wanted_profile_ is set, a switch is under way and nothing can be raised.
 */
#include "activities/talents_window.h"

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "kit/deed_button.h"
#include "kit/palette.h"
#include "kit/server_message.h"
#include "kit/ui_features.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {

constexpr Colour WISHED{1.0f, 0.86f, 0.31f}, FULL{0.47f, 1.0f, 0.47f};
constexpr const char* BLOCK_NAMES[]{"Берсерк", "Страж", "Мастер"};

// A touch is one step up, a long one a step down.
class TalentCell : public SlotButton {
public:
    explicit TalentCell(std::function<void(int)> step) {
        constexpr double LONG_S = 0.45;
        set_min_size({64, 86});
        second_tap = SecondTap::always;  // each touch is a level of the draft
        auto& lines = make<Column>(2);
        picture_ = &lines.make<Picture>(nullptr, Vec2(56));
        level_ = &lines.make<Label>("", 15, DIM);
        level_->set_align(Align::centre);
        down.connect(*this, [this, step] {
            inside_ = true;
            was_long_ = false;
            timer_ = after_real(LONG_S, [this, step] {
                if (!inside_ || !held()) return;
                was_long_ = true;
                step(-1);
            });
        });
        // Sliding off the cell calls the long step off; sliding back before the time is up allows
        // it again.
        dragged.connect(
            *this, [this](PointerEvent& event) { inside_ = contains(to_local(event.screen)); });
        pressed.connect(*this, [this, step] {
            // A long touch has stepped down already, and without this check its release would step
            // up again. The flag is cleared in the same go.
            if (!std::exchange(was_long_, false)) step(1);
        });
        // Ends the wait, so a short touch can't turn into a long one after release.
        up.connect(*this, [this] { timer_.stop(); });
    }

    void show(const TalentTree::Talent* talent, bool can_change, TexturePtr icon) {
        constexpr float EMPTY = 0.3f, INACTIVE = 0.38f;
        // A talent with nothing drafted is dimmed if it can't change; one with levels stays bright
        // even when locked.
        const bool active = talent && (talent->draft > 0 || can_change);
        const float light = !talent ? EMPTY : active ? 1 : INACTIVE;
        picture_->set_texture(std::move(icon));
        picture_->self_tint = {light, light, light, 1};
        level_->set_text(as_is(talent ? fill("%d/%d", talent->draft, talent->max) : ""));
        if (talent) level_->set_colour(level_colour(*talent, active ? TEXT : DIM));
    }

    static Colour level_colour(const TalentTree::Talent& talent, Colour otherwise) {
        // Checked before the maximum: 5 of 5 with 3 learned is still a wish. A talent with max 0
        // doesn't count as full.
        if (talent.draft > talent.learned) return WISHED;
        return talent.max > 0 && talent.draft >= talent.max ? FULL : otherwise;
    }

private:
    Picture* picture_;
    Label* level_;
    Timer timer_;
    bool inside_ = false, was_long_ = false;
};

// --- what it is made of ---

TalentsWindow::TalentsWindow()
    : WindowModule("Таланты", GameWindow::Size::screen),
      profiles_(window.bar.head.make<Tabs>(std::vector<std::string>{"Профиль A", "Профиль B"},
                                           [this](int profile) { choose_profile(profile); })) {
    auto& columns = expand(window.body.make<Row>(16), 1, 1);
    auto& blocks = expand(columns.make<ScrollArea>(), 2, 1).make<Row>(20);
    for (int block = 1; block <= TalentTree::BLOCKS; ++block) add_block(blocks, block);
    add_details(columns);
}

void TalentsWindow::add_block(Row& blocks, int block) {
    auto& column = expand(blocks.make<Column>());
    auto& head = column.make<Row>();
    auto& name = expand(head.make<Label>(BLOCK_NAMES[block - 1], 20, GOLD));
    blocks_[block] = {&name, &head.make<Label>("", 16, DIM)};
    make_divider(column);
    auto& grid = column.make<Grid>(TalentTree::COLUMNS, Vec2(4, 8));
    // Slots run row by row through a grid of COLUMNS columns, so the layout agrees with Cell::row:
    // slot 5 starts row 2.
    for (int slot = 1; slot <= TalentTree::CELLS; ++slot) {
        const Cell cell{block, slot};
        cells_[cell] = &grid.make<TalentCell>([this, cell](int by) { step(cell, by); });
    }
}

void TalentsWindow::add_details(Row& columns) {
    auto& details = expand(columns.make<Column>(), 1, 1);
    auto& head = details.make<Row>();
    icon_ = &head.make<IconSlot>(nullptr, 56.0f);
    auto& titles = expand(head.make<Column>(2));
    name_ = &titles.make<Paragraph>("", 20, GOLD);
    level_ = &titles.make<Label>("", 17, TEXT);
    row_ = &details.make<Paragraph>("", 16, DIM);
    story_ = &details.make<List>();
    text_ = &story_->rows.make<Paragraph>("", 17, TEXT);
    const auto add = [](Row& row, const char* text, Task task) {
        return &expand(row.make<PushButton>(text, std::move(task), Vec2(0, 56), 18));
    };
    const auto add_deed = [](Row& row, const char* text, Task task) {
        return &expand(row.make<DeedButton>(text, std::move(task), Vec2(0, 56), 18));
    };
    auto& steps = details.make<Row>();
    less_ = add(steps, "−1", [this] { step(chosen_, -1); });
    more_ = add(steps, "+1", [this] { step(chosen_, 1); });
    make_divider(details);
    auto& points = details.make<Row>();
    add_deed(points, "Сбросить", [this] { reset(); });
    add_deed(points, "Получить очко", [this] {
        answers_until_ms_ = in(60'000);
        send("interface?ability_gainpoint");
    });
    auto& draft = details.make<Row>();
    cancel_ = add(draft, "Отменить", [this] {
        tree_.discard();
        show();
    });
    confirm_ = add_deed(draft, "Подтвердить", [this] { learn(); });
    status_ = &details.make<Paragraph>("", 16, DIM);
    status_->set_min_size({0, 48});
}

// The cell has to be one that add_block made: at throws for any other.
const Control& TalentsWindow::button(Cell cell) const { return *cells_.at(cell); }

void TalentsWindow::ready() {
    register_window("talents");
    service<Net>().on(*this, &TalentsWindow::take_message);
    service<I18n>().changed.connect(*this, [this] {
        if (!is_open()) return;
        load_stories();
        show();
    });
}

void TalentsWindow::load_stories() {
    const Value& table = service<GameData>().table("talents");
    for (int block = 1; block <= TalentTree::BLOCKS; ++block)
        blocks_[block].first->set_text(
            table["blocks"][std::to_string(block)].as_text(BLOCK_NAMES[block - 1]));
    for (const auto& [key, talent] : table["talents"].map()) {
        const auto number = [&](const char* field) {
            return saturated<std::int32_t>(talent[field].as_int());
        };
        const auto skill = saturated<std::int32_t>(leading_int(key));
        // Overwritten each time, so a new language replaces the texts, whereas define below leaves
        // existing levels alone.
        stories_[skill] = {talent["name"].as_text(), talent["desc"].as_text(),
                           talent["icon"].as_text()};
        tree_.define({number("block"), number("slot")}, {skill, 0, number("max"), 0});
    }
}

void TalentsWindow::open() {
    if (!service<UiFeatures>().enabled("ability")) return;
    load_stories();
    tree_.discard();
    say("");
    show();
    WindowModule::open();
    send("interface?ability_open");
}

void TalentsWindow::close() {
    WindowModule::close();
    tree_.discard();
}

// --- what the player wants ---

void TalentsWindow::step(Cell cell, int by) {
    if (!tree_.at(cell)) return;
    // Raising waits for a known profile, as points and tree may still be of the old one. Lowering
    // only takes back the player's own draft.
    const bool known = profile_ && !wanted_profile_;
    if (by > 0 && known && tree_.can_raise(cell)) tree_.raise(cell);
    if (by < 0 && tree_.can_lower(cell)) tree_.lower(cell);
    // The touched talent is chosen even if no step was allowed, so its details can tell why. The
    // text returns to its top only for another talent.
    if (std::exchange(chosen_, cell) != cell) story_->scroll_to({0, 0});
    show();
}

void TalentsWindow::choose_profile(int profile) {
    constexpr double PATIENCE_S = 1.5;
    const char letter = profile == 0 ? 'A' : 'B';
    // This profile is in use already; the redraw just sets the tab marks right.
    if (letter == profile_ && !wanted_profile_) return show();
    wanted_profile_ = letter;
    // Points and draft of the profile being left must not carry over to the wanted one.
    pending_points_.reset();
    tree_.discard();
    answers_until_ms_ = in(4000);
    send(fill("interface?ability_switchprofile:%d", profile));
    say("Переключение профиля...");
    waits_ = true;
    show();
    ask_again_.stop();
    // If no tree of the wanted profile has come after 1.5 s, the wait is given up and the tree is
    // asked for anew. With wanted_profile_ at 0, take_tree then accepts whichever profile the
    // server sends.
    ask_again_ = after(PATIENCE_S, [this] {
        if (std::exchange(wanted_profile_, 0)) send("interface?ability_open");
    });
}

void TalentsWindow::learn() {
    const std::string wishes = tree_.wishes();
    if (wishes.empty()) return;
    // The draft stays on screen until a tree comes. Within 2.5 s that tree replaces it, so levels
    // the server didn't grant don't linger as wishes.
    replaced_until_ms_ = in(2500);
    answers_until_ms_ = in(4000);
    send("interface?ability_learn_batch:" + wishes);
    say("Отправлено серверу...");
    waits_ = true;
}

void TalentsWindow::reset() {
    tree_.discard();
    // Here a tree overrides the draft for a whole minute, where learn allows 2.5 s.
    replaced_until_ms_ = answers_until_ms_ = in(60'000);
    send("interface?ability_reset_ask");
    show();
}

void TalentsWindow::send(const std::string& command) {
    service<Net>().send(BypassRequest{command});
}
// in(0) is the present, to be compared with a deadline.
std::int64_t TalentsWindow::in(int ms) const { return service<Clock>().ms() + ms; }

// --- what the server says ---

void TalentsWindow::take_message(const ServerMessage& message) {
    constexpr std::int32_t ANSWER = 1983;
    constexpr std::string_view POINTS = "Ability Points:";
    if (message.id != ANSWER || message.arguments.empty() ||
        message.arguments[0].kind != ServerMessage::Argument::TEXT)
        return;
    const std::string& text = message.arguments[0].text;
    if (text.starts_with(POINTS)) {
        const auto points = saturated<std::int16_t>(leading_int(text.substr(POINTS.size())));
        // During a switch the old tree is still in place, so the number waits until take_tree can
        // set it along with the new one.
        wanted_profile_ ? pending_points_ = points : tree_.points = points;
    } else if (text.starts_with("Ability A,") || text.starts_with("Ability B,")) {
        // A tree that read can't parse is dropped here and doesn't show up as words.
        if (const auto line = TalentTree::read(text)) take_tree(*line);
    } else if (is_open() && in(0) < answers_until_ms_) {
        say(as_is(text), TEXT);
        // Otherwise the next tree would wipe these words as if they were the notice of waiting.
        waits_ = false;
    }
    if (is_open()) show_();
}

void TalentsWindow::take_tree(const TalentTree::Line& line) {
    if (wanted_profile_ && line.profile != wanted_profile_) return;  // of the old profile
    // The points go in before tree_.take, which discards a draft that costs more than they allow.
    if (std::exchange(wanted_profile_, 0) && pending_points_) tree_.points = *pending_points_;
    pending_points_.reset();
    if (std::exchange(waits_, false)) say("");
    // A line covers one block, so the first one of another profile clears all three; the others
    // fill as their own lines come.
    if (std::exchange(profile_, line.profile) != line.profile) tree_.forget();
    tree_.take(line,
               in(0) < replaced_until_ms_ ? TalentTree::Draft::replaced : TalentTree::Draft::kept);
}

// --- what is shown ---

void TalentsWindow::say(Phrase text, Colour colour) {
    status_->set_text(std::move(text));
    status_->set_colour(colour);
}

void TalentsWindow::show() {
    const bool known = profile_ && !wanted_profile_;
    points_.set_text(known ? Phrase("Свободно очков: %d", tree_.free_points()) : "Загрузка...");
    // The wanted tab is marked at once, before the server has confirmed the switch.
    const char shown = wanted_profile_ ? wanted_profile_ : profile_;
    for (const char profile : {'A', 'B'}) profiles_.tab(profile - 'A').set_on(profile == shown);
    for (const auto& [cell, button] : cells_) {
        const auto* talent = tree_.at(cell);
        const auto story = talent ? stories_.find(talent->skill) : stories_.end();
        button->set_on(cell == chosen_);
        button->show(talent, (known && tree_.can_raise(cell)) || tree_.can_lower(cell),
                     story == stories_.end()
                         ? nullptr
                         : service<GameData>().icon_texture(story->second.icon));
    }
    for (const auto& [block, labels] : blocks_)
        labels.second->set_text("%d очк.", tree_.points_in_block(block));
    cancel_->set_disabled(tree_.spent() <= 0);
    confirm_->set_disabled(tree_.spent() <= 0);
    show_details();
}

void TalentsWindow::show_details() {
    const auto* talent = tree_.at(chosen_);
    const bool raises = talent && profile_ && !wanted_profile_ && tree_.can_raise(chosen_);
    more_->set_disabled(!raises);
    less_->set_disabled(!tree_.can_lower(chosen_));
    if (!talent) {
        icon_->picture.set_texture(nullptr);
        name_->set_text("Таланты");
        level_->set_text("");
        row_->set_text("");
        return text_->set_text(
            "Касание таланта: +1 в черновик, долгое касание: "
            "-1. «Подтвердить» - изучить "
            "черновик.");
    }
    const auto& i18n = service<I18n>();
    // Makes an empty story for a skill the table lacks; the name then falls back to its number,
    // such as "#12".
    const Story& story = stories_[talent->skill];
    icon_->picture.set_texture(service<GameData>().icon_texture(story.icon));
    name_->set_text(as_is(story.name.empty() ? fill("#%d", talent->skill) : story.name));
    std::string level = i18n.t("Ур. %d / %d", talent->draft, talent->max);
    if (talent->draft != talent->learned) level += "  " + i18n.t("(изучено %d)", talent->learned);
    level_->set_text(as_is(level));
    level_->set_colour(TalentCell::level_colour(*talent, TEXT));
    std::string row = i18n.t("Ряд %d: %d из %d очк.", chosen_.row(), tree_.points_in_row(chosen_),
                             TalentTree::row_cap(chosen_.row()));
    // The reason is empty, too, while a profile is awaited and the rules alone would allow the
    // step.
    if (const std::string reason = raises ? "" : refusal(chosen_); !reason.empty())
        row += "\n" + reason;
    row_->set_text(as_is(row));
    text_->set_text(as_is(story.text));
}

// Names the first rule that forbids a step, in the order of can_raise. The cell has to hold a
// talent, which show_details has checked.
std::string TalentsWindow::refusal(Cell cell) const {
    const auto& i18n = service<I18n>();
    const auto* talent = tree_.at(cell);
    const int row = cell.row(), cap = TalentTree::row_cap(row), spent = tree_.points_in_row(cell);
    if (talent->draft >= talent->max) return i18n.t("Максимальный уровень.");
    if (tree_.free_points() < 1) return i18n.t("Нет свободных очков.");
    if (spent >= cap) return i18n.t("В ряду %d уже потрачено %d из %d.", row, spent, cap);
    // For row 1 the clamp in row_cap gives 8, which the test below leaves unused. For row 4 with 6
    // points in row 3, the player reads that 8 are needed there.
    const int above = TalentTree::row_cap(row - 1);
    if (row > 1 && tree_.points_in_row({cell.block, cell.slot - TalentTree::COLUMNS}) < above)
        return i18n.t("Сначала потратьте %d очк. в ряду %d.", above, row - 1);
    return "";
}

}  // namespace kv
