/*
 * Runs the dialogue with the server by which two things and perhaps a catalyst become one.
 * Commands go out as text; the answers come back as comma-separated text inside server messages,
 * and take_message() hands them to the take_ methods. One question is open at a time: awaited_
 * names the slot asked about, or SLOTS for the result, and blocks further offers. begin() must
 * come first, since answers are dropped while active_ is false. Whoever shows the state listens to
 * `changed` and `told`.
 */
#include "items/synthesis.h"

#include <algorithm>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "kit/items.h"
#include "kit/server_message.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

std::set<std::int32_t> kinds_in(const std::vector<std::string>& fields) {
    std::set<std::int32_t> kinds;
    // Field 0 is the keyword. Fields that are no number are skipped and duplicates merge:
    // "CombineUiB,57,58,57" gives 57 and 58.
    for (std::size_t i = 1; i < fields.size(); ++i)
        if (const auto kind = strict_int(text::trim(fields[i])))
            kinds.insert(saturated<std::int32_t>(*kind));
    return kinds;
}

// A missing field counts as 0.
std::int32_t number_in(const std::vector<std::string>& fields, std::size_t place) {
    return place < fields.size() ? saturated<std::int32_t>(leading_int(fields[place])) : 0;
}

// Indexed by next() + 1, so the order must follow Slot from NONE to CATALYST.
constexpr const char* PROMPTS[]{
    "Нажмите «Синтез».", "Выберите первый предмет.", "Выберите второй предмет.",
    "Положите катализатор (без него рецепт может не сработать) или нажмите «Синтез»."};

}  // namespace

void Synthesis::ready() { service<Net>().on(*this, &Synthesis::take_message); }

void Synthesis::send(const std::string& command) { service<Net>().send(BypassRequest{command}); }

void Synthesis::begin() {
    // Drops the open question, the repetition and the waiting verdict of an earlier round before
    // the state is emptied.
    end();
    active_ = true;
    forget_from(FIRST);
    forget_product();
    forget_partners();
    firsts_.reset();
    catalysts_.clear();
    outcome_ = Outcome::none;
    send("_combine_ui_open");
    changed.emit();
}

// Only what is under way stops here; the slots and the outcome stay until begin() clears them.
void Synthesis::end() {
    active_ = false;
    executing_ = false;
    awaited_ = NONE;
    silent_ = false;
    to_repeat_.clear();
    judges_.stop();
    set_updating(false);
}

// --- how it stands ---

Synthesis::Slot Synthesis::next() const {
    // While a result is on show no slot asks for anything; clear() or repeat() takes it away.
    if (outcome_ != Outcome::none) return NONE;
    if (!slots_[FIRST]) return FIRST;
    if (!slots_[SECOND]) return SECOND;
    // A catalyst is asked for only when the server has named some. With an empty list two things
    // are enough.
    return slots_[CATALYST] || catalysts_.empty() ? NONE : CATALYST;
}

bool Synthesis::fits_next(const ItemRecord& item) const {
    // One object cannot lie in two slots, though two objects of a kind can.
    if (std::ranges::count(slots_, item.obj) > 0) return false;
    const auto is_in = [&item](const auto& kinds) { return kinds && kinds->contains(item.id); };
    switch (next()) {
        case FIRST:
            return is_in(firsts_);
        case SECOND:
            // Until the partners are told, the first list stands in for them.
            return is_in(partners_ ? partners_ : firsts_);
        case CATALYST:
            return catalysts_.contains(item.id);
        default:
            return false;
    }
}

bool Synthesis::is_waiting_for_list() const {
    return next() == FIRST ? !firsts_ : next() == SECOND && !partners_;
}

std::int32_t Synthesis::in_slot(Slot slot) const {
    // A thing under question is not in slots_ yet, so it is taken from offered_.
    return awaited_ == slot ? offered_ : slots_[slot];
}

bool Synthesis::can_execute() const {
    return slots_[FIRST] && slots_[SECOND] && awaited_ == NONE && !executing_ &&
           outcome_ == Outcome::none;
}

