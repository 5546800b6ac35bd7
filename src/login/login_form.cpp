/*
 * Lays out the login panel and connects its fields, options and links with the accounts and the
 * login road. It does not log in: submit() stops any pending autologin and emits submitted for
 * others to act on. Once ready() has built the parts, show_state() keeps them in line with the
 * road and the autologin. The two check boxes depend on each other, because logging in by itself
 * needs a remembered password.
 */
#include "login/login_form.h"

#include <utility>

#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/platform/process.h"
#include "engine/ui/check_box.h"
#include "kit/lobby_ui.h"
#include "login/accounts.h"
#include "login/login_road.h"
#include "login/status_lines.h"

namespace kv {
namespace {

// Opens a page in the browser.
class LinkButton : public Button {
public:
    // The base class gets its action before url_ is set, which works because open() reads it only
    // on a press. A link without an address hides itself.
    LinkButton(std::string text, std::string url)
        : Button(std::move(text), [this] { open(); }), url_(std::move(url)) {
        const auto bare = std::make_shared<StyleBox>();
        for (const Box slot : {Box::normal, Box::hover, Box::pressed}) set_style(slot, bare);
        set_style(Tone::text, LobbyUi::GOLD_DIM);
        for (const Tone tone : {Tone::text_hover, Tone::text_pressed})
            set_style(tone, LobbyUi::GOLD);
        set_style(Measure::font_size, 17);
        set_visible(!url_.empty());
    }

    void draw(Canvas& canvas) override {
        Button::draw(canvas);
        const float bottom = size().y - 1;
        canvas.line({0, bottom}, {size().x, bottom}, LobbyUi::GOLD_DIM.with_alpha(0.4f));
    }

private:
    void open() const {
        // The language is filled in at the press, so a change made after the form was built
        // counts: "{lang}" becomes "en" while that is current.
        const std::string url = text::replace(url_, "{lang}", service<I18n>().current());
        log::print("[login] ссылка {}", url);
        // With the hook set, the link is only logged and no browser opens.
        if (service<Config>().hook("TYV_NO_BROWSER").empty()) service<Process>().open_link(url);
    }

