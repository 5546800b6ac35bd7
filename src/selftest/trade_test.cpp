/*
 * Plays through the trading windows one hook at a time: preview, recipes, shops, warehouses,
 * exchange, trade between players, private stores and synthesis. Some flows wait for the world and
 * act themselves; others only connect a handler through on_each and start a second flow when the
 * server sends the matching message. They find rows and buttons in the real windows and press
 * them, so a missing row or caption usually just ends or skips a step. Preview and synthesis feed
 * in made-up answers instead, and the marks kept by done() stop some tests from acting twice.
 */
#include "selftest/self_test.h"

#include <algorithm>

#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/scene/turns.h"
#include "engine/ui/text_field.h"
#include "faces/coordinates.h"
#include "faces/meetings.h"
#include "items/synthesis.h"
#include "kit/amount_picker.h"
#include "kit/bag_messages.h"
#include "kit/items.h"
#include "kit/modal.h"
#include "kit/server_message.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "kit/window_module.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "selftest/buttons.h"
#include "trade/preview_messages.h"
#include "trade/recipe_messages.h"
#include "trade/shop_messages.h"
#include "trade/store_messages.h"
#include "trade/trade_messages.h"
#include "trade/warehouse_messages.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/targeting.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

std::string hook(const World& world, Hook name) { return world.service<Config>().hook(name); }

// The module is dereferenced at once, so the name must belong to a window module that the world
// has.
WindowModule& window(const World& world, std::string_view name) {
    return *module<WindowModule>(world, name);
}

// The caption is translated before the search, so callers give the Russian source text whatever
// language is shown. If no button matches, nothing happens, and callers use this to try several
// captions in a row.
void press(const Node& window, const std::string& text) {
    if (Button* button = find_button(window, "=" + window.service<I18n>().t(text))) button->press();
}

// Goes depth first, a cell before those inside it, so the positions follow the order of the tree.
// test_preview picks its cells by these positions.
std::vector<ItemCell*> cells(Node& below) {
    std::vector<ItemCell*> found;
    for (const auto& child : below.children()) {
        if (auto* cell = dynamic_cast<ItemCell*>(child.get())) found.push_back(cell);
        for (ItemCell* cell : cells(*child)) found.push_back(cell);
    }
    return found;
}

// Things to try on, which the server has never offered.
Flow test_preview(World& world, std::string prefix) {
    auto& preview = window(world, "85_preview");
    co_await finished(world_shown(world));
    feed(world, write(PreviewList{500'000,
                                  1,
                                  {{806, 1, 0x8000, 300},
                                   {2381, 1, 0x8000, 1200},
                                   {396, 1, 0x40, 200},
                                   {120, 0, 0x80, 500},
                                   {397, 1, 0x200, 100}}}));
    // The second and third cells of the window; at() throws if the list has not produced that
    // many.
    cells(preview).at(1)->press();
    cells(preview).at(2)->press();
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "_list.png"));
    {
        // Covers just the press. The PreviewStart fed in below then takes the place of the
        // server's answer.
        const Silence silence(world);
        press(preview, "Примерить");
    }
    feed(world, write(PreviewStart{}));
    preview.close();
    co_await seconds(2.5);
    co_await finished(shot(world, prefix + "_worn.png"));
    if (!hook(world, "TYV_PREVIEW_QUIT").empty()) world.service<Engine>().quit();
}

