/*
 * Leads the player through an augmentation or its removal, with the server confirming his choices.
 * The stage is not stored: step() derives it from item_, stone_ and pile_, which the take_ methods
 * fill from accepted answers. choose() sends the question that fits the stage, and wait() holds
 * back the next until an answer, a refusal or a timeout. The automatic run goes through the same
 * methods in a circle: take_result, judge, remove, take_removal_result, begin_again, then stone
 * and gems as before. refresh() draws the window from these fields.
 */
#include "items/augment_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "faces/chat.h"
#include "items/augment_messages.h"
#include "items/item_choice.h"
#include "kit/augments.h"
#include "kit/bag.h"
#include "kit/deed_button.h"
#include "kit/forms.h"
#include "kit/old_questions.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr std::int32_t ACCEPTED = 1;

}  // namespace

// One of the three things that it takes.
class ThingPanel : public Panel {
public:
    explicit ThingPanel(const char* title) {
        auto& column = make<Column>(6);
        column.make<Label>(title, 18, GOLD);
        auto& line = column.make<Row>(10);
        icon_ = &line.make<IconSlot>(nullptr, 56.0f);
        name_ = &expand(line.make<Paragraph>("", 17, TEXT));
        name_->set_wrap(true, 2);
    }

    // No item gives a dim dash without a picture. A count of 0 is left out, so the item and the
    // stone, shown without one, have just their name.
    void show(const ItemRecord* item, std::int32_t count = 0) {
        icon_->picture.set_texture(item ? service<GameData>().item_icon(item->id) : nullptr);
        std::string text = item ? item_name(*this, item->id, item->enchant) : "—";
        if (item && count > 0) text += " x" + std::to_string(count);
        name_->set_text(as_is(std::move(text)));
        name_->set_colour(item ? TEXT : DIM);
    }

private:
    IconSlot* icon_;
    Label* name_;
};

AugmentWindow::AugmentWindow() : WindowModule("Аугментация") {
    constexpr int COLUMNS = 9;
    Column& body = window.body;
    auto& things = body.make<Row>();
    constexpr const char* TITLES[]{"Оружие", "Камень жизни", "Самоцветы"};
    for (std::size_t i = 0; i < things_.size(); ++i)
        things_[i] = &expand(things.make<ThingPanel>(TITLES[i]));
    prompt_ = &body.make<Label>("", 18, GOLD);
    choice_ = &body.make<ItemChoice>(COLUMNS);
    // Taps on items do nothing during an automatic run, which makes its choices through
    // choose_later().
    choice_->chosen.connect(*this, [this](std::int32_t obj) {
        if (!auto_.on) choose(obj);
    });
    status_ = &body.make<Paragraph>("", 18, TEXT);
    status_->set_align(Align::centre);
    status_->set_min_size({0, 48});
    auto& buttons = body.make<Row>();
    reset_ = &expand(buttons.make<PushButton>("Сброс", [this] {
        say("");
        // From here on a confirmed weapon no longer brings a stone along, so that the player can
        // take another kind. start() turns this on again.
        picks_stone_ = false;
        reset();
    }));
    auto_switch_ = &expand(buttons.make<PushButton>("Авто (подписка)", [this] { switch_auto(); }));
    auto_switch_->set_toggle(true);
    // Its text depends on the mode and the run, so refresh() sets it.
    execute_ = &expand(buttons.make<DeedButton>("", [this] { execute(); }));
}

void AugmentWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &AugmentWindow::take_item);
    net.on(*this, &AugmentWindow::take_stone);
    net.on(*this, &AugmentWindow::take_gems);
    net.on(*this, &AugmentWindow::take_result);
    net.on(*this, &AugmentWindow::take_removal);
    net.on(*this, &AugmentWindow::take_removal_result);
    net.on(*this, &AugmentWindow::take_refusal);
    net.on(*this, &AugmentWindow::take_message);
    // These two messages have no fields to hand over, so it is enough to recognise them by their
    // opcode.
    net.packet.connect(*this, [this](ByteView body) {
        if (is<AugmentOpen>(body)) start(false);
        if (is<AugmentRemovalOpen>(body)) start(true);
    });
    service<Bag>().changed.connect(*this, [this] { refresh_(); });
    service<I18n>().changed.connect(*this, [this] { refresh_(); });
}