// --- what the player wants ---

void Synthesis::offer(std::int32_t obj) {
    if (awaited_ == NONE && !executing_ && next() != NONE) ask(next(), obj);
}

void Synthesis::ask(Slot slot, std::int32_t obj, bool silent) {
    awaited_ = slot;
    offered_ = obj;
    silent_ = silent;
    if (!silent) told.emit("Проверка...", DIM);
    // The server counts slots from 1: FIRST, which is 0, is sent as "_combine_item1_".
    send(fmt::format("_combine_item{}_{}", slot + 1, obj));
    changed.emit();
}

// For a fresh list of what goes with it.
void Synthesis::ask_again(Slot slot) { ask(slot, std::exchange(slots_[slot], 0), true); }

void Synthesis::clear(Slot slot) {
    if (awaited_ != NONE || executing_) return;
    to_repeat_.clear();
    // After a result the slots are empty already, so a press on one just dismisses the outcome and
    // the branch below is skipped.
    if (std::exchange(outcome_, Outcome::none) != Outcome::none) forget_product();
    if (slots_[slot]) {
        forget_from(slot);
        forget_product();
        // Taking out the catalyst leaves the list of partners valid, as the first thing has not
        // changed.
        if (slot != CATALYST) forget_partners();
        prompt();
        // The slot before is asked about again, because its answer brings the lists for what
        // follows: without SECOND, FIRST is asked about; without CATALYST, SECOND is.
        if (slot != FIRST) ask_again(slot == SECOND ? FIRST : SECOND);
    }
    changed.emit();
}

// Nothing is sent yet: update() fills the bar first and sends the command at its end.
void Synthesis::execute() {
    if (!can_execute()) return;
    to_repeat_.clear();
    executing_ = true;
    progress_ = 0;
    told.emit("Синтез...", DIM);
    set_updating(true);
    changed.emit();
}

void Synthesis::update(double dt) {
    constexpr double SECONDS = 1.5;
    progress_ = std::min(1.0, progress_ + dt / SECONDS);
    // min() makes the end exactly 1, so the comparison is sound. Updating stops there, so the
    // command goes out once.
    if (progress_ == 1) {
        set_updating(false);
        // SLOTS is no real slot: it marks that the result is awaited and matches no answer about a
        // thing. executing_ stays set until the verdict.
        awaited_ = SLOTS;
        std::string command = fmt::format("_combine_execute_{}_{}", slots_[FIRST], slots_[SECOND]);
        if (slots_[CATALYST]) command += fmt::format("_{}", slots_[CATALYST]);
        send(command);
    }
    changed.emit();
}

void Synthesis::repeat() {
    if (outcome_ == Outcome::none || executing_) return;
    // finish() has kept the kinds though the slots are empty. Kinds 57, 57, 0 leave 57, 57 to be
    // put in.
    to_repeat_.assign(kinds_.begin(), kinds_.end());
    std::erase(to_repeat_, 0);
    outcome_ = Outcome::none;
    forget_product();
    catalysts_.clear();
    // The repeated catalyst must wait for a list that belongs to the new pair.
    catalysts_fresh_ = false;
    prompt();
    go_on();
    changed.emit();
}

// Takes one step of the repetition: it asks about one thing and returns. The answer, or the list
// of catalysts, calls it again.
void Synthesis::go_on() {
    if (to_repeat_.empty() || awaited_ != NONE) return;
    if (slots_[SECOND] && !slots_[CATALYST] && !catalysts_fresh_) return;  // the list is to come
    // A kind is left over but no slot wants it, as when no catalyst is needed this time.
    if (next() == NONE) return to_repeat_.clear();
    const std::int32_t kind = to_repeat_.front();
    to_repeat_.pop_front();
    // Any unworn object of the kind will do, since the earlier one may be used up. Those already
    // in a slot are passed over, so two of a kind need two objects.
    for (const auto& [obj, item] : inventory(*this))
        if (item.id == kind && !item.equipped && std::ranges::count(slots_, obj) == 0)
            return ask(next(), obj);
    to_repeat_.clear();
    told.emit({"Не хватает предметов: %s", item_name(*this, kind)}, BAD);
}

