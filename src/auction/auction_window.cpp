/*
 * Shows the auction to the player and turns what he does into questions and orders for `auction`.
 * A new tab, trade, category, text or page changes the state here first, then `ask_list` sends a
 * copy of `query`; the answer comes back through a signal connected in `ready`, and `refresh`
 * redraws the visible views from `auction.list`. Results of orders go to the status line, to the
 * open sheet, or to a toast while the window is closed. The last part decides whether a page or
 * command of the server's own auction is shown here or left in its old look, and remembers it for
 * the way back.
 */
#include "auction/auction_window.h"

#include <algorithm>

#include "auction/filter_sheet.h"
#include "auction/lists.h"
#include "auction/lot_grid.h"
#include "auction/lot_sheet.h"
#include "auction/order_form.h"
#include "auction/price_texts.h"
#include "auction/sale_grid.h"
#include "auction/sums.h"
#include "auction/toast.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/ui/canvas_layer.h"
#include "engine/ui/text_field.h"
#include "faces/item.h"
#include "faces/pages.h"
#include "kit/old_questions.h"
#include "kit/settings_ui.h"
#include "kit/ui_features.h"

namespace kv {
namespace {

// The order in which the tabs stand.
constexpr std::array TABS{AuctionWindow::BUY, AuctionWindow::ORDERS, AuctionWindow::SELL,
                          AuctionWindow::OWN, AuctionWindow::FAVOURITES};

// A button at the left edge; its key is what goes into `AuctionQuery::category`.
struct Category {
    const char* key;
    const char* name;
    std::int32_t item;  // whose picture stands for it
};
// The buttons are made in this order and matched to it by index afterwards, in `open_at` and
// `mark_category`, so a new category needs only a new entry here.
constexpr Category CATEGORIES[]{
    {"all", "Все", 3470},          {"weapon", "Оружие", 2},          {"armor", "Броня", 23},
    {"jewelry", "Бижутерия", 118}, {"materials", "Материалы", 1864}, {"other", "Прочее", 736},
    {"stack", "Стопки", MONEY}};

constexpr const char* VIEW = "auction_view";  // setting: "new", or "old" for the server's pages

// --- the server's own pages ---

constexpr std::string_view PAGE_COMMAND = "_bbspawn";

// Looks for the trail at the top of a page, with the arrow as a character or as an entity, and
// reads the word after it: "Pawn Shop &raquo; My Items" gives OWN. Nothing comes back for a page
// that is not of the auction.
std::optional<AuctionWindow::Tab> tab_of_page(const std::string& html) {
    const std::string page = text::lower(html);
    constexpr std::size_t NEAR = 60;
    for (const char* mark : {"pawn shop »", "pawn shop &raquo;"})
        if (const std::size_t at = page.find(mark); at != std::string::npos) {
            // Only a short stretch from the mark on counts, so a "sell" further down the page does
            // not decide the tab.
            const std::string part = text::cut(page.substr(at), NEAR);
            const auto has = [&part](const char* word) {
                return part.find(word) != std::string::npos;
            };
            // Tested first: a stretch with both "sell" and "my items" means SELL.
            if (has("sell")) return AuctionWindow::SELL;
            return has("my items") || has("refund") ? AuctionWindow::OWN : AuctionWindow::BUY;
        }
    // Without the trail, the exact title still makes it an auction page, and that one opens at
    // BUY.
    if (page.find("<title>pawn shop</title>") == std::string::npos) return {};
    return AuctionWindow::BUY;
}

// A test of the beginning only, after trimming; unlike the search in `tab_of_command`, it minds
// upper and lower case.
bool is_page_command(const std::string& command) {
    return text::trim(command).starts_with(PAGE_COMMAND);
}

// Finds a tab for any text: whatever has none of the words, even an empty command, means BUY.
AuctionWindow::Tab tab_of_command(const std::string& command) {
    const std::string words = text::lower(command);
    const auto has = [&words](const char* word) { return words.find(word) != std::string::npos; };
    if (has("sell")) return AuctionWindow::SELL;
    return has("refund") || has("my") ? AuctionWindow::OWN : AuctionWindow::BUY;
}

}  // namespace

// --- what it is made of ---

AuctionWindow::AuctionWindow() : WindowModule("Аукцион", GameWindow::Size::screen) {
    window.bar.title.set_sizing({});
    window.bar.title.set_min_size({104, 0});  // some air beside the ornament
    window.bar.title.set_ellipsis(false);
    status_ = &expand(window.bar.head.make<Label>("", 17, DIM));  // in sight above an open sheet
    status_->set_align(Align::end);
    status_->set_ellipsis(true);
    window.bar.head.make<PushButton>(
        "Старый вид", [this] { leave_to_pages(); }, Vec2(140, 44), 17.0f);
    auto& halves = expand(window.body.make<Row>(), 1, 1);
    make_categories(halves);
    auto& column = expand(halves.make<Column>(), 1, 1);
    make_search(column);
    make_views(column);
    make_pager(column);
    // The index is a place in `TABS`, not a value of `Tab`: the third tab has index 2 and means
    // SELL, whose value is 1.
    tabs_ = &window.body.make<Tabs>(
        std::vector<std::string>{"Купить", "Скупка", "Продать", "Мои лоты", "Избранное"},
        [this](int i) { show_tab(TABS[static_cast<std::size_t>(i)]); });
    // Toasts also appear while the window is closed, so they get a layer of their own instead of a
    // place in its body.
    constexpr int ABOVE_WINDOWS = 6;
    toast_ = &make<CanvasLayer>(ABOVE_WINDOWS).make<AuctionToast>();
}

void AuctionWindow::make_categories(Row& parent) {
    categories_ = &parent.make<ScrollArea>();
    categories_->set_min_size({108, 0});
    auto& column = categories_->make<Column>(4);
    for (const auto& [key, name, item] : CATEGORIES) {
        auto& button = column.make<ListRow>([this, key = key] { choose_category(key); }, 66.0f);
        auto& parts = expand(button.content.make<Column>(2, Align::centre));
        // The picture stays empty until `open_at` sets the item's icon.
        parts.make<Picture>(nullptr, Vec2(34)).set_sizing({.x = Fill::centre});
        parts.make<Label>(name, 14, TEXT).set_align(Align::centre);
        category_buttons_.push_back(&button);
    }
    mark_category();
}

void AuctionWindow::make_search(Column& parent) {
    search_row_ = &parent.make<Row>();
    // The index is cast to `Trade`, so these names must follow the order of that enum, here and in
    // `sell_trades_`.
    buy_trades_ = &search_row_->make<Tabs>(std::vector<std::string>{"Лоты", "Комплекты"},
                                           [this](int i) { show_trade(static_cast<Trade>(i)); });
    search_ = &expand(search_row_->make<TextField>("Поиск: название, «+10 Клинок»"));
    search_->set_min_size({0, 52});
    search_->set_limit(40);
    search_->submitted.connect(*this, [this] { search(); });
    search_row_->make<PushButton>("Найти", [this] { search(); });
    filters_ = &search_row_->make<PushButton>("Фильтры", [this] { open_sheet<FilterSheet>(); });
    new_order_ = &search_row_->make<PushButton>("+ Заявка", [this] { order_from_query(*this); });
    // Stands outside the search row, because SELL hides that row but shows these tabs.
    sell_trades_ =
        &parent.make<Tabs>(std::vector<std::string>{"Предмет", "Комплект", "Заявка скупки"},
                           [this](int i) { show_trade(static_cast<Trade>(i)); });
    hint_ = &parent.make<Paragraph>("", 16, DIM);
}

// All views exist from the start, and a change of tab only shows some and hides others, by what
// `is_wanted` says in `show_parts`.
void AuctionWindow::make_views(Column& parent) {
    views_ = {&parent.make<LotGrid>(*this),      &parent.make<PackageList>(*this),
              &parent.make<SaleGrid>(*this),     &parent.make<OrderIntroduction>(*this),
              &parent.make<OwnList>(*this),      &parent.make<OrderList>(*this),
              &parent.make<FavouriteList>(*this)};
}

void AuctionWindow::make_pager(Column& parent) {
    pager_ = &parent.make<Row>(12, Align::centre);
    // Both buttons read `query.page` when pressed, and `turn_to` keeps the result within the list.
    back_ = &pager_->make<PushButton>(
        "◀", [this] { turn_to(query.page - 1); }, Vec2(64, 44));
    page_ = &pager_->make<Label>("", 18, TEXT);
    forth_ = &pager_->make<PushButton>(
        "▶", [this] { turn_to(query.page + 1); }, Vec2(64, 44));
}

void AuctionWindow::ready() {
    register_window("auction");
    auction.configured.connect(*this, &AuctionWindow::take_config);
    auction.listed.connect(*this, [this] {
        // The page that came counts, even if another one was asked for; the page label and the
        // arrows go by it.
        query.page = auction.list.page;
        // Clears "Загрузка..." once no list is awaited any more. A message that has to outlast
        // this list stays, but only this once, as the exchange resets the flag.
        if (!std::exchange(keeps_status_, false) && !auction.requests.awaits("list")) say("");
        // The exchange stores the present query and returns the one before. If they differ, the
        // player looks at something else and starts at the top; the same query asked again, as
        // after a purchase, keeps his place.
        if (std::exchange(seen_, query) != query)
            for (AuctionView* view : views_)
                if (auto* area = view->find_below<ScrollArea>()) area->scroll_to({0, 0});
        refresh();
    });
    auction.list_refused.connect(*this, &AuctionWindow::refresh);
    auction.favourites_changed.connect(*this, &AuctionWindow::refresh);
    auction.sellable_changed.connect(*this, &AuctionWindow::refresh);
    auction.settled.connect(*this, &AuctionWindow::take_result);
    auction.favourite_came.connect(*this, &AuctionWindow::take_favourite);
    auction.requests.gave_up.connect(*this, &AuctionWindow::take_failure);
    auction.requests.orders_changed.connect(*this, &AuctionWindow::refresh);
    service<I18n>().changed.connect(*this, &AuctionWindow::refresh);
}

// --- open and closed ---

bool AuctionWindow::offered() const { return service<UiFeatures>().enabled("auction"); }

// Does nothing when the server does not offer the auction, so a caller that goes on has to look at
// `is_open` afterwards, as `open_lot` does. The window opens before `show_tab`, whose `refresh`
// would return at once while it is closed.
void AuctionWindow::open_at(Tab tab) {
    if (!offered()) return;
    for (std::size_t i = 0; i < category_buttons_.size(); ++i)
        category_buttons_[i]->find_below<Picture>()->set_texture(
            service<GameData>().item_icon(CATEGORIES[i].item));
    WindowModule::open();
    auction.open();
    show_tab(tab);
}

void AuctionWindow::show_or_open(Tab tab) { is_open() ? show_tab(tab) : open_at(tab); }

void AuctionWindow::close() {
    WindowModule::close();
    close_sheet();
    auction.requests.drop_questions();  // orders go on
    // The list that was to leave the message alone may never come, now that the questions are
    // dropped.
    keeps_status_ = false;
}

// Every change of tab or trade, the next sheet and closing the window pass through here, so at
// most one sheet is open and no price probe outlives it.
void AuctionWindow::close_sheet() {
    dismiss_questions(*this);  // it is one itself
    sheet_ = nullptr;
    auction.end_probes();
}

void AuctionWindow::open_lot(const AuctionLot& lot) {
    // At whichever tab the player is, he stays there. The sheet has to come after `open_at`, which
    // closes sheets on its way through `show_tab`.
    if (!is_open()) open_at(BUY);
    if (is_open()) open_sheet<LotSheet>(lot);
}

// --- what is shown ---

void AuctionWindow::show_tab(Tab tab) {
    // ORDERS exists only with the extended rules; without them the player lands at BUY.
    tab_ = tab == ORDERS && !auction.config.extended ? BUY : tab;
    // Finds the place of the tab in the bar: ORDERS has the value 4 but stands at 1.
    tabs_->tab(static_cast<int>(std::ranges::find(TABS, tab_) - TABS.begin())).set_on(true);
    close_sheet();
    show_parts();
    if (tab_ == SELL) {
        auction.ask_sellable();
    } else if (tab_ == FAVOURITES) {
        auction.ask_favourites();
    } else {
        // Filters and text survive the change of tab, the page does not, as it counted in another
        // list.
        query.page = 0;
        // Emptied so that the rows of the tab before are not shown under this one until the answer
        // comes.
        auction.list = {};
        ask_list();
    }
    refresh();
}

// BUY and SELL each remember their own trade, in `bought_` and `sold_`. Without the extended
// rules, items are the only one, whatever was asked for. BUY then needs another list from the
// server, SELL only other views.
void AuctionWindow::show_trade(Trade trade) {
    close_sheet();
    (tab_ == SELL ? sold_ : bought_) = auction.config.extended ? trade : Trade::items;
    (tab_ == SELL ? sell_trades_ : buy_trades_)->tab(static_cast<int>(this->trade())).set_on(true);
    show_parts();
    if (tab_ == SELL) {
        refresh();
        // An order to buy has no object of the bag to choose first, so its form opens at once.
        if (trade == Trade::orders && auction.config.extended) open_sheet<OrderForm>();
        return;
    }
    query.page = 0;
    auction.list = {};
    ask_list();
    refresh();
}

// Sets what is visible from the tab, the trade and the rules alone and asks the server nothing, so
// it may be called whenever one of them changes.
void AuctionWindow::show_parts() {
    const bool extended = auction.config.extended;
    const bool searches = tab_ == BUY || tab_ == ORDERS;
    categories_->set_visible(searches);
    search_row_->set_visible(searches);
    buy_trades_->set_visible(extended && tab_ == BUY);
    sell_trades_->set_visible(extended && tab_ == SELL);
    // Place 1 in the bar is ORDERS, see `TABS`.
    tabs_->tab(1).set_visible(extended);
    // The bag and the favourites do not come in pages.
    pager_->set_visible(tab_ != SELL && tab_ != FAVOURITES);
    new_order_->set_visible(extended && tab_ == ORDERS);
    const Trade trade = this->trade();
    for (AuctionView* view : views_) view->set_visible(view->is_wanted(tab_, trade));

    const AuctionConfig& rules = auction.config;
    Phrase hint;
    // The order of the cases matters: the last one for SELL is reached only with the extended
    // rules and single items. BUY and ORDERS match none and have no hint.
    if (tab_ == SELL && !extended)
        hint = "Выберите предмет. Тусклые нельзя выставить на аукцион.";
    else if (tab_ == SELL && trade == Trade::packages)
        hint = {"Комплект: отметьте до %d предметов и нажмите «Далее». Покупают только целиком.",
                rules.package_items};
    else if (tab_ == SELL && trade == Trade::orders)
        hint =
            "Заявка скупки: другие игроки сдадут вам предмет по вашей цене. Кеста "
            "резервируется сразу.";
    else if (tab_ == SELL)
        hint = {"Выберите предмет. Тусклые нельзя выставить. Налог с продажи %s%%, срок %d дн.",
                percent_text(rules.sale_tax), rules.sale_days};
    else if (tab_ == OWN && extended)
        hint =
            "Ваши лоты, комплекты и заявки. «Снять» вернёт предметы, «Отменить» - остаток "
            "кесты.";
    else if (tab_ == OWN)
        hint = "Ваши лоты. «Снять» вернёт предмет в инвентарь.";
    else if (tab_ == FAVOURITES)
        hint = {"Избранное: оповещение, когда такой предмет выставят. До %d предметов.", 20};
    // Has to be asked before the next line moves the text away.
    hint_->set_visible(!hint.empty());
    hint_->set_text(std::move(hint));
}

void AuctionWindow::refresh() {
    if (!is_open()) return;
    for (AuctionView* view : views_)
        if (view->visible()) view->refresh();
    const AuctionList& list = auction.list;
    // Elsewhere packages or orders may be counted too, so the label says "всего" instead of
    // "лотов".
    const bool only_lots = !auction.config.extended || (tab_ == BUY && bought_ == Trade::items);
    page_->set_text(only_lots ? "%d / %d · лотов: %s" : "%d / %d · всего: %s", query.page + 1,
                    list.pages, group_digits(list.total));
    // Pages count from 0 but are shown from 1: with 3 pages, page 2 reads "3 / 3" and the forward
    // button is off.
    back_->set_disabled(query.page <= 0);
    forth_->set_disabled(query.page + 1 >= list.pages);
}

void AuctionWindow::say(Phrase text, Colour colour) {
    status_->set_text(std::move(text));
    status_->set_colour(colour);
}

// --- the player looks for something ---

std::string AuctionWindow::list_type() const {
    if (tab_ == OWN) return "my";
    if (tab_ == ORDERS) return "orders";
    return tab_ == BUY && bought_ == Trade::packages ? "pkg" : "all";
}

void AuctionWindow::ask_list() {
    say("Загрузка...");
    // The answer may clear the status again. Whoever wants a message to stay sets this after the
    // call, as `ask_again` does.
    keeps_status_ = false;
    // Works on a copy, so that the type and the bare query for OWN leave the player's own filters
    // untouched.
    AuctionQuery asked = query;
    // The player's own things are not filtered: only the page goes along, with the newest first.
    if (tab_ != BUY && tab_ != ORDERS) asked = {.page = query.page, .sort = "new"};
    asked.type = list_type();
    auction.ask_list(std::move(asked));
}

void AuctionWindow::show_filters() {
    const int used = count_filters(query);
    filters_->set_text(used ? Phrase("Фильтры (%d)", used) : Phrase("Фильтры"));
}

void AuctionWindow::choose_category(const std::string& category) {
    query.category = category;
    mark_category();
    query.page = 0;
    ask_list();
}

void AuctionWindow::mark_category() {
    for (std::size_t i = 0; i < category_buttons_.size(); ++i)
        category_buttons_[i]->set_on(CATEGORIES[i].key == query.category);
}

void AuctionWindow::search() {
    const std::string wanted = text::trim(search_->text());
    const std::int64_t least = auction.config.shortest_query;
    // An empty text is allowed and ends the search by name. With a least length of 3, "ab" is
    // refused and the query stays as it was; `std::cmp_less` compares the unsigned length with the
    // signed limit correctly.
    if (!wanted.empty() && std::cmp_less(text::length(wanted), least))
        return say({"Поиск - от %d символов", least}, BAD);
    query.text = wanted;
    query.page = 0;
    ask_list();
}

void AuctionWindow::search_item(std::int32_t item) {
    // The same limit as that of the search field, so the field can hold all that is asked.
    constexpr std::size_t LONGEST = 40;
    query.text = text::cut(service<GameData>().item(item).name, LONGEST);
    search_->set_text(query.text);
    query.category = "all";
    mark_category();
    // Set directly instead of through `show_trade`, because `show_tab` below resets the page and
    // asks for the list anyway.
    bought_ = Trade::items;
    buy_trades_->tab(0).set_on(true);
    show_tab(BUY);
}

void AuctionWindow::turn_to(std::int64_t page) {
    // On the last of 5 pages, a step forward wants page 5, becomes 4 again and asks nothing.
    page = std::clamp<std::int64_t>(page, 0, auction.list.pages - 1);
    if (page == query.page) return;
    query.page = page;
    ask_list();
}

// --- what the server tells ---

void AuctionWindow::take_config() {
    if (!auction.config.extended) {
        // Has to be worked out before the next line, as `trade` reads the two values that are
        // reset there.
        const bool is_lost = tab_ == ORDERS || trade() != Trade::items;
        bought_ = sold_ = Trade::items;
        buy_trades_->tab(0).set_on(true);
        sell_trades_->tab(0).set_on(true);
        picks.clear();
        // The player stood at a part that is gone. `show_tab` leads from ORDERS to BUY and asks
        // for a fitting list.
        if (is_lost && is_open()) return show_tab(tab_);
    }
    show_parts();
    refresh();
}

void AuctionWindow::take_result(const Auction::Result& result) {
    const auto& requests = auction.requests;
    const bool is_list = result.order == "list";
    // Price probes are answered as lists too. If one fails while no list for the player is
    // awaited, he need not hear of it.
    if (is_list && !result.good && !requests.awaits("list") &&
        (requests.awaits("probe_lots") || requests.awaits("probe_orders")))
        return;  // only a price that nobody told
    say(result.text, result.good ? GOOD : BAD);
    if (result.order == "pkg_sell" && result.good) picks.clear();
    if (!is_open()) {
        if (!is_list && result.order != "fav") toast_->show(result.text);
        return;
    }
    // A list that still comes must not wipe out the reason for the failure.
    if (is_list && !result.good) keeps_status_ = true;
    if (auto* sheet = sheet_.get()) sheet->take_result(result);

    // What has changed, or was out of date when the order failed.
    constexpr std::string_view CONTESTED[]{"buy", "pkg_buy", "order_fill"};
    // These three depend on what others do meanwhile, so the list is asked for again even when
    // they fail. Other orders count only if they change what the player has there.
    if (std::ranges::find(CONTESTED, result.order) == std::end(CONTESTED) && !result.changes_own())
        return;
    ask_again();
    // Said once more, because `ask_list` has put "Загрузка..." in its place.
    say(result.text, result.good ? GOOD : BAD);
}

void AuctionWindow::ask_again() {
    if (tab_ == SELL) {
        auction.ask_sellable();
        refresh();
    } else if (tab_ != FAVOURITES) {
        ask_list();
        // After the call, since `ask_list` resets it; otherwise the new list would clear the
        // result of the order.
        keeps_status_ = true;
    }
}

void AuctionWindow::take_failure(const std::string& question) {
    // A missing price or history does not affect the list, so the status line stays silent.
    if (question.starts_with("probe") || question == "hist") return;
    say(AuctionRequests::NO_ANSWER, BAD);
    refresh();
}

void AuctionWindow::take_favourite(const AuctionLot& lot) {
    // The list is renewed only in plain view at BUY; under an open sheet it stays as it is.
    if (is_open() && tab_ == BUY && !sheet_) ask_list();
    // A lot of 10 pieces gets its price "за 1 шт", a single item a plain price.
    const bool by_piece = lot.in_batches || lot.amount > 1;
    const std::string price = rough_price(*this, unit_price(lot));
    toast_->show(Phrase("На аукционе появился %s за %s %s", lot_title(*this, lot),
                        by_piece ? service<I18n>().t("%s за 1 шт", price) : price,
                        currency_word(*this, lot.currency)),
                 [this, lot] { open_lot(lot); });
}

// --- the server's own pages ---

bool AuctionWindow::takes_page(Node& source, const std::string& html) {
    const auto tab = tab_of_page(html);
    if (!tab || is_left_to(html, "") || !offered()) return false;
    source_ = &source;
    source_page_ = html;
    // If the page cannot be shown again later, `leave_to_pages` turns to the command, and one from
    // an earlier visit would lead elsewhere.
    source_command_.clear();
    show_or_open(*tab);
    return true;
}

bool AuctionWindow::takes_command(const std::string& command) {
    if (!is_page_command(command) || is_left_to("", command) || !offered()) return false;
    source_command_ = text::trim(command);
    show_or_open(tab_of_command(command));
    return true;
}

// Callers pass an empty text for the one they do not have. Only what belongs to the auction is
// left to the old look, and only while the setting says "old".
bool AuctionWindow::is_left_to(const std::string& html, const std::string& command) const {
    return offered() && service<SettingsUi>().value(VIEW).as_text() == "old" &&
           (tab_of_page(html) || is_page_command(command));
}

void AuctionWindow::return_from(Node& source, const std::string& html, const std::string& command) {
    service<SettingsUi>().set_value(VIEW, "new");
    source_ = html.empty() ? nullptr : &source;
    source_page_ = html;
    source_command_ = is_page_command(command) ? text::trim(command) : "";
    // The page decides the tab if it is one of the auction, otherwise the command does, with BUY
    // as the last resort.
    show_or_open(tab_of_page(html).value_or(tab_of_command(command)));
}

void AuctionWindow::leave_to_pages() {
    // Comes first, so that the page the server sends in answer is left alone by `takes_page` and
    // does not open this window again.
    service<SettingsUi>().set_value(VIEW, "old");
    close();
    auto* source = dynamic_cast<PagesFace*>(source_.get());
    source_ = nullptr;
    if (source && !source_page_.empty()) return source->show_auction_page(source_page_);
    // With no page to go back to, the command that led here is sent again, or a general one if
    // there was none.
    auction.requests.send(source_command_.empty()
                              ? std::string(AuctionRequests::COMMAND) + "oldview"
                              : source_command_);
}

}  // namespace kv
