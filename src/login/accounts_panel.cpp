/*
 * Shows the accounts of one realm as rows, each with a button that chooses the account and one
 * that deletes it. `fill_accounts` frees the old rows and builds new ones from `accounts_`, so it
 * has to be called again when the accounts have changed. The panel does not edit them itself: a
 * press sends the account's key through `chosen` or `removed`, and the listener does the rest.
 */
#include "login/accounts_panel.h"

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/deed_button.h"
#include "kit/lobby_ui.h"
#include "kit/widgets.h"
#include "login/accounts.h"
#include "login/server_names.h"

namespace kv {
namespace {

// Shared by the two buttons of a row, so that they are equally high.
constexpr float ROW_HEIGHT = 58;

// The first letter of a login in a circle.
class Avatar : public Control {
public:
    Avatar(const std::string& login, bool marked)
        : letter_(text::upper(text::part(login, 0, 1))), marked_(marked) {
        set_min_size(Vec2(38));
        set_sizing({Fill::centre, Fill::centre});
    }

    void draw(Canvas& canvas) override {
        constexpr Colour INK = Colour::hex(0x1c1508), NIGHT = Colour::hex(0x262b3a);
        const float radius = size().x / 2;
        canvas.disc(area().centre(), radius, marked_ ? LobbyUi::GOLD : NIGHT);
        // One less than the disc's radius, so that the line stays within the control's area.
        if (!marked_) canvas.ring(area().centre(), radius - 1, LobbyUi::GOLD_DIM, 1);
        TextStyle style = text_style();
        style.size = 20;
        style.colour = marked_ ? INK : LobbyUi::GOLD;
        // A width of 38 gives the radius 19, so the text is placed at 26, a little below the
        // centre, to bring a letter of size 20 to about the middle.
        canvas.text({0, radius + 7}, letter_, style, size().x, Align::centre);
    }

private:
    const std::string letter_;
    const bool marked_;
};

// Asks with its first press and means it with the second.
class DeleteButton : public DeedButton {
public:
    explicit DeleteButton(std::function<void()> confirmed)
        : DeedButton(""), confirmed_(std::move(confirmed)) {
        icon_ = &make<LineIcon>(LineIcon::TRASH, LoginLook::TEXT_MUTED, 24.0f);
        set_tooltip("Удалить из списка");
        set_style(Measure::font_size, 16);
        pressed.connect(*this, &DeleteButton::take_press);
    }
    void ready() override { arm(false); }

private:
    // The first press arms the button and starts a timer that disarms it after 3 seconds; a press
    // within that time calls `confirmed_`. Arming happens only while it is not armed, so two
    // timers do not overlap.
    void take_press() {
        if (armed_) return confirmed_();
        constexpr double PATIENCE = 3;  // seconds
        arm(true);
        after(PATIENCE, [this] { arm(false); });
    }

    // Both looks are set here, so that `armed_` and what the player sees agree. The question takes
    // the icon's place, and the button grows from 46 to 96 to hold it.
    void arm(bool on) {
        constexpr Colour DARK_RED = Colour::hex(0x3a1414), LIGHT_RED = Colour::hex(0xff9a8a);
        armed_ = on;
        icon_->set_visible(!on);
        set_text(on ? "Удалить?" : "");
        set_min_size({on ? 96.0f : 46.0f, ROW_HEIGHT});
        const auto box = on ? LoginLook::box({DARK_RED, LoginLook::RED}, 4)
                            : LoginLook::box({CLEAR, CLEAR, 0}, 4);
        for (const Box slot : {Box::normal, Box::hover, Box::pressed}) set_style(slot, box);
        for (const Tone tone : {Tone::text, Tone::text_hover, Tone::text_pressed})
            set_style(tone, LIGHT_RED);
    }

    const std::function<void()> confirmed_;
    LineIcon* icon_;
    bool armed_ = false;
};

// The alignment is set on the list itself, which outlives its rows, so `fill_accounts` sets it
// back to the start at each filling.
void add_nothing_yet(Column& list) {
    list.set_align(Align::centre);
    list.make<LineIcon>(LineIcon::USER, LobbyUi::GOLD_DIM.with_alpha(0.4f), 64.0f);
    list.make<Paragraph>("Пока пусто: после входа аккаунт появится здесь", 17,
                         LoginLook::TEXT_MUTED)
        .set_align(Align::centre);
}

}  // namespace

AccountsPanel::AccountsPanel(Accounts& accounts) : accounts_(accounts) {
    auto& column = make<Column>(10);
    auto& head = column.make<Row>(10);
    head.make<LineIcon>(LineIcon::USERS, LobbyUi::GOLD, 28.0f);
    title_ = &expand(head.make<Label>("", 20, LobbyUi::GOLD));
    title_->set_ellipsis(true);
    // The title is put together from a word already translated and the realm's name, so it is not
    // to be looked up as a phrase.
    title_->set_translates(false);
    add_divider(column);
    list_ = &column.make<List>(Phrase(), 8.0f).rows;
}

void AccountsPanel::fill_accounts(const RealmEntry& realm) {
    title_->set_text(service<I18n>().t("Аккаунты") + " · " + realm.name);
    list_->free_children();
    list_->set_align(Align::start);
    const auto accounts = accounts_.of_server(realm.id);
    for (const AccountRecord& account : accounts) add_account(account, realm);
    if (accounts.empty()) add_nothing_yet(*list_);
}

void AccountsPanel::add_account(const AccountRecord& account, const RealmEntry& realm) {
    // The lambdas below hold the key by value, because `account` belongs to a vector that is gone
    // once `fill_accounts` returns.
    const std::string key = account.key();
    const bool last = key == accounts_.last;
    auto& row = list_->make<Row>(4);
    auto& button = expand(row.make<Button>("", [this, key] { chosen.emit(key); }));
    constexpr Colour DARK{0.05f, 0.055f, 0.08f, 0.9f};
    const Colour frame = last ? LobbyUi::GOLD : LobbyUi::GOLD_DIM.with_alpha(0.35f);
    const Sides margins{10, 6, 10, 6};
    button.set_style(Box::normal, LoginLook::box({DARK, frame}, margins));
    for (const Box slot : {Box::hover, Box::pressed})
        button.set_style(slot, LoginLook::box({DARK.lightened(0.06f), LobbyUi::GOLD}, margins));
    button.set_min_size({0, ROW_HEIGHT});
    button.clips = true;

    auto& content = button.make<Row>(10);
    content.make<Avatar>(account.login, last);
    auto& texts = expand(content.make<Column>(0, Align::centre));
    texts.set_translates(false);
    texts.make<Label>(account.login, 19, LobbyUi::TEXT).set_ellipsis(true);
    // The world of the last time, or the realm's name when `game_server` is -1.
    texts
        .make<Label>(account.game_server >= 0 ? world_label(account.game_server) : realm.name, 15,
                     last ? LobbyUi::GOLD_DIM : LoginLook::TEXT_MUTED)
        .set_ellipsis(true);
    if (!account.password.empty()) {
        auto& lock = content.make<LineIcon>(LineIcon::LOCK, LobbyUi::GOLD_DIM, 18.0f);
        // The lock lies inside the button that chooses the account. It has a tooltip of its own,
        // yet lets the pointer through to the button.
        lock.catches = Catch::pass;
        lock.set_tooltip("Пароль сохранён");
    }
    // Beside the other button and not inside it, so that a press here does not choose the account
    // as well.
    row.make<DeleteButton>([this, key] { removed.emit(key); });
}

}  // namespace kv
