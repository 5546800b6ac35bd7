/*
 * Shows the player a summary of his store and calls `on_yes` if he presses the button that opens
 * it. `check_store` makes the window, and `show` fills it from top to bottom, judging each line
 * with `check_price` and adding up the total. If a line looks suspicious, `wait` locks that button
 * for three seconds.
 */
#include "trade/store_check.h"

#include "engine/base/numbers.h"
#include "kit/items.h"
#include "kit/modal.h"

namespace kv {
namespace {

// `price` has a place for the usual price and `total` for the whole sum; `warning` is shown as it
// is.
struct Words {
    const char *price, *total, *warning;
};
constexpr Words SELLING{
    "Цена намного ниже обычной (ориентир %s за шт.)", "Вы получите за всё: %s vaded",
    "Цена намного ниже обычной! Проверьте, не потерялись ли нули: проданное не вернуть."};
constexpr Words BUYING{
    "Цена намного выше обычной (ориентир %s за шт.)", "Вы заплатите за всё: %s vaded",
    "Цена намного выше обычной! Проверьте, нет ли лишних нулей: потраченную кесту не вернуть."};

class StoreCheck : public ModalWindow {
public:
    StoreCheck() : ModalWindow("Проверьте лавку", 820) {}

    void show(const StoreDraft& store, const SeenPrices& seen, std::function<void()> on_yes) {
        const bool sells = store.kind == StoreKind::selling;
        const Words& words = sells ? SELLING : BUYING;
        auto& list = box.make<List>();
        list.set_min_size({0, 260});
        std::int64_t total = 0;
        bool suspicious = false;
        for (const StoreLine& line : store.lines) {
            const PriceCheck check = check_price(store.kind, line, seen);
            total = saturated_sum(total, saturated_product(line.count, line.price));
            // One suspicious line is enough, and later ones cannot clear the mark.
            suspicious |= check.suspicious;
            add_line(list.rows, line, check, words.price);
        }
        const auto say = [this](Phrase text, Colour colour) {
            box.make<Paragraph>(std::move(text), 18, colour);
        };
        if (sells && store.all_at_once) say("Оптом: покупатель забирает всё сразу.", DIM);
        say({words.total, group_digits(total)}, GOLD);
        // Too little money only colours this line; it does not lock the button.
        if (!sells)
            say({"Ваша кеста: %s", group_digits(store.money)}, total > store.money ? BAD : DIM);
        if (suspicious) say(words.warning, BAD);
        auto& buttons = box.make<Row>(10, Align::end);
        buttons.make<PushButton>(
            "Изменить", [this] { close(); }, Vec2(180, 56));
        open_ = &buttons.make<PushButton>(
            "Открыть лавку",
            [this, on_yes = std::move(on_yes)] {
                close();
                on_yes();
            },
            Vec2(260, 56));
        // This must come after the button is made, because `wait` uses `open_`.
        if (suspicious) wait(3);
    }

private:
    static void add_line(Node& rows, const StoreLine& line, const PriceCheck& check,
                         const char* reason) {
        const Phrase text("%s: %s × %s = %s", item_name(rows, line.id, line.enchant),
                          group_digits(line.count), group_digits(line.price),
                          group_digits(saturated_product(line.count, line.price)));
        rows.make<Paragraph>(text, 18, check.suspicious ? BAD : TEXT);
        if (!check.suspicious) return;
        const Sides below_the_name{20, 0, 0, 0};
        rows.make<Padding>(below_the_name)
            .make<Paragraph>(
                line.price <= 0 ? Phrase("Бесплатно") : Phrase(reason, group_digits(check.usual)),
                16, BAD);
    }

    // Counts down by calling itself a second later: 3, 2 and 1 show the number on a locked button,
    // and 0 unlocks it with another text. Both tones are set, so it is red whether locked or not.
    void wait(int seconds) {
        open_->set_disabled(seconds > 0);
        for (const Tone text : {Tone::text, Tone::text_disabled}) open_->set_style(text, BAD);
        if (seconds <= 0) return open_->set_text("Всё равно открыть");
        open_->set_text({"Открыть лавку (%d)", seconds});
        after(1, [this, seconds] { wait(seconds - 1); });
    }

    Button* open_ = nullptr;
};

}  // namespace

void check_store(Node& module, const StoreDraft& store, const SeenPrices& seen,
                 std::function<void()> on_yes) {
    module.make<StoreCheck>().show(store, seen, std::move(on_yes));
}

}  // namespace kv
