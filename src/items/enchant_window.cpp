/*
 * Leads the player through using a scroll on an item, with phase_ deciding what is allowed at each
 * step. take_choice opens the window in choosing, enchant sends the chosen object and waits in
 * item_sent, and take_result ends the round in idle. use_next_scroll starts another round through
 * the bag. refresh works out all that is shown from phase_, scroll_ and item_, so these are set
 * before it is called.
 */
#include "items/enchant_window.h"

#include "core/game_data.h"
#include "core/i18n.h"
#include "items/enchant_messages.h"
#include "items/enchant_rules.h"
#include "items/item_choice.h"
#include "kit/bag.h"
#include "kit/bag_messages.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr Colour WARNING = Colour::hex(0xe0b070);

struct Outcome {
    const char* text;
    Colour colour;
};
// The code is the index here, so the order must follow the enum.
constexpr Outcome OUTCOMES[]{
    // by `EnchantResult::Code`
    {"Успех! Предмет заточен.", GOOD},  {"Неудача - предмет разбит.", BAD},
    {"Заточка невозможна.", WARNING},   {"Неудача - заточка сброшена до +0.", BAD},
    {"Неудача - предмет разбит.", BAD}, {"Неудача - уровень заточки не изменился.", WARNING}};

}  // namespace

EnchantWindow::EnchantWindow() : WindowModule("Заточка") {
    constexpr int COLUMNS = 7;
    Column& body = window.body;
    auto& scroll = body.make<Row>(12);
    scroll_icon_ = &scroll.make<IconSlot>(nullptr, 56.0f);
    scroll_text_ = &expand(scroll.make<Paragraph>("", 18, TEXT));
    body.make<Label>("Выберите предмет:", 18, DIM);
    choice_ = &body.make<ItemChoice>(COLUMNS);
    choice_->chosen.connect(*this, &EnchantWindow::select);
    item_text_ = &body.make<Label>("", 20, GOLD);
    item_text_->set_ellipsis(true);
    result_ = &body.make<Paragraph>("", 18, TEXT);
    result_->set_min_size({0, 48});
    auto& buttons = body.make<Row>();
    next_ = &expand(buttons.make<PushButton>("Ещё свиток", [this] { use_next_scroll(); }));
    enchant_ = &expand(buttons.make<PushButton>("Заточить", [this] { enchant(); }));
}

void EnchantWindow::ready() {
    register_window("enchant");
    auto& net = service<Net>();
    net.on(*this, &EnchantWindow::take_choice);
    net.on(*this, &EnchantWindow::take_result);
    service<Bag>().changed.connect(*this, [this] { refresh_(); });
    service<I18n>().changed.connect(*this, [this] { refresh_(); });
    net.connection_lost.connect(*this, [this](const std::string&) { forget(); });
}

// The base opens the window first, because refresh does nothing while it is closed.
void EnchantWindow::open() {
    WindowModule::open();
    refresh();
}

// --- what the server says ---

void EnchantWindow::take_choice(const EnchantChoice& choice) {
    // While an item is on its way, a new choice must not replace the scroll that the result will
    // be about. In the other phases it is welcome, also in idle, since a scroll can be used from
    // outside this window.
    if (phase_ == Phase::item_sent || choice.scroll <= 0) return;
    waiting_.stop();
    phase_ = Phase::choosing;
    // The chosen item stays if the same kind of scroll comes again, so that the player can go on
    // with it. For another kind he chooses anew.
    if (std::exchange(scroll_, choice.scroll) != choice.scroll) item_ = 0;
    say("Одна попытка расходует один свиток. При неудаче можно потерять предмет или заточку.", DIM);
    open();
}

void EnchantWindow::take_result(const EnchantResult& result) {
    // A result counts only if an item was sent. no_answer is included so that a late one still
    // replaces the message about the silence.
    if (!result.code || (phase_ != Phase::item_sent && phase_ != Phase::no_answer)) return;
    waiting_.stop();
    phase_ = Phase::idle;
    // As an unsigned number a negative code becomes very large, so the one check against the
    // table's size catches it too, and the player sees the plain number.
    const auto code = static_cast<std::uint32_t>(*result.code);
    const auto left = result.crystals.value_or(EnchantResult::Crystals{});
    if (code >= std::size(OUTCOMES))
        say({"Результат %d", *result.code}, TEXT);
    else if (code == EnchantResult::BROKEN && left.id > 0 && left.count > 0)
        say({"Неудача - предмет разбит. Получено: %s x%s.", item_name(*this, left.id),
             group_digits(left.count)},
            BAD);
    else
        say(OUTCOMES[code].text, OUTCOMES[code].colour);
    refresh_();
}

