/*
 * Two sample windows: a list of companions split by tabs, and a sale whose slider, number field
 * and total are kept in step. Each constructor builds the widgets, stores pointers to those that
 * later calls change, and only then fills them; ready opens the window. Choosing a tab refills the
 * list row by row, and a row's button asks before it reports a result. In the sale, a change from
 * either control goes through set_count, the one place that writes all three.
 */
#include "gallery/windows.h"

#include "engine/base/numbers.h"
#include "engine/ui/slider.h"
#include "gallery/parts.h"
#include "kit/forms.h"
#include "kit/number_field.h"
#include "kit/widgets.h"

namespace kv {

// Stands outside the unnamed namespace because the header declares it by name for add_row. Its
// strings are pointers to literals, so copies of it stay valid for the whole run.
struct Companion {
    const char* name;
    const char* calling;
    int level;
    bool online;
};

namespace {

// Eight of these are online and four are away, so neither tab is empty.
constexpr Companion COMPANIONS[]{
    {"Ярослава", "Pathfinder", 41, true},    {"Бражник", "Runesmith", 38, true},
    {"Лиходей", "Duellist", 44, false},      {"Ундина Тихая", "Tide singer", 40, true},
    {"Корнилий", "Shield bearer", 52, true}, {"Веснушка", "Herbalist", 17, false},
    {"Мороз", "Frost warden", 61, true},     {"Эльга из Северной башни", "Archivist", 33, true},
    {"Тимьян", "Scout", 29, false},          {"Орлик", "Falconer", 36, true},
    {"Ждана", "Lamplighter", 22, true},      {"Странник", "Nobody knows", 80, false},
};

constexpr const char* TERMS =
    "The harbour master pays by the piece and takes no stones with cracks. What he refuses stays "
    "in your bag; the duty of the city is already in the price.";

}  // namespace

CompanionsWindow::CompanionsWindow() : WindowModule("Companions") {
    window.dock({0.27f, 0.5f});
    window.set_min_size({560, 560});
    // Tab 0 is "Online", so the comparison gives the flag that show expects; a change in the order
    // of the names must be matched here.
    window.body.make<Tabs>(std::vector<std::string>{"Online", "Away"},
                           [this](int tab) { show(tab == 0); });
    list_ = &window.body.make<List>("Nobody travels with you.");
    status_ = &window.body.make<Label>("Nobody left yet", 16, DIM);
    // Comes last because show fills list_, which has to be set by then.
    show(true);
}

void CompanionsWindow::ready() { open(); }

void CompanionsWindow::show(bool online) {
    std::vector<Companion> chosen;
    for (const Companion& companion : COMPANIONS)
        if (companion.online == online) chosen.push_back(companion);
    // The chosen companions are moved into the list, which calls add_row to build their rows.
    list_->fill(std::move(chosen), [this](const Companion& companion) { add_row(companion); });
}

void CompanionsWindow::add_row(const Companion& companion) {
    auto& row = list_->rows.make<ListRow>().content;
    row.make<IconSlot>(badge(companion.level));
    auto& texts = expand(row.make<Column>(0, Align::centre));
    texts.make<Label>(as_is(companion.name), 18, PALE_GOLD).set_ellipsis(true);
    texts.make<Label>(companion.calling, 15, DIM);
    row.make<Label>(Phrase("lv. %d", companion.level), 16, TEXT);
    // The button keeps a copy of the pointer to the name, which does not depend on the companion
    // passed in. The button is disabled for those who are away.
    row.make<PushButton>("Dismiss", [this, name = companion.name] { dismiss(name); })
        .set_disabled(!companion.online);
}

void CompanionsWindow::dismiss(const std::string& name) {
    // The name is captured by value, since the answer can come after this call has returned.
    // Agreeing changes the status line only; the table is constant.
    confirm(*this, {"Shall %s leave?", name},
            [this, name] { status_->set_text("%s has left", name); });
}

SaleWindow::SaleWindow() : WindowModule("Sell amber") {
    // One limit for both the slider and the field, so neither can offer a count that the other
    // lacks.
    constexpr int MOST = 250;
    window.dock({0.78f, 0.4f});
    window.set_min_size({460, 0});
    window.body.make<Paragraph>(TERMS, 17, TEXT);
    make_divider(window.body);

    auto& line = window.body.make<Row>(16);
    slider_ = &expand(line.make<Slider>(0, MOST));
    // The slider reports a double, which is rounded to whole pieces before it reaches the field
    // and the total.
    slider_->changed.connect(*this, [this](double value) { set_count(rounded(value)); });
    field_ = &line.make<NumberField>(0, MOST);
    field_->set_min_size({80, 0});
    field_->changed.connect(*this, [this] { set_count(field_->value()); });

    total_ = &window.body.make<Label>("", 22, GOLD);
    auto& buttons = window.body.make<Row>(12, Align::end);
    buttons.make<PushButton>("Cancel", [this] { close(); });
    buttons.make<PushButton>("Sell", [this] { sell(); });
    // Has to wait until slider_, field_ and total_ are all set, as set_count uses each of them.
    // The window starts with "40 pieces for 1800 silver".
    set_count(40);
}

void SaleWindow::ready() { open(); }

// Writes the count back to both controls, whichever it came from. At the limit of 250 pieces the
// total is 11250.
void SaleWindow::set_count(std::int64_t count) {
    constexpr int PRICE = 45;
    slider_->set_value(static_cast<double>(count));
    field_->set_value(count);
    total_->set_text("%d pieces for %d silver", count, count * PRICE);
}

void SaleWindow::sell() {
    // The given name replaces the text of the total, which returns at the next set_count.
    ask_text(*this, {.title = "Who brings them to the harbour?", .placeholder = "Name"},
             [this](const std::string& name) { total_->set_text("%s is on the way", name); });
}

}  // namespace kv
