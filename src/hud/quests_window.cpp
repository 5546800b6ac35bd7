/*
 * Keeps the quest list that the server sends and shows it as rows on the left, with the story and
 * items of the selected quest on the right. Server messages, bag changes and a new language all
 * end in renew(), which rebuilds everything, just the details, or nothing while the window is
 * closed. The selection, the armed refusal and the item counts on show are shared by these steps
 * and have to change together. Quest texts and places come from a QuestPage, made anew for each
 * use.
 */
#include "hud/quests_window.h"

#include <algorithm>
#include <bit>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "faces/map.h"
#include "faces/quest_pointer.h"
#include "hud/quest_book.h"
#include "kit/bag.h"
#include "kit/deed_button.h"
#include "kit/items.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr Colour LIGHT = Colour::hex(0xe6dcc0), PARCHMENT = Colour::hex(0xc9c2a8);

}  // namespace

QuestsWindow::QuestsWindow() : WindowModule("Квесты", GameWindow::Size::screen) { build(); }

void QuestsWindow::build() {
    summary_ = &window.bar.head.make<Label>("", 18, DIM);
    auto& columns = expand(window.body.make<Row>(12), 1, 1);
    list_ =
        &expand(columns.make<List>("Нет активных квестов. Квесты выдают NPC - поговорите с ними."),
                0.8f, 1);
    auto& right = expand(columns.make<Column>(), 1, 1);
    details_ = &right.make<List>(Phrase(), 6.0f).rows;

    auto& pointer = right.make<Row>();
    pointer_ = &pointer.make<PushButton>(
        "",
        [this] {
            auto& settings = service<SettingsUi>();
            settings.set_value("quest_arrow", !settings.value("quest_arrow").as_bool());
        },
        Vec2(260, 60));
    // The module is used here unchecked: this relies on show_pointer() having disabled the button
    // when there is no QuestPointer.
    clear_pointer_ = &pointer.make<PushButton>(
        "Убрать указатель", [this] { module<QuestPointer>(*this)->clear_quest_arrow(); },
        Vec2(240, 60));

    auto& actions = right.make<Row>();
    on_map_ = &actions.make<PushButton>(
        "На карте", [this] { show_on_map(); }, Vec2(180, 60));
    expand(actions.make<Control>());
    abort_ = &actions.make<DeedButton>(
        "Отказаться", [this] { abort(); }, Vec2(220, 60));
    abort_->set_style(Tone::text, BAD);
}

void QuestsWindow::ready() {
    register_window("quests");
    auto& net = service<Net>();
    net.on(*this, &QuestsWindow::take_list);
    net.on(*this, &QuestsWindow::take_info);
    net.on(*this, &QuestsWindow::take_mark);
    // A change in the bag does not raise renew_all_, so by itself it leads at most to new details.
    service<Bag>().changed.connect(*this, [this] { renew_(); });
    if (auto* pointer = module<QuestPointer>(*this))
        pointer->quest_changed.connect(*this, &QuestsWindow::show_pointer);
    service<SettingsUi>().value_changed.connect(*this, [this](const std::string& key) {
        if (key == "quest_arrow") show_pointer();
    });
    service<I18n>().changed.connect(*this, [this] { renew_whole(); });
    show_pointer();
}

// What is already known is shown at once; the list asked for here comes later through take_list()
// and redraws the window.
void QuestsWindow::open() {
    WindowModule::open();
    service<Net>().send(QuestListRequest{});
    show_all();
}

// Quests for which neither the step nor the giver has a place are left out, so there may be fewer
// marks than quests.
std::vector<QuestMark> QuestsWindow::map_marks() const {
    std::vector<QuestMark> marks;
    for (const auto& [id, step] : quests_) {
        const QuestPage page(service<GameData>(), id, step);
        if (const auto place = page.place())
            marks.push_back({*place, page.name(), page.step["target"].as_text()});
    }
    return marks;
}

// --- the server's words ---

void QuestsWindow::take_list(const QuestList& list) {
    constexpr std::size_t MOST = 128;  // bytes
    quests_ = list.quests;
    done_ = 0;
    // Each set bit stands for one completed quest: bytes 0x03 and 0x80 make 3. Bytes after the
    // first 128 are not counted.
    for (const std::uint8_t byte : ByteView(list.done).first(std::min(list.done.size(), MOST)))
        done_ += std::popcount(byte);
    renew_whole();
    list_changed.emit();
}

void QuestsWindow::take_info(const QuestInfoShown&) {
    if (!is_open()) open();
}