void AugmentWindow::start(bool removes) {
    removes_ = removes;
    picks_stone_ = true;
    window.bar.title.set_text(removes ? "Снятие аугментации" : "Аугментация");
    say("");
    reset();
    // A removal question holds the object it was asked about, and a late yes to it would still
    // send that one.
    dismiss_questions(*this);
    open();
}

void AugmentWindow::close() {
    stop_auto();
    WindowModule::close();
}

void AugmentWindow::reset() {
    stop_auto();
    waiting_.stop();
    // stone_kind_ stays: pick_stone() looks for the same kind next time.
    asked_ = item_ = stone_ = pile_ = gem_kind_ = gems_ = price_ = 0;
    refresh_();
}

// The steps are compared with <, so their order in the enum counts. With item_ 7 and stone_ 0 it
// is the stone's turn; in a removal the same item_ already means done.
AugmentWindow::Step AugmentWindow::step() const {
    if (item_ == 0) return Step::item;
    if (removes_) return Step::done;
    return stone_ == 0 ? Step::stone : pile_ == 0 ? Step::gems : Step::done;
}

// --- what the server answers ---

void AugmentWindow::take_item(const AugmentItemAnswer& answer) {
    // The wait ends for a declined answer too, so that the player can choose again at once.
    end_wait();
    if (!is_confirmed(answer.item, answer.answer)) return;
    say("Выберите камень жизни.");
    pick_stone();
}

// Late and repeated answers speak of something else than what he is about to do.
bool AugmentWindow::is_confirmed(std::int32_t item, std::int32_t answer) {
    if (answer != ACCEPTED || item != asked_) return false;
    // Clearing asked_ makes a repeated answer fail: the first one for object 7 moves 7 to item_,
    // the second is compared with 0.
    item_ = std::exchange(asked_, 0);
    return true;
}

void AugmentWindow::take_stone(const LifeStoneAnswer& answer) {
    end_wait();
    if (answer.answer != ACCEPTED) return stop_auto();
    if (step() < Step::stone) return;  // he has begun anew meanwhile
    stone_ = answer.stone, stone_kind_ = answer.stone_kind;
    gem_kind_ = answer.gem_kind, gems_ = answer.gems;
    const std::string gem = item_name(*this, gem_kind_);
    say({"Нужно: %s x%d.", gem, gems_});
    // The gems are chosen for the player, premium or not, but one pile must hold enough: two piles
    // of 10 do not do for 15. The message about too few gems shows only in an automatic run;
    // otherwise the text with the price stays.
    if (const ItemRecord* pile = pile_of(gem_kind_, gems_))
        choose_later(pile->obj);
    else
        stop_auto({"Не хватает самоцветов: %s x%d.", gem, gems_});
}

void AugmentWindow::take_gems(const GemstonesAnswer& answer) {
    end_wait();
    if (answer.answer != ACCEPTED) return stop_auto();
    if (step() < Step::gems) return;
    // The number of gems in this answer replaces the one from the stone's answer, and goes into
    // the request.
    pile_ = answer.pile, gems_ = answer.gems;
    if (!auto_.on) return say("Нажмите «Аугментировать».", GOLD);
    say("Авто-аугментация: следующая попытка...", GOLD);
    after_pause(&AugmentWindow::augment);
}

void AugmentWindow::take_result(const AugmentResult& result) {
    end_wait();
    const bool done = result.answer == ACCEPTED;
    if (done)
        say({"Успех! Опции: %s", options_summary(*this, result.options)}, GOOD);
    else
        say("Аугментация не удалась.", BAD);
    // Success or not, the dialogue starts over with the item. The automatic run has its own copy
    // in auto_.item and puts it back below.
    item_ = stone_ = pile_ = gem_kind_ = 0;
    if (!done || !auto_goes_on()) return stop_auto();
    item_ = auto_.item;
    auto_.options = result.options;
    after_pause(&AugmentWindow::judge);
}