Flow test_recipes(World& world, std::string prefix) {
    const std::string at = hook(world, "TYV_TEST_AT");
    // Without TYV_TEST_AT the test lets 35 seconds pass before it even waits for the world.
    co_await seconds(at.empty() ? 35 : leading_real(at));
    co_await finished(world_shown(world));
    world.service<UiRoot>().open_window("recipes");
    co_await seconds(2);
    auto& book = window(world, "68_recipes");
    // Still no row two seconds after opening means that no book has come, so one is made up. It
    // shows the character's own mana, or 420 while that is not above zero.
    if (!book.find_below<ItemRow>()) {
        log::print("[recipes] тест: синтетическая книга");
        const std::int32_t mana = world.service<OwnCharacter>().info.mp;
        feed(world,
             write(RecipeBook{
                 RecipeKind::dwarven, mana > 0 ? mana : 420, {{1}, {2}, {3}, {20}, {25}, {43}}}));
        co_await seconds(1);
    }
    co_await finished(shot(world, prefix + "book.png"));
    auto& rows = book.find_below<List>()->rows.children();
    // Takes the second row, so a book with a single recipe keeps its first view in the detail
    // picture.
    if (rows.size() > 1) static_cast<ItemRow&>(*rows[1]).press();
    co_await seconds(1);
    co_await finished(shot(world, prefix + "detail.png"));
    // Creating something is a separate choice; without this hook the test ends after two pictures.
    if (hook(world, "TYV_RECIPE_TEST_MAKE").empty()) co_return;
    press(book, "Создать");
    co_await seconds(2.5);
    co_await finished(shot(world, prefix + "make.png"));
}

// --- goods that the server lists ---

// "1060:5": how many of a kind of item, or of the first one: "first:5".
struct Wish {
    // "1060:5" gives the kind "1060" and a count of 5, while "1060" alone keeps the count of 1.
    // The kind stays text because it may also be "first" or, for the exchange, part of a name.
    explicit Wish(const std::string& text) {
        const auto words = text::split(text, ":");
        kind = words[0];
        if (words.size() > 1) count = leading_int(words[1]);
    }
    std::string kind;
    std::int64_t count = 1;
};

// The first fitting row in the order of the list, or null. The window must already hold a List.
ItemRow* row_of(Node& window, const std::string& kind) {
    for (const auto& child : window.find_below<List>()->rows.children())
        if (auto* row = dynamic_cast<ItemRow*>(child.get()))
            if (kind == "first" || row->item() == leading_int(kind)) return row;
    return nullptr;
}

// False when the row is missing or has no amount to set, in which case nothing has been changed.
bool choose(Node& window, const Wish& wish) {
    ItemRow* row = row_of(window, wish.kind);
    auto* picker = row ? row->find_below<AmountPicker>() : nullptr;
    if (!picker) return false;
    picker->set_value(wish.count);
    // Emitted by hand so that those who listen to the picker take up the new amount before a
    // button is pressed.
    picker->changed.emit();
    return true;
}

// `run` begins each time that the server says one of these.
template <class... Messages>
void on_each(World& world, std::function<void(ByteView)> run) {
    // Connected on behalf of the world, so the handler outlasts the flow that set it up; whatever
    // it captures has to be held by value or live as long as the world. A packet that fits one of
    // the messages starts `run` once.
    world.service<Net>().packet.connect(world, [run = std::move(run)](ByteView body) {
        if ((is<Messages>(body) || ...)) run(body);
    });
}

Flow deal(World& world, Wish wish) {
    // Gives the window time to take in the list that has just arrived.
    co_await seconds(1.5);
    auto& shop = window(world, "51_shop");
    if (!choose(shop, wish)) {
        log::print("[shop] test: item {} not in list", wish.kind);
        co_return;
    }
    co_await seconds(1);
    // The same flow serves both kinds of list: press() passes over a caption that the window
    // doesn't have.
    press(shop, "Купить");
    press(shop, "Продать");
}

Flow test_shop(World& world, std::string wish) {
    // Starts a new deal for every list that arrives, not just the first. The wish is copied
    // because test_shop itself ends at once.
    on_each<BuyList, SellList>(world, [&world, wish](ByteView) { deal(world, Wish(wish)); });
    co_return;
}

