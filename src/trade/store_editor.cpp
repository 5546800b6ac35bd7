/*
 * Lets the player arrange his own store, for selling, buying or crafting, and opens it. A setup
 * from the server goes through `start`, which fills the draft `store_`, the `offers_` and
 * `from_bag_`, and shows the window. Touching a row adds a line to the draft or takes it out, and
 * `redraw` builds both lists anew. `finish` has the prices checked against those gathered in
 * `seen_`, except for a workshop, and `open_store` sends the result and closes the window.
 */
#include "trade/store_editor.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/ui/text_field.h"
#include "kit/bag.h"
#include "kit/body_masks.h"
#include "kit/forms.h"
#include "kit/items.h"
#include "kit/old_questions.h"
#include "net/net.h"
#include "trade/craft_recipe.h"

namespace kv {
namespace {

// The same thing can be in the store once.
bool is_same(const StoreLine& a, const StoreLine& b) {
    // Count and price are left out, so a line still matches its offer after the player has set
    // them. Two objects of one kind differ by `obj` and can both be in the store.
    return std::tie(a.obj, a.recipe, a.id, a.enchant) == std::tie(b.obj, b.recipe, b.id, b.enchant);
}

struct Words {
    const char *title, *log_name;
};
// The value of a `StoreKind` is the index here, so the rows must keep the order of that enum.
constexpr Words WORDS[]{{"Своя лавка", ""},
                        {"Своя лавка: продажа", "sell"},
                        {"Своя лавка: покупка", "buy"},
                        {"Своя мастерская", "craft"}};

}  // namespace

StoreEditor::StoreEditor() : WindowModule("Своя лавка", GameWindow::Size::screen) {
    auto& columns = expand(window.body.make<Row>(16), 1, 1);
    const auto add_list = [&columns](const char* title, const char* when_empty) {
        auto& column = expand(columns.make<Column>(), 1, 1);
        column.make<Label>(title, 18, GOLD).set_ellipsis(true);
        return &column.make<List>(when_empty);
    };
    offer_list_ = add_list("Инвентарь (касание - выставить)", "Пусто");
    store_list_ = add_list("В лавке (касание - убрать)", "Коснитесь предмета слева");
    auto& foot = window.body.make<Row>(12);
    foot.make<Label>("Надпись:", 18, DIM);
    text_ = &expand(foot.make<TextField>());
    text_->set_min_size({0, 56});
    text_->set_limit(29);
    all_at_once_ = &foot.make<PushButton>(
        "Оптом", [] {}, Vec2(140, 56));
    all_at_once_->set_toggle(true);
    foot.make<PushButton>(
        "Открыть лавку", [this] { finish(); }, Vec2(240, 56));
}

void StoreEditor::ready() {
    auto& net = service<Net>();
    net.on(*this, &StoreEditor::take_selling);
    net.on(*this, &StoreEditor::take_buying);
    net.on(*this, &StoreEditor::take_workshop);
    net.on(*this, &StoreEditor::see_selling);
    net.on(*this, &StoreEditor::see_buying);
}

void StoreEditor::close() {
    dismiss_questions(*this);
    WindowModule::close();
}

// --- what the server says ---

void StoreEditor::take_selling(const SellingSetup& setup) {
    for (const auto& offer : setup.offers) service<BodyMasks>().remember(offer.id, offer.body);
    // This comes before `start`, which sets the button from it.
    store_.all_at_once = setup.all_at_once;
    start(StoreKind::selling, setup.money, setup);
}

void StoreEditor::take_buying(const BuyingSetup& setup) {
    start(StoreKind::buying, setup.money, setup);
}

void StoreEditor::take_workshop(const WorkshopSetup& setup) {
    start(StoreKind::workshop, 0, setup);
}

void StoreEditor::start(StoreKind kind, std::int32_t money, const auto& setup) {
    // Questions about the former draft must not act on the new one.
    dismiss_questions(*this);
    store_.kind = kind;
    store_.money = money;
    store_.lines.assign(setup.lines.begin(), setup.lines.end());
    offers_.assign(setup.offers.begin(), setup.offers.end());
    from_bag_.clear();
    for (auto* lines : {&offers_, &store_.lines})
        for (StoreLine& line : *lines) {
            // A line of a workshop stands for a recipe, so it borrows an item to be shown by.
            if (line.recipe) line.id = craft_recipe(*this, line.recipe).shown_item();
            // Notes what was in the bag at the start. Later only these lines are tested against
            // the bag, so those that never were in it are not dropped as used up.
            if (service<Bag>().spare(line.obj)) from_bag_.insert(line.obj);
        }
    window.bar.title.set_text(WORDS[static_cast<std::size_t>(kind)].title);
    all_at_once_->set_visible(kind == StoreKind::selling);
    all_at_once_->set_on(store_.all_at_once);
    redraw();
    open();
}

void StoreEditor::see_selling(const SellingStore& store) {
    for (const auto& line : store.lines) seen_.remember(line.id, line.enchant, line.price);
}
void StoreEditor::see_buying(const BuyingStore& store) {
    for (const auto& line : store.lines) seen_.remember(line.id, line.enchant, line.price);
}

// --- the two lists ---

void StoreEditor::redraw() {
    std::vector<StoreLine> left;
    for (const StoreLine& offer : offers_)
        if (std::ranges::none_of(store_.lines, [&](auto& line) { return is_same(line, offer); }))
            left.push_back(offer);
    offer_list_->renew(std::move(left), [this](const StoreLine& offer) {
        ItemRow::Line row{.id = offer.id, .enchant = offer.enchant, .note = note(offer)};
        if (offer.count > 1) row.right = as_is(group_digits(offer.count));
        offer_list_->rows.make<ItemRow>(std::move(row), [this, offer] { ask_price(offer); });
    });
    store_list_->renew(store_.lines, [this](const StoreLine& line) {
        const std::string price = group_digits(line.price);
        const Phrase sum = store_.kind == StoreKind::workshop
                               ? Phrase("Цена: %s", price)
                               : Phrase("Цена: %s   кол-во: %s", price, group_digits(line.count));
        store_list_->rows.make<ItemRow>(
            ItemRow::Line{.id = line.id, .enchant = line.enchant, .note = sum, .note_colour = GOLD},
            [this, line] {
                // `line` is a copy, so it stays whole while the vector it came from is changed.
                std::erase_if(store_.lines, [&](auto& other) { return is_same(other, line); });
                redraw();
            });
    });
}

Phrase StoreEditor::note(const StoreLine& offer) const {
    if (store_.kind == StoreKind::workshop) {
        const CraftRecipe recipe = craft_recipe(*this, offer.recipe);
        return {"MP %d   шанс %d%%", recipe.mana, recipe.chance};
    }
    return offer.usual > 0 ? Phrase("Базовая цена: %s", group_digits(offer.usual)) : Phrase();
}

void StoreEditor::ask_price(const StoreLine& offer) {
    std::vector<FormField> fields;
    // Selling asks for a count up to what there is, buying for one that starts at 1, and a
    // workshop for the price alone. The price comes last in each case, which the answer relies on.
    // An offer without a usual price starts at 1.
    if (store_.kind == StoreKind::selling) fields.push_back({"Кол-во", offer.count, offer.count});
    if (store_.kind == StoreKind::buying) fields.push_back({"Кол-во", 1});
    fields.push_back({"Цена", std::max(1, offer.usual)});
    number_form(
        *this, as_is(item_name(*this, offer.id, offer.enchant)), fields,
        [this, line = offer](const auto& values) mutable {
            // Larger numbers are cut to what the field can hold: 3000000000 becomes 2147483647.
            line.price = saturated<std::int32_t>(values.back());
            if (values.size() > 1) line.count = saturated<std::int32_t>(values[0]);
            if (line.count == 0) return;
            store_.lines.push_back(line);
            redraw();
        },
        "Выставить");
}

// --- the store opens ---

// The server refuses the whole store for one thing that has been used up meanwhile.
void StoreEditor::keep_what_is_left() {
    const auto& bag = service<Bag>();
    std::erase_if(store_.lines, [&](const StoreLine& line) {
        return from_bag_.contains(line.obj) && !bag.spare(line.obj);
    });
    // The lines whose things are gone must be erased first, since the result of `find` is used
    // without a test. If 10 were offered and 7 are left, the line goes down to 7.
    for (StoreLine& line : store_.lines)
        if (from_bag_.contains(line.obj))
            line.count = std::min(line.count, bag.find(line.obj)->count);
    redraw();
}

void StoreEditor::finish() {
    // The draft is trimmed before the check, so the player sees the counts and the total that are
    // still possible.
    keep_what_is_left();
    if (store_.lines.empty()) return;
    store_.all_at_once = all_at_once_->is_on();
    if (store_.kind == StoreKind::workshop) return open_store();
    check_store(*this, store_, seen_, [this] { open_store(); });
}

void StoreEditor::open_store() {
    // The player may take his time over the check. The window can be closed by then and the bag
    // changed, so both are looked at once more.
    if (!is_open()) return;
    keep_what_is_left();
    if (store_.lines.empty()) return;
    const std::string text = text::trim(text_->text());
    auto& net = service<Net>();
    if (store_.kind == StoreKind::selling) {
        OpenSelling store{store_.all_at_once, {}};
        for (const auto& line : store_.lines)
            store.lines.push_back({line.obj, line.count, line.price});
        // For each kind of store the text is a message of its own and goes before the store
        // itself.
        net.send(SellingText{{text}});
        net.send(store);
    } else if (store_.kind == StoreKind::buying) {
        OpenBuying store;
        // What is to be bought is named by kind and enchantment, while a sale names the object and
        // a workshop the recipe.
        for (const auto& line : store_.lines)
            store.lines.push_back({line.id, line.enchant, line.count, line.price});
        net.send(BuyingText{{text}});
        net.send(store);
    } else {
        OpenWorkshop store;
        for (const auto& line : store_.lines) store.lines.push_back({line.recipe, line.price});
        net.send(WorkshopText{{text}});
        net.send(store);
    }
    log::print("[store] open own {}: {} items, «{}»",
               WORDS[static_cast<std::size_t>(store_.kind)].log_name, store_.lines.size(), text);
    close();
}

}  // namespace kv