void AugmentWindow::take_removal(const AugmentRemovalAnswer& answer) {
    end_wait();
    if (!is_confirmed(answer.item, answer.answer)) return;
    price_ = answer.price;
    say({"Опции: %s. Цена снятия: %s vaded.", options_summary(*this, answer.options),
         group_digits(price_)});
}

void AugmentWindow::take_removal_result(const AugmentRemovalResult& result) {
    end_wait();
    const bool done = result.answer == ACCEPTED;
    if (done)
        say("Аугментация снята.", GOOD);
    else
        say("Не удалось снять аугментацию.", BAD);
    item_ = 0;
    if (!done || removes_ || !auto_goes_on()) return stop_auto();
    // This must come before begin_again(): with item_ still 0 it would be the item's turn, and
    // choose() would send the stone as the item to augment.
    item_ = auto_.item;
    begin_again();
}

void AugmentWindow::take_refusal(const ActionRefused&) {
    // It overtakes the answer that some servers send just before it.
    defer([this, wait = waits_] {
        // If the answer has come meanwhile, the wait is over. If it has even led to the next
        // question, waits_ has risen, say from 3 to 4, and the refusal does not concern that one.
        if (!is_open() || !waiting_.running() || waits_ != wait) return;
        end_wait();
        // Kept for take_message(): the reason may come when the wait has already ended.
        refused_ms_ = service<Clock>().ms();
        stop_auto();
        say("Сервер отказал (см. сообщения в чате).", BAD);
    });
}

// Why it has refused comes before that or right after.
void AugmentWindow::take_message(const MessageNumber& message) {
    constexpr int SOON_MS = 1000;
    constexpr std::int32_t REFUSALS[]{1960, 1961, 1964, 1970, 1972, 1974,
                                      1976, 1977, 1978, 279,  2001};
    // A reason that comes before the refusal finds the wait running. One that comes after it
    // counts while the refusal is less than a second old: at 400 ms yes, at 1000 ms no.
    const bool concerned = waiting_.running() || service<Clock>().ms() - refused_ms_ < SOON_MS;
    if (!is_open() || !concerned || std::ranges::count(REFUSALS, message.id) == 0) return;
    // With the wait ended, a refusal that follows finds nothing running and leaves the reason on
    // display.
    end_wait();
    stop_auto();
    say(as_is(service<GameData>().sysmsg(message.id)), BAD);
}

// --- what the player does ---

void AugmentWindow::choose(std::int32_t obj) {
    // One question at a time: the fields that tell the step do not change before the answer.
    if (waiting_.running()) return;
    auto& net = service<Net>();
    const Step now = step();
    if (now == Step::done) return;
    wait("Проверка...");
    // Only the item has to be remembered; the answers about stone and gems bring their objects
    // along.
    if (now == Step::item) asked_ = obj;
    if (now == Step::item && removes_) net.send(ConfirmAugmentRemoval{obj});
    if (now == Step::item && !removes_) net.send(ConfirmAugmentItem{obj});
    if (now == Step::stone) net.send(ConfirmLifeStone{item_, obj});
    if (now == Step::gems) net.send(ConfirmGemstones{item_, stone_, obj, gems_});
}

void AugmentWindow::choose_later(std::int32_t obj) {
    // If the player resets before the deferred part runs, the step has gone back to the item, and
    // the stone or pile is not sent in its place.
    defer([this, obj, then = step()] {
        if (step() == then) choose(obj);
    });
}

void AugmentWindow::execute() {
    // Asked first, so that the button stops a run even while an answer is awaited.
    if (auto_.on) return stop_auto("Авто-аугментация остановлена.");
    if (waiting_.running() || step() != Step::done) return;
    if (removes_) return ask_for_removal();
    // A fresh Auto starts the tries at 0 and notes the item, because take_result() clears item_.
    if (auto_switch_->is_on() && has_premium()) auto_ = {.on = true, .item = item_};
    augment();
}