// A mark without an id is ignored, and a repeated one changes nothing in the set. The mark stays
// until select() erases it.
void QuestsWindow::take_mark(const QuestMarked& mark) {
    if (!mark.id) return;
    marked_.insert(*mark.id);
    renew_whole();
}

void QuestsWindow::renew_whole() {
    // Raised before renew_ is triggered, so that the next run of renew() finds it, even if a mere
    // bag change had asked for that run.
    renew_all_ = true;
    renew_();
}

void QuestsWindow::renew() {
    // The flag is lowered even when the window is closed. Nothing is lost by that, because open()
    // shows everything anew.
    const bool all = std::exchange(renew_all_, false);
    if (!is_open()) return;
    if (all)
        show_all();
    else if (counts_changed())
        show_details();
}

// --- the list ---

void QuestsWindow::show_all() {
    summary_->set_text("активных %d · выполнено %d", quests_.size(), done_);
    // If the selected quest is no longer in the list, the first one takes its place, or 0 when the
    // list is empty. The armed refusal is dropped with it, so that a confirmation begun for one
    // quest cannot hit another.
    if (std::ranges::find(quests_, selected_, &QuestList::Quest::id) == quests_.end()) {
        selected_ = quests_.empty() ? 0 : quests_[0].id;
        abort_armed_ = false;
    }
    list_->renew(quests_, [this](const QuestList::Quest& quest) { add_row(quest); });
    show_details();
}

void QuestsWindow::add_row(const QuestList::Quest& quest) {
    const auto& i18n = service<I18n>();
    const QuestPage page(service<GameData>(), quest.id, quest.step);
    const bool marked = marked_.contains(quest.id);
    const std::string name = page.name().empty() ? i18n.t("Квест #%d", quest.id) : page.name();
    const std::string title = page.step["title"].as_text();

    // The handler keeps a copy of the id, since the quest itself is just a reference that need not
    // outlive the building of the row.
    auto& row = list_->rows.make<ListRow>([this, id = quest.id] { select(id); }, 70);
    row.set_on(quest.id == selected_);
    auto& lines = expand(row.content.make<Column>(2, Align::centre));
    lines.make<Label>(as_is(marked ? "● " + name : name), 19, marked ? GOLD : LIGHT)
        .set_ellipsis(true);
    lines.make<Label>(Phrase("Этап %d%s", quest.step, title.empty() ? "" : ": " + title), 15, DIM)
        .set_ellipsis(true);
}

// Choosing a quest counts as having seen its news, and disarms a refusal begun for another. The
// whole list is rebuilt because both the highlighted row and the mark change.
void QuestsWindow::select(int id) {
    selected_ = id;
    abort_armed_ = false;
    marked_.erase(id);
    details_->ancestor<ScrollArea>()->scroll_to({0, 0});
    show_all();
}

// --- what is to be done ---

void QuestsWindow::show_details() {
    details_->free_children();
    // The counts describe exactly the details on show, so they are emptied together with the rows
    // and filled again by show_items().
    counts_.clear();
    const auto quest = std::ranges::find(quests_, selected_, &QuestList::Quest::id);
    const bool any = quest != quests_.end();
    abort_->set_disabled(!any);
    abort_->set_text(abort_armed_ ? "Точно отказаться?" : "Отказаться");
    // Stays disabled on the early return below; with a quest at hand, the button comes back if the
    // page has a place.
    on_map_->set_disabled(true);
    if (!any) return;
    const QuestPage page(service<GameData>(), quest->id, quest->step);
    on_map_->set_disabled(!page.place());
    show_story(page, quest->step);
    show_items(page);
}

void QuestsWindow::show_story(const QuestPage& page, int step) {
    const auto& i18n = service<I18n>();
    const auto write = [this](const std::string& text, float size, Colour colour) {
        if (!text.empty()) details_->make<Paragraph>(as_is(text), size, colour);
    };
    write(page.name().empty() ? i18n.t("Квест #%d", selected_) : page.name(), 24, GOLD);

    const Value& lowest = page.quest["lvl_min"];
    std::string facts;
    // Each part brings its own separator, so any of them may be missing: a lowest level of 10
    // without an upper one gives "ур. 10-80 · ", and the step always closes the line.
    if (!lowest.is_null())
        facts = i18n.t("ур. %d-%d", lowest.as_int(), page.quest["lvl_max"].as_int(80)) + " · ";
    const auto giver = saturated<int>(page.quest["npc"].as_int());
    if (const std::string name = service<GameData>().npc_name(giver); !name.empty())
        facts += i18n.t("выдаёт: ") + name + " · ";
    write(facts + i18n.t("этап %d", step), 16, DIM);

    // Before the first step has begun, or when the tables lack it, the quest's introduction stands
    // in for the story, and a fixed sentence for a missing introduction.
    if (page.step.is_null()) {
        const std::string intro = page.quest["intro"].as_text();
        return write(intro.empty() ? i18n.t("Описание этапа отсутствует в данных клиента.") : intro,
                     18, PARCHMENT);
    }
    write(page.step["title"].as_text(), 20, LIGHT);
    write(page.step["desc"].as_text(), 18, PARCHMENT);
    if (const std::string target = page.step["target"].as_text(); !target.empty())
        write(i18n.t("Цель: ") + target, 18, GOLD);
}

