/*
 * Runs the manor lists in one window: three that are only read, and two for buying seeds and
 * selling crops. Handlers turn a message into lines and pass them to show_list(). list_ holds the
 * trade list being shown, and count_changed(), send() and the buyer dialog look at its type to
 * know what to do. Lines are matched to list_ by position, so both must have the same entries in
 * the same order. Castle names are asked for once and filled in when they arrive.
 */
#include "activities/manor_window.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "kit/fitting_area.h"
#include "kit/old_questions.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

// "west_harbour" and "WestHarbour" are "West Harbour".
std::string title_case(std::string_view name) {
    // For "WestHarbour" the H follows a small letter and differs from its lower case, so a space
    // goes before it. In "west_harbour" the underscore becomes the space. Capitals in a row stay
    // one word: "ABC" gives "Abc".
    std::string title;
    bool begins = true, after_small = false;
    while (!name.empty()) {
        std::string letter;
        text::append(letter, text::next(name));
        const std::string small = text::lower(letter);
        const bool blank = letter == "_" || letter == " ";
        if (blank || (after_small && letter != small)) title += ' ', begins = true;
        // False after a blank, so that "West_Harbour" doesn't get a second space before the H.
        after_small = !blank && letter == small;
        if (!blank) title += std::exchange(begins, false) ? text::upper(letter) : small;
    }
    return title;
}

}  // namespace

ManorWindow::ManorWindow() : GoodsWindow("Покупка семян") {
    window.dock({0.5f, 0.5f}, {-40, 0});
    window.set_min_size({980, 620});
}

void ManorWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &ManorWindow::take_seeds);
    net.on(*this, &ManorWindow::take_crops);
    net.on(*this, &ManorWindow::take_seed_info);
    net.on(*this, &ManorWindow::take_crop_info);
    net.on(*this, &ManorWindow::take_prices);
    net.on(*this, &ManorWindow::take_castles);
    net.on(*this, &ManorWindow::take_buyers);
}

// Common end of the five list handlers. list_ must be set before the call, because the money is
// shown according to its type.
void ManorWindow::show_list(const Kind& kind, std::optional<std::int32_t> castle,
                            std::vector<Line> lines) {
    // The request goes out once at most: the flag stays set even while no names have come.
    if (castles_.empty() && !std::exchange(asked_for_castles_, true))
        service<Net>().send(ManorCastleListRequest{});
    castle_ = castle;
    // asked_crop_ is a position in the list that has just been replaced.
    asked_crop_.reset();
    name_castle();
    window.bar.title.set_text(kind.title);
    money.set_visible(std::holds_alternative<SeedBuyList>(list_));
    // A kind without an action is a list to be read, so the foot is hidden.
    foot.set_visible(kind.action);
    if (kind.action) action.set_text(kind.action);
    show(std::move(lines), kind.when_empty);
}

// --- castles ---

void ManorWindow::take_castles(const ManorCastleList& list) {
    // Names are stored even if the window is closed, for the next list. If it is open, the label
    // is redone, and so are the crop lines, since their notes contain castle names.
    for (const auto& [id, name] : list.castles) castles_[id] = title_case(name);
    if (!is_open()) return;
    name_castle();
    if (std::holds_alternative<CropSellList>(list_)) change(crop_lines());
}

std::string ManorWindow::castle_name(std::int32_t id) const {
    // Ids of 0 or less mean no castle. An id whose name isn't known yet is shown by its number.
    if (id <= 0) return "—";
    const auto known = castles_.find(id);
    return known == castles_.end() ? service<I18n>().t("Замок %d", id) : known->second;
}

void ManorWindow::name_castle() {
    castle_label_.set_text(as_is(castle_ ? castle_name(*castle_) : ""));
}

// --- lists to be read ---

ManorWindow::Line ManorWindow::info_line(std::int32_t id, Phrase facts,
                                         const CropRewards& rewards) const {
    const auto& i18n = service<I18n>();
    const auto say = [&](const std::string& text) { return i18n.t(text); };
    const std::string gains = i18n.t("Награда: %s / %s", item_name(*this, rewards.items[0]),
                                     item_name(*this, rewards.items[1]));
    // The facts are translated here because they are joined with the rewards into one finished
    // string. Amount 0 and true are what take_seeds() gives a seed that is sold out, so nothing
    // can be chosen.
    return {{.id = id, .note = as_is(facts.say(say) + "   " + gains)}, 0, true};
}