void AugmentWindow::augment() {
    // Checked here as well as in execute(), since the automatic run arrives straight from its
    // pause.
    if (waiting_.running() || step() != Step::done) return;
    if (auto_.on)
        wait({"Авто-аугментация: попытка %d...", ++auto_.tries});
    else
        wait("Аугментация...");
    service<Net>().send(AugmentRequest{item_, stone_, pile_, gems_});
}

void AugmentWindow::ask_for_removal() {
    const ItemRecord* item = inventory(*this).find(item_);
    const std::string name = item ? item_name(*this, item->id, item->enchant) : "";
    // The question keeps the object for which the price was given, whatever is chosen by the time
    // of the answer.
    confirm(*this, {"Снять аугментацию с «%s» за %s vaded?", name, group_digits(price_)},
            [this, obj = item_] { remove(obj, "Снятие..."); });
}

void AugmentWindow::remove(std::int32_t item, Phrase text) {
    // The step is not checked: in an automatic run the item is set and the stone is not, so step()
    // is not done.
    if (waiting_.running()) return;
    wait(std::move(text));
    service<Net>().send(AugmentRemoval{item});
}

void AugmentWindow::wait(Phrase text) {
    constexpr double LONGEST = 5;  // seconds
    waiting_.stop();
    ++waits_;
    // After 5 seconds without an answer a run stops, but what was confirmed stays, and the player
    // can repeat the last step.
    waiting_ = after(LONGEST, [this] {
        say("");
        stop_auto();
        // Needed besides stop_auto(), which returns without a redraw when no run is on; the
        // buttons would stay disabled.
        refresh_();
    });
    say(std::move(text), DIM);
    refresh_();
}

void AugmentWindow::end_wait() {
    // Only the text of a running wait is cleared, so a late answer does not wipe out an earlier
    // result. Callers write their own text after this call.
    if (waiting_.running()) say("");
    waiting_.stop();
    refresh_();
}

// --- what is chosen for him ---

const ItemRecord* AugmentWindow::pile_of(std::int32_t kind, std::int32_t least) const {
    // At least 1 is required even when the server names a price of 0, so that an empty pile is
    // never taken.
    for (const auto& [obj, item] : inventory(*this))
        if (item.id == kind && item.count >= std::max(least, 1)) return &item;
    return nullptr;
}

// The kind that he took last, or the only one that he has.
void AugmentWindow::pick_stone() {
    if (!has_premium() || !picks_stone_) return;
    const ItemRecord* pile = pile_of(stone_kind_);
    if (!pile)
        for (const auto& [obj, item] : inventory(*this)) {
            if (!is_life_stone(*this, item)) continue;
            // A second kind leaves the choice to the player, a second pile of the same kind does
            // not: 8723 twice goes on, 8723 and 8724 end here.
            if (pile && pile->id != item.id) return;
            pile = &item;
        }
    if (pile) choose_later(pile->obj);
}

// --- by itself ---

bool AugmentWindow::has_premium() const {
    const auto* rights = service<Net>().extra<GrantedRights>();
    return rights && rights->premium;
}

// The switch starts nothing: execute() reads it when the player augments. Turning it off ends a
// run at once.
void AugmentWindow::switch_auto() {
    if (!auto_switch_->is_on()) return stop_auto("Авто-аугментация остановлена.");
    if (has_premium()) return;
    auto_switch_->set_on(false);
    say("Авто-аугментация доступна с подпиской для персонажа.", BAD);
}

void AugmentWindow::stop_auto(Phrase why) {
    // Without a run nothing happens, and `why` is not shown. That lets the answers call this in
    // manual use too, without disturbing the status text.
    if (!auto_.on) return;
    auto_.on = false;
    ++auto_run_;
    pause_.stop();
    if (!why.empty()) say(std::move(why));
    refresh_();
}