// With a wish it sets the amount and moves the goods; with only a picture prefix it takes the
// picture and leaves the goods alone. The mode serves just to name the picture.
Flow store_things(World& world, std::string mode) {
    const std::string wish = hook(world, "TYV_WH_AUTO"), prefix = hook(world, "TYV_WH_SHOT");
    auto& warehouse = window(world, "63_warehouse");
    co_await seconds(1);
    if (!wish.empty()) choose(warehouse, Wish(wish));
    if (!prefix.empty()) co_await finished(shot(world, prefix + mode + ".png"));
    if (wish.empty()) co_return;
    co_await seconds(1);
    // Deposit, withdrawal and freight share this flow, so all three captions are tried.
    for (const char* action : {"Положить", "Забрать", "Отправить"}) press(warehouse, action);
}

Flow test_warehouse(World& world, std::string) {
    on_each<DepositList>(world, [&world](ByteView) { store_things(world, "deposit"); });
    on_each<WithdrawalList>(world, [&world](ByteView) { store_things(world, "withdraw"); });
    on_each<FreightList>(world, [&world](ByteView) { store_things(world, "package"); });
    co_return;
}
Flow test_warehouse_pictures(World& world, std::string) {
    // When TYV_WH_AUTO is set, test_warehouse is started by its own hook and takes the pictures
    // too. Connecting it here again would run every step twice.
    if (hook(world, "TYV_WH_AUTO").empty()) test_warehouse(world, "");
    co_return;
}

// Around what is in the way.
Flow walk(World& world, Vec3 to) {
    // At 4 seconds a step, the walk gives up after about six minutes.
    constexpr int STEPS = 90;
    constexpr float CLOSE = 1.2f, FAR = 15, FAR_AROUND = 9, STUCK = 1;
    // In radians, to the one side and the other, ever wider. The first entry is straight ahead,
    // and after the seventh the round starts over.
    constexpr std::array TURNS{0.0f, 0.8f, -0.8f, 1.6f, -1.6f, 2.4f, -2.4f};
    Vec3 before = to;
    std::size_t stuck = 0;
    for (int i = 0; i < STEPS; ++i) {
        const Vec3 here = world.entities.own.at(), way = level(to - here);
        // Returning here also keeps the normalize() below from meeting a way of zero length.
        if (glm::length(way) < CLOSE) co_return;
        // Less than 1 m gained since the last step counts as stuck, and any real progress sets the
        // count back to 0. The first step has nothing to compare with.
        stuck = i > 0 && glm::distance(here, before) < STUCK ? stuck + 1 : 0;
        before = here;
        // With 40 m left the next goal lies 15 m straight ahead; stuck once, it is 9 m away and
        // turned by 0.8.
        const float length = std::min(glm::length(way), stuck ? FAR_AROUND : FAR);
        world.walker.move_to(here +
                             turned(TURNS[stuck % TURNS.size()]) * glm::normalize(way) * length);
        log::print("[warehouse] walk {}, {:.1f} m left", i, glm::length(way));
        co_await seconds(4);
    }
}

Flow test_keeper(World& world, std::string npc) {
    constexpr int TRIES = 8;
    co_await finished(world_shown(world));
    const auto place = text::split(hook(world, "TYV_WH_WALK"), ",");
    // The walk is optional: it needs exactly three numbers, in the server's coordinates, which are
    // converted for the scene.
    if (place.size() == 3) {
        const Vec3 there(leading_real(place[0]), leading_real(place[1]), leading_real(place[2]));
        co_await finished(walk(world, server_to_scene(there)));
    }
    // Takes the first object with this npc id; 0 means that none was found.
    std::int32_t keeper = 0;
    for (const auto& [obj, actor] : world.entities.objects())
        if (actor->info.npc_id == leading_int(npc) && keeper == 0) keeper = obj;
    log::print("[warehouse] npc {} obj {}", npc, keeper);
    const auto captions = text::split(hook(world, "TYV_WH_CLICK"), "|", text::Empty::drop);
    if (keeper == 0 || captions.empty()) co_return;
    // A page left open could already hold the first caption and make the loop below stop before
    // the keeper was ever addressed.
    close_npc_page(world);
    auto& dialog = *module<Module>(world, "50_npc_dialog");
    // Repeats the action until the first caption is on the page, at most 8 times with 3 seconds
    // for each answer.
    for (int i = 0; i < TRIES && !find_button(dialog, captions[0]); ++i) {
        world.entities.targeting.action(keeper);
        co_await seconds(3);
    }
    // One caption for each page, in order, with 2 seconds for the next page to come. A caption
    // that isn't found is logged and passed over.
    for (const std::string& caption : captions) {
        Button* button = find_button(dialog, caption);
        log::print("[warehouse] click {} -> {}", caption, button != nullptr);
        if (button) button->press();
        co_await seconds(2);
    }
}