void ManorWindow::take_seed_info(const CastleSeedInfo& info) {
    std::vector<Line> lines;
    for (const auto& [id, left, total, price, level, rewards] : info.seeds)
        lines.push_back(info_line(id,
                                  {"Ур. %d   Цена: %s   Осталось: %s из %s", level,
                                   group_digits(price), group_digits(left), group_digits(total)},
                                  rewards));
    // The trade list is dropped before show_list() looks at it.
    list_ = {};
    show_list({"Семена замка", "Нет данных."}, info.castle, std::move(lines));
}

void ManorWindow::take_crop_info(const CastleCropInfo& info) {
    std::vector<Line> lines;
    for (const auto& [id, left, total, price, level, rewards] : info.crops)
        lines.push_back(info_line(id,
                                  {"Ур. %d   Цена: %s   Скупят ещё: %s из %s", level,
                                   group_digits(price), group_digits(left), group_digits(total)},
                                  rewards));
    list_ = {};
    // For crops, left is how much the castle will still buy, not how much it has to sell.
    show_list({"Скупка урожая замком", "Нет данных."}, info.castle, std::move(lines));
}

void ManorWindow::take_prices(const ManorDefaultPrices& prices) {
    std::vector<Line> lines;
    for (const auto& [id, level, seed_price, crop_price, rewards] : prices.seeds)
        lines.push_back(info_line(id,
                                  {"Ур. %d   Семя: %s   Урожай: %s", level,
                                   group_digits(seed_price), group_digits(crop_price)},
                                  rewards));
    list_ = {};
    // No castle is passed, so the castle label stays empty.
    show_list({"Базовые цены", "Нет данных."}, {}, std::move(lines));
}

// --- trade ---

void ManorWindow::take_seeds(const SeedBuyList& list) {
    // Seeds that are sold out still get a line, with true as its last value. Leaving them out
    // would shift the positions by which send() finds the seed.
    std::vector<Line> lines;
    for (const auto& [obj, id, left, price] : list.seeds)
        lines.push_back(
            {{.id = id,
              .note = {"Цена: %s   Осталось: %s", group_digits(price), group_digits(left)}},
             left,
             left <= 0});
    list_ = list;
    money.set_text("Кеста: %s", group_digits(list.money));
    show_list({"Покупка семян", "Семян в продаже нет.", "Купить"}, list.castle, std::move(lines));
}

void ManorWindow::take_crops(const CropSellList& list) {
    // Must come before crop_lines(), which reads list_ with std::get and would throw if it held
    // another type.
    list_ = list;
    show_list({"Сдача урожая", "У вас нет урожая.", "Сдать"}, list.castle, crop_lines());
}

std::vector<ManorWindow::Line> ManorWindow::crop_lines() const {
    std::vector<Line> lines;
    for (const auto& crop : std::get<CropSellList>(list_).crops) {
        const std::string own = group_digits(crop.count);
        // The player can sell no more than he has and no more than the castle still buys: with 50
        // owned and 30 left it is 30. Without a buyer it is 0.
        const std::int32_t most = crop.castle > 0 ? std::min(crop.count, crop.left) : 0;
        lines.push_back(
            {{.id = crop.id,
              .note = crop.castle > 0 ? Phrase("Скупает: %s   Цена: %s   Осталось: %s   У вас: %s",
                                               castle_name(crop.castle), group_digits(crop.price),
                                               group_digits(crop.left), own)
                                      : Phrase("Этот замок не скупает   У вас: %s", own)},
             std::max(most, 0),
             most <= 0,
             crop.obj});
    }
    return lines;
}

void ManorWindow::complete(Row& row, std::size_t line) {
    // Lines of other lists get no extra button.
    const auto* crops = std::get_if<CropSellList>(&list_);
    if (!crops) return;
    row.make<PushButton>(
        Phrase("Замок%s", ""),  // no lock: other languages have two words, so there are two texts
        [this, line, id = crops->crops[line].id] {
            // Remembered before the request is sent, as take_buyers() needs it to match the answer
            // to a line.
            asked_crop_ = line;
            service<Net>().send(BypassRequest{fill("manor_menu_select?ask=9&state=%d&time=0", id)});
        },
        Vec2(100, 56), 18);
}

