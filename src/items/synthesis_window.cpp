/*
 * Shows the state of a synthesis and passes the player's wishes to it. The window keeps no state
 * of the process: presses on slots, cells and buttons call Synthesis, its `changed` signal leads
 * to a new drawing, and refresh() reads everything from it again. Messages take a separate way,
 * through `told` into the status line. open() and close() frame each round with begin() and end().
 */
#include "items/synthesis_window.h"

#include "core/game_data.h"
#include "core/i18n.h"
#include "items/item_choice.h"
#include "kit/bag.h"
#include "kit/deed_button.h"
#include "kit/stat_bar.h"
#include "kit/ui_features.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {

// A thing that is put in, or that comes out.
class SynthesisSlot : public Column {
public:
    explicit SynthesisSlot(const char* title, std::function<void()> when_pressed = {}) : Column(4) {
        expand(*this);
        make<Label>(title, 17, GOLD).set_ellipsis(true);
        row = &make<ListRow>(std::move(when_pressed), 84);
        icon_ = &row->content.make<IconSlot>(nullptr, 64.0f);
        name_ = &expand(row->content.make<Paragraph>("", 16, TEXT));
        name_->set_wrap(true, 3);
    }

    ListRow* row;

    void show(std::int32_t kind, Phrase name, Colour colour, float brightness = 1) {
        // Kind 0 stands for an empty place and takes the icon away.
        icon_->picture.set_texture(kind ? service<GameData>().item_icon(kind) : nullptr);
        icon_->picture.self_tint = {brightness, brightness, brightness};
        name_->set_text(std::move(name));
        name_->set_colour(colour);
    }

private:
    IconSlot* icon_;
    Label* name_;
};

SynthesisWindow::SynthesisWindow() : WindowModule("Синтез"), synthesis_(make<Synthesis>()) {
    constexpr int COLUMNS = 10;
    constexpr const char* TITLES[]{"Предмет 1", "Предмет 2", "Катализатор"};
    constexpr const char* SIGNS[]{"+", "+", "="};
    auto& things = window.body.make<Row>(6);
    for (int i = 0; i < Synthesis::SLOTS; ++i) {
        // The slot is captured by value, since `i` moves on. The sign made after each slot gives
        // "1 + 2 + catalyst =" before the result.
        slots_[i] = &things.make<SynthesisSlot>(
            TITLES[i], [this, slot = Synthesis::Slot(i)] { synthesis_.clear(slot); });
        things.make<Label>(as_is(SIGNS[i]), 26, GOLD);
    }
    product_ = &things.make<SynthesisSlot>("Результат");
    chance_ = &product_->make<Label>("", 17, GOLD);

    title_ = &window.body.make<Label>("", 18, GOLD);
    choice_ = &expand(window.body.make<ItemChoice>(COLUMNS), 1, 1);
    // fits_next() lets worn things through, so they remain on offer, but at the end where they are
    // not picked by mistake.
    choice_->worn_last = true;
    choice_->chosen.connect(*this, [this](std::int32_t obj) { synthesis_.offer(obj); });
    auto& below = window.body.make<Padding>();
    // The padding holds the height of the bar even while the bar is hidden, so nothing below jumps
    // when it appears.
    below.set_min_size({0, 8});
    progress_ = &below.make<StatBar>(GOLD);
    progress_->set_min_size({0, 8});
    progress_->set_text("-");
    status_ = &window.body.make<Paragraph>("", 18, TEXT);
    status_->set_align(Align::centre);
    status_->set_min_size({0, 48});
    auto& buttons = window.body.make<Row>();
    expand(buttons.make<PushButton>(
        "Рецепты", [this] { service<Net>().send(BypassRequest{"interface?faq"}); }));
    // One button does both: the outcome picks the deed here and the caption in refresh(), and the
    // two tests must agree.
    action_ = &expand(buttons.make<DeedButton>("", [this] {
        if (synthesis_.outcome() == Synthesis::Outcome::none)
            synthesis_.execute();
        else
            synthesis_.repeat();
    }));
    expand(buttons.make<PushButton>("Закрыть", [this] { close(); }));
}

void SynthesisWindow::ready() {
    synthesis_.changed.connect(*this, [this] { refresh_(); });
    synthesis_.told.connect(*this, [this](const Phrase& text, Colour colour) {
        status_->set_text(text);
        status_->set_colour(colour);
    });
    service<Bag>().changed.connect(*this, [this] { refresh_(); });
    // Names are looked up while drawing, so a change of language needs a new drawing too.
    service<I18n>().changed.connect(*this, [this] { refresh_(); });
}