Flow test_exchange(World& world, std::string text) {
    const Wish wish(text);
    auto& exchange = window(world, "70_multisell");
    while (!exchange.is_open()) co_await frames(1);
    // Sets the mark and reads its old value in one step, so a second run stops here before it can
    // exchange anything.
    if (std::exchange(done(world, "TYV_TEST_MULTISELL"), true)) co_return;
    co_await seconds(1);
    ItemRow* wanted = nullptr;
    for (const auto& child : exchange.find_below<List>()->rows.children()) {
        auto* row = dynamic_cast<ItemRow*>(child.get());
        const std::string label = row ? text::lower(row->find_below<Label>()->text()) : "";
        // Unlike row_of(), this looks for the wish inside the row's label, without regard to case:
        // "ring" fits "Ring of Mana". The first fit is kept.
        const bool fits = wish.kind == "first" || label.find(text::lower(wish.kind)) != label.npos;
        if (row && fits && !wanted) wanted = row;
    }
    if (!wanted) co_return;
    wanted->press();
    auto& amount = *exchange.find_below<AmountPicker>();
    amount.set_value(wish.count);
    amount.changed.emit();
    co_await seconds(0.8);
    const std::string path = hook(world, "TYV_TEST_MULTISELL_SHOT");
    if (!path.empty()) co_await finished(shot(world, path));
    // Only the value "1" goes on to exchange; anything else stops after the picture.
    if (hook(world, "TYV_TEST_MULTISELL_BUY") != "1") co_return;
    press(exchange, "Обменять");
    co_await seconds(2);
    // "a.png" becomes "a_after.png", so the first picture is not overwritten.
    if (!path.empty())
        co_await finished(shot(world, path.substr(0, path.rfind('.')) + "_after.png"));
}

// --- other players ---

std::int32_t find_player(const World& world, const std::string& name) {
    // Names are compared without regard to case. Nobody found gives 0, which callers treat as no
    // object.
    for (const auto& [obj, actor] : world.entities.objects())
        if (!actor->npc && text::lower(actor->info.name) == text::lower(name)) return obj;
    return 0;
}

Flow act_twice(World& world, std::int32_t obj) {
    for (int i = 0; i < 2; ++i) {
        world.entities.targeting.action(obj);
        co_await seconds(1);
    }
}

Flow test_trade_with(World& world, std::string name) {
    constexpr int TRIES = 8;
    co_await finished(world_shown(world));
    auto& trade = window(world, "61_trade");
    // Shared because the handler belongs to the world and may still write to it after this flow
    // has ended.
    const auto ended = std::make_shared<bool>(false);
    on_each<TradeEnd>(world, [ended](ByteView) { *ended = true; });
    // Stops as soon as a trade is open or one has ended, even if that happened between two looks.
    // Eight tries take about 68 seconds at most: 8 times 7, and 6 more in each of the first two.
    for (int i = 0; i < TRIES && !trade.is_open() && !*ended; ++i) {
        co_await seconds(7);
        const std::int32_t obj = find_player(world, name);
        log::print("[trade] {} {}", name, obj);
        // A player who isn't in sight yet uses up a try but no request.
        if (obj == 0) continue;
        // The first two tries also go through targeting, as a player's own action would, before
        // the request is made directly.
        if (i < 2) {
            co_await finished(act_twice(world, obj));
            co_await seconds(4);
        }
        module<TradeFace>(world)->request_trade(obj);
    }
}