    const std::string url_;
};

}  // namespace

LoginForm::LoginForm(LoginRoad& road, Accounts& accounts)
    : LoginPanel(true), road_(road), accounts_(accounts) {}

// The order matters beyond the layout: add_options() creates the autologin that is connected
// below, and show_state() needs the button, the options, the autologin and the links.
void LoginForm::ready() {
    auto& column = make<Column>(10);
    add_head(column);
    add_site_buttons(column);
    add_divider(column);
    add_fields(column);
    add_options(column);
    enter_ = &column.make<GoldButton>("Войти", [this] { submit(); });
    add_links(column);
    column.make<StatusLines>(road_);

    road_.changed.connect(*this, &LoginForm::show_state);
    autologin_->called_off.connect(*this, [this] { road_.set_status("Автовход отменён"); });
    autologin_->visibility_changed.connect(*this, &LoginForm::show_state);
    // A pending autologin must not go ahead while the player is editing what it would send.
    for (TextField* field : {&login_field(), &password_field()})
        field->changed.connect(*this, [this] { autologin_->cancel(); });
    show_state();
}

void LoginForm::add_head(Column& column) {
    auto& head = column.make<Row>(10);
    realm_ = &expand(head.make<Label>("", 22, LobbyUi::GOLD));
    // The name of a realm is not a text to look up in the translations.
    realm_->set_translates(false);
    auto& change = head.make<Button>("Сменить сервер", [this] {
        // Stops the countdown first, or the login could start while the player is choosing another
        // server.
        autologin_->cancel();
        realm_asked.emit();
    });
    change.set_style(Measure::font_size, 17);
    change.set_min_size({0, 38});
}

void LoginForm::add_site_buttons(Column& column) {
    const std::string& site = service<Config>().deployment.account_site;
    // The whole row is left out unless the configured site is an https address.
    if (!site.starts_with("https://")) return;
    auto& row = column.make<Row>(10);
    row.set_translates(false);
    const auto add = [&](const char* text, const char* part) {
        // The address is joined now and kept by value, since text and part belong to this call.
        // The part becomes the fragment, as in "/accounts.php#register-form".
        auto& button = expand(row.make<Button>(text, [this, url = site + "/accounts.php#" + part] {
            service<Process>().open_link(url);
        }));
        button.set_style(Measure::font_size, 17);
        button.set_min_size({0, 38});
    };
    add("Crear cuenta", "register-form");
    add("Cambiar contraseña", "formChangePass");
}

void LoginForm::add_fields(Column& column) {
    constexpr std::size_t LONGEST_LOGIN = 32;
    login_ = &column.make<FramedField>(LineIcon::USER, "Логин");
    login_field().set_limit(LONGEST_LOGIN);
    login_field().keyboard = TextInput::email;
    login_field().set_text(service<Config>().login);
    // Enter leads from the login to the password, and from there to submit().
    login_field().submitted.connect(*this, [this] { password_field().grab_focus(); });

    password_ = &column.make<FramedField>(LineIcon::LOCK, "Пароль");
    password_field().set_masked(true);
    password_field().selects_on_focus = true;  // nobody sees that he adds to a saved one
    password_field().keyboard = TextInput::password;
    password_field().submitted.connect(*this, &LoginForm::submit);

    auto& eye = password_->row.make<Button>();
    // The eye sits inside the field's frame, so it gets no box of its own in any state.
    const auto bare = std::make_shared<StyleBox>();
    for (const Box slot : {Box::normal, Box::hover, Box::pressed, Box::hover_pressed})
        eye.set_style(slot, bare);
    auto& icon = eye.make<LineIcon>(LineIcon::EYE, LobbyUi::GOLD_DIM, 26.0f);
    eye.set_min_size({44, 40});
    eye.set_tooltip("Показать пароль");
    eye.set_toggle(true);
    eye.pressed.connect(eye, [this, &eye, &icon] {
        // Mask, icon and colour all follow the toggle's state. The crossed-out eye shows while the
        // password is readable, as the next press hides it.
        password_field().set_masked(!eye.is_on());
        icon.set(eye.is_on() ? LineIcon::EYE_OFF : LineIcon::EYE,
                 eye.is_on() ? LobbyUi::GOLD : LobbyUi::GOLD_DIM);
    });
}

void LoginForm::add_options(Column& column) {
    options_ = &column.make<Row>(16);
    // Takes a member function, so both boxes share one way of being built and each reports its new
    // state to its own handler.
    const auto add = [this](const char* text, bool on, void (LoginForm::*take)(bool)) {
        auto& box = expand(options_->make<CheckBox>(text, on));
        box.set_style(Measure::font_size, 18);
        box.pressed.connect(*this, [this, &box, take] { (this->*take)(box.is_on()); });
        return &box;
    };
    remember_ = add("Запомнить пароль", accounts_.remember, &LoginForm::remember_passwords);
    by_itself_ = add("Автовход", accounts_.autologin, &LoginForm::log_in_by_itself);
    // Lies below the options in the same column and takes their place while it is visible, see
    // show_state().
    autologin_ = &column.make<Autologin>();
}

void LoginForm::add_links(Column& column) {
    const Build& build = service<Config>().build;
    links_ = &column.make<Row>(10, Align::centre);
    links_->make<LinkButton>("Новый аккаунт", build.register_url);
    links_->make<Label>("·", 17, LobbyUi::GOLD_DIM);
    links_->make<LinkButton>("Забыли пароль?", build.password_url);
}

void LoginForm::fill_from_account(const AccountRecord& account) {
    login_field().set_text(account.login);
    password_field().set_text(account.password);
    // A known login without a password is the one case that asks for input. An empty account just
    // clears both fields and the status.
    const bool incomplete = !account.login.empty() && account.password.empty();
    road_.set_status(incomplete ? "Введите пароль" : "");
    if (incomplete) next_frame([this] { password_field().grab_focus(); });
}

// Reached from the button and from Enter in the password field. The autologin is cancelled first,
// so that one attempt does not run into a second.
void LoginForm::submit() {
    autologin_->cancel();
    submitted.emit();
}

// Switching this on only saves the choice. Switching it off also ends the autologin, which has
// nothing to log in with once the passwords are forgotten, and tells listeners afterwards so that
// they find them already gone.
void LoginForm::remember_passwords(bool on) {
    accounts_.remember = on;
    if (on) {
        accounts_.save_file();
        return;
    }
    accounts_.autologin = false;
    by_itself_->set_on(false);
    accounts_.forget_passwords();
    passwords_forgotten.emit();
}

// Switching this on pulls in remembering passwords too, in the setting and in the box. Switching
// it off leaves remembering as it is.
void LoginForm::log_in_by_itself(bool on) {
    accounts_.autologin = on;
    if (on) {
        accounts_.remember = true;
        remember_->set_on(true);
    }
    accounts_.save_file();
}

void LoginForm::show_state() {
    const Build& build = service<Config>().build;
    // One address is enough to show the row, as an empty link hides itself. With neither, the row
    // goes too, or the dot between the links would stand alone.
    const bool has_links = !build.register_url.empty() || !build.password_url.empty();
    enter_->set_disabled(road_.busy());
    options_->set_visible(!autologin_->visible());
    // The links also give way while the road has trouble to report.
    links_->set_visible(has_links && road_.trouble().empty());
}

}  // namespace kv