void QuestsWindow::show_items(const QuestPage& page) {
    const Items& bag = inventory(*this);
    // Counts and remembers in one go, so that what is displayed and what counts_changed() compares
    // are the same number.
    const auto count = [&](int id) { return counts_[id] = count_owned(bag, id); };
    const auto& goals = page.step["goals"].list();
    if (!goals.empty()) details_->make<Label>("Собрать:", 18, DIM);
    for (const Value& goal : goals) {
        const auto id = saturated<int>(goal[std::size_t{0}].as_int());
        // With 4 owned of 10 needed the row reads "4 / 10" in the BAD colour; from 10 on it turns
        // to GOOD.
        const std::int64_t needed = goal[1].as_int(), owned = count(id);
        add_item(id, fill("%d / %d", owned, needed), owned >= needed ? GOOD : BAD);
    }
    for (const Value& item : page.quest["items"].list()) {
        const auto id = saturated<int>(item.as_int());
        // Skips what is already listed as a goal, and repeats within this list.
        if (counts_.contains(id)) continue;
        // An item the player lacks gets no row, yet its zero has been stored in counts_. That is
        // how picking up the first one is noticed and brings the row.
        if (const std::int64_t owned = count(id); owned > 0) add_item(id, fill("x%d", owned), GOOD);
    }
}

void QuestsWindow::add_item(int id, const std::string& count, Colour colour) {
    auto& row = details_->make<Row>();
    row.make<IconSlot>(service<GameData>().item_icon(id), 42);
    expand(row.make<Label>(as_is(item_name(*this, id)), 18, TEXT)).set_ellipsis(true);
    row.make<Label>(as_is(count), 18, colour);
}

// Looks just at the items recorded for the details on show, so other changes in the bag leave the
// rows alone.
bool QuestsWindow::counts_changed() const {
    const Items& bag = inventory(*this);
    return std::ranges::any_of(
        counts_, [&](const auto& shown) { return count_owned(bag, shown.first) != shown.second; });
}

// --- what the player does with it ---

void QuestsWindow::show_on_map() {
    const auto quest = std::ranges::find(quests_, selected_, &QuestList::Quest::id);
    auto* map = module<MapFace>(*this);
    // The quest and its place are looked up afresh rather than taken from the time the button was
    // enabled; if either is gone, the window stays open.
    if (quest == quests_.end() || !map) return;
    const QuestPage page(service<GameData>(), quest->id, quest->step);
    const auto place = page.place();
    if (!place) return;
    const std::string target = page.step["target"].as_text();
    map->show_mark(*place, target.empty() ? page.name() : target);
    close();
}

// The first press asks whether the player means it.
void QuestsWindow::abort() {
    if (selected_ == 0) return;
    // The first press arms the refusal and redraws the caption as a question; the exchange returns
    // true on the second press, which goes on to send it.
    if (!std::exchange(abort_armed_, true)) return show_details();
    service<Net>().send(QuestAbort{selected_});
    log::print("[quests] отказ от квеста {}", selected_);
    // The quest itself stays in quests_ until the server sends a new list. With 0 selected, a
    // further press returns at once.
    selected_ = 0;
    abort_armed_ = false;
}

// The two buttons follow different things: the first shows the setting, the second is enabled by
// an arrow that exists at the moment, whatever the setting says.
void QuestsWindow::show_pointer() {
    const bool on = service<SettingsUi>().value("quest_arrow").as_bool();
    pointer_->set_text(on ? "Указатель квеста: вкл" : "Указатель квеста: выкл");
    pointer_->set_style(Tone::text, on ? GOLD : DIM);
    const auto* pointer = module<QuestPointer>(*this);
    clear_pointer_->set_disabled(!pointer || !pointer->has_quest_arrow());
}

}  // namespace kv