Flow trade(World& world, Wish wish, TradeStart start) {
    auto& trade = window(world, "61_trade");
    const auto kind = saturated<std::int32_t>(leading_int(wish.kind));
    co_await seconds(2);
    const auto item = std::ranges::find(start.items, kind, &TradedItem::id);
    // Never offers more than there is: a wish for 50 with 12 at hand offers 12. If the kind isn't
    // among the items, the trade goes on without an offer.
    if (item != start.items.end())
        world.service<Net>().send(OfferRequest{
            .obj = item->obj,
            .count = saturated<std::int32_t>(std::min<std::int64_t>(wish.count, item->count))});
    co_await seconds(3);
    const std::string prefix = hook(world, "TYV_TRADE_SHOT");
    if (!prefix.empty()) co_await finished(shot(world, prefix + "window.png"));
    co_await seconds(1);
    // The other side may have called it off during the waits.
    if (!trade.is_open()) co_return;
    press(trade, "Подтвердить");
    log::print("[trade] test confirm");
}

Flow test_trade(World& world, std::string wish) {
    // The message is read into a TradeStart before the flow starts, because the flow waits for
    // seconds and must not depend on the packet's bytes.
    on_each<TradeStart>(
        world, [&world, wish](ByteView body) { trade(world, Wish(wish), read<TradeStart>(body)); });
    co_return;
}

Flow photograph_end(World& world, std::string path) {
    // Only the visibility of the inner window is switched, there and back, so the module itself is
    // not opened again.
    auto& shown = *window(world, "61_trade").child<GameWindow>();
    shown.set_visible(true);  // as he has seen it last
    co_await finished(shot(world, path));
    shown.set_visible(false);
}
Flow test_trade_end(World& world, std::string prefix) {
    on_each<TradeEnd>(world,
                      [&world, prefix](ByteView) { photograph_end(world, prefix + "done.png"); });
    co_return;
}

// --- private stores ---

Flow sell(World& world, std::string wish) {
    // One sale for each run of the program: the server's later SellingSetup messages find the mark
    // set.
    if (std::exchange(done(world, "TYV_STORE_SELL"), true)) co_return;
    // The added ":1:1" fills in what is missing: "57" gives kind 57, count 1, price 1, while
    // "57:10:500" keeps its own three.
    const auto words = text::split(wish + ":1:1", ":");  // kind, count, price
    const std::string prefix = hook(world, "TYV_STORE_SHOT");
    auto& editor = window(world, "62_store_editor");
    co_await seconds(1);
    ItemRow* row = row_of(editor, words[0]);
    if (!row) co_return;
    row->press();
    auto& form = *editor.child<ModalFrame>();
    // Walks the lines of the form and hands out the words in order: the first picker gets the
    // count, the second the price. Lines without a picker use up no word.
    for (std::size_t i = 1; const auto& line : form.box.children())
        if (auto* picker = line->find_below<AmountPicker>())
            picker->set_value(leading_int(words[i++]));
    press(form, "Выставить");
    editor.find_below<TextField>()->set_text("Тест мобильной лавки");
    co_await seconds(0.5);
    if (!prefix.empty()) co_await finished(shot(world, prefix + "edit.png"));
    press(editor, "Открыть лавку");
    co_await seconds(4);  // a price that looks like a mistake takes a while
    if (!prefix.empty()) co_await finished(shot(world, prefix + "confirm.png"));
    if (auto* check = editor.child<ModalFrame>()) {
        press(*check, "Открыть лавку");
        press(*check, "Всё равно открыть");
    }
    co_await seconds(4);
    if (!prefix.empty()) co_await finished(shot(world, prefix + "own.png"));
}