// --- what the server says ---

void Synthesis::take_message(const ServerMessage& message) {
    constexpr std::int32_t TEXT_ALONE = 1983;
    if (message.id != TEXT_ALONE || message.arguments.empty() ||
        message.arguments[0].kind != ServerMessage::Argument::TEXT)
        return;
    const std::string& text = message.arguments[0].text;
    const Fields fields = text::split(text, ",");
    const std::string& keyword = fields[0];
    const bool made_up = service<Net>().silences > 0;  // by a self-test
    if (fields.size() > 1 && keyword.starts_with("Combine") && !made_up &&
        !service<Config>().hook("TYV_SYNTH_LOG").empty())
        log::print("[synth] S1: {}", text::cut(text, 200));

    if (!active_) return;

    struct Answer {
        std::string_view keyword;
        void (Synthesis::*take)(const Fields&);
    };
    static constexpr Answer ANSWERS[]{{"CombineUiAB", &Synthesis::take_firsts},
                                      {"CombineUiB", &Synthesis::take_partners},
                                      {"CombineUiC", &Synthesis::take_catalysts},
                                      {"CombinePreview", &Synthesis::take_preview},
                                      {"CombineResult", &Synthesis::take_result}};
    constexpr std::string_view CHECKS[]{"Combine1", "Combine2", "Combine3"};
    // Text without a comma can be no answer, and the take_ methods may rely on fields[1].
    if (fields.size() < 2) return take_text(text);
    if (const auto* answer = std::ranges::find(ANSWERS, keyword, &Answer::keyword);
        answer != std::end(ANSWERS)) {
        (this->*answer->take)(fields);
        return changed.emit();
    }
    const auto* check = std::ranges::find(CHECKS, keyword);
    // An ordinary sentence may hold commas too; it goes on whole.
    if (check == std::end(CHECKS)) return take_text(text);
    // The place in CHECKS is the slot: "Combine2,ok" has place 1, so SECOND fits. Any other ending
    // is a refusal.
    take_answer(static_cast<Slot>(check - CHECKS), text.ends_with(",ok"));
    changed.emit();
}

void Synthesis::take_firsts(const Fields& fields) {
    firsts_ = kinds_in(fields);
    // The old partners went with the old list.
    partners_.reset();
}

void Synthesis::take_partners(const Fields& fields) { partners_ = kinds_in(fields); }

void Synthesis::take_catalysts(const Fields& fields) {
    const Slot before = next();
    catalysts_ = kinds_in(fields);
    // With the second thing accepted before this list came, the prompt said that all was ready;
    // now a catalyst may be wanted after all.
    if (next() != before && awaited_ == NONE && !executing_) prompt();  // it came after the answer
    // The list may also come ahead of the answer about the second thing, so that wait counts as
    // well.
    if (slots_[SECOND] || awaited_ == SECOND) catalysts_fresh_ = true;
    if (catalysts_fresh_) defer([this] { go_on(); });
}

void Synthesis::take_preview(const Fields& fields) {
    constexpr std::size_t PRODUCT = 1, CHANCE = 2, FINAL_CHANCE = 6;
    if (outcome_ != Outcome::none) return;  // of what is made already
    product_ = number_in(fields, PRODUCT);
    chance_.reset();
    if (fields.size() > CHANCE) chance_ = number_in(fields, CHANCE);
    // A filled field 6 overrides field 2: with 40 and 55 the chance is 55, with an empty field 6
    // it stays 40.
    if (fields.size() > FINAL_CHANCE && !text::trim(fields[FINAL_CHANCE]).empty())
        chance_ = number_in(fields, FINAL_CHANCE);
}