bool AugmentWindow::auto_goes_on() {
    // Asked before the steps of a run, because the window may have been closed or the premium lost
    // during a pause or a question.
    if (!is_open() || !has_premium()) stop_auto();
    return auto_.on;
}

void AugmentWindow::after_pause(void (AugmentWindow::*next)()) {
    constexpr double PAUSE = 1.5;  // seconds, for the player to read
    pause_.stop();
    pause_ = after(PAUSE, [this, next] {
        if (auto_goes_on()) (this->*next)();
    });
}

// Is it what he wants?
void AugmentWindow::judge() {
    const Phrase removing = "Снятие аугментации...";
    const std::string skill = granted_skill(*this, auto_.options);
    if (skill.empty()) return remove(auto_.item, removing);
    // No timer runs behind the question, so the run rests until the player answers.
    ask_yes_no(*this,
               {.text = {"Выпало умение «%s». Снять аугментацию и продолжить?", skill},
                .yes = "Снять",
                .no = "Оставить"},
               [this, removing, run = auto_run_](bool again) {
                   // Asked in run 2 and answered after a stop, when auto_run_ is 3, the question
                   // has no effect.
                   if (run != auto_run_) return;
                   if (!again) return stop_auto("Авто-аугментация остановлена: умение оставлено.");
                   if (auto_goes_on()) remove(auto_.item, removing);
               });
}

void AugmentWindow::begin_again() {
    // The circle enters at the stone; the item is not sent for confirmation again.
    if (const ItemRecord* pile = pile_of(stone_kind_)) return choose_later(pile->obj);
    stop_auto({"Камни жизни «%s» закончились.", item_name(*this, stone_kind_)});
}

// --- what the window shows ---

bool AugmentWindow::fits(const ItemRecord& item) const {
    // Nothing is offered during a run, whatever the step.
    if (auto_.on) return false;
    switch (step()) {
        case Step::item:
            return removes_ ? is_augmented(item) : can_augment(*this, item);
        case Step::stone:
            return is_life_stone(*this, item);
        case Step::gems:
            return item.id == gem_kind_;
        case Step::done:
            return false;
    }
    return false;
}

void AugmentWindow::say(Phrase text, Colour colour) {
    status_->set_text(std::move(text));
    status_->set_colour(colour);
}

Phrase AugmentWindow::prompt() const {
    if (auto_.on) return {"Авто-аугментация: попытка %d. «Стоп» - остановить.", auto_.tries};
    switch (step()) {
        case Step::item:
            return removes_ ? "Выберите предмет с аугментацией:" : "Выберите оружие:";
        case Step::stone:
            return "Выберите камень жизни:";
        case Step::gems:
            return {"Самоцветы: %s x%d", item_name(*this, gem_kind_), gems_};
        case Step::done:
            return {};
    }
    return {};
}

void AugmentWindow::refresh() {
    if (!is_open()) return;
    const Items& items = inventory(*this);
    things_[0]->show(items.find(item_));
    things_[1]->show(items.find(stone_));
    // The number is the price, not what the pile holds: a pile of 50 at a price of 20 shows x20.
    things_[2]->show(items.find(pile_), gems_);
    for (ThingPanel* thing : {things_[1], things_[2]}) thing->set_visible(!removes_);
    prompt_->set_text(prompt());
    choice_->offer([this](const ItemRecord& item) { return fits(item); }, &ItemRecord::id,
                   auto_.on || step() == Step::done ? "" : "Нет подходящих предметов в инвентаре");

    const bool waiting = waiting_.running();
    reset_->set_disabled(waiting || auto_.on);
    auto_switch_->set_visible(!removes_);
    auto_switch_->set_disabled(!has_premium());
    if (!has_premium()) auto_switch_->set_on(false);
    execute_->set_text(auto_.on ? "Стоп" : removes_ ? "Снять аугментацию" : "Аугментировать");
    // During a run the button stays enabled, waiting or not, since it then means stop.
    execute_->set_disabled(!auto_.on && (waiting || step() != Step::done));
}

}  // namespace kv