Flow test_own_store(World& world, std::string wish) {
    // Only looks at the mark; sell() sets it once the setup has arrived.
    if (done(world, "TYV_STORE_SELL")) co_return;
    // Connected before the action is sent, so the answer cannot come too early to be noticed.
    on_each<SellingSetup>(world, [&world, wish](ByteView) { sell(world, wish); });
    co_await finished(world_shown(world));
    world.service<Net>().send(ActionUse{10});
}

Flow test_store_end(World& world, std::string) {
    co_await seconds(5);
    auto& net = world.service<Net>();
    // Closes all three kinds without asking which is open, so it fits after any of the store
    // tests.
    net.send(CloseSelling{});
    net.send(CloseBuying{});
    net.send(CloseWorkshop{});
    net.send(ActionUse{0});
}

Flow test_visit(World& world, std::string name) {
    constexpr int TRIES = 10;
    const std::string prefix = hook(world, "TYV_STORE_SHOT");
    auto& visit = window(world, "62_store_visit");
    if (done(world, "TYV_STORE_BUY")) co_return;
    co_await finished(world_shown(world));
    const auto& workshop = window(world, "62_workshop");
    // Either window ends the search, at most 10 tries of 6 seconds and more, but only the store
    // window is taken further below.
    for (int i = 0; i < TRIES && !visit.is_open() && !workshop.is_open(); ++i) {
        co_await seconds(6);
        const std::int32_t obj = find_player(world, name);
        const Actor* seller = world.entities.actor(obj);
        log::print("[store] visit {} obj {} kind {}", name, obj, seller ? seller->store : 0);
        // Covers both a player not found and one who has no store yet; the try is spent and the
        // next follows.
        if (!module<StoresFace>(world)->has_store(obj)) continue;
        if (!prefix.empty()) co_await finished(shot(world, prefix + "label.png"));
        co_await finished(act_twice(world, obj));
    }
    if (!visit.is_open()) co_return;
    choose(visit, Wish("first"));
    if (!prefix.empty()) co_await finished(shot(world, prefix + "view.png"));
    if (hook(world, "TYV_STORE_BUY").empty()) co_return;
    // Set just before the purchase, so a visit that only looked may be repeated but a purchase may
    // not.
    done(world, "TYV_STORE_BUY") = true;
    press(visit, "Купить");
}

// --- synthesis, with things and answers that are made up ---

// Plays a server that knows one recipe: two rings and a stone.
class MadeUpSynthesis : public Node {
public:
    // The texts in begin(), update() and finish() carry the same numbers written out, so a change
    // here has to be made there too.
    static constexpr std::int32_t RING = 858, STONE = 20064, CROWN = 20036;

    explicit MadeUpSynthesis(Synthesis& steps) : steps_(steps) {}
    // Puts the made-up things into the inventory before the updates begin, so each later question
    // can be answered from it.
    void ready() override {
        things_ = {{.obj = -920, .id = STONE, .count = 5, .type2 = 5},
                   {.obj = -921, .id = MONEY, .count = 1000, .type2 = 4}};
        // Six rings, -901 down to -906, enough for three combinations of two.
        for (std::int32_t obj = -901; obj >= -906; --obj)
            things_.push_back({.obj = obj, .id = RING});
        for (const ItemRecord& thing : things_) change(ItemUpdate::Entry::ADDED, thing);
        set_updating(true);
    }
    // Removes everything that was ever added, the crown included, and then frees this node, so it
    // has to be the last call.
    void take_back() {
        for (const ItemRecord& thing : things_) change(ItemUpdate::Entry::REMOVED, thing);
        free_now();
    }

