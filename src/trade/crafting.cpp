/*
 * Sends craft requests one at a time and acts on what comes back. A request sets awaited_ and a
 * timer; the matching answer or the timeout clears both. In a series, count records each answer
 * and, after a short pause, next checks materials and mana before it sends again. When mana is
 * short the series rests without a timer until a change of the character or the bag calls go_on. A
 * recipe of 0 means that nothing is awaited or that no series runs.
 */
#include "trade/crafting.h"

#include "core/i18n.h"
#include "engine/base/log.h"
#include "faces/item.h"
#include "kit/bag.h"
#include "kit/items.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "trade/recipe_messages.h"
#include "world/own_character.h"

namespace kv {
namespace {

constexpr const char* REFUSED = "Сервер отказал (см. сообщения в чате).";

}  // namespace

void Crafting::ready() {
    auto& net = service<Net>();
    net.on(*this, &Crafting::take_answer);
    net.on(*this, &Crafting::take_message);
    auto& own = service<OwnCharacter>();
    own.changed.connect(*this, [this](OwnCharacter::Change) { go_on(); });
    own.renewed.connect(*this, [this](const UserInfo&) { go_on(); });
    service<Bag>().changed.connect(*this, &Crafting::go_on);
}

const UserInfo& Crafting::own() const { return service<OwnCharacter>().info; }

bool Crafting::has_mana_for(const CraftRecipe& recipe) const {
    return own().max_mp == 0 || own().mp >= recipe.mana;  // 0: nobody has told
}

// --- one ---

void Crafting::make_one(std::int32_t recipe) {
    constexpr double LONGEST_WAIT = 4;
    // Both tests are needed: between two tries of a series nothing is awaited, and a single craft
    // could slip in.
    if (busy() || in_series()) return;
    told.emit("Создание...", DIM);
    request(recipe, LONGEST_WAIT);
}

void Crafting::request(std::int32_t recipe, double longest_wait) {
    awaited_ = recipe;
    // Cleared for each request, so that a failure announced for an earlier one does not count for
    // this one.
    failed_ = false;
    service<Net>().send(CraftRequest{recipe});
    waiting_ = after(longest_wait, [this] { no_answer(); });
    changed.emit();
}

void Crafting::end_wait() {
    awaited_ = 0;
    waiting_.stop();
    changed.emit();
}

void Crafting::no_answer() {
    // stop ends the wait itself, so the series needs no end_wait here.
    if (in_series()) return stop("Сервер не ответил - создание остановлено.", BAD);
    end_wait();
    told.emit(REFUSED, BAD);
}

void Crafting::take_message(const MessageNumber& message) {
    constexpr std::int32_t CRAFT_FAILED = 960;
    // Only noted here. count reads it when the answer is taken, so the message has an effect only
    // if it comes before the answer.
    if (message.id == CRAFT_FAILED) failed_ = true;
}

void Crafting::take_answer(const CraftAnswer& answer) {
    // Mana is taken over even from an answer that nobody awaits, and before count, which judges by
    // it whether mana was short.
    if (answer.max_mana > 0) service<OwnCharacter>().set_mana(answer.mana, answer.max_mana);
    // An answer to another recipe or with a negative result leaves the wait running, so the right
    // one can still end it.
    if (awaited_ == 0 || answer.recipe != awaited_ || answer.result < 0) return;
    // Ends the wait first, so that listeners of told and the series find busy() false.
    end_wait();
    const bool made = answer.result == CraftAnswer::MADE;
    if (in_series()) return count(made);
    const CraftRecipe recipe = craft_recipe(*this, answer.recipe);
    const std::string product =
        recipe.known ? item_name(*this, recipe.product) : service<I18n>().t("предмет");
    if (made)
        told.emit({"Создано: %s", product}, GOOD);
    else
        told.emit({"Не удалось создать %s (см. сообщения в чате)", product}, BAD);
}

// --- a series ---

void Crafting::make_series(std::int32_t recipe, std::int64_t count) {
    if (recipe == 0 || count <= 0 || busy() || in_series()) return;
    series_ = {.recipe = recipe, .wanted = count};
    log::print("[recipes] массовое создание {} x{}", recipe, count);
    next();
    changed.emit();  // it may wait for MP first
}

void Crafting::next() {
    constexpr double LONGEST_WAIT = 6;
    const CraftRecipe recipe = craft_recipe(*this, series_.recipe);
    if (most_crafts(*this, recipe) == 0) return stop("Материалы закончились.", BAD);
    // Waiting is pointless when even full mana is too little: with a price of 100, a maximum of 80
    // stops the series, while 60 of 200 waits.
    if (own().max_mp > 0 && own().max_mp < recipe.mana) return stop("Не хватает MP", BAD);
    if (!has_mana_for(recipe)) return wait_for_mana(recipe);
    // Cleared before the request, or the next change of the character would make go_on send
    // another one.
    series_.waits_for_mana = false;
    told.emit({"Создание %d из %d...", series_.tries + 1, series_.wanted}, DIM);
    request(series_.recipe, LONGEST_WAIT);
}

void Crafting::go_on() {
    changed.emit();
    // While an answer is awaited or the pause runs, this flag is false and a change only refreshes
    // listeners.
    if (series_.waits_for_mana) next();
}

void Crafting::wait_for_mana(const CraftRecipe& recipe) {
    series_.waits_for_mana = true;
    told.emit(as_is(service<I18n>().t("Ждём восстановления MP (%d / %d).", own().mp, recipe.mana) +
                    " " + summary()),
              DIM);
}

// A refusal for want of mana is no try.
void Crafting::count(bool made) {
    constexpr double PAUSE = 0.15;
    // An announced failure is a real try and is counted below. Without the announcement the server
    // refused: the series waits if mana explains it, and otherwise stops. Of three tries with one
    // announced failure, summary tells 3 tries, 2 made and 1 failed.
    if (!made && !failed_) {
        const CraftRecipe recipe = craft_recipe(*this, series_.recipe);
        if (own().max_mp >= recipe.mana && !has_mana_for(recipe)) return wait_for_mana(recipe);
        return stop(REFUSED, BAD);
    }
    ++series_.tries;
    if (made) ++series_.made;
    if (series_.tries >= series_.wanted) return stop("Готово.", GOOD);
    told.emit(as_is(summary()), DIM);
    pause_ = after(PAUSE, [this] { next(); });
}

void Crafting::stop(const Phrase& why, Colour colour) {
    // Without a series this does nothing, so it cannot cut short the wait of a single craft.
    if (!in_series()) return;
    log::print("[recipes] массовое создание завершено: {}/{}, успешно {}", series_.tries,
               series_.wanted, series_.made);
    // The text is built first, as summary reads the series that the next line clears.
    const std::string end = service<I18n>().t(why.text()) + " " + summary();
    series_ = {};
    // A pause left running would call next for a series that is gone.
    pause_.stop();
    end_wait();
    told.emit(as_is(end), colour);
}

std::string Crafting::summary() const {
    return service<I18n>().t("Попыток %d из %d, создано %d, неудач %d.", series_.tries,
                             series_.wanted, series_.made, series_.tries - series_.made);
}

}  // namespace kv
