/*
 * Builds two sample windows that work on fixed data, without a server. The companions window fills
 * its list anew from a constant table whenever a tab is chosen, and a call changes just the line
 * below the list. The sale window lets a slider and a text field set the same number, and both go
 * through set_count, which brings the two controls and the total into line.
 */
#include "app/gallery_windows.h"

#include "app/gallery_parts.h"
#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "engine/ui/picture.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"

namespace kv {
namespace {

struct Companion {
    const char* name;
    const char* calling;
    int level;
    bool online;
};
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
    "in "
    "your bag; the duty of the city is already in the price.";

}  // namespace

CompanionsWindow::CompanionsWindow() {
    auto& column = make<Column>(14);
    add_title(column, "Companions");
    add_tabs(column, {"Online", "Away"}, [this](int tab) { show(tab == 0); });
    list_ = &expand(column.make<ScrollArea>(), 1, 1).make<Column>(6);
    status_ = &column.make<Label>("Nobody called yet", 16, DIM);
    // Comes last, because show writes into list_, which has to exist by then. It fills the list
    // for the first tab, "Online".
    show(true);
}

void CompanionsWindow::show(bool online) {
    // The old rows go first, otherwise each change of tab would add its rows below those of the
    // tab before.
    list_->free_children();
    for (const Companion& companion : COMPANIONS) {
        if (companion.online != online) continue;
        auto& row = list_->make<Button>().make<Row>(12);
        row.make<Picture>(badge(companion.level), Vec2(44));
        auto& texts = expand(row.make<Column>(0, Align::centre));
        texts.make<Label>(companion.name, 18, PALE_GOLD).set_ellipsis(true);
        texts.make<Label>(companion.calling, 15, DIM);
        row.make<Label>(fill("lv. %d", companion.level), 16, TEXT);
        // The reference to companion stays valid after the loop, because it refers to an element
        // of the constant table and not to a copy on the stack.
        auto& call = row.make<Button>("Call", [this, &companion] { summon(companion.name); });
        call.set_disabled(!online);
    }
}

void CompanionsWindow::summon(const std::string& name) {
    status_->set_text(fill("%s is on the way", name));
}

SaleWindow::SaleWindow() {
    constexpr int MOST = 250;
    auto& column = make<Column>(14);
    add_title(column, "Sell amber");
    column.make<Paragraph>(TERMS, 17, TEXT);

    auto& line = column.make<Row>(16);
    slider_ = &expand(line.make<Slider>(0, MOST));
    slider_->changed.connect(*this, [this](double value) { set_count(rounded(value)); });
    field_ = &line.make<TextField>();
    field_->set_min_size({80, 0});
    field_->set_centred(true);
    // Three digits are enough for 250, the end of the slider, but also let 999 be typed; set_count
    // therefore reads the number back from the slider.
    field_->set_limit(3);
    field_->keyboard = TextInput::number;
    field_->changed.connect(*this, [this] { set_count(typed_amount(field_->text())); });

    total_ = &column.make<Label>("", 22, GOLD);
    auto& buttons = column.make<Row>(12, Align::end);
    buttons.make<Button>("Cancel", [this] { set_count(0); });
    // Writes over the total and leaves the count as it is; the next set_count puts the sum back.
    buttons.make<Button>("Sell", [this] { total_->set_text("Sold!"); });
    set_count(40);
}

// The slider is set first and then asked for its value, so the field and the total show what the
// slider holds and not what was passed in. A count of 40 gives "40 pieces for 1800 silver", as 40
// * 45 = 1800.
void SaleWindow::set_count(std::int64_t count) {
    constexpr int PRICE = 45;
    slider_->set_value(static_cast<double>(count));
    count = rounded(slider_->value());
    field_->set_text(std::to_string(count));
    total_->set_text(fill("%d pieces for %d silver", count, count * PRICE));
}

}  // namespace kv