    // True while one of the three slots waits for a verdict. The final question about all slots is
    // left out, so the test can take a picture of the progress.
    bool is_asked() const {
        return steps_.is_looked_at(Synthesis::FIRST) || steps_.is_looked_at(Synthesis::SECOND) ||
               steps_.is_looked_at(Synthesis::CATALYST);
    }
    void begin() { tell({"CombineUiAB,858,889", "CombineUiC,20064"}); }
    // Offers the first thing of this kind that isn't already in one of the two ring slots, so a
    // second call for a ring offers a different one. If there is none, nothing happens.
    void pick(std::int32_t kind) {
        for (const auto& [obj, item] : inventory(*this))
            if (item.id == kind && !is_used(obj)) return steps_.offer(obj);
    }
    // One action for the stages: the first go executes, and one that finds an outcome on show asks
    // for a repeat.
    void go() { steps_.outcome() == Synthesis::Outcome::none ? steps_.execute() : steps_.repeat(); }
    // Looks at the steps again with each update and answers at most one question at a time, in the
    // order of the slots.
    void update(double) override {
        if (steps_.is_looked_at(Synthesis::FIRST))
            judge(Synthesis::FIRST, RING, {"CombineUiB,858", "Combine1,ok"});
        else if (steps_.is_looked_at(Synthesis::SECOND))
            judge(Synthesis::SECOND, RING, {"CombineUiC,20064", "Combine2,ok"});
        else if (steps_.is_looked_at(Synthesis::CATALYST))
            judge(Synthesis::CATALYST, STONE, {"CombinePreview,20036,70", "Combine3,ok"});
        else if (steps_.is_looked_at(Synthesis::SLOTS))
            finish();
    }

private:
    using Texts = std::initializer_list<const char*>;

    void change(ItemUpdate::Entry::Change how, const ItemRecord& thing) {
        feed(*this, write(ItemUpdate{{{how, thing}}}));
    }
    void tell(Texts texts) {
        for (const char* text : texts)
            feed(*this, write(ServerMessage{
                            1983, {{.kind = ServerMessage::Argument::TEXT, .text = text}}}));
    }
    // The stone isn't checked, because one stack serves again and again.
    bool is_used(std::int32_t obj) const {
        return obj == steps_.in_slot(Synthesis::FIRST) || obj == steps_.in_slot(Synthesis::SECOND);
    }
    // An empty slot is refused just like a wrong kind: money offered as the first ring gives
    // "Combine1,no" and the reason.
    void judge(Synthesis::Slot slot, std::int32_t kind, Texts when_right) {
        const ItemRecord* item = inventory(*this).find(steps_.in_slot(slot));
        if (item && item->id == kind) return tell(when_right);
        tell({slot == Synthesis::FIRST ? "Combine1,no" : "Combine2,no",
              "Этот предмет нельзя использовать для скрещивания."});
    }
    void finish() {
        const ItemRecord* stone = inventory(*this).find(steps_.in_slot(Synthesis::CATALYST));
        // Without a stone the attempt fails before anything is taken, so both rings stay.
        if (!stone)
            return tell({"CombineResult,fail", "Для этой комбинации требуется третий предмет."});
        // Copied before the rings are removed, because those messages change the inventory that
        // the pointer leads into. The stack goes from 5 to 4, then to 3.
        ItemRecord rest = *stone;
        --rest.count;
        for (const auto slot : {Synthesis::FIRST, Synthesis::SECOND})
            change(ItemUpdate::Entry::REMOVED, {.obj = steps_.in_slot(slot)});
        change(ItemUpdate::Entry::CHANGED, rest);
        // The first combination succeeds and all later ones fail, which lets one run show both
        // ends.
        if (std::exchange(lucky_, false)) {
            // Remembered among the things so that take_back() removes the crown as well.
            things_.push_back({.obj = -950, .id = CROWN});
            change(ItemUpdate::Entry::ADDED, things_.back());
            return tell({"CombineResult,success,20036"});
        }
        tell({"CombineResult,fail"});
    }