void EnchantWindow::forget() {
    // Otherwise the timer could still report a missing answer after the connection has gone.
    waiting_.stop();
    phase_ = Phase::idle;
    scroll_ = item_ = 0;
    say("", TEXT);
    close();
}

// --- what the player does ---

void EnchantWindow::select(std::int32_t obj) {
    const ItemRecord* item = inventory(*this).find(obj);
    if (phase_ != Phase::choosing || !item || !fits(*item)) return;
    item_ = obj;
    refresh();
}

void EnchantWindow::enchant() {
    const ItemRecord* item = inventory(*this).find(item_);
    // Checked again, because the bag may have changed since the item was selected. A second press
    // ends here too, as wait has left choosing.
    if (phase_ != Phase::choosing || !item || !fits(*item)) return;
    wait(Phase::item_sent);
    service<Net>().send(EnchantRequest{item_});
}

void EnchantWindow::use_next_scroll() {
    if (!is_ready() || scroll_ == 0) return;
    for (const auto& [obj, item] : inventory(*this)) {
        // The first stack of the same kind will do. If none is left, the loop ends and the phase
        // stays as it was.
        if (item.id != scroll_ || item.count <= 0) continue;
        wait(Phase::scroll_used);
        return service<Bag>().use(obj);
    }
}

void EnchantWindow::wait(Phase phase) {
    constexpr double LONGEST = 8;  // seconds
    phase_ = phase;
    waiting_.stop();
    waiting_ = after(LONGEST, [this] {
        // After either wait is_ready is true again, so the player can try another scroll. Only a
        // sent item leads to no_answer, in which take_result still accepts a result.
        phase_ = phase_ == Phase::item_sent ? Phase::no_answer : Phase::idle;
        say("Нет ответа сервера. Проверьте инвентарь перед новой попыткой.", TEXT);
        refresh();
    });
    say("…", TEXT);
    refresh();
}

// --- what the window shows ---

bool EnchantWindow::fits(const ItemRecord& item) const { return can_enchant(*this, scroll_, item); }

void EnchantWindow::say(Phrase text, Colour colour) {
    result_->set_text(std::move(text));
    result_->set_colour(colour);
}

void EnchantWindow::refresh() {
    if (!is_open()) return;
    const ItemRecord* item = inventory(*this).find(item_);
    // The item may have left the bag, or have become too strong for the scroll. After this line, a
    // nonzero item_ means that item is not null, which the text below relies on.
    if (!item || !fits(*item)) item_ = 0;
    show_scroll();
    const bool choosing = phase_ == Phase::choosing;
    // Before the first scroll, scroll_ is 0 and can_enchant refuses everything, so the list is
    // empty and needs no message.
    choice_->offer([this](const ItemRecord& other) { return fits(other); }, &ItemRecord::obj,
                   scroll_ ? "Нет подходящих предметов" : "");
    choice_->mark(item_);
    choice_->tint.a = choosing ? 1 : 0.5f;
    item_text_->set_text(item_ ? as_is(item_name(*this, item->id, item->enchant))
                               : Phrase("Предмет не выбран"));
    enchant_->set_disabled(!choosing || item_ == 0);
    next_->set_disabled(!is_ready() || count_owned(inventory(*this), scroll_) == 0);
}

void EnchantWindow::show_scroll() {
    auto& data = service<GameData>();
    scroll_icon_->picture.set_texture(scroll_ ? data.item_icon(scroll_) : nullptr);
    if (scroll_)
        scroll_text_->set_text("%s × %s", data.item_name(scroll_),
                               std::to_string(count_owned(inventory(*this), scroll_)));
    else
        scroll_text_->set_text("Используйте свиток заточки из инвентаря или с панели ярлыков.");
}

}  // namespace kv