void ManorWindow::take_buyers(const CropBuyers& offers) {
    // The answer may come late. It is dropped if the window has closed, another list is shown, no
    // crop was asked about, or the crop at that position is a different one.
    const auto* crops = std::get_if<CropSellList>(&list_);
    if (!is_open() || !crops || !asked_crop_ || crops->crops[*asked_crop_].id != offers.crop)
        return;
    // Earlier questions go first, so asking again doesn't pile up dialogs.
    dismiss_questions(*this);
    auto& form = make<ModalWindow>(Phrase("Кто скупает: %s", item_name(*this, offers.crop)), 620.f);
    if (offers.buyers.empty())
        form.box.make<Paragraph>("Ни один замок не скупает этот урожай.", 18, DIM);
    auto& castles = form.box.make<FittingArea>(0.6f).make<Column>();
    for (const auto& buyer : offers.buyers)
        castles.make<PushButton>(Phrase("%s - цена %s, осталось %s", castle_name(buyer.castle),
                                        group_digits(buyer.price), group_digits(buyer.left)),
                                 [this, &form, buyer] {
                                     form.close();
                                     choose_buyer(buyer);
                                 });
    form.box.make<PushButton>("Отмена", [&form] { form.close(); });
}

// Writes the chosen buyer into list_ and rebuilds the lines, so the limit, the total and the final
// request all follow from it. Nothing is sent yet. With 50 owned, changing to a castle that buys
// 20 more lowers the limit to 20.
void ManorWindow::choose_buyer(const CropBuyers::Buyer& buyer) {
    auto* crops = std::get_if<CropSellList>(&list_);
    if (!crops || !asked_crop_) return;
    auto& crop = crops->crops[*asked_crop_];
    crop.castle = buyer.castle;
    crop.left = buyer.left;
    crop.price = buyer.price;
    change(crop_lines());
}

// Recalculates the total for the current choice and decides whether the action button may be
// pressed.
void ManorWindow::count_changed() {
    const auto goods = chosen();
    // The price is widened to 64 bits before multiplying, as 3 pieces at 2,000,000,000 exceed 32
    // bits, and the sum saturates instead of overflowing. A negative price counts as 0.
    const auto total = [&](const auto& offers) {
        std::int64_t all = 0;
        for (const auto& [line, count] : goods)
            all = saturated_sum(all, std::int64_t{std::max(offers[line].price, 0)} * count);
        return all;
    };
    // With nothing chosen there is nothing to send.
    bool refused = goods.empty();
    if (const auto* seeds = std::get_if<SeedBuyList>(&list_)) {
        const std::int64_t cost = total(seeds->seeds);
        const bool too_much = cost > seeds->money;
        sum.set_text("Итого: %s", group_digits(cost));
        sum.set_colour(too_much ? BAD : TEXT);
        // A seed with a negative price is refused outright, since the total counts it as 0 and it
        // would seem free. A cost equal to the money is allowed.
        refused |= too_much || std::ranges::any_of(goods, [&](const Chosen& seed) {
                       return seeds->seeds[seed.line].price < 0;
                   });
    } else if (const auto* crops = std::get_if<CropSellList>(&list_)) {
        sum.set_text("Получите: %s кесты", group_digits(total(crops->crops)));
        sum.set_colour(TEXT);
    }
    action.set_disabled(refused);
}

// Sends the choice as the request that fits list_, then closes the window without waiting for an
// answer.
void ManorWindow::send() {
    auto& net = service<Net>();
    if (const auto* seeds = std::get_if<SeedBuyList>(&list_)) {
        // castle_ has a value here, because take_seeds() passes one whenever it stores a seed
        // list.
        SeedBuyRequest wish{.castle = *castle_};
        for (const auto& [line, count] : chosen())
            wish.lines.push_back({seeds->seeds[line].id, count});
        net.send(wish);
    } else if (const auto* crops = std::get_if<CropSellList>(&list_)) {
        CropSellRequest offer;
        for (const auto& [line, count] : chosen()) {
            // The castle comes from the line itself, so a buyer picked in the dialog is the one
            // that is sent.
            const auto& crop = crops->crops[line];
            offer.lines.push_back({crop.obj, crop.id, crop.castle, count});
        }
        net.send(offer);
    }
    close();
}

}  // namespace kv