    Synthesis& steps_;
    std::vector<ItemRecord> things_;
    bool lucky_ = true;  // once
};

Flow test_synthesis(World& world, std::string prefix) {
    co_await finished(world_shown(world));
    auto& synthesis = window(world, "87_synthesis");
    auto& steps = *synthesis.find_below<Synthesis>();
    const Forced offered(world.service<Config>().build.meta_extensions, true);
    {
        // Lasts to the end of this block, and so is over before the request for the real items is
        // sent below.
        const Silence silence(world);
        auto& server = world.make<MadeUpSynthesis>(steps);
        const auto go = [&server] { server.go(); };
        // Run from top to bottom, each stage building on the slots and the outcome that the ones
        // before it left behind. A null picture marks a stage that is only a step on the way.
        // 07_success does nothing but wait, 2 seconds in all after the go of 06_progress.
        const struct {
            const char* picture;
            std::function<void()> act;
            double wait;
        } STAGES[]{{"01_open", [&] { synthesis.open(), server.begin(); }, 0.5},
                   {"02_wrong_item", [&] { server.pick(MONEY); }, 0.3},
                   {"03_slot1", [&] { server.pick(server.RING); }, 0.3},
                   {"04_slot2", [&] { server.pick(server.RING); }, 0.3},
                   {"05_catalyst_preview", [&] { server.pick(server.STONE); }, 0.3},
                   {"06_progress", go, 0.7},
                   {"07_success", [] {}, 1.3},
                   {"08_repeat_filled", go, 0.6},
                   {"09_fail", go, 2.6},
                   {nullptr, go, 0.6},
                   {"10_catalyst_removed", [&] { steps.clear(Synthesis::CATALYST); }, 0.4},
                   {"11_rejected_no_catalyst", go, 2.6},
                   {"12_slot1_cleared", [&] { steps.clear(Synthesis::FIRST); }, 0.3}};
        // Waits the given time and then on until no slot is waiting for its verdict, so a picture
        // never shows a question half answered.
        for (const auto& [picture, act, wait] : STAGES) {
            act();
            co_await seconds(wait);
            while (server.is_asked()) co_await frames(1);
            if (picture) co_await finished(shot(world, prefix + "_t" + picture + ".png"));
        }
        // Frees the node that the stages refer to, so none of them may run after this.
        server.take_back();
        synthesis.close();
    }
    world.service<Net>().send(ItemListRequest{});  // of his own things, some may be gone
    if (!hook(world, "TYV_SYNTH_QUIT").empty()) world.service<Engine>().quit();
}

// Several of these names are also read inside the flows: TYV_WH_AUTO and TYV_WH_SHOT by
// store_things, TYV_TRADE_SHOT by trade, and TYV_STORE_SELL as the mark for done(). A new name has
// to be changed there too.
constexpr SelfTest TESTS[]{{"TYV_PREVIEW_TEST", test_preview},
                           {"TYV_RECIPE_TEST", test_recipes},
                           {"TYV_TEST_SHOP", test_shop},
                           {"TYV_WH_AUTO", test_warehouse},
                           {"TYV_WH_SHOT", test_warehouse_pictures},
                           {"TYV_WH_NPC", test_keeper},
                           {"TYV_TEST_MULTISELL", test_exchange},
                           {"TYV_TRADE_WITH", test_trade_with},
                           {"TYV_TRADE_AUTO", test_trade},
                           {"TYV_TRADE_SHOT", test_trade_end},
                           {"TYV_STORE_SELL", test_own_store},
                           {"TYV_STORE_QUIT", test_store_end},
                           {"TYV_STORE_VISIT", test_visit},
                           {"TYV_SYNTH_TEST", test_synthesis}};

}  // namespace

const SelfTests TRADE_TESTS = TESTS;

}  // namespace kv