void Synthesis::take_answer(Slot slot, bool fits) {
    constexpr double TIME_TO_EXPLAIN = 1.5;
    // An answer about another slot than the one asked about is ignored.
    if (slot != awaited_) return;
    awaited_ = NONE;
    const bool silent = std::exchange(silent_, false);
    if (!fits) {
        told.emit(silent ? "Выберите предметы заново." : "Этот предмет не подходит.", BAD);
        explains_.stop();
        // The timer does nothing when it ends. While it runs, take_text() passes the server's
        // words on to the player.
        explains_ = after(TIME_TO_EXPLAIN, [] {});
        return to_repeat_.clear();
    }
    const auto kept = kinds_;
    forget_from(slot);
    // A silent look concerns a thing that was there already, so the remembered kinds are put back.
    if (silent) kinds_ = kept;
    slots_[slot] = offered_;
    // The kind is noted now, because the object may be gone from the bag when the player wants to
    // repeat.
    if (const ItemRecord* item = inventory(*this).find(offered_)) kinds_[slot] = item->id;
    if (slot != CATALYST) forget_product();
    // Not done for SECOND: its list may have arrived just before this answer.
    if (slot == FIRST) catalysts_fresh_ = false;
    if (!silent) prompt();
    defer([this] { go_on(); });
}

void Synthesis::take_result(const Fields& fields) {
    constexpr double TIME_TO_EXPLAIN = 0.5;
    if (awaited_ != SLOTS) return;
    awaited_ = NONE;
    if (fields[1] == "success") {
        // The server may leave the product out; then the one from the preview is taken.
        const std::int32_t product = fields.size() > 2 ? number_in(fields, 2) : product_;
        told.emit({"Синтез удался! Получено: %s", item_name(*this, product)}, GOOD);
        return finish(Outcome::success, product);
    }
    reason_.clear();
    // The verdict waits half a second for a text with the reason, which take_text() stores.
    // executing_ holds off new offers meanwhile.
    judges_ = after(TIME_TO_EXPLAIN, [this] { judge_failure(); });
}

// With a reason nothing was tried.
void Synthesis::judge_failure() {
    if (reason_.empty()) {
        told.emit("Синтез не удался.", BAD);
        finish(Outcome::failure, product_);
    } else {
        // The slots keep their things and no outcome is set, so the player can try again at once.
        executing_ = false;
        told.emit(as_is(reason_), BAD);
    }
    changed.emit();
}

void Synthesis::take_text(const std::string& text) {
    constexpr std::string_view HINTS[]{
        "Suitable for", "Synthesis chance",
        "Во второй слот",  // untranslated
        "Шанс синтеза",    // untranslated
    };
    if (is_service_text(text) || text.empty() ||
        std::ranges::any_of(HINTS, [&](auto hint) { return text.starts_with(hint); }))
        return;
    if (judges_.running()) {
        // Only the first text counts as the reason; later ones are dropped.
        if (reason_.empty()) reason_ = text;
    } else if (explains_.running()) {
        told.emit(as_is(text), BAD);
    }
}

// --- what is forgotten ---

void Synthesis::finish(Outcome outcome, std::int32_t product) {
    // forget_from() wipes the kinds too, so they are carried across it. firsts_ stays, and a new
    // choice can begin without another list.
    const auto kinds = kinds_;
    forget_from(FIRST);
    forget_partners();
    kinds_ = kinds;  // for another time
    executing_ = false;
    outcome_ = outcome;
    product_ = product;
}

void Synthesis::forget_from(Slot slot) {
    // The slot is the offset: SECOND empties places 1 and 2 and leaves 0.
    std::fill(slots_.begin() + slot, slots_.end(), 0);
    std::fill(kinds_.begin() + slot, kinds_.end(), 0);
}

void Synthesis::forget_product() {
    product_ = 0;
    chance_.reset();
}

void Synthesis::forget_partners() {
    partners_.reset();
    // catalysts_ itself stays and still steers next(); it just no longer counts as told for this
    // pair.
    catalysts_fresh_ = false;
}

void Synthesis::prompt() { told.emit(PROMPTS[next() + 1], TEXT); }

}  // namespace kv