void SynthesisWindow::open() {
    if (!service<UiFeatures>().enabled("combine")) return;
    // The last round's message would otherwise still stand there. The window opens before begin(),
    // because refresh() does nothing while it is closed and begin() already announces a change.
    status_->set_text("");
    WindowModule::open();
    synthesis_.begin();
}

void SynthesisWindow::close() {
    // Stops a running bar and the repetition, so that no command is sent on behalf of a closed
    // window.
    synthesis_.end();
    WindowModule::close();
}

// --- how it looks ---

void SynthesisWindow::refresh() {
    if (!is_open()) return;
    const Items& bag = inventory(*this);
    for (int i = 0; i < Synthesis::SLOTS; ++i) {
        const auto slot = Synthesis::Slot(i);
        // in_slot() also gives a thing the server is still looking at, which is shown dim. An
        // object that has left the bag is not found and its slot looks empty.
        const ItemRecord* item = bag.find(synthesis_.in_slot(slot));
        if (item)
            slots_[i]->show(item->id, as_is(item_name(*this, item->id, item->enchant)),
                            synthesis_.is_looked_at(slot) ? DIM : TEXT);
        else
            slots_[i]->show(
                0, slot == Synthesis::CATALYST && synthesis_.needs_no_catalyst() ? "не нужен" : "—",
                DIM);
    }
    // The catalyst comes after the second thing, so its slot stays locked until then, unless
    // something lies in it to be taken out.
    slots_[Synthesis::CATALYST]->row->set_disabled(!synthesis_.in_slot(Synthesis::SECOND) &&
                                                   !synthesis_.in_slot(Synthesis::CATALYST));
    show_product();
    show_choice();
    progress_->set_visible(synthesis_.executing());
    progress_->set_value(synthesis_.progress(), 1);
    const bool done = synthesis_.outcome() != Synthesis::Outcome::none;
    action_->set_text(done ? "Повторить" : "Синтез");
    // Repeating is open after any outcome; a first try needs both things accepted and no question
    // pending.
    action_->set_disabled(!done && !synthesis_.can_execute());
}

void SynthesisWindow::show_product() {
    struct Look {
        const char* note;
        Colour colour;
        float brightness = 1;
    };
    constexpr Look LOOKS[]{{"", TEXT}, {"Успех", GOOD}, {"Провал", BAD, 0.45f}};
    // The rows follow Outcome: none, success, failure. A failed product is shown darkened to 0.45.
    const auto& [note, colour, brightness] = LOOKS[static_cast<std::size_t>(synthesis_.outcome())];
    if (const std::int32_t product = synthesis_.product())
        product_->show(product, as_is(item_name(*this, product)), colour, brightness);
    else
        product_->show(0, as_is(synthesis_.in_slot(Synthesis::SECOND) ? "?" : "—"), DIM);
    chance_->set_colour(*note ? colour : GOLD);
    // A note marks a finished round, and then "Успех" or "Провал" takes the place of the chance.
    if (const auto chance = synthesis_.chance(); chance && !*note)
        chance_->set_text("Шанс: %d%%", *chance);
    else
        chance_->set_text(note);
}

void SynthesisWindow::show_choice() {
    constexpr const char* TITLES[]{"Все слоты заполнены.", "Предмет 1 - выберите из инвентаря:",
                                   "Предмет 2 - подходящие партнёры:", "Катализатор:"};
    const auto next = synthesis_.next();
    const bool done = synthesis_.outcome() != Synthesis::Outcome::none;
    // After a result next() is NONE, whose title says that all slots are filled; they are empty
    // then, so the title is left blank.
    title_->set_text(done ? "" : TITLES[next + 1]);
    // An empty grid has three meanings: nothing is wanted, the list is still on its way, or the
    // player owns nothing that fits.
    const Phrase when_none = next == Synthesis::NONE ? ""
                             : synthesis_.is_waiting_for_list()
                                 ? "Загрузка..."
                                 : "Нет подходящих предметов в инвентаре";
    // With NONE as the next slot fits_next() refuses everything, which empties the grid.
    choice_->offer([this](const ItemRecord& item) { return synthesis_.fits_next(item); },
                   [](const ItemRecord& item) {
                       constexpr std::int64_t ENCHANTS = 65'536;  // the strongest of a kind first
                       // Kinds stay together as long as enchants are below 65'536. For kind 57, +3
                       // gives 3'735'549 and +0 gives 3'735'552, so +3 comes first. The 64-bit
                       // factor keeps large ids from overflowing.
                       return item.id * ENCHANTS - item.enchant;
                   },
                   when_none);
}

}  // namespace kv
